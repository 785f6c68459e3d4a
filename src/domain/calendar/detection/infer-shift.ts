/*
 * Proposes the shift type, hospital and assignment of a calendar event, each with a confidence, a
 * reason and a flag for review. The place is settled first, because the type is read from the
 * title without the matched hospital's name and from the start hour in the zone that placing
 * found. Learned rules come last: withRuleEffect takes a finished inference and replaces fields in
 * a copy. Placing itself is done by placeHospital, which both steps call, so a rule and an
 * inference agree on which assignments cover the event.
 */
import { hoursBetween } from '../../dates/local-dates';
import { readableWallClock } from '../../dates/wall-clock';
import type { CalendarEvent } from '../../records/calendar-event';
import type { InferredField, ShiftInference } from '../../records/shift-inference';
import { readTitle } from '../../shifts/call-titles';
import { allDayDayCount, eventAllDayRange } from '../../shifts/shift-days';
import {
  inferShiftType,
  isAssignmentBlock,
  SHIFT_TYPE_POLICY,
  type ShiftTypeInput,
  type ShiftTypePolicy,
} from '../../shifts/shift-types';
import { clamp } from '../../values/clamp';
import type { Id } from '../../values/id';
import { presentFields } from '../../values/present-fields';
import { CALENDAR_POLICY, type InferencePolicy, type PlacementPolicy } from '../policy';
import type { DetectionAssignment, PlacingContext } from './detection-context';
import type { FieldEffect } from './extraction-rules';
import { withoutHospitalName } from './hospital-names';
import { placeHospital, type EventToPlace } from './placement';

/** Why a field has the value that a learned rule gives it. */
export const RULE_FIELD_REASON = 'You picked this for events like this';

/**
 * The confidence is still as the match or the policy gave it; inferredField later bounds it and
 * decides on review.
 */
type InferredId = { id: Id; confidence: number; reason: string };

/** The hospital and assignment that an event seems to belong to. */
export type InferredPlacement = {
  /** The zone in which the event was read. */
  zone?: string;
  hospital?: InferredId;
  /**
   * Comes only together with a hospital, whereas a hospital may come without an assignment.
   */
  assignment?: InferredId;
};

/** Proposes the type, hospital and assignment of the shift that an event would become. */
export function inferShift(
  event: EventToPlace,
  context: PlacingContext,
  shiftTypes: ShiftTypePolicy = SHIFT_TYPE_POLICY,
  inference: InferencePolicy = CALENDAR_POLICY.inference,
): ShiftInference {
  const { zone, hospital, assignment } = inferPlacement(event, context, inference.placement);
  const hospitalName = context.hospitals.find(({ id }) => id === hospital?.id)?.name ?? '';
  // Hospital names can contain words for shift types: "Mid Coast" would otherwise read as a mid
  // shift. With no hospital the name is empty, no words are cut and the title stays as it is.
  const title = withoutHospitalName(event.title, hospitalName);
  const typeInput = shiftTypeInput({ ...event, title }, zone);
  const type = inferShiftType(typeInput, shiftTypes);
  // Only all-day events have days, so a timed event is never taken for a block, however long it
  // runs.
  const isBlock = typeInput.days !== undefined && isAssignmentBlock(typeInput.days, shiftTypes);

  const field = <Value>(value: Value, source: { confidence: number; reason: string }) =>
    inferredField(value, source, inference.needsReviewBelow);
  // Fields without a value are left out instead of being set to undefined, so callers can test for
  // their presence. A false isBlock becomes undefined for the same reason.
  return presentFields<ShiftInference>({
    type: type && field(type.value, type),
    hospitalId: hospital && field(hospital.id, hospital),
    assignmentId: assignment && field(assignment.id, assignment),
    assignmentBlock: isBlock || undefined,
  });
}

function inferredField<Value>(
  value: Value,
  source: { confidence: number; reason: string },
  needsReviewBelow: number,
): InferredField<Value> {
  // A comparison with NaN is false, so a NaN would pass as needing no review. It becomes 0
  // instead, as do infinite values, while 1.2 is cut to 1.
  const confidence = Number.isFinite(source.confidence) ? clamp(source.confidence, 0, 1) : 0;
  return { value, confidence, needsReview: confidence < needsReviewBelow, reason: source.reason };
}

