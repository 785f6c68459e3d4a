/*
 * Draws the calendar as one scrolling list: notices, the next shift card and the month grid form
 * its header, and the agenda of the selected day, week or month forms its rows. The selected day
 * drives the rest: the month is derived from it, useCalendarMonth takes that month and the filter,
 * and agendaLines turns the listed entries into rows. Changes of day go through goTo or reset the
 * choice to null. Decisions taken in a row either open a question in CandidateSheets, run at once
 * with the list gliding along, or navigate to the shift.
 */
import { useRouter } from 'expo-router';
import { useMemo, useState } from 'react';
import { View } from 'react-native';
import { formatDateRange } from '@/domain/dates/format-dates';
import { addMonths, monthOf, shiftWeek, weekDays } from '@/domain/dates/weeks-and-months';
import { pathTo } from '@/domain/paths';
import {
  matchesCalendarFilter,
  type CalendarEntry,
  type CalendarFilter,
} from '@/domain/shifts/calendar-entries';
import type { DateKey } from '@/domain/values/date-key';
import type { Id } from '@/domain/values/id';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { NO_ANCHOR, RecyclingList, RowGap } from '@/ui/components/recycling-list';
import { Screen } from '@/ui/components/screen';
import { useLatestCallback } from '@/ui/components/use-latest-callback';
import { haptic } from '@/ui/feedback/haptic';
import { dayTitle } from '@/ui/format/dates';
import { useToday } from '@/ui/now';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { AutoAddOffer } from '../review/auto-add';
import { PastShiftNotices } from '../review/past-shift-notices';
import { ReconnectBanner } from '../review/reconnect-banner';
import { SyncHoldNotice } from '../review/sync-hold-notice';
import { AgendaEmpty } from './agenda/agenda-empty';
import { DayHeading, FreeDays } from './agenda/agenda-headings';
import { agendaLineKey, agendaLines } from './agenda/agenda-lines';
import { AgendaRow } from './agenda/agenda-row';
import { useAgendaMotion } from './agenda/use-agenda-motion';
import { CalendarViewSheet } from './calendar-view-sheet';
import { CandidateSheets, type CandidateQuestion } from './candidate-sheets';
import type { EntryDecisions } from './entry-actions';
import { dayToReview } from './month/calendar-month';
import { Legend } from './month/legend';
import { MonthGrid } from './month/month-grid';
import { MonthHeader } from './month/month-header';
import { useCalendarMonth } from './month/use-calendar-month';
import { NextShiftCard } from './next-shift-card';
import { shiftReviewActions } from './shift-review-actions';
import { LOCALE_WEEK_START } from './week-start';

/**
 * The user's shifts and the events that may be some: a month of them, and a list of a part of it.
 */
