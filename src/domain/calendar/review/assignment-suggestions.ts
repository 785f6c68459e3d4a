import type { Assignment } from '../../records/assignment';
import type { AssignmentSuggestion } from '../../records/assignment-suggestion';
import { eventKey, type CalendarEvent } from '../../records/calendar-event';
import type { CandidateShift } from '../../records/candidate-shift';
import type { ShiftInference } from '../../records/shift-inference';
import { allDayLastDate, eventAllDayRange } from '../../shifts/shift-days';
import { assertNever } from '../../values/result';
import type { DetectionContext } from '../detection/detection-context';
import { placeHospital } from '../detection/placement';
import { isFrozenEvent } from '../frozen-past';
import type { FrozenPastPolicy, PlacementPolicy } from '../policy';
import type { EventEvaluation, RunContext } from '../sync-records';
import { isUnchanged } from './source-conflicts';

/** First and last day, both included, as assignments have them. */
type AssignmentDates = Pick<Assignment, 'startDate' | 'endDate'>;

/** Whether an event without a suggestion may get one, given its candidate in shift review. */
export function opensSuggestion(candidate: CandidateShift | undefined): boolean {
  if (candidate === undefined) return true;
  switch (candidate.status) {
    case 'pending':
    case 'accepted':
      return false;
    case 'ignored':
      return candidate.ignoredBy === 'detection';
    case 'removed':
      return true;
    default:
      return assertNever(candidate.status, `Unknown candidate status ${candidate.status}`);
  }
}

export function toAssignmentSuggestion(
  event: CalendarEvent,
  evaluation: EventEvaluation,
  context: RunContext,
): AssignmentSuggestion {
  return {
    id: context.createId('asug'),
    event,
    ...readingOf(evaluation),
    status: 'pending',
    discoveredAt: context.now,
  };
}

/** The suggestion after its event was fetched again, or nothing when it stays as it is. */
export function reconcileAssignmentSuggestion(
  suggestion: AssignmentSuggestion,
  event: CalendarEvent,
  now: string,
  frozenPast: FrozenPastPolicy,
  readBlock: BlockReader,
  assignmentById: (id: string) => Assignment | undefined,
): AssignmentSuggestion | undefined {
  const isPast = (judged: CalendarEvent) => isFrozenEvent(judged, now, frozenPast);
  const cancelled = event.status === 'cancelled';
  switch (suggestion.status) {
    case 'accepted':
      if (isPast(suggestion.event) || isPast(event)) return undefined;
      return cancelled
        ? calledOff(suggestion)
        : followedByAssignment(suggestion, event, readBlock, assignmentById);
    case 'ignored':
      return undefined;
    case 'pending':
      if (cancelled) return isPast(event) ? undefined : { ...suggestion, event, status: 'removed' };
      if (isUnchanged(event, suggestion.event) || isPast(suggestion.event)) return undefined;
      return reread(suggestion, event, readBlock) ?? { ...suggestion, event, status: 'removed' };
    case 'removed':
      return cancelled ? undefined : reread(suggestion, event, readBlock);
    default:
      return assertNever(suggestion.status, `Unknown suggestion status ${suggestion.status}`);
  }
}

/** The suggestion after its event vanished from the calendar, or nothing when it stays. */
export function withdrawnSuggestion(
  suggestion: AssignmentSuggestion,
  now: string,
  frozenPast: FrozenPastPolicy,
): AssignmentSuggestion | undefined {
  if (isFrozenEvent(suggestion.event, now, frozenPast)) return undefined;
  if (suggestion.status === 'accepted') return calledOff(suggestion);
  return suggestion.status === 'pending' ? { ...suggestion, status: 'removed' } : undefined;
}

/** An accepted block whose event is no more. Its assignment stays, and may have shifts by now. */
function calledOff(suggestion: AssignmentSuggestion): AssignmentSuggestion | undefined {
  const { event } = suggestion;
  if (event.status === 'cancelled') return undefined;
  return { ...suggestion, event: { ...event, status: 'cancelled' } };
}

export function suggestedAssignmentDates(
  suggestion: AssignmentSuggestion,
): AssignmentDates | undefined {
  return inclusiveDatesOf(suggestion.event);
}

/** The assignment's dates, stretched to cover the suggestion's. */
export function widenedAssignmentDates(
  assignment: AssignmentDates,
  suggestion: AssignmentSuggestion,
): AssignmentDates {
  const { startDate, endDate } = assignment;
  const dates = suggestedAssignmentDates(suggestion);
  if (dates === undefined) return { startDate, endDate };
  return {
    startDate: dates.startDate < startDate ? dates.startDate : startDate,
    endDate: dates.endDate > endDate ? dates.endDate : endDate,
  };
}

export function acceptedSuggestion(
  suggestion: AssignmentSuggestion,
  assignmentId: string,
): AssignmentSuggestion {
  const { datesChanged: _confirmed, ...rest } = suggestion;
  return { ...rest, status: 'accepted', assignmentId };
}

/**
 * The suggestions beside these assignments: of an event of which another phone has made one, nobody
 * needs a second one, whichever came here first. Gives the very same list when none was.
 */
