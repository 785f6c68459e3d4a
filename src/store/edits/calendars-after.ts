import { withoutCursors } from '@/domain/calendar/connection/listing-cursors';
import { mirrorAfterMerge } from '@/domain/calendar/merged-shifts';
import type { Timestamp } from '@/domain/values/timestamp';
import type { StoreState } from '../state';

/**
 * Has the next calendar run look for the events of shifts that came or changed otherwise than by a
 * calendar: of what happened to them meanwhile, nothing was made.
 */
export function calendarsAfter(
  before: StoreState,
  after: StoreState,
  now: Timestamp,
): Partial<Pick<StoreState, 'calendar' | 'calendarMirror'>> {
  const calendarMirror = mirrorAfterMerge(before, after, now);
  if (calendarMirror === before.calendarMirror) return {};
  return { calendar: withoutCursors(before.calendar), calendarMirror };
}
