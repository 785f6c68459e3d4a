/*
 * Shows the recorded traces of calendar syncs and lets the user start another sync by hand. The
 * traces and notes come from the debug store, the connection and the filter rules from the app's
 * store. The screen holds only which trace and which verdict are chosen; the trace picked by the
 * first row of chips feeds the run summary and the event list, which the second row narrows. The
 * small components below turn each record into lines of text.
 */
import { Redirect } from 'expo-router';
import { useState } from 'react';
import { View } from 'react-native';
import { pathTo } from '@/domain/paths';
import { Text } from '@/platform/text';
import { useCalendarDebug, type CalendarSyncTrace } from '@/services/calendars/calendar-debug';
import { syncCalendar } from '@/services/calendars/sync-calendar';
import { reportHandled } from '@/services/error-reports/reporter';
import { uiReviewEnabled } from '@/services/ui-review';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Card } from '@/ui/components/card';
import { Chip } from '@/ui/components/chip';
import { ChipRow } from '@/ui/components/chip-row';
import { EmptyState } from '@/ui/components/empty-state';
import { Screen } from '@/ui/components/screen';
import { dayTime, time } from '@/ui/format/dates';
import { colors } from '@/ui/theme/colors';
import { type } from '@/ui/theme/text-styles';
import { themed } from '@/ui/theme/themed';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { useTitleLines } from '@/ui/theme/use-text-scale';

type TracedEvent = CalendarSyncTrace['events'][number];
/**
 * Taken from the trace type, so a new verdict there fails type checking in DOTS until it is given
 * a colour.
 */
type Verdict = TracedEvent['verdict'];

/**
 * Each value is chip label, filter state and verdict to compare with at once, so the spelling has
 * to match the verdicts exactly. Only 'all' is not a verdict and lets every event pass.
 */
const FILTERS = ['all', 'candidate', 'rejected', 'existing-shift', 'known-candidate'] as const;

const DOTS: Readonly<Record<Verdict, string>> = themed(() => ({
  candidate: colors.success,
  rejected: colors.danger,
  'existing-shift': colors.info,
  'known-candidate': colors.muted,
}));

/** Only for builds that are looked at by hand. */
export function CalendarDebug() {
  // The check sits outside the screen component, so none of the screen's hooks run when the
  // redirect is rendered.
  return uiReviewEnabled ? <CalendarDebugScreen /> : <Redirect href={pathTo()} />;
}

/** What the last syncs read, and what detection made of each event. */
function CalendarDebugScreen() {
  const traces = useCalendarDebug((state) => state.traces);
  // A position in `traces`, not an id. When the list changes, the same number can mean another
  // run, which is why a finished sync sets it back to 0.
  const [selected, setSelected] = useState(0);
  const [filter, setFilter] = useState<(typeof FILTERS)[number]>('all');
  // Undefined while there are no traces, which leads to the empty state below instead of the chips
  // and cards.
  const trace = traces[selected];
  return (
    <Screen>
      <Connection onSynced={() => setSelected(0)} />
      <Notes />
      {trace ? (
        <>
          <ChipRow>
            {traces.map(({ id, startedAt }, index) => (
              <Chip
                key={id}
                label={time(startedAt)}
                selected={index === selected}
                onPress={() => setSelected(index)}
              />
            ))}
          </ChipRow>
          <Card title="Run">
            <Lines of={runLines(trace)} />
          </Card>
          <ChipRow>
            {FILTERS.map((each) => (
              <Chip
                key={each}
                label={each}
                selected={each === filter}
                onPress={() => setFilter(each)}
              />
            ))}
          </ChipRow>
          {trace.events
            .filter(({ verdict }) => filter === 'all' || verdict === filter)
            .map((event) => (
              <EventRow key={`${event.calendarId}:${event.externalId}`} event={event} />
            ))}
        </>
      ) : (
        <EmptyState
          icon="bug-outline"
          title="No sync traces yet"
          message="Traces are kept in memory for the last 10 syncs."
        />
      )}
    </Screen>
  );
}

