import { eventKey, type CalendarEvent } from '../../records/calendar-event';
import type { CandidateShift } from '../../records/candidate-shift';
import type { Shift } from '../../records/shift';
import { isAwaitingConfirmation } from '../../shifts/confirmation';
import { assertNever } from '../../values/result';
import { CONFIDENCE_DROPPED_REASON, demotesAutoAddedShift } from '../auto-add';
import { isFrozenEvent } from '../frozen-past';
import type { AutoAddPolicy, FrozenPastPolicy } from '../policy';
import {
  opensSuggestion,
  reconcileAssignmentSuggestion,
  toAssignmentSuggestion,
} from '../review/assignment-suggestions';
import { restoredToReview, toCandidate } from '../review/candidates';
import { isUnchanged } from '../review/source-conflicts';
import type { EventEvaluation } from '../sync-records';
import type { EventGroup } from './copies/event-groups';
import type { SyncRun } from './sync-run';

/** An event without a shift: it may wait for review, or look like a whole assignment. */
export function reviewEvent(
  run: SyncRun,
  group: EventGroup,
  known = run.stored.candidates.get(group.identity),
): void {
  const event = eventFor(run, known, group);
  if (event === undefined) return;
  const candidate = known === undefined ? discover(run, event) : followEvent(run, known, event);
  reviewAssignment(run, group, event, candidate);
}

/** An event whose shift is no more: that the user accepted it once says nothing now. */
export function reviewAgain(run: SyncRun, group: EventGroup): void {
  const known = run.stored.candidates.get(group.identity);
  const open =
    known?.status === 'accepted'
      ? // On other phones, too, the decision is older than that.
        ({ ...known, status: 'removed', userEditedAt: run.context.now } as const)
      : known;
  reviewEvent(run, group, open);
}

/** What waits for review keeps to its own event until another copy has news. */
function eventFor(
  { speakingCopy }: SyncRun,
  record: Pick<CandidateShift, 'event'> | undefined,
  group: EventGroup,
): CalendarEvent | undefined {
  if (record === undefined) return group.event;
  const own = eventKey(record.event);
  return (
    speakingCopy({ sourceLinks: [own] }, group) ??
    group.copies.find((copy) => eventKey(copy) === own)
  );
}

function followEvent(
  { changes, context, evaluateShift, policy }: SyncRun,
  known: CandidateShift,
  event: CalendarEvent,
): CandidateShift {
  const updated = reconcileCandidate(known, event, context.now, policy.frozenPast, evaluateShift);
  if (updated !== undefined) changes.updatedCandidates.push(updated);
  return updated ?? known;
}

function discover(run: SyncRun, event: CalendarEvent): CandidateShift | undefined {
  const { addAutomatically, changes, context, evaluateShift } = run;
  const verdict = evaluateShift(event);
  if (!verdict.isCandidate) return undefined;
  const found = toCandidate(event, verdict, context);
  const shift = addAutomatically(found);
  const candidate = shift === undefined ? found : autoAcceptedCandidate(found, context.now);
  if (shift !== undefined) changes.autoAddedShifts.push(shift);
  changes.newCandidates.push(candidate);
  return candidate;
}

function reviewAssignment(
  run: SyncRun,
  group: EventGroup,
  event: CalendarEvent,
  candidate: CandidateShift | undefined,
): void {
  const { changes, context, policy, readBlock, stored } = run;
  const known = stored.suggestions.get(group.identity);
  if (known !== undefined) {
    const updated = reconcileAssignmentSuggestion(
      known,
      eventFor(run, known, group) ?? event,
      context.now,
      policy.frozenPast,
      readBlock,
      stored.assignmentById,
    );
    if (updated !== undefined) changes.updatedSuggestions.push(updated);
    return;
  }
  if (event.status === 'cancelled' || !opensSuggestion(candidate)) return;
  const block = readBlock(event);
  if (block === undefined) return;
  changes.newSuggestions.push(toAssignmentSuggestion(event, block, context));
}

/** To accept what waits of another copy would make a second record of one event. */
export function withdrawFromReview(
  { changes, stored }: SyncRun,
  identities: Iterable<string>,
): void {
  for (const identity of identities) {
    const candidate = stored.candidates.get(identity);
    const suggestion = stored.suggestions.get(identity);
    if (candidate?.status === 'pending') {
      changes.updatedCandidates.push({ ...candidate, status: 'removed' });
    }
    if (suggestion?.status === 'pending') {
      changes.updatedSuggestions.push({ ...suggestion, status: 'removed' });
    }
  }
}

/** The candidate after its event was fetched again, or nothing when it stays as it is. */
function reconcileCandidate(
  candidate: CandidateShift,
  event: CalendarEvent,
  now: string,
  frozenPast: FrozenPastPolicy,
  evaluate: (event: CalendarEvent) => EventEvaluation,
): CandidateShift | undefined {
  const isPast = (judged: CalendarEvent) => isFrozenEvent(judged, now, frozenPast);
  const cancelled = event.status === 'cancelled';
  const unchanged = isUnchanged(event, candidate.event);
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
      // Also what is past: the user may have left its calendar for a while, and worked it.
      if (cancelled) return undefined;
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
  if (isFrozenEvent(candidate.event, now, frozenPast)) return undefined;
  return { ...candidate, status: 'removed' };
}

function autoAcceptedCandidate(candidate: CandidateShift, at: string): CandidateShift {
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
  if (candidate?.autoAdded === undefined || candidate.autoAdded.demotedAt !== undefined) {
    return undefined;
  }
  if (event.status === 'cancelled' || !isAwaitingConfirmation(shift)) return undefined;
  const { score, reasons, inference } = evaluate(event);
  if (!demotesAutoAddedShift(shift, score, policy)) return undefined;
  return {
    ...candidate,
    event,
    score,
    reasons: [CONFIDENCE_DROPPED_REASON, ...reasons],
    ...(inference !== undefined && { inference }),
    autoAdded: { ...candidate.autoAdded, demotedAt: now },
  };
}