export function inferPlacement(
  event: EventToPlace,
  context: PlacingContext,
  policy: PlacementPolicy = CALENDAR_POLICY.inference.placement,
): InferredPlacement {
  const { zone, match, covering, onlyAssignment } = placeHospital(event, context, policy);
  // A hospital found in the event's own texts goes before the only assignment of the date. If no
  // covering assignment lies at that hospital, the hospital is proposed alone.
  if (match) {
    const { hospital, confidence, reason } = match;
    const here = covering.filter(({ hospitalId }) => hospitalId === hospital.id);
    return presentFields({
      zone,
      hospital: { id: hospital.id, confidence, reason },
      assignment: assignmentHere(here, confidence, policy),
    });
  }
  if (!onlyAssignment) return presentFields({ zone });

  const { id, hospitalId, title } = onlyAssignment;
  // Hospital and assignment share this confidence because both rest on the same guess: the event
  // itself named no place.
  const confidence = policy.confidence.onlyAssignment;
  const reason = `Your only assignment on this date is ${title}`;
  const hospitalName = context.hospitals.find((hospital) => hospital.id === hospitalId)?.name;
  return presentFields({
    zone,
    hospital: { id: hospitalId, confidence, reason: `${reason}, at ${hospitalName}` },
    assignment: { id, confidence, reason },
  });
}

/**
 * An assignment is at most as sure as the hospital that it was chosen by. Where several overlap,
 * the first is proposed and the policy's cap applies: a hospital at 0.95 with a cap of 0.5 gives
 * 0.5, and a hospital at 0.4 keeps 0.4.
 */
function assignmentHere(
  assignments: readonly DetectionAssignment[],
  hospitalConfidence: number,
  policy: PlacementPolicy,
): InferredId | undefined {
  const [first] = assignments;
  if (!first) return undefined;
  if (assignments.length === 1) {
    return {
      id: first.id,
      confidence: hospitalConfidence,
      reason: `During your ${first.title} assignment`,
    };
  }
  return {
    id: first.id,
    confidence: Math.min(hospitalConfidence, policy.confidence.overlappingAssignments),
    reason: `One of ${assignments.length} assignments here on this date`,
  };
}

/** What an event's shift type is guessed from. */
export function shiftTypeInput(event: EventToPlace, zone?: string): ShiftTypeInput {
  const range = eventAllDayRange(event);
  // An all-day event has no meaningful start time, so it gets no start hour and its type can't be
  // guessed from one.
  const start = event.allDay ? undefined : readableWallClock(event.start, zone);
  return presentFields<ShiftTypeInput>({
    title: readTitle(event.title),
    allDay: event.allDay,
    days: range && allDayDayCount(range),
    hours: hoursBetween(event.start, event.end),
    startHour: start && Math.floor(start.minutes / 60),
  });
}

/** Lays what the user's learned rules say over an inference; their word needs no review. */
export function withRuleEffect(
  inference: ShiftInference,
  effect: FieldEffect,
  event: CalendarEvent,
  context: PlacingContext,
  policy: PlacementPolicy = CALENDAR_POLICY.inference.placement,
): ShiftInference {
  const { type, hospitalId, assignmentId } = effect;
  if (type === undefined && hospitalId === undefined && assignmentId === undefined) {
    return inference;
  }
  // The copy keeps the caller's inference intact when fields are replaced or deleted below.
  const ruled = { ...inference };
  if (type !== undefined) ruled.type = fieldByRule(type);

  const isKnownHospital = (id: Id) => context.hospitals.some((hospital) => hospital.id === id);
  // A rule may outlive what it points to. Its assignment counts only if it covers this event and
  // its hospital is still among the user's; otherwise the rule's hospital, if it has one, is tried
  // next.
  const assignment =
    assignmentId === undefined
      ? undefined
      : placeHospital(event, context, policy).covering.find(
          (one) => one.id === assignmentId && isKnownHospital(one.hospitalId),
        );
  if (assignment) {
    ruled.assignmentId = fieldByRule(assignment.id);
    // The hospital is taken from the assignment, even if the rule names another one, so the two
    // can't contradict each other.
    ruled.hospitalId = fieldByRule(assignment.hospitalId);
    return ruled;
  }

  if (hospitalId !== undefined && isKnownHospital(hospitalId)) {
    ruled.hospitalId = fieldByRule(hospitalId);
    // At this point the assignment is still the inferred one. If it isn't among the known
    // assignments, the lookup gives undefined and it is dropped as well.
    const inferred = context.assignments.find(({ id }) => id === ruled.assignmentId?.value);
    // Pay must never be booked to an assignment at another hospital.
    if (inferred?.hospitalId !== hospitalId) delete ruled.assignmentId;
  }
  return ruled;
}

function fieldByRule<Value>(value: Value): InferredField<Value> {
  return { value, confidence: 1, needsReview: false, reason: RULE_FIELD_REASON };
}
