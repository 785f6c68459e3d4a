import { z } from 'zod';
import type { CalendarEvent } from '../../records/calendar-event';
import type { ExtractionRule } from '../../records/extraction-rule';
import { compareText } from '../../text/compare-text';
import {
  CALENDAR_POLICY,
  type DetectionPolicy,
  type LearningPolicy,
  type PlacementPolicy,
} from '../policy';
import type { DetectionContext } from './detection-context';
import { priorDetectionModel, sigmoid, type DetectionModel } from './detection-model';
import { extractFeatures, type EventFeatures, type FeatureEvidence } from './event-features';
import { decidingRule } from './extraction-rules';
import {
  describeFeature,
  describeVeto,
  IGNORED_BY_RULE_REASON,
  LIKELY_SHIFT_REASON,
  NIGHT_START_HOURS,
  NO_SIGNALS_REASON,
  positiveRuleReason,
  TOO_FEW_SIGNALS_REASON,
} from './reasons';

// The door to detection, which tells what an event of a calendar means for the user's work.
//
// - Is it a shift? `event-vetoes` rules out what can't be one, `event-features` finds the signs of
//   the rest (`event-words` reads its texts), `detection-model` weighs them, `reasons` tells the user.
// - Where, and of which type? `infer-shift` proposes it, with `placement` for the clock of the place
//   and `shifts/call-titles` for what a title says of call.
//   `hospital-candidates` collects the hospitals that an event may mean, `hospital-match` picks one,
//   and `told-place` tells whether it is elsewhere, by the `named-houses` in its texts.
// - What the user decides comes back by `corrections`, `learning` and `extraction-rules`.

export const MAX_REASONS = CALENDAR_POLICY.detection.maxReasons;

/** Whether an event may be a shift, how likely, and why. */
export const ClassificationSchema = z.object({
  probability: z.number().min(0).max(1),
  decision: z.boolean(),
  reasons: z.array(z.string()),
});
export type Classification = z.infer<typeof ClassificationSchema>;

/** The verdict on one event, in the words of the review queue. */
export type EventVerdict = { isCandidate: boolean; score: number; reasons: string[] };

/**
 * Judges one calendar event. A veto is stronger than any rule of the user's, a rule that says no
 * than one that says yes, and a rule than the model.
 */
export function classifyEvent(
  event: CalendarEvent,
  context: DetectionContext,
  model?: DetectionModel,
  detection: DetectionPolicy = CALENDAR_POLICY.detection,
  placement: PlacementPolicy = CALENDAR_POLICY.inference.placement,
  nightHours: readonly number[] = NIGHT_START_HOURS,
  rules: readonly ExtractionRule[] = [],
  learning: LearningPolicy = CALENDAR_POLICY.learning,
): EventVerdict {
  const usedModel = model ?? priorDetectionModel(detection);
  const features = extractFeatures(event, context, detection, placement);
  const scored = classify(features, usedModel, detection, nightHours);
  const { decision, probability, reasons } = features.veto
    ? scored
    : withRule(
        scored,
        decidingRule(event, rules),
        usedModel.threshold,
        detection.maxReasons,
        learning,
      );
  return { isCandidate: decision, score: probability, reasons };
}

type Contribution = { id: string; value: number };

/** What the model alone says about an event. */
export function classify(
  { vector, evidence, veto }: EventFeatures,
  model: DetectionModel,
  detection: DetectionPolicy = CALENDAR_POLICY.detection,
  nightHours: readonly number[] = NIGHT_START_HOURS,
): Classification {
  if (veto) return { probability: 0, decision: false, reasons: [describeVeto(veto)] };

  const contributions = Object.entries(vector).map(([id, value]): Contribution => ({
    id,
    value: (model.weights[id] ?? 0) * value,
  }));
  const score = contributions.reduce((sum, { value }) => sum + value, model.bias);
  const probability = sigmoid(score);
  const decision = probability >= model.threshold;
  const describe = (chosen: readonly Contribution[]) => describeAll(chosen, evidence, nightHours);

  const signsFor = contributions.filter(({ value }) => value > 0);
  if (decision) {
    const reasons = describe(signsFor).slice(0, detection.maxReasons);
    return {
      probability,
      decision,
      reasons: reasons.length > 0 ? reasons : [LIKELY_SHIFT_REASON],
    };
  }
  const signsAgainst = contributions.filter(({ value }) => value < 0);
  return {
    probability,
    decision,
    reasons: [
      signsFor.length > 0 ? TOO_FEW_SIGNALS_REASON : NO_SIGNALS_REASON,
      ...describe(signsAgainst).slice(0, detection.maxReasons - 1),
    ],
  };
}

/** The reasons behind some features, the strongest first, each text once. */
function describeAll(
  contributions: readonly Contribution[],
  evidence: FeatureEvidence,
  nightHours: readonly number[],
): string[] {
  const texts = [...contributions]
    .sort(byStrength)
    .map(({ id }) => describeFeature(id, evidence, nightHours))
    .filter((text) => text !== undefined);
  return [...new Set(texts)];
}

function byStrength(a: Contribution, b: Contribution): number {
  return Math.abs(b.value) - Math.abs(a.value) || compareText(a.id, b.id);
}

/** Lets the user's own rule overrule the model; a positive one can only raise the probability. */
export function withRule(
  classification: Classification,
  rule: ExtractionRule | undefined,
  threshold: number,
  maxReasons: number = MAX_REASONS,
  learning: LearningPolicy = CALENDAR_POLICY.learning,
): Classification {
  if (rule?.effect.isShift === undefined) return classification;
  if (!rule.effect.isShift) {
    return { probability: 0, decision: false, reasons: [IGNORED_BY_RULE_REASON] };
  }
  const probability = Math.max(classification.probability, learning.positiveRuleConfidence);
  const reasons = [
    positiveRuleReason(rule),
    ...(classification.decision ? classification.reasons : []),
  ];
  return {
    probability,
    decision: classification.decision || probability >= threshold,
    reasons: [...new Set(reasons)].slice(0, maxReasons),
  };
}
