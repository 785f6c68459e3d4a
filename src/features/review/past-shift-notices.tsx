/*
 * Joins each active notice about a past shift to that shift and its place, and shows the result in
 * three forms: a row for work that moved ahead, a stack of callouts, and a banner for one shift. A
 * single store selector builds the entries and sorts them, so the hooks and components share one
 * order and one rule for what is left out. Dismissing a notice or taking the calendar's times goes
 * back through store actions, and the selector then works from the changed store.
 */
import { useRouter } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { hospitalOfShift } from '@/domain/assignments/shift-hospital';
import {
  activePastNotices,
  movedAhead,
  offersCalendarTimes,
} from '@/domain/calendar/review/past-notices';
import { dateInZone } from '@/domain/dates/zone-times';
import { pathTo } from '@/domain/paths';
import type { TimeZone } from '@/domain/places/time-zones';
import type { PastShiftNotice } from '@/domain/records/past-shift-notice';
import type { Shift } from '@/domain/records/shift';
import { workTimeZone } from '@/domain/shifts/hospital-days';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { selector } from '@/store/selector';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { Callout } from '@/ui/components/callout';
import { ListRow } from '@/ui/components/list-row';
import { registerListRow } from '@/ui/components/list-row-types';
import { runUndoable } from '@/ui/feedback/undo';
import { shortDate, weekday } from '@/ui/format/dates';
import { useNow } from '@/ui/now';
import { space } from '@/ui/theme/tokens';
import { useShiftLabel } from '../shifts/use-shifts';
import { pastNoticeText } from './past-notice-text';

// What the calendar did to the event of a shift that is over: the record stays as it is, since it
// may have been billed, unless the user takes the calendar's times.

type PastShiftNoticeEntry = {
  readonly notice: PastShiftNotice;
  readonly shift: Shift;
  /**
   * The hospital's name, or else the location written on the shift. It is undefined when the shift
   * has neither.
   */
  readonly place: string | undefined;
  /** By its clock the work began. */
  readonly zone: TimeZone | undefined;
  /** The shift can still take times from the calendar. */
  readonly offersTimes: boolean;
};

/**
 * Of the four slices named here, assignments and hospitals stay together in places, which is what
 * the search for the hospital needs. Newer notices sort first. Two raised at the same instant
 * differ by 0, so the start of the shift decides: one from the 9th comes before one from the 4th.
 */
const selectPastShiftNotices = selector(
  ['pastShiftNotices', 'shifts', 'assignments', 'hospitals'],
  ({ pastShiftNotices, shifts, ...places }): readonly PastShiftNoticeEntry[] =>
    activePastNotices(pastShiftNotices)
      .flatMap((notice) => {
        const shift = findById(shifts, notice.shiftId);
        // The empty array makes flatMap drop the notice, so an entry never points to a missing or
        // deleted shift and the components need not check for one.
        if (!shift || shift.deletedAt) return [];
        const hospital = hospitalOfShift(shift, places);
        return {
          notice,
          shift,
          place: hospital?.name ?? shift.location,
          zone: workTimeZone(hospital, shift.location),
          offersTimes: offersCalendarTimes(notice, shift),
        };
      })
      // Of those that one sync raised, the latest shift comes first.
      .sort(
        (a, b) =>
          Date.parse(b.notice.raisedAt) - Date.parse(a.notice.raisedAt) ||
          Date.parse(b.shift.start) - Date.parse(a.shift.start),
      ),
);

export function usePastShiftNotices(): readonly PastShiftNoticeEntry[] {
  return useStore(selectPastShiftNotices);
}

/** Work still to come that only the calendar tells of: whoever misses it misses a shift. */
export function useShiftsMovedAhead(): readonly PastShiftNoticeEntry[] {
  const notices = usePastShiftNotices();
  const now = useNow();
  // Filtered here and not in the selector, because the answer depends on the clock as well as on
  // the store.
  return notices.filter(({ notice, shift }) => movedAhead(notice, shift, now));
}