export function suggestionsBeside(
  assignments: readonly Assignment[],
  suggestions: AssignmentSuggestion[],
): AssignmentSuggestion[] {
  const isMadeOf = (suggestion: AssignmentSuggestion) => {
    const dates = suggestedAssignmentDates(suggestion);
    return ({ endDate, startDate, title }: Assignment) =>
      title === suggestion.event.title &&
      startDate === dates?.startDate &&
      endDate === dates.endDate;
  };
  const settled = suggestions.map((suggestion) => {
    const made = suggestion.status === 'pending' && assignments.find(isMadeOf(suggestion));
    return made ? acceptedSuggestion(suggestion, made.id) : suggestion;
  });
  return settled.every((suggestion, i) => suggestion === suggestions[i]) ? suggestions : settled;
}

export function ignoredSuggestion(suggestion: AssignmentSuggestion): AssignmentSuggestion {
  return { ...suggestion, status: 'ignored' };
}

/** An accepted block goes back to review only when its new dates leave its assignment. */
function followedByAssignment(
  suggestion: AssignmentSuggestion,
  event: CalendarEvent,
  readBlock: BlockReader,
  assignmentById: (id: string) => Assignment | undefined,
): AssignmentSuggestion | undefined {
  const dates = inclusiveDatesOf(event);
  const assignment =
    suggestion.assignmentId === undefined ? undefined : assignmentById(suggestion.assignmentId);
  if (dates === undefined || assignment === undefined) return undefined;
  const before = inclusiveDatesOf(suggestion.event);
  if (before?.startDate === dates.startDate && before.endDate === dates.endDate) {
    // Another copy may be all that is left of the event, or it was only called off for a while.
    const isKnown = eventKey(event) === eventKey(suggestion.event);
    return isKnown && suggestion.event.status !== 'cancelled'
      ? undefined
      : { ...suggestion, event };
  }
  if (assignment.startDate <= dates.startDate && dates.endDate <= assignment.endDate) {
    return { ...suggestion, event };
  }
  const reopened = reread(suggestion, event, readBlock);
  return reopened && { ...reopened, datesChanged: true };
}

/** The suggestion in review again with what its event says now; nothing if it is no block. */
function reread(
  suggestion: AssignmentSuggestion,
  event: CalendarEvent,
  readBlock: BlockReader,
): AssignmentSuggestion | undefined {
  const evaluation = readBlock(event);
  if (evaluation === undefined) return undefined;
  const { inference: _outdated, ...rest } = suggestion;
  return { ...rest, event, ...readingOf(evaluation), status: 'pending' };
}

function readingOf({
  reasons,
  inference,
}: EventEvaluation): Pick<AssignmentSuggestion, 'reasons' | 'inference'> {
  return inference === undefined ? { reasons } : { reasons, inference };
}

function inclusiveDatesOf(event: CalendarEvent): AssignmentDates | undefined {
  const range = eventAllDayRange(event);
  return range && { startDate: range.startDate, endDate: allDayLastDate(range) };
}

/** First reason of an assignment block that was set aside from shift review. */
export const ASSIGNMENT_BLOCK_REASON = 'Looks like an assignment block';

/** First reason of a suggestion made from an event that detection did not take for work. */
export const REJECTED_BLOCK_REASON = 'Several all-day days at one of your hospitals';

/** Gives the evaluation of an event that spans an assignment, and nothing for any other event. */
export type BlockReader = (event: CalendarEvent) => EventEvaluation | undefined;

/** Keeps assignment blocks out of shift review. */
export function forShiftReview(evaluation: EventEvaluation): EventEvaluation {
  if (!isBlock(evaluation)) return evaluation;
  return {
    ...evaluation,
    isCandidate: false,
    reasons: [ASSIGNMENT_BLOCK_REASON, ...evaluation.reasons],
  };
}

/** `rejectedBlock` finds the blocks among the events that detection turned down, if given. */
export function blockEvaluationOf(
  evaluate: (event: CalendarEvent) => EventEvaluation,
  rejectedBlock?: (event: CalendarEvent) => ShiftInference | undefined,
): BlockReader {
  return (event) => {
    const evaluation = evaluate(event);
    if (isBlock(evaluation)) return evaluation;
    if (evaluation.isCandidate || evaluation.score <= 0) return undefined;
    const inference = rejectedBlock?.(event);
    if (inference === undefined) return undefined;
    return {
      ...evaluation,
      reasons: [REJECTED_BLOCK_REASON, ...evaluation.reasons],
      inference,
    };
  };
}

/** Takes a rejected event for a block only when its own text names one of the hospitals. */
export function rejectedBlockOf(
  infer: (event: CalendarEvent, context: DetectionContext) => ShiftInference,
  placement: PlacementPolicy,
): (event: CalendarEvent, context: DetectionContext) => ShiftInference | undefined {
  return (event, context) => {
    const inference = infer(event, context);
    if (inference.assignmentBlock !== true) return undefined;
    return placeHospital(event, context, placement).match === undefined ? undefined : inference;
  };
}

function isBlock(evaluation: EventEvaluation): boolean {
  return evaluation.isCandidate && evaluation.inference?.assignmentBlock === true;
}
