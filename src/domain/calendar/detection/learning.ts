import { z } from 'zod';
import { eventKey, type CalendarEvent } from '../../records/calendar-event';
import {
  DETECTION_LEARNING_VERSION,
  DetectionLearningSchema,
  type DetectionLearning,
} from '../../records/detection-learning';
import {
  ExtractionRuleSchema,
  type ExtractionRule,
  type ExtractionRuleEffect,
  type ExtractionRuleMatch,
  type ExtractionRuleMatchKind,
} from '../../records/extraction-rule';
import { compareText } from '../../text/compare-text';
import { clamp } from '../../values/clamp';
import type { Id } from '../../values/id';
import type { Timestamp } from '../../values/timestamp';
import { CALENDAR_POLICY, type CalendarPolicy, type LearningPolicy } from '../policy';
import type { Correction } from './corrections';
import type { DetectionContext } from './detection-context';
import { priorDetectionModel, sigmoid, type DetectionModel } from './detection-model';
import { extractFeatures } from './event-features';
import { matchValueOf, ruleIndexOf } from './extraction-rules';

/** All that the detector has learned from the user. */
export const LearnedStateSchema = z.object({
  learning: DetectionLearningSchema,
  rules: z.array(ExtractionRuleSchema),
});
export type LearnedState = z.infer<typeof LearnedStateSchema>;

/** The time of the user's action and the store's maker of new ids. */
type Minting = { now: Timestamp; createId: (prefix: string) => Id };

type RuleDraft = { match: ExtractionRuleMatch; effect: ExtractionRuleEffect; title?: string };

/** The model with what was learned added to it. */
export function learnedModel(prior: DetectionModel, learning: DetectionLearning): DetectionModel {
  const weights = { ...prior.weights };
  for (const [id, change] of Object.entries(learning.weights)) {
    weights[id] = (weights[id] ?? 0) + change;
  }
  return { ...prior, bias: prior.bias + learning.bias, weights };
}

/** One step of gradient descent towards the user's verdict: 1 for a shift, 0 for none. */
export function sgdStep(
  learning: DetectionLearning,
  vector: Readonly<Record<string, number>>,
  label: 0 | 1,
  prior: DetectionModel,
  policy: CalendarPolicy = CALENDAR_POLICY,
): DetectionLearning {
  const { learningRate, l2 } = policy.detection.training;
  const { maxAbsWeight, maxWeights } = policy.learning;
  const limited = (weight: number) => clamp(weight, -maxAbsWeight, maxAbsWeight);

  // Of the combined model only the event's own features matter: a user who accepts a whole month
  // at once learns from each event, and the model may hold thousands of weights.
  const features = Object.entries(vector).sort(([a], [b]) => compareText(a, b));
  const score = features.reduce(
    (sum, [id, value]) => sum + ((prior.weights[id] ?? 0) + (learning.weights[id] ?? 0)) * value,
    prior.bias + learning.bias,
  );
  const error = sigmoid(score) - label;

  const changed = new Map(
    features.map(([id, value]) => {
      const weight = learning.weights[id] ?? 0;
      return [id, limited(weight - learningRate * (error * value + l2 * weight))];
    }),
  );
  return {
    version: DETECTION_LEARNING_VERSION,
    bias: limited(learning.bias - learningRate * error),
    weights: updatedWeights(learning.weights, changed, maxWeights),
    steps: learning.steps + 1,
  };
}

/** Always in the order of feature ids, so that equal learning is stored as equal text. */
function updatedWeights(
  weights: Readonly<Record<string, number>>,
  changed: ReadonlyMap<string, number>,
  maxWeights: number,
): Record<string, number> {
  const added = [...changed.keys()].filter((id) => weights[id] === undefined);
  const ids = [...Object.keys(weights), ...added].sort();
  const weightOf = (id: string) => changed.get(id) ?? weights[id] ?? 0;

  const updated: Record<string, number> = {};
  for (const id of strongestOf(ids, weightOf, maxWeights)) updated[id] = weightOf(id);
  return updated;
}

