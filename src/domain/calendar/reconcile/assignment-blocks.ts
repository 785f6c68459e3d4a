import type { CalendarEvent } from '../../records/calendar-event';
import type { ShiftInference } from '../../records/shift-inference';
import type { DetectionContext } from '../detection/detection-context';
import { placeHospital } from '../detection/placement';
import type { PlacementPolicy } from '../policy';
import type { EventEvaluation } from './sync-records';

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
