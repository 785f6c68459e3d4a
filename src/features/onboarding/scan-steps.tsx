/*
 * Holds the setup pages that can follow a calendar scan: one for a scan that failed, one for
 * reviewing what was found, and one for when nothing was found. The failed and empty pages share
 * `useRescan`, which syncs again, checks in the store that a source is still connected, and
 * reports the outcome through callbacks. Where to go next is left to the caller, since these pages
 * only call the functions they are given.
 */
import { Stack } from 'expo-router';
import { useState } from 'react';
import { connectionStateOf } from '@/domain/calendar/connection/connection-state';
import { sourceConnectionsOf } from '@/domain/calendar/connection/source-connections';
import type { CalendarSourceConnection } from '@/domain/records/calendar-connection';
import { isSame } from '@/domain/values/is-same';
import { syncWithoutWaiting } from '@/services/calendars/calendar-settings';
import { config } from '@/services/config';
import { reportHandled } from '@/services/error-reports/reporter';
import { selectCalendarSources } from '@/store/selectors';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { HeaderButton } from '@/ui/components/header-button';
import { Section } from '@/ui/components/section';
import { haptic } from '@/ui/feedback/haptic';
import { CalendarSwitches, sourceName } from '../calendar/sources/calendar-switches';
import { ReviewCandidates } from '../review/review-candidates';
import { StepLayout } from './step-layout';

type ScanOutcomes = {
  onScanned: () => void;
  /** Nothing where the page itself tells of the failure. */
  onScanFailed?: () => void;
};

/** Looks through the calendars once more. */
function useRescan({ onScanned, onScanFailed }: ScanOutcomes) {
  // True from the press until the sync has ended either way. The pages use it to show progress and
  // to block the other ways out meanwhile.
  const [busy, setBusy] = useState(false);
  const rescan = async () => {
    setBusy(true);
    try {
      await retryScan();
      onScanned();
    } catch (error) {
      // The failure ends here: it is reported, felt as a haptic and passed on through
      // `onScanFailed` if given. The buttons never see a rejected promise from the sync.
      const detail = { event: 'round', operation: 'onboardingRescan' };
      reportHandled(error, { area: 'calendarSync', level: 'warning', detail });
      haptic('error');
      onScanFailed?.();
    } finally {
      setBusy(false);
    }
  };
  return { busy, rescan: () => void rescan() };
}

type ScanFailedProps = { onScanned: () => void; onContinue: () => void };

export function ScanFailedStep({ onScanned, onContinue }: ScanFailedProps) {
  // No `onScanFailed` is passed, because a failed retry simply leaves the user on this same page
  // with the buttons enabled again.
  const { busy, rescan } = useRescan({ onScanned });
  return (
    <StepLayout
      icon="cloud-offline-outline"
      title="Connected, but the scan didn't finish"
      message="Your calendar is connected. We couldn't look through it for shifts just now, so check your internet connection and try again. If you carry on, we'll keep scanning in the background."
      actions={
        <>
          <Button label="Scan again" loading={busy} onPress={rescan} />
          <Button
            label="Continue without scanning"
            variant="ghost"
            disabled={busy}
            onPress={onContinue}
          />
        </>
      }
    />
  );
}

/** A source that needs a new sign-in is not asked at all, which is no success either. */
async function retryScan(): Promise<void> {
  await syncWithoutWaiting();
  // The store has to be read after the sync, as the connection states may have changed during it.
  const sources = sourceConnectionsOf(useStore.getState().calendar);
  // One connected source is enough for success. With no sources at all `some` is false, so that
  // counts as a failure too.
  if (!sources.some((source) => connectionStateOf(source) === 'connected')) {
    throw new Error('No connected calendar could be read');
  }
}

/**
 * "Later" in the header and the end of the review lead to the same `onDone`, so the caller can't
 * tell them apart.
 */
export function ReviewStep({ title, onDone }: { title: string; onDone: () => void }) {
  return (
    <>
      <Stack.Screen
        options={{
          headerShown: true,
          title,
          headerBackVisible: false,
          // Together with `headerBackVisible: false` this leaves the header without a way back to
          // the earlier step.
          headerLeft: () => null,
          headerRight: () => (
            <HeaderButton label="Later" accessibilityLabel="Review later" onPress={onDone} />
          ),
        }}
      />
      <ReviewCandidates onDone={onDone} />
    </>
  );
}

type NoShiftsProps = {
  outcomes: ScanOutcomes;
  onAddByHand: () => void;
  onContinue: () => void;
};

export function NoShiftsStep({ outcomes, onAddByHand, onContinue }: NoShiftsProps) {
  const sources = useStore(selectCalendarSources);
  const { busy, rescan } = useRescan(outcomes);
  // Keeps the sources as they were when the page first appeared. The setter is left out on purpose
  // of comparison: later switch changes are measured against this copy.
  const [scanned] = useState(sources);
  // Taken from the first copy, not the live sources. Otherwise a provider's switches would vanish
  // as soon as the user turned on its last calendar.
  const unread = scanned.filter(({ calendars }) => calendars.some(({ selected }) => !selected));
  // The live entries of those same providers, so that the switches show their current position.
  const choices = sources.filter(({ provider }) => unread.some((one) => one.provider === provider));
  // Going from [[true, false]] to [[true, true]] offers "Scan again"; switching back makes both
  // equal and the button goes away.
  const hasChanged = !isSame(selectionOf(sources), selectionOf(scanned));

  // Counts a month as 30 days and rounds: a window of 100 days would give 100 / 30 = 3.33, shown
  // as 3.
  const months = Math.round(config.syncWindowDays.future / 30);
  const nothing = `Nothing in the next ${months} months looks like a shift`;
  return (
    <StepLayout
      icon="calendar-clear-outline"
      title="No shifts found yet"
      message={
        choices.length > 0
          ? `${nothing} in the calendars that are on. Are your shifts in another one?`
          : `${nothing}. Add one yourself, and we'll keep watching your calendar for new ones.`
      }
      actions={
        <>
          {hasChanged ? <Button label="Scan again" loading={busy} onPress={rescan} /> : null}
          <Button
            label="Add a shift"
            variant={hasChanged ? 'secondary' : 'primary'}
            disabled={busy}
            onPress={onAddByHand}
          />
          <Button label="Not now" variant="ghost" disabled={busy} onPress={onContinue} />
        </>
      }
    >
      {choices.map((source) => (
        <Section key={source.provider} title={sourceName(source)}>
          <CalendarSwitches source={source} />
        </Section>
      ))}
    </StepLayout>
  );
}

/**
 * Keeps only the switch positions, one inner list per source. Other changes to a source, such as
 * its connection state, therefore don't count as a new selection.
 */
function selectionOf(sources: readonly CalendarSourceConnection[]): boolean[][] {
  return sources.map(({ calendars }) => calendars.map(({ selected }) => selected));
}