export function CalendarScreen() {
  const router = useRouter();
  const today = useToday();
  // Null stands for "follow today", so the stored value is a day other than the one that was today
  // when it was picked.
  const [chosen, setChosen] = useState<DateKey | null>(null);
  // Until the user picks another day, it is today, also after midnight.
  const selected = chosen ?? today;
  // Derived, not stored, so grid and selection cannot drift apart: selecting 2 April while March
  // is shown turns the grid to April.
  const month = monthOf(selected);
  const [filter, setFilter] = useState<CalendarFilter>('all');
  // Holds a single id, so expanding one entry collapses the one that was open.
  const [expandedId, setExpandedId] = useState<Id | null>(null);
  const [question, setQuestion] = useState<CandidateQuestion | null>(null);
  const [optionsOpen, setOptionsOpen] = useState(false);
  const view = useStore((state) => state.agendaView);
  const showIgnored = useStore((state) => state.showIgnoredEntries);
  const { setAgendaView, restoreCandidate } = useStore.getState();
  const { entries, unfiltered, listed, badges, conflicts, counts, summary, states } =
    useCalendarMonth(month, filter);

  const { list, animated, reveal } = useAgendaMotion();

  const openShift = useLatestCallback((shiftId: Id) => router.push(pathTo('shift', shiftId)));
  // Picking today stores null and not its date. Otherwise a tap on today would pin the selection
  // to that date, and it would stay behind after midnight. An expanded entry is collapsed because
  // the new day may not list it.
  const goTo = (day: DateKey) => {
    setChosen(day === today ? null : day);
    setExpandedId(null);
  };
  // Index 0 is the first line of the new list, whichever kind it is. The search runs in the next
  // animation frame, after the state set here has had a chance to be drawn; an empty list yields
  // no match and does not scroll.
  const select = useLatestCallback((day: DateKey) => {
    haptic('selection');
    goTo(day);
    reveal((_line, index) => index === 0);
  });
  // The view lives in the store, so the list stays on single days until the user picks another
  // view.
  const openDay = useLatestCallback((day: DateKey) => {
    select(day);
    setAgendaView('day');
  });
  // A verified entry with a shift opens that shift's screen. Any other entry is shown in the
  // agenda, where it can be decided on; a filter that it does not pass is reset first, or its day
  // would open without it.
  const openNext = useLatestCallback((entry: CalendarEntry) => {
    if (entry.verification === 'verified' && entry.shiftId) {
      openShift(entry.shiftId);
      return;
    }
    if (!matchesCalendarFilter(entry.verification, filter)) setFilter('all');
    openDay(entry.from);
  });
  // A month is itself a DateKey here, so it can be selected as a day. Paging from next month back
  // to the current one selects today instead, which also makes the selection follow the date
  // again.
  const turnMonth = useLatestCallback((step: 1 | -1) => {
    const next = addMonths(month, step);
    goTo(next === monthOf(today) ? today : next);
  });
  // The day is looked up in the unfiltered entries, because the filter set just above takes effect
  // only with the next render; those listed now still belong to the old filter.
  const narrow = (next: CalendarFilter) => {
    setFilter(next);
    // Else the list below could be empty, although the button has just counted what waits.
    if (next === 'review') goTo(dayToReview(unfiltered, selected));
  };
  // Moves the selected day and not the month, which follows by itself when the week lies in
  // another one.
  const turnWeek = (step: 1 | -1) => goTo(shiftWeek(selected, step));

  // Tapping the open entry closes it. The search for the line relies on agendaLineKey giving an
  // entry's line the id of that entry; after the change is drawn, the list scrolls if the expanded
  // row ends below the edge.
  const toggle = useLatestCallback(({ id }: CalendarEntry) => {
    animated(() => setExpandedId(id === expandedId ? null : id));
    reveal((line) => agendaLineKey(line) === id);
  });
  // Decisions that change the list at once are wrapped in animated, which has to prepare the list
  // before the change happens. Accepting and ignoring only open a question here; CandidateSheets
  // animates the change once it is answered. The object is memoised because it is spread into the
  // props of every entry row.
  const decisions = useMemo((): Required<EntryDecisions> => {
    const moving = (decide: (id: Id) => void) => (id: Id) => animated(() => decide(id));
    return {
      onAccept: (candidateId) => setQuestion({ kind: 'accept', candidateId }),
      onIgnore: (candidateId) => setQuestion({ kind: 'ignore', candidateId }),
      onRestore: moving(restoreCandidate),
      onConfirmChange: moving(shiftReviewActions.onConfirmChange),
      onUseCalendarVersion: moving(shiftReviewActions.onUseCalendarVersion),
      onKeepShift: moving(shiftReviewActions.onKeepShift),
      onRemoveShift: moving(shiftReviewActions.onRemoveShift),
      onOpenShift: openShift,
    };
  }, [animated, openShift, restoreCandidate]);

  // CandidateSheets is memoised and has this among the dependencies of an effect; an inline arrow
  // would be new on each render and defeat both.
  const closeQuestion = useLatestCallback(() => setQuestion(null));

  const lines = useMemo(
    () => agendaLines(view, listed, selected, LOCALE_WEEK_START),
    [listed, selected, view],
  );

  // FlashList draws its rows again when data or extraData changes. renderItem reads these three
  // from outside the lines, so expanding an entry would otherwise leave its row as it was. The
  // memo keeps the array the same until one of them changes.
  const drawnWith = useMemo(() => [expandedId, conflicts, badges], [badges, conflicts, expandedId]);

  // In week view the month header pages by weeks, in day and month view by months, while a page of
  // the grid is a month in every view. With today selected there is nothing to go back to, so
  // onToday is left out.
  const header = (
    <>
      <ReconnectBanner />
      <SyncHoldNotice />
      <PastShiftNotices />
      <AutoAddOffer />
      <View style={styles.text}>
        <MonthHeader
          month={month}
          summary={summary}
          filter={filter}
          onToday={selected === today ? undefined : () => setChosen(null)}
          pageUnit={view === 'week' ? 'week' : 'month'}
          onPage={view === 'week' ? turnWeek : turnMonth}
          onOpenOptions={() => setOptionsOpen(true)}
          onFilter={narrow}
        />
      </View>
      <NextShiftCard onOpen={openNext} />
      <MonthGrid
        month={month}
        today={today}
        selected={selected}
        entries={entries}
        badges={badges}
        weekStart={LOCALE_WEEK_START}
        onSelect={select}
        onChangeMonth={turnMonth}
      />
      {states.size > 0 ? (
        <View style={styles.text}>
          <Legend showIgnored={showIgnored} only={states} />
        </View>
      ) : null}
      {view === 'month' ? null : (
        <Text accessibilityRole="header" style={styles.heading}>
          {view === 'day' ? dayTitle(selected) : weekTitle(selected)}
        </Text>
      )}
    </>
  );

  // The list scrolls by itself, so Screen must not. Giving the kind as item type makes the list
  // reuse a row only for a line of the same kind.
  return (
    <Screen scroll={false}>
      <RecyclingList
        ref={list}
        data={lines}
        keyExtractor={agendaLineKey}
        getItemType={({ kind }) => kind}
        extraData={drawnWith}
        ListHeaderComponent={header}
        ListHeaderComponentStyle={styles.header}
        ListEmptyComponent={
          <AgendaEmpty day={selected} filter={filter} onShowAll={() => setFilter('all')} />
        }
        maintainVisibleContentPosition={NO_ANCHOR}
        ItemSeparatorComponent={RowGap}
        contentContainerStyle={styles.list}
        renderItem={({ item }) => {
          if (item.kind === 'day') return <DayHeading day={item.day} onOpen={openDay} />;
          if (item.kind === 'free') return <FreeDays {...item} filter={filter} onOpen={openDay} />;
          // Headings and runs of free days have returned above, so what is left carries an entry.
          const { entry, day } = item;
          return (
            <AgendaRow
              {...decisions}
              entry={entry}
              headerDay={day}
              badge={badges.get(entry.id)}
              conflicts={conflicts.get(entry.id)}
              expanded={entry.id === expandedId}
              onToggle={toggle}
            />
          );
        }}
      />
      <CalendarViewSheet
        visible={optionsOpen}
        onClose={() => setOptionsOpen(false)}
        filter={filter}
        counts={counts}
        onFilter={narrow}
      />
      <CandidateSheets question={question} onClose={closeQuestion} animated={animated} />
    </Screen>
  );
}

/**
 * Uses the same week start as the agenda lines and the grid, so the title names the days that are
 * listed. With a week starting on Monday, a Wednesday gives the range from that Monday to the
 * Sunday after it. The fallbacks to the day itself satisfy the type of an indexed access.
 */
function weekTitle(day: DateKey): string {
  const week = weekDays(day, LOCALE_WEEK_START);
  return formatDateRange(week[0] ?? day, week.at(-1) ?? day);
}

const styles = themedStyles(() => ({
  // Narrower than elsewhere: on a small phone too, a day's bar has room for the glyph of a night.
  list: { paddingHorizontal: space.md, paddingBottom: 2 * space.xxl },
  text: { paddingHorizontal: space.xs },
  header: { gap: space.md, paddingBottom: space.sm },
  heading: { ...type.section, paddingTop: space.xs, paddingHorizontal: space.xs },
}));
