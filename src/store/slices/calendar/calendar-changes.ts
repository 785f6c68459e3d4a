import { restoreRetiredMirror, retireMirror } from '@/domain/calendar/calendar-mirror';
import { withoutCursors } from '@/domain/calendar/connection/listing-cursors';
import { releaseMirrorHold } from '@/domain/calendar/review/held-calendars';
import {
  returnFindings,
  waitingFindings,
  withdrawFindings,
} from '@/domain/calendar/review/left-calendars';
import { followPlace } from '@/domain/calendar/review/moved-places';
import { dismissPastNotices, takePastCalendarTimes } from '@/domain/calendar/review/past-notices';
import { resolveSourceConflicts, withDaysOfEvent } from '@/domain/calendar/review/source-conflicts';
import type { CalendarProviderId } from '@/domain/records/calendar-event';
import type {
  CalendarMirror,
  MirrorRelease,
  SnapshotCalendar,
} from '@/domain/records/calendar-mirror';
import type { PastShiftNotice } from '@/domain/records/past-shift-notice';
import type { Shift } from '@/domain/records/shift';
import { isCalledOff } from '@/domain/shifts/confirmation';
import { followType } from '@/domain/shifts/one-job';
import { withEditList } from '@/domain/shifts/user-edits';
import type { Id } from '@/domain/values/id';
import { presentFields } from '@/domain/values/present-fields';
import { nowIso } from '@/platform/clock';
import { detectionContextOf } from '../../detection-context';
import { edited } from '../../edits/records';
import type { CreateSlice } from '../../slice';

export type CalendarChangesSlice = {
  /** Shifts whose event changed and that the user has not settled yet. */
  changedShiftIds: Id[];
  /** The events of each calendar as last seen, to notice those that vanish. */
  calendarMirror: CalendarMirror[];
  pastShiftNotices: PastShiftNotice[];
  /** Keeps the shift as the user has it. */
  confirmShiftChange(shiftId: Id): void;
  takeCalendarVersion(shiftId: Id): void;
  /** Puts the change up for review again, after the user took back what settled it. */
  reopenShiftChange(shiftId: Id): void;
  /** Keeps what was called off or deleted, or says that a shift which stands twice is two jobs. */
  keepCancelledShift(shiftId: Id): void;
  /** The user's answer to whether so many events really vanished; the next sync acts on it. */
  releaseCalendarHold(calendar: SnapshotCalendar, release: MirrorRelease): void;
  /** Takes the calendars of a provider out of the mirror and gives them. */
  retireCalendarMirror(provider: CalendarProviderId): CalendarMirror[];
  restoreCalendarMirror(retired: readonly CalendarMirror[]): void;
  /** Takes out of review what waits there of a provider, and gives its ids. */
  withdrawFindings(provider: CalendarProviderId): ReadonlySet<Id>;
  returnFindings(ids: ReadonlySet<Id>): void;
  dismissPastShiftNotices(shiftId: Id): void;
  /** Gives a past shift the times that a notice tells of, and dismisses the shift's notices. */
  applyPastCalendarTimes(noticeId: Id): void;
  /** Opens dismissed notices again, after the user took back what settled them. */
  reopenPastShiftNotices(noticeIds: readonly Id[]): void;
};

export const createCalendarChangesSlice: CreateSlice<CalendarChangesSlice> = (set, get) => {
  /** Changes a shift, if there is one, and takes its id off the list of open changes. */
  function settle(shiftId: Id, change: (shift: Shift) => Shift): void {
    set(({ shifts, changedShiftIds }) => ({
      shifts: shifts.map((shift) => (shift.id === shiftId ? change(shift) : shift)),
      changedShiftIds: changedShiftIds.filter((id) => id !== shiftId),
    }));
  }

  return {
    changedShiftIds: [],
    calendarMirror: [],
    pastShiftNotices: [],

    confirmShiftChange: (shiftId) =>
      settle(shiftId, (shift) => resolveSourceConflicts(shift, 'mine', nowIso())),

    takeCalendarVersion(shiftId) {
      const detection = detectionContextOf(get());
      settle(shiftId, (shift) => {
        const settled = resolveSourceConflicts(shift, 'calendar', nowIso());
        // Else whole days count as hours of work until their event changes: Google tells only changes.
        const taken = withDaysOfEvent(settled, get().calendarMirror);
        return followPlace(shift, followType(shift, taken), detection);
      });
      get().reclassifyForShifts([shiftId]);
    },

    reopenShiftChange: (shiftId) =>
      set(({ changedShiftIds }) => ({
        changedShiftIds: [...new Set([...changedShiftIds, shiftId])],
      })),

    keepCancelledShift: (shiftId) =>
      settle(shiftId, (shift) => {
        const { deletedAt, sameJobAs, ...kept } = shift;
        if (!deletedAt && !sameJobAs && !isCalledOff(shift)) return shift;
        const now = nowIso();
        // It stays called off: some calendars go on listing that, and each sync would ask again.
        const keptAt = kept.sourceState === 'cancelled' ? now : undefined;
        return withEditList(shift, edited(presentFields({ ...kept, keptAt }), now));
      }),

    releaseCalendarHold: (calendar, release) =>
      set(({ calendarMirror }) => ({
        calendarMirror: releaseMirrorHold(calendarMirror, calendar, release),
      })),

    retireCalendarMirror(provider) {
      const { mirror, retired } = retireMirror(get().calendarMirror, provider);
      set({ calendarMirror: mirror });
      return retired;
    },

    restoreCalendarMirror: (retired) =>
      set(({ calendarMirror }) => ({
        calendarMirror: restoreRetiredMirror(calendarMirror, retired),
      })),

    withdrawFindings(provider) {
      const waiting = waitingFindings(get(), (calendar) => calendar.provider === provider);
      if (waiting.size === 0) return waiting;
      set((state) => ({
        ...withdrawFindings(state, waiting),
        // By its changes alone, no other calendar would ever name its copies of those events.
        calendar: withoutCursors(state.calendar),
      }));
      return waiting;
    },

    returnFindings: (ids) => set((state) => returnFindings(state, ids)),

    dismissPastShiftNotices: (shiftId) =>
      set(({ pastShiftNotices }) => ({
        pastShiftNotices: dismissPastNotices(pastShiftNotices, shiftId, nowIso()),
      })),

    applyPastCalendarTimes(noticeId) {
      const { shifts, pastShiftNotices } = get();
      const notice = pastShiftNotices.find(({ id }) => id === noticeId);
      if (!notice) return;
      const now = nowIso();
      set({
        shifts: shifts.map((shift) =>
          shift.id === notice.shiftId ? takePastCalendarTimes(shift, notice, now) : shift,
        ),
        pastShiftNotices: dismissPastNotices(pastShiftNotices, notice.shiftId, now),
      });
    },

    reopenPastShiftNotices: (noticeIds) =>
      set(({ pastShiftNotices }) => ({
        pastShiftNotices: pastShiftNotices.map((notice) => {
          if (!noticeIds.includes(notice.id)) return notice;
          const { dismissedAt: _reopened, ...open } = notice;
          return open;
        }),
      })),
  };
};