/** The ids of the greatest weights; of equal ones, the first by id. */
function strongestOf(
  ids: readonly string[],
  weightOf: (id: string) => number,
  count: number,
): readonly string[] {
  if (ids.length <= count) return ids;
  const strengthOf = (id: string) => Math.abs(weightOf(id));
  const strengths = Float64Array.from(ids, strengthOf).sort();
  const weakestKept = strengths[ids.length - count] ?? 0;
  let places = count - strengths.filter((strength) => strength > weakestKept).length;
  return ids.filter((id) => {
    const strength = strengthOf(id);
    if (strength !== weakestKept) return strength > weakestKept;
    places -= 1;
    return places >= 0;
  });
}

/** Strengthens the rule with this match, or adds one; the longest unused rules make room. */
export function upsertRule(
  rules: readonly ExtractionRule[],
  { match, effect, title }: RuleDraft,
  { now, createId }: Minting,
  { maxRules }: LearningPolicy = CALENDAR_POLICY.learning,
): ExtractionRule[] {
  const known = rules[ruleIndexOf(rules, match)];
  const written: ExtractionRule = known
    ? {
        ...known,
        effect: { ...known.effect, ...effect },
        hits: (known.hits ?? 1) + 1,
        updatedAt: now,
      }
    : {
        id: createId('rule'),
        match,
        effect,
        hits: 1,
        ...(title !== undefined && { title }),
        createdAt: now,
        updatedAt: now,
      };
  const updated = known
    ? rules.map((rule) => (rule === known ? written : rule))
    : [...rules, written];
  if (updated.length <= maxRules) return updated;

  const dropped = new Set(
    updated
      .filter((rule) => rule !== written)
      .sort((a, b) => compareText(a.updatedAt, b.updatedAt) || compareText(a.id, b.id))
      .slice(0, updated.length - maxRules),
  );
  return updated.filter((rule) => !dropped.has(rule));
}

/** Learns from one decision of the user's. */
export function learn(
  state: LearnedState,
  correction: Correction,
  context: DetectionContext,
  minting: Minting,
  policy: CalendarPolicy = CALENDAR_POLICY,
): LearnedState {
  let { learning, rules } = state;
  const label = labelOf(correction);
  if (label !== undefined) {
    const { detection, inference } = policy;
    const { vector } = extractFeatures(correction.event, context, detection, inference.placement);
    learning = sgdStep(learning, vector, label, priorDetectionModel(detection), policy);
  }
  const rule = ruleOf(correction);
  if (rule) rules = upsertRule(rules, rule, minting, policy.learning);
  return { learning, rules };
}

/** Learns from several decisions made at once, whatever the order in which they are given. */
export function learnAll(
  state: LearnedState,
  corrections: readonly Correction[],
  context: DetectionContext,
  minting: Minting,
  policy: CalendarPolicy = CALENDAR_POLICY,
): LearnedState {
  return [...corrections]
    .sort(
      (a, b) => compareText(eventKey(a.event), eventKey(b.event)) || compareText(a.kind, b.kind),
    )
    .reduce((learned, correction) => learn(learned, correction, context, minting, policy), state);
}

function labelOf({ kind }: Correction): 0 | 1 | undefined {
  if (kind === 'accepted') return 1;
  return kind === 'ignored' || kind === 'undoneAutoAdd' ? 0 : undefined;
}

/** What a decision says about other events like this one. */
function ruleOf(correction: Correction): RuleDraft | undefined {
  const { event, kind } = correction;
  const effect = effectOf(correction);
  // That one event is a shift doesn't make shifts of all that are titled like it.
  const match =
    matchOf(event, 'series') ?? (kind === 'accepted' ? undefined : matchOf(event, 'titleKey'));
  return effect && match && { match, effect, title: event.title };
}

function matchOf(
  event: CalendarEvent,
  kind: ExtractionRuleMatchKind,
): ExtractionRuleMatch | undefined {
  const value = matchValueOf(event, kind);
  return value ? { kind, value } : undefined;
}

function effectOf(correction: Correction): ExtractionRuleEffect | undefined {
  switch (correction.kind) {
    case 'accepted':
      return { isShift: true };
    case 'typeChanged':
      return { type: correction.type };
    case 'hospitalChanged':
      return { hospitalId: correction.hospitalId };
    case 'assignmentChanged':
      return { assignmentId: correction.assignmentId };
    default:
      return undefined;
  }
}
