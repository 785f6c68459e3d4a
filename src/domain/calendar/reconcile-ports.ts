import type { CalendarEvent, CalendarProviderId } from '../records/calendar-event';
import type { MirrorRelease } from '../records/calendar-mirror';
import type { DetectionLearning } from '../records/detection-learning';
import type { ExtractionRule } from '../records/extraction-rule';
import type { ShiftInference } from '../records/shift-inference';
import { classifyEvent } from './detection/classify-event';
import type { DetectionContext } from './detection/detection-context';
import { priorDetectionModel, type DetectionModel } from './detection/detection-model';
import { decidingRule, fieldEffectOf } from './detection/extraction-rules';
import { inferShift, withRuleEffect } from './detection/infer-shift';
import { learnedModel } from './detection/learning';
import { diffSnapshot, guardVerdict } from './engine/mass-removals';
import { nextMirror } from './engine/next-mirror';
import { CALENDAR_POLICY, startHoursOfType, type CalendarPolicy } from './policy';
import { rejectedBlockOf } from './review/assignment-suggestions';
import type { EventEvaluation, GuardVerdict, PlacedEvent } from './sync-records';

/** How events of several sources are known as one. */
export interface IdentityPort {
  /** The name under which an event and its stored records are matched. */
  identityOf(provider: CalendarProviderId, externalId: string): string;
  /** The event that the mirror names as the one of which this is a copy. */
  leaderOf?(identity: string): string;
  /** Of several copies, the one with the smaller rank speaks. */
  rank(event: Pick<CalendarEvent, 'provider'>): number;
  /** Whether another source still holds a copy of an event that one source lost. */
  heldElsewhere(provider: CalendarProviderId, externalId: string): boolean;
  /** Those of the copies that lie in calendars which the run didn't read. */
  unreadCopiesOf?(provider: CalendarProviderId, externalId: string): readonly PlacedEvent[];
}

/** How a run remembers what the calendars held, and what it makes of missing events. */
export interface MirrorPort {
  diff: typeof diffSnapshot;
  guard(removals: number, mirrored: number, release: MirrorRelease | undefined): GuardVerdict;
  advance: typeof nextMirror;
}

/** The parts of a run that a caller may replace, each as a whole. */
export interface ReconcilePorts {
  detect?: Detect;
  infer?: Infer;
  mirror?: MirrorPort;
  rejectedBlock?: (event: CalendarEvent, context: DetectionContext) => ShiftInference | undefined;
  ruleAnchor?: (event: CalendarEvent) => boolean;
  identity?: IdentityPort;
}

/** What a run can't do without. */
export type RunPorts = ReconcilePorts &
  Required<Pick<ReconcilePorts, 'detect' | 'infer' | 'mirror'>>;

export function defaultPorts(policy: CalendarPolicy = CALENDAR_POLICY): RunPorts {
  const infer = policyInferrer(policy);
  return {
    detect: policyDetector(priorDetectionModel(policy.detection), policy),
    infer,
    mirror: {
      diff: diffSnapshot,
      guard: (removals, mirrored, release) =>
        guardVerdict(removals, mirrored, release, policy.sync.massRemoval),
      advance: nextMirror,
    },
    ...(policy.assignmentSuggestions.rejectedBlocks.enabled && {
      rejectedBlock: rejectedBlockOf(infer, policy.inference.placement),
    }),
  };
}

type Detect = (event: CalendarEvent, context: DetectionContext) => EventEvaluation;

type Infer = (event: CalendarEvent, context: DetectionContext) => ShiftInference;

function policyDetector(
  model: DetectionModel,
  policy: CalendarPolicy,
  rules: readonly ExtractionRule[] = [],
): Detect {
  const { detection, inference, learning, shiftType } = policy;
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

function policyInferrer(policy: CalendarPolicy): Infer {
  return (event, context) => inferShift(event, context, policy.shiftType, policy.inference);
}

/** Detection with what the user taught it, as far as the policy lets that count. */
export function learnedDetector(
  learning: DetectionLearning,
  rules: readonly ExtractionRule[],
  policy: CalendarPolicy = CALENDAR_POLICY,
): Detect {
  const prior = priorDetectionModel(policy.detection);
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
  return (event) => decidingRule(event, rules)?.effect.isShift === true;
}

export function learnedPorts(
  learning: DetectionLearning,
  rules: readonly ExtractionRule[],
  policy: CalendarPolicy = CALENDAR_POLICY,
): Pick<ReconcilePorts, 'detect' | 'infer' | 'ruleAnchor'> {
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
    return verdict.isCandidate ? { ...verdict, inference: infer(event, context) } : verdict;
  };
}