function Connection({ onSynced }: { onSynced: () => void }) {
  const calendar = useStore((state) => state.calendar);
  const rules = useStore((state) => state.filterRules);
  const [busy, setBusy] = useState(false);
  // Filters and maps in one pass: a calendar that is not selected adds an empty array and so
  // vanishes. With none selected the joined text is empty and a dash is shown.
  const names = calendar.calendars.flatMap(({ name, selected }) => (selected ? [name] : []));

  // A failure is reported here and goes no further, so the steps after the catch run either way:
  // the first trace is selected and the button stops loading. The promise therefore needs no
  // handler at the button, which discards it with `void`.
  const sync = async () => {
    setBusy(true);
    try {
      await syncCalendar();
    } catch (error) {
      const detail = { event: 'round', operation: 'debugSync' };
      reportHandled(error, { area: 'calendarSync', detail });
    }
    onSynced();
    setBusy(false);
  };

  return (
    <Card title="Connection">
      <Lines
        of={[
          `provider=${calendar.provider ?? 'none'} · calendars=${names.join(', ') || '—'}`,
          `lastSync=${calendar.lastSyncAt ?? 'never'}`,
          calendar.lastError && `lastError=${calendar.lastError}`,
          `minH=${rules.minDurationHours} maxH=${rules.maxDurationHours} include=${rules.includeKeywords.length} exclude=${rules.excludeKeywords.length}`,
        ]}
      />
      <Button
        label="Run sync now"
        icon="refresh"
        size="sm"
        loading={busy}
        onPress={() => void sync()}
      />
    </Card>
  );
}

function Notes() {
  const notes = useCalendarDebug((state) => state.notes);
  // Without notes the whole card is left out, not just its lines.
  if (notes.length === 0) return null;
  return (
    <Card title="Notes">
      <Lines of={notes.map(({ at, message }) => `${time(at)} · ${message}`)} />
    </Card>
  );
}

/**
 * Callers may pass null or an empty string for a line that does not apply; it is dropped without
 * leaving a gap. All lines share one selectable text, so they can be copied together.
 */
function Lines({ of: lines }: { of: readonly (string | null)[] }) {
  return (
    <Text selectable style={type.small}>
      {lines.filter(Boolean).join('\n')}
    </Text>
  );
}

/**
 * The range is cut to its first ten characters, which turns an ISO time such as
 * 2025-03-01T08:00:00Z into 2025-03-01. The error line is null for a run without one, and Lines
 * then skips it.
 */
function runLines(trace: CalendarSyncTrace): (string | null)[] {
  const { fetched, newCandidates, updatedShifts, notices, durationMs, range, error } = trace;
  return [
    `fetched=${fetched} new=${newCandidates} updatedShifts=${updatedShifts} notices=${notices} took=${durationMs}ms`,
    `range=${range.from.slice(0, 10)}→${range.to.slice(0, 10)}`,
    error ? `error=${error}` : null,
  ];
}

function EventRow({ event }: { event: TracedEvent }) {
  // The score is rounded to two decimals for display, so 0.456 reads 0.46. An event without
  // reasons joins to an empty string and shows just the first line of details.
  const { title, start, verdict, score, reasons } = event;
  const titleLines = useTitleLines(1);
  return (
    <View style={styles.event}>
      <View style={[styles.dot, { backgroundColor: DOTS[verdict] }]} />
      <View style={styles.texts}>
        <Text numberOfLines={titleLines} style={type.body}>
          {title}
        </Text>
        <Lines
          of={[`${dayTime(start)} · ${verdict} · score ${score.toFixed(2)}`, reasons.join(' · ')]}
        />
      </View>
    </View>
  );
}

const styles = themedStyles(() => ({
  event: { flexDirection: 'row', gap: space.md },
  dot: { width: 10, height: 10, marginTop: 6, borderRadius: 5 },
  texts: { flex: 1, gap: 2 },
}));
