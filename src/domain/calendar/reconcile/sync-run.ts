/*
 * Puts together the one object that the steps of a sync run share: the given context and policy,
 * the records known beforehand, the functions that judge events, and an empty account of changes.
 * `startRun` reduces the state to a detection context and binds it into both evaluators. These
 * share one cache of verdicts, so that the detector and the inference behind it are asked once for
 * an event, whichever evaluator comes first.
 */
import type { CalendarEvent } from '../../records/calendar-event';
import type { MirroredEvent } from '../../records/calendar-mirror';
import { DEFAULT_EVENT_AVAILABILITY_RULES } from '../../records/shift-filter';
import type { DetectionContext } from '../detection/detection-context';
import type { AutoAddPolicy, FrozenPastPolicy, PastChangeNoticePolicy } from '../policy';
import { blockEvaluationOf, forShiftReview, type BlockReader } from './assignment-blocks';
import { autoAdderFor, type AutoAdder } from './auto-adder';
import { withInference } from './detection-ports';
import type { RunPorts } from './ports';
import { noChanges, type RunChanges } from './run-changes';
import type { SpeakingCopy } from './speaking-copy';
import type { StoredRecords } from './stored-records';
import type { EventEvaluation, RunContext, SyncState } from './sync-records';

/** The slices of the policy that a run goes by. */
export type RunPolicy = {
  frozenPast: FrozenPastPolicy;
  pastChangeNotice: PastChangeNoticePolicy;
  autoAdd: AutoAddPolicy;
};

/** What one run knows, and what it has changed so far. */
export type SyncRun = Evaluators & {
  context: RunContext;
  policy: RunPolicy;
  stored: StoredRecords;
  lastSeen: ReadonlyMap<string, MirroredEvent>;
  speakingCopy: SpeakingCopy;
  addAutomatically: AutoAdder;
  /**
   * The part that fills up during the run; `startRun` begins it with no changes and the linked
   * shift ids of the state.
   */
  changes: RunChanges;
};

type Evaluators = {
  /** What shift review makes of an event. */
  evaluate: (event: CalendarEvent) => EventEvaluation;
  /** What assignment suggestions make of it. */
  readBlock: BlockReader;
};

export function startRun(
  state: SyncState,
  context: RunContext,
  ports: RunPorts,
  policy: RunPolicy,
  known: Pick<SyncRun, 'stored' | 'lastSeen' | 'speakingCopy'>,
): SyncRun {
  return {
    ...known,
    ...evaluatorsOf(ports, detectionContextOf(state)),
    context,
    policy,
    addAutomatically: autoAdderFor(
      state,
      state.autoAdd === true,
      context.now,
      policy.frozenPast,
      policy.autoAdd,
      ports.ruleAnchor,
    ),
    changes: noChanges(state.linkedShiftIds),
  };
}

/** Shifts, candidates and suggestions may all ask about one event, which is judged once. */
function evaluatorsOf(ports: RunPorts, context: DetectionContext): Evaluators {
  const { rejectedBlock } = ports;
  const judge = withInference(ports.detect, ports.infer);
  // Keyed by the event object, not by its id: an equal copy is judged anew. The cache can't go
  // stale, because it lives for one run with one context.
  const verdicts = new Map<CalendarEvent, EventEvaluation>();
  const evaluate = (event: CalendarEvent) => {
    const verdict = verdicts.get(event) ?? judge(event, context);
    verdicts.set(event, verdict);
    return verdict;
  };
  // The cache holds the verdict as the detector gave it. Shift review narrows it on the way out,
  // so that `readBlock` still sees it whole.
  return {
    evaluate: (event) => forShiftReview(evaluate(event)),
    readBlock: blockEvaluationOf(
      evaluate,
      rejectedBlock && ((event) => rejectedBlock(event, context)),
    ),
  };
}

function detectionContextOf(state: SyncState): DetectionContext {
  // Lists that the state lacks become empty, and `timeZone` is left out altogether instead of
  // being set to undefined.
  return {
    rules: state.rules,
    ignorePatterns: [...state.ignorePatterns],
    knownHospitalNames: [...(state.knownHospitalNames ?? [])],
    availabilityRules: state.availabilityRules ?? DEFAULT_EVENT_AVAILABILITY_RULES,
    hospitals: [...(state.hospitals ?? [])],
    assignments: [...(state.assignments ?? [])],
    ...(state.timeZone !== undefined && { timeZone: state.timeZone }),
  };
}
