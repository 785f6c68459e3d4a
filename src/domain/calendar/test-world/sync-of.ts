import type { CalendarEvent } from '../../records/calendar-event';
import type { SnapshotCalendar } from '../../records/calendar-mirror';
import { reconcileCalendar } from '../reconcile-calendar';
import type { SyncPatch, SyncState } from '../sync-records';
import { contextAt, EVERY_EVENT_IS_A_SHIFT, NOW, snapshotOf, stateOf } from './records';

/** A run that read the calendars to their end, and of others what changed. */
export function syncOf(
  events: readonly CalendarEvent[],
  state: Partial<SyncState>,
  calendars: readonly SnapshotCalendar[],
  now: string = NOW,
): SyncPatch {
  const read = stateOf({ ...state, snapshot: snapshotOf(calendars) });
  return reconcileCalendar(events, read, contextAt(now), EVERY_EVENT_IS_A_SHIFT);
}
