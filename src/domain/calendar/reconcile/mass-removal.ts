import { CALENDAR_POLICY, type MassRemovalGuardPolicy } from '../policy';
import {
  mirrorKeyOf,
  type CalendarMirror,
  type MirrorRelease,
  type SnapshotCalendar,
} from './mirror-records';
import type { GuardVerdict } from './sync-records';

export const MASS_REMOVAL_GUARD = CALENDAR_POLICY.sync.massRemoval;

/**
 * Whether so many missing events can be believed. A source that answers with an empty calendar
 * must not cancel a month of work, so the user is asked when most events vanish together.
 */
export function guardVerdict(
  removals: number,
  mirrored: number,
  release: MirrorRelease | undefined,
  policy: MassRemovalGuardPolicy = MASS_REMOVAL_GUARD,
): GuardVerdict {
  if (release !== undefined) return release;
  const most = removals >= policy.minRemovals && removals > mirrored * policy.maxShare;
  return most ? 'hold' : 'apply';
}

/** Writes down the user's answer; the next complete read of the calendar acts on it. */
export function releaseMirrorHold(
  mirror: readonly CalendarMirror[],
  calendar: SnapshotCalendar,
  release: MirrorRelease,
): CalendarMirror[] {
  const key = mirrorKeyOf(calendar);
  return mirror.map((record) =>
    record.hold !== undefined && mirrorKeyOf(record) === key
      ? { ...record, hold: { ...record.hold, release } }
      : record,
  );
}

/** The calendars that wait for the user's answer. */
export function heldCalendars(mirror: readonly CalendarMirror[]): CalendarMirror[] {
  return mirror.filter(({ hold }) => hold !== undefined && hold.release === undefined);
}
