/*
 * Holds the working state of one sync run, from the stored records to the patch that comes out.
 * `startRun` puts together the detection context, the evaluators and a set of changes that already
 * contains whatever differs between the stored state and the current one. The steps of the run
 * then share that one `SyncRun` and append to its `changes`, often more than once for the same
 * record. `patchOf` comes last and reduces these lists to the final version of each updated
 * record.
 */
import type { Assignment } from '../../records/assignment';
import type { AssignmentSuggestion } from '../../records/assignment-suggestion';
import type { CalendarEvent } from '../../records/calendar-event';
import type { MirroredEvent } from '../../records/calendar-mirror';
import type { CandidateShift } from '../../records/candidate-shift';
import type { PastShiftNotice } from '../../records/past-shift-notice';
import type { Shift } from '../../records/shift';
import { DEFAULT_EVENT_AVAILABILITY_RULES } from '../../records/shift-filter';
import { withStoredEvent } from '../../records/stored-event';
import { lastById } from '../../values/merge-by-id';
import { lastSeenByKey } from '../calendar-mirror';
import type { DetectionContext } from '../detection/detection-context';
import { identityOfEvent, shiftsByIdentity } from '../event-links';
import type { AutoAddPolicy, FrozenPastPolicy, PastChangeNoticePolicy } from '../policy';
import { withInference, type RunPorts } from '../reconcile-ports';
import {
  blockEvaluationOf,
  forShiftReview,
  type BlockReader,
} from '../review/assignment-suggestions';
import { mergePastNotices } from '../review/past-notices';
import type {
  EventEvaluation,
  RunContext,
  SettledPastShift,
  SyncNotice,
  SyncNoticeKind,
  SyncPatch,
  SyncState,
} from '../sync-records';
import { autoAdderFor, type AutoAdder } from './auto-adder';
import type { SpeakingCopy } from './copies/event-groups';

/** The slices of the policy that a run goes by. */
type RunPolicy = {
  frozenPast: FrozenPastPolicy;
  pastChangeNotice: PastChangeNoticePolicy;
  autoAdd: AutoAddPolicy;
};

/** What one run knows, and what it has changed so far. */
export type SyncRun = Evaluators & {
  context: RunContext;
  detection: DetectionContext;
  policy: RunPolicy;
  stored: StoredRecords;
  lastSeen: ReadonlyMap<string, MirroredEvent>;
  speakingCopy: SpeakingCopy;
  addAutomatically: AutoAdder;
  /**
   * The one part that is meant to be written to during a run. Steps push to its lists, and a later
   * step may read what an earlier one pushed, so their order matters.
   */
  changes: RunChanges;
};

type Evaluators = {
  /** What shift review makes of an event. */
  evaluateShift: (event: CalendarEvent) => EventEvaluation;
  /** What assignment suggestions make of it. */
  readBlock: BlockReader;
};

/** `before` is the state as it was stored, before its records followed their events. */
export function startRun(
  state: SyncState,
  before: SyncState,
  context: RunContext,
  ports: RunPorts,
  policy: RunPolicy,
  known: Pick<SyncRun, 'stored' | 'speakingCopy'>,
): SyncRun {
  // Built once and given to both the evaluators and the run, so that all verdicts rest on the same
  // rules, hospitals and shifts.
  const detection = detectionContextOf(state);
  return {
    ...known,
    ...evaluatorsOf(ports, detection),
    detection,
    lastSeen: lastSeenByKey(state.mirror ?? []),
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
    changes: changesSince(before, state),
  };
}

/** Shifts, candidates and suggestions may all ask about one event, which is judged once. */
function evaluatorsOf(ports: RunPorts, context: DetectionContext): Evaluators {
  const { rejectedBlock } = ports;
  const judge = withInference(ports.detect, ports.infer);
  // Keyed by the event object itself and not by its contents: a copy with equal values is judged
  // again. The map lives as long as the run's evaluators, whose context is fixed, so a verdict
  // needs no renewal.
  const verdicts = new Map<CalendarEvent, EventEvaluation>();
  const evaluate = (event: CalendarEvent) => {
    const verdict = verdicts.get(event) ?? judge(event, context);
    verdicts.set(event, verdict);
    return verdict;
  };
  return {
    // The shared verdict is stored as it was judged and adapted for shift review only on the way
    // out, because `readBlock` starts from the same one.
    evaluateShift: (event) => forShiftReview(evaluate(event)),
    readBlock: blockEvaluationOf(
      evaluate,
      rejectedBlock && ((event) => rejectedBlock(event, context)),
    ),
  };
}

/**
 * Lists that the state may lack become empty ones, and missing availability rules become the
 * defaults. The time zone is left out altogether when unknown, so that the key is never there with
 * an undefined value.
 */
function detectionContextOf(state: SyncState): DetectionContext {
  return {
    rules: state.rules,
    ignorePatterns: [...state.ignorePatterns],
    knownHospitalNames: [...(state.knownHospitalNames ?? [])],
    availabilityRules: state.availabilityRules ?? DEFAULT_EVENT_AVAILABILITY_RULES,
    hospitals: [...(state.hospitals ?? [])],
    assignments: [...(state.assignments ?? [])],
    shifts: state.shifts,
    ...(state.timeZone !== undefined && { timeZone: state.timeZone }),
  };
}

/** The stored records by the identity of their event. */
type StoredRecords = {
  shifts: ReadonlyMap<string, Shift>;
  candidates: ReadonlyMap<string, CandidateShift>;
  suggestions: ReadonlyMap<string, AssignmentSuggestion>;
  assignmentById: (id: string) => Assignment | undefined;
};

