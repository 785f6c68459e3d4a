/*
 * Builds candidates from evaluated events, turns candidates into shifts and moves candidates
 * between ignored and pending. Review and automatic adding both go through the same conversion, so
 * their shifts get ids and source fields in the same way. The functions return new objects and
 * leave storing them to the caller.
 */
import { eventKey, type CalendarEvent } from '../../records/calendar-event';
import type { CandidateShift } from '../../records/candidate-shift';
import type { Shift } from '../../records/shift';
import type { ShiftInference } from '../../records/shift-inference';
import { confidentShiftFields } from '../auto-add';
import { eventAllDayRange } from '../shift-days';
import type { EventEvaluation, RunContext } from './sync-records';

export function toCandidate(
  event: CalendarEvent,
  verdict: EventEvaluation,
  context: RunContext,
): CandidateShift {
  // The inference key is left out, not set to undefined, when detection gave none.
  return {
    id: context.createId('cand'),
    event,
    score: verdict.score,
    reasons: verdict.reasons,
    ...(verdict.inference !== undefined && { inference: verdict.inference }),
    status: 'pending',
    discoveredAt: context.now,
  };
}

/** The type, hospital and assignment that were inferred without a doubt. */
export function inferredShiftFields(
  inference: ShiftInference | undefined,
): Pick<Shift, 'type' | 'hospitalId' | 'assignmentId'> {
  return confidentShiftFields(inference);
}

/** The id follows from the event alone, so that one event never becomes two shifts. */
export function shiftIdOf(event: Pick<CalendarEvent, 'provider' | 'externalId'>): string {
  // Event abc from google gives shift_google_abc. The calendar is not part of the id, so copies
  // with the same externalId in two calendars of one provider share it.
  return `shift_${event.provider}_${event.externalId}`;
}

/** The shift of an accepted candidate; `extra` holds over what the event and detection say. */
export function candidateToShift(
  candidate: CandidateShift,
  confirmedAt: string,
  extra: Partial<Shift> = {},
): Shift {
  const { event } = candidate;
  const dates = eventAllDayRange(event);
  // The order of the spreads matters: inferred fields come after those of the event, and extra
  // comes last. That is how the auto-adder's origin replaces calendar_review.
  return {
    id: shiftIdOf(event),
    title: event.title,
    start: event.start,
    end: event.end,
    ...(event.location !== undefined && { location: event.location }),
    source: event.provider,
    externalId: event.externalId,
    calendarId: event.calendarId,
    sourceLinks: [eventKey(event)],
    ...(dates !== undefined && { sourceDates: dates }),
    origin: 'calendar_review',
    confirmedAt,
    createdAt: confirmedAt,
    updatedAt: confirmedAt,
    ...inferredShiftFields(candidate.inference),
    ...extra,
  };
}

/**
 * The mark 'user' makes the choice last: reconcileCandidate re-evaluates only ignored candidates
 * marked 'detection'.
 */
export function ignoredByUser(candidate: CandidateShift): CandidateShift {
  return { ...candidate, status: 'ignored', ignoredBy: 'user' };
}

export function restoredToReview(candidate: CandidateShift): CandidateShift {
  // A pending candidate must not keep the mark of who ignored it, so the key is removed.
  const { ignoredBy: _forgotten, ...rest } = candidate;
  return { ...rest, status: 'pending' };
}
