import {
  advanceConnection,
  connectionSnapshotOf,
  syncDue,
  type ConnectionEvent,
  type ConnectionSnapshot,
} from '@/domain/calendar/connection/connection-state';
import { calendarKindOf } from '@/domain/calendar/providers/calendar-kinds';
import { heldCalendars } from '@/domain/calendar/review/held-calendars';
import type {
  CalendarBackoff,
  CalendarConnectionState,
} from '@/domain/records/calendar-connection';
import type { CalendarProviderId } from '@/domain/records/calendar-event';
import { clock } from '@/platform/clock';
import { useStore } from '@/store/store';
import { reportHandled } from '../error-reports/reporter';

type StoredSource = {
  readonly provider: CalendarProviderId | null;
  readonly state?: CalendarConnectionState;
  readonly backoff?: CalendarBackoff;
};

/** Spreads the next tries of phones that failed together. */
export const random = { unit: () => Math.random() };

/**
 * What an event makes of a stored source, to be merged into it: without a back-off, the stored one
 * has to go. Reports when the source gets into trouble.
 */
export function transition(
  source: StoredSource,
  event: ConnectionEvent,
): { state: CalendarConnectionState; backoff: CalendarBackoff | undefined } {
  const before = connectionSnapshotOf(source);
  const context = { nowMs: clock.now().getTime(), jitter: random.unit() };
  const after = advanceConnection(before, event, context);
  reportConnectionTransition(source.provider, event, before, after);
  return { state: after.state, backoff: after.backoff };
}

export function isSyncDue(source: StoredSource): boolean {
  return syncDue(connectionSnapshotOf(source), clock.now().getTime());
}

/** The states in which no sync runs until the user does something. */
const STOPS: Partial<Record<CalendarConnectionState, 'info' | 'warning'>> = {
  paused: 'info',
  needs_reauth: 'warning',
  consent_blocked: 'warning',
};

export function reportConnectionTransition(
  source: CalendarProviderId | null,
  event: ConnectionEvent,
  before: ConnectionSnapshot,
  after: ConnectionSnapshot,
): void {
  const kind = calendarKindOf(source);
  const report = (message: string, level: 'info' | 'warning', detail: object) =>
    reportHandled(new Error(message), {
      area: 'calendarSync',
      level,
      detail: { provider: kind?.reportedAs ?? 'unknown', ...detail },
    });

  if (event.type === 'sync_failed') {
    const { kind: failure } = event.error;
    const isFeedUnreachable = failure === 'network' && kind?.access === 'link';
    report(`Calendar sync failed: ${failure}`, 'warning', {
      event: isFeedUnreachable ? 'icsFetch' : 'providerFailure',
      operation: failure,
    });
  }
  if (after.backoff && !before.backoff) {
    const { failures } = after.backoff;
    report('Calendar sync backing off', 'warning', { event: 'backoff', attempts: failures });
  }
  const stop = STOPS[after.state];
  if (stop && after.state !== before.state) {
    const detail = { event: 'paused', operation: after.state };
    report(`Calendar sync paused: ${after.state}`, stop, detail);
  }
}

/** Runs a change of the store, and reports when calendars wait for the user's answer since. */
export function reportingNewHolds<T>(change: () => T): T {
  const countHeld = () => heldCalendars(useStore.getState().calendarMirror).length;
  const before = countHeld();
  const result = change();
  const count = countHeld() - before;
  if (count > 0) {
    reportHandled(new Error('Calendar mass removal held for review'), {
      area: 'calendarSync',
      level: 'info',
      detail: { event: 'massRemovalHold', count },
    });
  }
  return result;
}
