import type { CalendarEvent } from '../../records/calendar-event';
import type { MirroredEvent } from '../../records/calendar-mirror';
import type { PastShiftCalendarValues, PastShiftNotice } from '../../records/past-shift-notice';
import type { Shift, ShiftEditableField, ShiftSourceField } from '../../records/shift';
import { isAwaitingConfirmation } from '../../shifts/confirmation';
import { lastById, notAmong } from '../../values/merge-by-id';
import { mirroredEventOf } from '../calendar-mirror';
import { DEFAULT_PAST_CHANGE_NOTICE_POLICY, type PastChangeNoticePolicy } from '../policy';
import type { SyncPatch } from '../sync-records';
import {
  SAME,
  shiftValues,
  SOURCE_FIELDS,
  valuesOf,
  withSourceDates,
  type SourceValues,
} from './source-conflicts';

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
  const edited = new Set<ShiftEditableField>(shift.userEditedFields);
  for (const field of ['start', 'end'] as const) {
    // A shift covers whole days only while its times are the calendar's, and lasts 48 hours else.
    if (calendar.dates) edited.delete(field);
    else edited.add(field);
  }
  return {
    ...withSourceDates(shift, calendar.dates),
    start: calendar.start,
    end: calendar.end,
    userEditedFields: [...edited],
    userEditedAt: at,
    updatedAt: at,
  };
}

/** Tells that the event of a past shift is gone. */
export function cancelledPastNotice(shift: Shift, raisedAt: string): PastShiftNotice | undefined {
  if (shift.deletedAt !== undefined || isAwaitingConfirmation(shift)) return undefined;
  return {
    id: `past_${shift.id}_cancelled`,
    shiftId: shift.id,
    change: 'cancelled',
    fields: [],
    record: recordOf(shift),
    raisedAt,
  };
}

/** Tells that the event of a past shift changed since it was last seen. */
export function pastChangeNotice(
  shift: Shift,
  event: CalendarEvent,
  lastSeen: MirroredEvent | undefined,
  raisedAt: string,
  policy: PastChangeNoticePolicy = DEFAULT_PAST_CHANGE_NOTICE_POLICY,
): PastShiftNotice | undefined {
  if (lastSeen === undefined) return undefined;
  if (event.status === 'cancelled') return cancelledPastNotice(shift, raisedAt);
  if (shift.deletedAt !== undefined || isAwaitingConfirmation(shift)) return undefined;

  const mirrored = mirroredEventOf(event);
  const calendar = valuesOf(mirrored);
  const changed = changedFields(lastSeen, calendar, policy);
  if (changed.length === 0 || !needsTelling(shift, calendar, changed, policy)) return undefined;

  const watched = watchedFields(policy);
  const state = watched.map((field) => `_${field}=${stateOf(calendar, field)}`).join('');
  const { externalId: _id, iCalUID: _uid, clock: _clock, ...values } = mirrored;
  return {
    id: `past_${shift.id}_changed${state}`,
    shiftId: shift.id,
    change: 'changed',
    fields: changed,
    calendar: values,
    record: recordOf(shift),
    raisedAt,
  };
}

/** Whether the event of a past shift changed to where nothing is left to tell. */
export function settlesPastNotices(
  shift: Shift,
  event: CalendarEvent,
  lastSeen: MirroredEvent | undefined,
  policy: PastChangeNoticePolicy = DEFAULT_PAST_CHANGE_NOTICE_POLICY,
): boolean {
  if (lastSeen === undefined || event.status === 'cancelled') return false;
  const calendar = valuesOf(mirroredEventOf(event));
  const changed = changedFields(lastSeen, calendar, policy);
  return changed.length > 0 && !needsTelling(shift, calendar, changed, policy);
}

function watchedFields({ fields }: PastChangeNoticePolicy): ShiftSourceField[] {
  return SOURCE_FIELDS.filter((field) => fields.includes(field));
}

function changedFields(
  lastSeen: MirroredEvent,
  calendar: SourceValues,
  policy: PastChangeNoticePolicy,
): ShiftSourceField[] {
  const seen = valuesOf(lastSeen);
  return watchedFields(policy).filter((field) => !SAME[field](seen, calendar));
}

/**
 * The shift differs in what changed now, or still in what changed before and only partly went
 * back. A field that the user edited differs because the user wants it to.
 */
function needsTelling(
  shift: Shift,
  calendar: SourceValues,
  changed: readonly ShiftSourceField[],
  policy: PastChangeNoticePolicy,
): boolean {
  const edited: ReadonlySet<string> = new Set(shift.userEditedFields);
  const own = shiftValues(shift, edited);
  return watchedFields(policy).some(
    (field) =>
      !SAME[field](own, calendar) && (changed.includes(field) || !edited.has(field)),
  );
}

/** How a notice's id names the calendar's new value. */
function stateOf(calendar: SourceValues, field: ShiftSourceField): string | number {
  if (field === 'title') return calendar.title;
  if (field === 'location') return calendar.location ?? '';
  return calendar.days?.[field] ?? Date.parse(calendar[field]);
}

function recordOf({ title, start, end, location, sourceDates }: Shift): PastShiftCalendarValues {
  return {
    title,
    start,
    end,
    ...(sourceDates !== undefined && { dates: sourceDates }),
    ...(location !== undefined && { location }),
  };
}
