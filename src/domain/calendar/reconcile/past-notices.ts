import type { PastShiftNotice } from '../../records/past-shift-notice';
import type { Shift } from '../../records/shift';
import { notAmong } from '../../values/merge-by-id';
import { lastById } from './last-by-id';
import { SAME, shiftValues, valuesOf, withSourceDates } from './source-fields';
import type { SyncPatch } from './sync-records';

/** The stored notices and the new ones; what was told once, dismissed or not, is not told again. */
export function mergePastNotices(
  existing: readonly PastShiftNotice[],
  incoming: readonly PastShiftNotice[],
): PastShiftNotice[] {
  return [...existing, ...lastById(notAmong(incoming, existing))];
}

/**
 * Dismisses the notices that offer times which the calendar has taken back. It may have gone back
 * to the shift's own times, or to others of which it told before: then those are offered again.
 */
export function dismissOutdatedNotices(
  notices: readonly PastShiftNotice[],
  { pastNotices = [], settledPastShifts = [] }: SyncPatch,
): PastShiftNotice[] {
  const settledAt = new Map(settledPastShifts.map(({ shiftId, at }) => [shiftId, at]));
  const told = new Set(notices.map(({ id }) => id));
  const toldAgain = new Map(
    pastNotices
      .filter(({ id, change }) => change === 'changed' && told.has(id))
      .map((notice) => [notice.shiftId, notice]),
  );
  return notices.map((notice) => {
    const { change, dismissedAt, id, shiftId } = notice;
    if (change !== 'changed' || dismissedAt !== undefined) return notice;
    const current = toldAgain.get(shiftId);
    const outdatedAt =
      current !== undefined && current.id !== id ? current.raisedAt : settledAt.get(shiftId);
    return outdatedAt === undefined ? notice : { ...notice, dismissedAt: outdatedAt };
  });
}

/** The newest open notice of each shift. */
export function activePastNotices(notices: readonly PastShiftNotice[]): PastShiftNotice[] {
  const active = new Map<string, PastShiftNotice>();
  for (const notice of notices) {
    if (notice.dismissedAt !== undefined) continue;
    const other = active.get(notice.shiftId);
    if (other === undefined || Date.parse(notice.raisedAt) >= Date.parse(other.raisedAt)) {
      active.set(notice.shiftId, notice);
    }
  }
  return [...active.values()];
}

export function dismissPastNotices(
  notices: readonly PastShiftNotice[],
  shiftId: string,
  dismissedAt: string,
): PastShiftNotice[] {
  return notices.map((notice) =>
    notice.shiftId === shiftId && notice.dismissedAt === undefined
      ? { ...notice, dismissedAt }
      : notice,
  );
}

/** Whether the user can still take the calendar's times into the shift. */
export function offersCalendarTimes(notice: PastShiftNotice, shift: Shift): boolean {
  if (notice.change !== 'changed' || notice.calendar === undefined) return false;
  const calendar = valuesOf(notice.calendar);
  const own = shiftValues(shift, new Set(shift.userEditedFields));
  return !SAME.start(own, calendar) || !SAME.end(own, calendar);
}

export function takePastCalendarTimes(shift: Shift, notice: PastShiftNotice, at: string): Shift {
  const { calendar } = notice;
  if (calendar === undefined || notice.shiftId !== shift.id) return shift;
  if (!offersCalendarTimes(notice, shift)) return shift;
  return {
    ...withSourceDates(shift, calendar.dates),
    start: calendar.start,
    end: calendar.end,
    userEditedFields: [...new Set([...(shift.userEditedFields ?? []), 'start', 'end'] as const)],
    userEditedAt: at,
    updatedAt: at,
  };
}
