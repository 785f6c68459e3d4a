import { eventKey, type CalendarEvent } from '../../records/calendar-event';
import type { CandidateShift } from '../../records/candidate-shift';
import { assertNever } from '../../values/result';
import type { FrozenPastPolicy } from '../policy';
import { restoredToReview } from './candidates';
import { isFrozen } from './frozen-past';
import { mirroredEventOf } from './mirror-records';
import type { EventEvaluation } from './sync-records';

/** The candidate after its event was fetched again, or nothing when it stays as it is. */
export function reconcileCandidate(
  candidate: CandidateShift,
  event: CalendarEvent,
  now: string,
  frozenPast: FrozenPastPolicy,
  evaluate: (event: CalendarEvent) => EventEvaluation,
): CandidateShift | undefined {
  const isPast = (judged: CalendarEvent) => isFrozen(mirroredEventOf(judged), now, frozenPast);
  const cancelled = event.status === 'cancelled';
  // Another copy is news even when it is as old: the candidate follows that one from now on.
  const unchanged =
    eventKey(event) === eventKey(candidate.event) && event.updated === candidate.event.updated;
  switch (candidate.status) {
    case 'accepted':
      return undefined;
    case 'ignored': {
      if (candidate.ignoredBy !== 'detection' || cancelled || isPast(event)) return undefined;
      const verdict = evaluate(event);
      if (verdict.isCandidate) return backInReview(candidate, event, verdict);
      return unchanged ? undefined : setAside(candidate, event, verdict);
    }
    case 'pending': {
      if (cancelled) {
        return isPast(candidate.event) ? undefined : { ...candidate, event, status: 'removed' };
      }
      if (unchanged && candidate.inference?.assignmentBlock !== true) return undefined;
      // What was missed stays as it was, unless it is to take place once more.
      if (isPast(candidate.event) && isPast(event)) return undefined;
      const verdict = evaluate(event);
      return verdict.isCandidate
        ? backInReview(candidate, event, verdict)
        : setAside(candidate, event, verdict);
    }
    case 'removed': {
      if (cancelled || isPast(event)) return undefined;
      const verdict = evaluate(event);
      return verdict.isCandidate ? backInReview(candidate, event, verdict) : undefined;
    }
    default:
      return assertNever(candidate.status, `Unknown candidate status ${candidate.status}`);
  }
}

function backInReview(
  candidate: CandidateShift,
  event: CalendarEvent,
  { score, reasons, inference }: EventEvaluation,
): CandidateShift {
  return {
    ...restoredToReview(candidate),
    event,
    score,
    reasons,
    ...(inference !== undefined && { inference }),
  };
}

function setAside(
  candidate: CandidateShift,
  event: CalendarEvent,
  { reasons }: EventEvaluation,
): CandidateShift {
  return { ...candidate, event, status: 'ignored', ignoredBy: 'detection', reasons };
}

/** The candidate after its event vanished, or nothing when it stays as it is. */
export function withdrawnCandidate(
  candidate: CandidateShift,
  now: string,
  frozenPast: FrozenPastPolicy,
): CandidateShift | undefined {
  if (candidate.status !== 'pending') return undefined;
  if (isFrozen(mirroredEventOf(candidate.event), now, frozenPast)) return undefined;
  return { ...candidate, status: 'removed' };
}