export const ShiftMovedAhead = registerListRow(function ShiftMovedAhead({
  entry: { notice, shift, zone },
}: {
  entry: PastShiftNoticeEntry;
}) {
  const router = useRouter();
  const nameShift = useShiftLabel();
  // The day comes from the calendar's start, or from the recorded one when the notice carries no
  // calendar times. It is taken in the zone of the workplace, since a late start can fall on
  // another date elsewhere.
  const day = dateInZone(notice.calendar?.start ?? shift.start, zone);
  return (
    <ListRow
      icon="alert-circle-outline"
      title={`A past shift moved to ${weekday(day)}, ${shortDate(day)}`}
      subtitle={nameShift(shift.id)}
      onPress={() => router.push(pathTo('shift', shift.id))}
    />
  );
});

/** The latest of them, and the others when the user asks for them; each leads to its shift. */
export function PastShiftNotices() {
  const router = useRouter();
  const notices = usePastShiftNotices();
  const [open, setOpen] = useState(false);
  // Read without subscribing, as only the action is needed. It takes the id of a shift, not of a
  // notice.
  const { dismissPastShiftNotices } = useStore.getState();
  if (notices.length === 0) return null;
  // With three notices, one callout stands above "2 more". Once opened, the slice has no end, so
  // all three show.
  const others = notices.length - 1;
  return (
    <View style={styles.banner}>
      {notices.slice(0, open ? undefined : 1).map((entry) => (
        <Callout
          key={entry.notice.id}
          tone="info"
          icon="time-outline"
          body={pastNoticeText(entry.notice, entry.place, entry.zone)}
          accessibilityHint="Opens the shift"
          onPress={() => router.navigate(pathTo('shift', entry.shift.id))}
          onDismiss={() => dismissPastShiftNotices(entry.shift.id)}
        />
      ))}
      {others > 0 ? (
        <Button
          label={open ? 'Show less' : `${others} more`}
          expanded={open}
          variant="ghost"
          size="sm"
          onPress={() => setOpen(!open)}
        />
      ) : null}
    </View>
  );
}

/** On the screen of a shift, with the choice between its record and the calendar. */
export function PastShiftNoticeBanner({ shiftId }: { shiftId: Id }) {
  // The list is sorted, so if a shift has several notices, the one raised last is found.
  const entry = usePastShiftNotices().find(({ shift }) => shift.id === shiftId);
  if (!entry) return null;
  return (
    <View style={styles.banner}>
      <Callout
        tone="info"
        icon="time-outline"
        body={pastNoticeText(entry.notice, entry.place, entry.zone)}
      />
      <ButtonRow>
        <Button
          label="Keep my record"
          variant="secondary"
          size="md"
          width="fill"
          onPress={() => useStore.getState().dismissPastShiftNotices(shiftId)}
        />
        {entry.offersTimes ? (
          <Button
            label="Use calendar times"
            size="md"
            width="fill"
            onPress={() => takeCalendarTimes(entry.notice)}
          />
        ) : null}
      </ButtonRow>
    </View>
  );
}

function takeCalendarTimes({ id, shiftId }: PastShiftNotice): void {
  const { pastShiftNotices, applyPastCalendarTimes, reopenPastShiftNotices } = useStore.getState();
  // Collected before anything is applied, while the open notices can still be told from those
  // dismissed earlier. If A was dismissed last week and B and C are open, an undo reopens B and C
  // and leaves A alone.
  const dismissed = pastShiftNotices.filter(
    (notice) => notice.shiftId === shiftId && notice.dismissedAt === undefined,
  );
  runUndoable({
    message: 'Calendar times applied',
    apply: () => applyPastCalendarTimes(id),
    onUndo: () => reopenPastShiftNotices(dismissed.map((notice) => notice.id)),
  });
}

const styles = StyleSheet.create({ banner: { gap: space.sm } });
