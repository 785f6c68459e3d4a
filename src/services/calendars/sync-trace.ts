/*
 * Turns a finished or failed run into one debug entry: it gathers the events of all readings,
 * judges each against the state from before the run, and records verdicts, counts and duration in
 * `useCalendarDebug`.
 */
import { learnedDetector } from '@/domain/calendar/reconcile-ports';
import type { SyncPatch } from '@/domain/calendar/sync-records';
import type { SyncWindow } from '@/domain/records/calendar-mirror';
import { messageOf } from '@/domain/values/message-of';
import { toTimestamp } from '@/domain/values/timestamp';
import { clock } from '@/platform/clock';
import { detectionContextOf } from '@/store/detection-context';
import { createId } from '@/store/edits/records';
import type { StoreState } from '@/store/state';
import { uiReviewEnabled } from '../ui-review';
import { useCalendarDebug } from './calendar-debug';
import type { SourceReading } from './source-readings';

/**
 * Keeps what a run read and made of it. Every event is judged once more for that, so only builds
 * that are looked at by hand do it.
 */
export function recordTrace(run: {
  /**
   * Serves both as a label and as the start of the duration, so it has to come from the same clock
   * as `clock.now()`.
   */
  readonly startedAt: Date;
  /** The state that the run began with. */
  readonly before: StoreState;
  readonly window: SyncWindow;
  readonly readings: readonly SourceReading[];
  /**
   * Missing when the run failed before it had a result; the counts are then 0.
   */
  readonly patch?: SyncPatch;
  readonly error?: unknown;
}): void {
  if (!uiReviewEnabled) return;
  const { startedAt, before, window, readings, patch, error } = run;
  const { shifts, candidates } = before;
  const detect = learnedDetector(before.detectionLearning, before.extractionRules);
  const context = detectionContextOf(before);
  // Later entries win in a map, so an id held by both a candidate and a shift gives
  // `existing-shift`.
  const known = new Map([
    ...candidates.map(({ event }) => [event.externalId, 'known-candidate'] as const),
    ...shifts.map(({ externalId = '' }) => [externalId, 'existing-shift'] as const),
  ]);
  // A reading without a report adds no events.
  const events = readings.flatMap(({ report }) => report?.events ?? []);
  useCalendarDebug.getState().record({
    id: createId('trace'),
    startedAt: toTimestamp(startedAt),
    provider: before.calendar.provider,
    calendarIds: readings.flatMap(({ calendarIds }) => calendarIds),
    range: window,
    durationMs: clock.now().getTime() - startedAt.getTime(),
    fetched: events.length,
    newCandidates: patch?.newCandidates.length ?? 0,
    updatedShifts: patch?.updatedShifts.length ?? 0,
    notices: patch?.notices.length ?? 0,
    events: events.map((event) => {
      const { externalId, title, start, calendarId } = event;
      // Known events are judged too, because their score and reasons are recorded as well.
      const { isCandidate, score, reasons } = detect(event, context);
      const judged = isCandidate ? 'candidate' : 'rejected';
      // What was known before the run goes first: an event with a shift is `existing-shift` even
      // if the detector would now reject it.
      const verdict = known.get(externalId) ?? judged;
      return { externalId, title, start, calendarId, verdict, score, reasons };
    }),
    ...(error !== undefined && { error: messageOf(error) }),
  });
}
