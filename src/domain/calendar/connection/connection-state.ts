import { z } from 'zod';
import { DAY_MS } from '../../dates/durations';
import {
  CalendarBackoffSchema,
  CalendarConnectionStateSchema,
  type CalendarBackoff,
  type CalendarConnectionState,
} from '../../records/calendar-connection';
import type { CalendarProviderId } from '../../records/calendar-event';
import { CALENDAR_POLICY, type ConnectionBackoffPolicy } from '../policy';
import { backoffDelayMs } from './connection-backoff';
import { SourceErrorSchema, type SourceError } from './source-errors';

/** The part of a connection that its state machine reads and writes. */
export const ConnectionSnapshotSchema = z.object({
  state: CalendarConnectionStateSchema,
  backoff: CalendarBackoffSchema.optional(),
});
export type ConnectionSnapshot = z.infer<typeof ConnectionSnapshotSchema>;

/** What happened to a source. */
export const ConnectionEventSchema = z.discriminatedUnion('type', [
  z.object({ type: z.literal('connected') }),
  z.object({ type: z.literal('sync_started') }),
  z.object({ type: z.literal('sync_succeeded') }),
  z.object({ type: z.literal('sync_failed'), error: SourceErrorSchema }),
  z.object({ type: z.literal('disconnected') }),
  z.object({ type: z.literal('paused') }),
  z.object({ type: z.literal('resumed') }),
]);
export type ConnectionEvent = z.infer<typeof ConnectionEventSchema>;

/** The time and the random share of the back-off, which the state machine doesn't take itself. */
export const ConnectionContextSchema = z.object({
  nowMs: z.number(),
  jitter: z.number().min(0).max(1),
});
export type ConnectionContext = z.infer<typeof ConnectionContextSchema>;

/** The fields that tell the state of a stored source. */
type ConnectionRecord = {
  readonly provider?: CalendarProviderId | null;
  readonly state?: CalendarConnectionState;
  readonly backoff?: CalendarBackoff;
};

export function canSync(state: CalendarConnectionState): boolean {
  return state === 'connected' || state === 'syncing' || state === 'error' || state === 'degraded';
}

export function canRenewPush(state: CalendarConnectionState): boolean {
  return state === 'connected' || state === 'syncing' || state === 'error';
}

export function needsReconnect(state: CalendarConnectionState): boolean {
  return state === 'needs_reauth' || state === 'consent_blocked';
}

export function connectionStateOf(record: ConnectionRecord): CalendarConnectionState {
  if (!record.provider) return 'disconnected';
  return record.state ?? 'connected';
}

export function connectionSnapshotOf(record: ConnectionRecord): ConnectionSnapshot {
  return withBackoffOf(record, connectionStateOf(record));
}

/** No source waits longer: a later time was written while the phone's date lay in the future. */
const LONGEST_WAIT_MS = DAY_MS;

/**
 * Whether a run may start now. A run that was cut short leaves its source `syncing`, which
 * therefore counts as due.
 */
export function syncDue(snapshot: ConnectionSnapshot, nowMs: number): boolean {
  if (!canSync(snapshot.state)) return false;
  const waitMs = Date.parse(snapshot.backoff?.retryAt ?? '') - nowMs;
  return !(waitMs > 0 && waitMs <= LONGEST_WAIT_MS);
}

/** The state of a source after an event. An event that means nothing to a state changes nothing. */
export function advanceConnection(
  snapshot: ConnectionSnapshot,
  event: ConnectionEvent,
  context: ConnectionContext,
  policy: ConnectionBackoffPolicy = CALENDAR_POLICY.sync.backoff,
): ConnectionSnapshot {
  const { state } = snapshot;
  switch (event.type) {
    case 'connected':
    case 'disconnected':
      return { state: event.type };
    case 'paused':
      return state === 'disconnected' || state === 'paused'
        ? snapshot
        : withBackoffOf(snapshot, 'paused');
    case 'resumed':
      return state === 'paused' ? withBackoffOf(snapshot, 'connected') : snapshot;
    case 'sync_started':
      return canSync(state) ? withBackoffOf(snapshot, 'syncing') : snapshot;
    case 'sync_succeeded':
      return canSync(state) ? { state: 'connected' } : snapshot;
    case 'sync_failed':
      return canSync(state)
        ? afterFailure(snapshot.backoff?.failures ?? 0, event.error, context, policy)
        : snapshot;
  }
}

export function nextConnectionState(
  state: CalendarConnectionState,
  event: ConnectionEvent,
): CalendarConnectionState {
  return advanceConnection({ state }, event, { nowMs: 0, jitter: 0 }).state;
}

function withBackoffOf(
  record: { readonly backoff?: CalendarBackoff },
  state: CalendarConnectionState,
): ConnectionSnapshot {
  return record.backoff === undefined ? { state } : { state, backoff: record.backoff };
}

function afterFailure(
  earlierFailures: number,
  error: SourceError,
  context: ConnectionContext,
  policy: ConnectionBackoffPolicy,
): ConnectionSnapshot {
  const failures = earlierFailures + 1;
  const attempt = failures - policy.degradedAfterFailures + 1;
  switch (error.kind) {
    case 'auth_expired':
    case 'auth_revoked':
      return { state: 'needs_reauth' };
    case 'consent_blocked':
      return { state: 'consent_blocked' };
    case 'calendar_gone':
    case 'forbidden':
      return { state: 'error' };
    case 'network':
    case 'bad_response': {
      if (attempt < 1) return { state: 'error', backoff: { failures } };
      const delayMs = backoffDelayMs(attempt, context.jitter, policy);
      return degraded(failures, new Date(context.nowMs + delayMs));
    }
    case 'rate_limited': {
      const delayMs = backoffDelayMs(Math.max(1, attempt), context.jitter, policy);
      const asked = new Date(context.nowMs + Math.max(error.retryAfterMs ?? 0, delayMs));
      // A source can name a wait that ends after the last date there is; then ours holds.
      const writable = !Number.isNaN(asked.getTime());
      return degraded(failures, writable ? asked : new Date(context.nowMs + delayMs));
    }
  }
}

function degraded(failures: number, retryAt: Date): ConnectionSnapshot {
  return { state: 'degraded', backoff: { failures, retryAt: retryAt.toISOString() } };
}
