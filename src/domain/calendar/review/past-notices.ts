import type { CalendarEvent } from '../../records/calendar-event';
import type { MirroredEvent } from '../../records/calendar-mirror';
import type {
  PastShiftCalendarValues,
  PastShiftChange,
  PastShiftNotice,
} from '../../records/past-shift-notice';
import type { Shift, ShiftEditableField, ShiftSourceField } from '../../records/shift';
import { isAwaitingConfirmation } from '../../shifts/confirmation';
import { followType } from '../../shifts/one-job';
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
 * The notices without those that are open and no longer true. The calendar may have gone back to
 * the shift's own times, or to others of which it told before: then those are offered again. What
 * leaves the list is told once more when it happens again.
 */
export function withoutOutdatedNotices(
  notices: readonly PastShiftNotice[],
  { pastNotices = [], settledPastShifts = [] }: SyncPatch,
): PastShiftNotice[] {
  const settled = new Set(settledPastShifts.map(({ shiftId, change }) => `${change} ${shiftId}`));
  const told = new Set(notices.map(({ id }) => id));
  const changed = new Map(
    pastNotices
      .filter(({ change }) => change === 'changed')
      .map((notice) => [notice.shiftId, notice.id]),
  );
  return notices.filter(({ change, dismissedAt, id, shiftId }) => {
    if (dismissedAt !== undefined) return true;
    if (settled.has(`${change} ${shiftId}`)) return false;
    const current = changed.get(shiftId);
    if (current === undefined || current === id) return true;
    // An event that changed is there. Of several changes, the newest is shown.
    return change === 'changed' && !told.has(current);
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

/** Whether the calendar has moved a past shift to a time that is still to come: no shift tells of it. */
export function movedAhead(notice: PastShiftNotice, shift: Shift, now: Date): boolean {
  const { calendar } = notice;
  if (calendar === undefined || !offersCalendarTimes(notice, shift)) return false;
  return Date.parse(calendar.end) > now.getTime();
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
  return followType(shift, {
    ...withSourceDates(shift, calendar.dates),
    start: calendar.start,
    end: calendar.end,
    userEditedFields: [...edited],
    userEditedAt: at,
    updatedAt: at,
  });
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

/** What notices may have told of a past shift and its event no longer says. */
export function settledPastChanges(
  shift: Shift,
  event: CalendarEvent,
  lastSeen: MirroredEvent | undefined,
  policy: PastChangeNoticePolicy = DEFAULT_PAST_CHANGE_NOTICE_POLICY,
): PastShiftChange[] {
  if (event.status === 'cancelled') return [];
  const calendar = valuesOf(mirroredEventOf(event));
  // An event that the mirror doesn't have was gone.
  const isBack = lastSeen === undefined;
  const changed = isBack ? [] : changedFields(lastSeen, calendar, policy);
  const isNews = isBack || changed.length > 0;
  const isAsRecorded = isNews && !needsTelling(shift, calendar, changed, policy);
  return [...(isAsRecorded ? ['changed' as const] : []), ...(isBack ? ['cancelled' as const] : [])];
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
    (field) => !SAME[field](own, calendar) && (changed.includes(field) || !edited.has(field)),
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
