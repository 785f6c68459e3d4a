import type { CalendarEvent, CalendarProviderId } from '../../records/calendar-event';
import type { MirrorRelease } from '../../records/calendar-mirror';
import type { ShiftInference } from '../../records/shift-inference';
import type { DetectionContext } from '../detection/detection-context';
import { priorDetectionModel } from '../detection/detection-model';
import { CALENDAR_POLICY, type CalendarPolicy } from '../policy';
import { rejectedBlockOf } from './assignment-blocks';
import { nextMirror } from './calendar-mirror';
import { policyDetector, policyInferrer, type Detect, type Infer } from './detection-ports';
import { guardVerdict } from './mass-removal';
import { diffSnapshot } from './mirror-diff';
import type { GuardVerdict, PlacedEvent } from './sync-records';

/** How events of several sources are known as one. */
export interface IdentityPort {
  /** The name under which an event and its stored records are matched. */
  identityOf(provider: CalendarProviderId, externalId: string): string;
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
