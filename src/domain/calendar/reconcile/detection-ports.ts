/*
 * Builds the detect and infer functions that judge a calendar event, with the policy, the model
 * and the user's rules bound in beforehand, so that a caller passes only an event and its context.
 * The plain builders bind what they are handed; the learned ones choose what to hand over. One
 * switch, `policy.learning.applyInDetection`, decides for detector, inferrer and rule anchor alike
 * whether the user's teaching counts, so the three can't disagree. `withInference` joins a
 * detector and an inferrer into a single detector.
 */
import type { CalendarEvent } from '../../records/calendar-event';
import type { DetectionLearning } from '../../records/detection-learning';
import type { ExtractionRule } from '../../records/extraction-rule';
import type { ShiftInference } from '../../records/shift-inference';
import { classifyEvent } from '../detection/classify-event';
import type { DetectionContext } from '../detection/detection-context';
import { priorDetectionModel, type DetectionModel } from '../detection/detection-model';
import { decidingRule, fieldEffectOf } from '../detection/extraction-rules';
import { inferShift, withRuleEffect } from '../detection/infer-shift';
import { learnedModel } from '../detection/learning';
import { CALENDAR_POLICY, startHoursOfType, type CalendarPolicy } from '../policy';
import type { ReconcilePorts } from './ports';
import type { EventEvaluation } from './sync-records';

export type Detect = (event: CalendarEvent, context: DetectionContext) => EventEvaluation;
export type Infer = (event: CalendarEvent, context: DetectionContext) => ShiftInference;

export function policyDetector(
  model: DetectionModel,
  policy: CalendarPolicy,
  rules: readonly ExtractionRule[] = [],
): Detect {
  const { detection, inference, learning, shiftType } = policy;
  // Worked out once for each detector, not again for each event.
  const nightHours = startHoursOfType('night', shiftType);
  return (event, context) =>
    classifyEvent(
      event,
      context,
      model,
      detection,
      inference.placement,
      nightHours,
      rules,
      learning,
    );
}

export function policyInferrer(policy: CalendarPolicy): Infer {
  return (event, context) => inferShift(event, context, policy.shiftType, policy.inference);
}

/** Detection with what the user taught it, as far as the policy lets that count. */
export function learnedDetector(
  learning: DetectionLearning,
  rules: readonly ExtractionRule[],
  policy: CalendarPolicy = CALENDAR_POLICY,
): Detect {
  const prior = priorDetectionModel(policy.detection);
  // With the switch off, `rules` is left out too: the detector then runs on the prior model and
  // the empty default list.
  return policy.learning.applyInDetection
    ? policyDetector(learnedModel(prior, learning), policy, rules)
    : policyDetector(prior, policy);
}

export function learnedInferrer(
  rules: readonly ExtractionRule[],
  policy: CalendarPolicy = CALENDAR_POLICY,
): Infer {
  const infer = policyInferrer(policy);
  if (!policy.learning.applyInDetection) return infer;
  // The rules come after the inference and work on its result, so the plain inferrer needs to know
  // nothing of them.
  return (event, context) =>
    withRuleEffect(
      infer(event, context),
      fieldEffectOf(event, rules),
      event,
      context,
      policy.inference.placement,
    );
}

/** Whether the user's own rules say that an event is a shift. */
export function positiveRuleAnchor(
  rules: readonly ExtractionRule[],
): (event: CalendarEvent) => boolean {
  // False when no rule decides, and also when the deciding rule doesn't set `isShift` to true.
  return (event) => decidingRule(event, rules)?.effect.isShift === true;
}

export function learnedPorts(
  learning: DetectionLearning,
  rules: readonly ExtractionRule[],
  policy: CalendarPolicy = CALENDAR_POLICY,
): Pick<ReconcilePorts, 'detect' | 'infer' | 'ruleAnchor'> {
  // Spreading `false` adds nothing, so with the switch off the key `ruleAnchor` is absent, not
  // present with an undefined value.
  return {
    detect: learnedDetector(learning, rules, policy),
    infer: learnedInferrer(rules, policy),
    ...(policy.learning.applyInDetection && { ruleAnchor: positiveRuleAnchor(rules) }),
  };
}

/** Detection and inference in one; only candidates are worth an inference. */
export function withInference(detect: Detect, infer: Infer): Detect {
  return (event, context) => {
    const verdict = detect(event, context);
    // The verdict is copied, not changed; one that is no candidate goes back as it came.
    return verdict.isCandidate ? { ...verdict, inference: infer(event, context) } : verdict;
  };
}