export function storedRecordsOf(state: SyncState): StoredRecords {
  // A state without assignments gives an empty map, and every lookup then answers undefined.
  const assignments = new Map(state.assignments?.map((one) => [one.id, one]));
  return {
    shifts: shiftsByIdentity(state.shifts),
    candidates: reviewedByIdentity(state.candidates),
    suggestions: reviewedByIdentity(state.assignmentSuggestions),
    assignmentById: (id) => assignments.get(id),
  };
}

/** What waits follows its event from copy to copy, so that two may come to stand for one event. */
function reviewedByIdentity<Item extends CandidateShift | AssignmentSuggestion>(
  records: readonly Item[] = [],
): Map<string, Item> {
  const byIdentity = new Map<string, Item>();
  for (const record of records) {
    const identity = identityOfEvent(record.event);
    const other = byIdentity.get(identity);
    // With equal weights the later record wins. A pending record (2) is not replaced by a removed
    // one (0) after it, but is replaced by another pending one.
    if (other === undefined || weightOf(record) >= weightOf(other)) {
      byIdentity.set(identity, record);
    }
  }
  return byIdentity;
}

/** Of several records of one event, an accepted one counts, and a withdrawn one least. */
function weightOf({ status }: CandidateShift | AssignmentSuggestion): number {
  // The place in the list is the weight, from 0 for removed to 3 for accepted, so the order of the
  // words matters. A status that is not listed would weigh -1 and lose to all of these.
  return ['removed', 'ignored', 'pending', 'accepted'].indexOf(status);
}

/** What a run has changed so far. Of a record that it changes twice, the later version holds. */
type RunChanges = {
  newCandidates: CandidateShift[];
  updatedCandidates: CandidateShift[];
  /**
   * To correct an earlier update, push the whole shift again: `patchOf` keeps the last version by
   * id and does not merge the two.
   */
  updatedShifts: Shift[];
  autoAddedShifts: Shift[];
  newSuggestions: AssignmentSuggestion[];
  updatedSuggestions: AssignmentSuggestion[];
  notices: SyncNotice[];
  pastNotices: PastShiftNotice[];
  settledPastShifts: SettledPastShift[];
  /**
   * Adds a notice to `notices` and fills in whether the shift has linked receipts.
   */
  notify: (shiftId: string, kind: SyncNoticeKind) => void;
};

function changesSince(before: SyncState, state: SyncState): RunChanges {
  const { assignmentSuggestions, candidates, linkedShiftIds, shifts } = state;
  // `notify` pushes to this very array, so `notices` must be appended to and not replaced; a new
  // array in its place would miss all later notices.
  const notices: SyncNotice[] = [];
  return {
    newCandidates: [],
    updatedCandidates: changedAmong(candidates, before.candidates),
    updatedShifts: changedAmong(shifts, before.shifts),
    autoAddedShifts: [],
    newSuggestions: [],
    updatedSuggestions: changedAmong(assignmentSuggestions, before.assignmentSuggestions),
    notices,
    pastNotices: [],
    settledPastShifts: [],
    notify: (shiftId, kind) => {
      // Without a set of linked shifts, no shift counts as having receipts.
      const hasLinkedReceipts = linkedShiftIds?.has(shiftId) ?? false;
      notices.push({ shiftId, kind, hasLinkedReceipts });
    },
  };
}

function changedAmong<Item>(items: readonly Item[] = [], before: readonly Item[] = []): Item[] {
  // Compares by position and identity, so both lists must be in the same order and an unchanged
  // record must still be the same object. One record put in front would make those after it count
  // as changed. Items past the end of `before` count as changed, while a record missing from the
  // end goes unnoticed.
  return items.filter((item, index) => item !== before[index]);
}

/**
 * The first four lists are in the patch even when empty; the others get a key only when they hold
 * something. New and automatically added records are passed on without a search for repeated ids,
 * so a run must add each of them once.
 */
export function patchOf(changes: RunChanges): SyncPatch {
  const { autoAddedShifts, newSuggestions, settledPastShifts } = changes;
  const updatedSuggestions = lastById(changes.updatedSuggestions);
  // Starts from an empty list, so the patch carries the past notices of this run and none from the
  // state.
  const pastNotices = mergePastNotices([], changes.pastNotices);
  return {
    newCandidates: changes.newCandidates.map(withStoredEvent),
    updatedCandidates: lastById(changes.updatedCandidates).map(withStoredEvent),
    updatedShifts: lastById(changes.updatedShifts),
    notices: lastByShift(changes.notices),
    ...(newSuggestions.length > 0 && {
      newAssignmentSuggestions: newSuggestions.map(withStoredEvent),
    }),
    ...(updatedSuggestions.length > 0 && {
      updatedAssignmentSuggestions: updatedSuggestions.map(withStoredEvent),
    }),
    ...(pastNotices.length > 0 && { pastNotices }),
    ...(settledPastShifts.length > 0 && { settledPastShifts }),
    ...(autoAddedShifts.length > 0 && { autoAddedShifts }),
  };
}

function lastByShift(notices: readonly SyncNotice[]): SyncNotice[] {
  // The last notice of a shift wins but keeps the place of its first one: moved for A, changed for
  // B, then cancelled for A gives cancelled for A, then changed for B.
  return [...new Map(notices.map((notice) => [notice.shiftId, notice])).values()];
}
