/*
 * Decides which new candidates become shifts without review, and notices when such a shift later
 * loses its footing. An adder is built once per run from the stored state and then called per
 * candidate; it shares its taken ids and times across those calls, so an earlier candidate can
 * block a later one. The stored candidate carries the autoAdded mark, which the confidence check
 * needs to recognise its own.
 */
import type { CalendarEvent } from '../../records/calendar-event';
import type { CandidateShift } from '../../records/candidate-shift';
import type { Shift } from '../../records/shift';
import {
  acceptedSeriesKeys,
  CONFIDENCE_DROPPED_REASON,
  demotesAutoAddedShift,
  isAwaitingConfirmation,
  qualifiesForAutoAdd,
} from '../auto-add';
import type { AutoAddPolicy, FrozenPastPolicy } from '../policy';
import { candidateToShift } from './candidates';
import { isFrozen } from './frozen-past';
import { mirroredEventOf } from './mirror-records';
import type { EventEvaluation, SyncState } from './sync-records';

/** Gives the shift that a new candidate becomes without review, if it may. */
export type AutoAdder = (candidate: CandidateShift) => Shift | undefined;

/** Leaves every candidate to the user. */
export const REVIEW_ONLY: AutoAdder = () => undefined;

/** The adder of one run. It remembers what it added, so that no two of its shifts overlap. */
export function autoAdderFor(
  state: Pick<SyncState, 'candidates' | 'shifts'>,
  switchedOn: boolean,
  now: string,
  frozenPast: FrozenPastPolicy,
  policy: AutoAddPolicy,
  ruleAnchor?: (event: CalendarEvent) => boolean,
): AutoAdder {
  if (!switchedOn || !policy.enabled) return REVIEW_ONLY;
  const series = acceptedSeriesKeys(state.candidates, state.shifts);
  // Deleted shifts count here, so an event whose shift was deleted isn't added again under the
  // same id.
  const takenIds = new Set(state.shifts.map(({ id }) => id));
  // Only living shifts occupy time; a deleted one leaves its hours free.
  const times = state.shifts.filter(({ deletedAt }) => deletedAt === undefined).map(timesOf);
  return (candidate) => {
    if (!qualifiesForAutoAdd(candidate, series, policy, ruleAnchor)) return undefined;
    if (isFrozen(mirroredEventOf(candidate.event), now, frozenPast)) return undefined;
    // candidateToShift stamps confirmedAt, but nobody has confirmed this shift, so it is taken off
    // again. createdAt and updatedAt keep the time of the run.
    const { confirmedAt: _unconfirmed, ...shift } = candidateToShift(candidate, now, {
      origin: 'calendar_auto',
    });
    const own = timesOf(shift);
    // A clash leaves the candidate to the user. Ids and times are recorded only after this check,
    // so a refused candidate blocks nothing.
    if (takenIds.has(shift.id) || times.some((other) => overlap(own, other))) return undefined;
    takenIds.add(shift.id);
    times.push(own);
    return shift;
  };
}

type Times = { startMs: number; endMs: number };

function timesOf({ start, end }: Pick<Shift, 'start' | 'end'>): Times {
  return { startMs: Date.parse(start), endMs: Date.parse(end) };
}

/**
 * The ends are exclusive: 07:00 to 19:00 and 19:00 to 07:00 the next day don't overlap, while a
 * start at 18:59 would.
 */
function overlap(a: Times, b: Times): boolean {
  return a.startMs < b.endMs && b.startMs < a.endMs;
}

export function autoAcceptedCandidate(candidate: CandidateShift, at: string): CandidateShift {
  return { ...candidate, status: 'accepted', autoAdded: { at } };
}

/**
 * The candidate of an automatically added shift that no longer looks like one, or nothing. The
 * shift stays: the user decides.
 */
export function confidenceDrop(
  shift: Shift,
  candidate: CandidateShift | undefined,
  event: CalendarEvent,
  evaluate: (event: CalendarEvent) => EventEvaluation,
  now: string,
  policy: AutoAddPolicy,
): CandidateShift | undefined {
  // demotedAt makes this a one-time notice: once set, later runs return nothing here.
  if (candidate?.autoAdded === undefined || candidate.autoAdded.demotedAt !== undefined) {
    return undefined;
  }
  if (event.status === 'cancelled' || !isAwaitingConfirmation(shift)) return undefined;
  const { score, reasons, inference } = evaluate(event);
  if (!demotesAutoAddedShift(shift, score, policy)) return undefined;
  // The status is carried over unchanged. The earlier inference stays when the new evaluation has
  // none.
  return {
    ...candidate,
    event,
    score,
    reasons: [CONFIDENCE_DROPPED_REASON, ...reasons],
    ...(inference !== undefined && { inference }),
    autoAdded: { ...candidate.autoAdded, demotedAt: now },
  };
}
