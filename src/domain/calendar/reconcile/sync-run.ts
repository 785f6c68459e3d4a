import type { Assignment } from '../../records/assignment';
import type { AssignmentSuggestion } from '../../records/assignment-suggestion';
import type { CalendarEvent } from '../../records/calendar-event';
import type { CandidateShift } from '../../records/candidate-shift';
import type { Shift } from '../../records/shift';
import type { DetectionContext } from '../detection/detection-context';
import type { AutoAddPolicy, FrozenPastPolicy, PastChangeNoticePolicy } from '../policy';
import {
  DEFAULT_EVENT_AVAILABILITY_RULES,
  identityOf,
  type SyncNotice,
  type SyncNoticeKind,
} from '../records';
import { blockEvaluationOf, forShiftReview, type BlockReader } from './assignment-suggestions';
import { autoAdderFor, type AutoAdder } from './auto-adder';
import { identityOfEvent } from './event-identity';
import { lastSeenByKey, type MirroredEvent } from './mirror-records';
import type { PastShiftNotice } from './past-shift-notice';
import { withInference, type RunPorts } from './ports';
import { endedOf } from './stored-anchors';
import type { EventEvaluation, RunContext, SettledPastShift, SyncState } from './sync-records';

/** The slices of the policy that a run goes by. */
export type RunPolicy = {
  frozenPast: FrozenPastPolicy;
  pastChangeNotice: PastChangeNoticePolicy;
  autoAdd: AutoAddPolicy;
};

/** What one run knows, and what it has changed so far. */
export type SyncRun = {
  context: RunContext;
  policy: RunPolicy;
  stored: StoredRecords;
  lastSeen: ReadonlyMap<string, MirroredEvent>;
  evaluate: (event: CalendarEvent) => EventEvaluation;
  readBlock: BlockReader;
  addAutomatically: AutoAdder;
  changes: RunChanges;
};

/** The stored records by the identity of their event. */
export type StoredRecords = {
  shifts: ReadonlyMap<string, Shift>;
  candidates: ReadonlyMap<string, CandidateShift>;
  suggestions: ReadonlyMap<string, AssignmentSuggestion>;
  assignmentById: (id: string) => Assignment | undefined;
};

export type RunChanges = {
  newCandidates: CandidateShift[];
  updatedCandidates: CandidateShift[];
  updatedShifts: Shift[];
  autoAddedShifts: Shift[];
  newSuggestions: AssignmentSuggestion[];
  updatedSuggestions: AssignmentSuggestion[];
  notices: SyncNotice[];
  pastNotices: PastShiftNotice[];
  settledPastShifts: SettledPastShift[];
  notify: (shiftId: string, kind: SyncNoticeKind) => void;
};

export function startRun(
  state: SyncState,
  context: RunContext,
  ports: RunPorts,
  policy: RunPolicy,
): SyncRun {
  const { now } = context;
  const detection = detectionContextOf(state);
  const judge = withInference(ports.detect, ports.infer);
  const verdicts = new Map<CalendarEvent, EventEvaluation>();
  const evaluate = (event: CalendarEvent) => {
    const verdict = verdicts.get(event) ?? judge(event, detection);
    verdicts.set(event, verdict);
    return verdict;
  };
  const { rejectedBlock } = ports;
  return {
    context,
    policy,
    stored: storedRecordsOf(state),
    lastSeen: lastSeenByKey(state.mirror ?? []),
    evaluate: (event) => forShiftReview(evaluate(event)),
    readBlock: blockEvaluationOf(
      evaluate,
      rejectedBlock && ((event) => rejectedBlock(event, detection)),
    ),
    addAutomatically: autoAdderFor(
      state,
      state.autoAdd === true,
      now,
      policy.frozenPast,
      policy.autoAdd,
      ports.ruleAnchor,
    ),
    changes: noChanges(state.linkedShiftIds),
  };
}

function detectionContextOf(state: SyncState): DetectionContext {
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

function storedRecordsOf(state: SyncState): StoredRecords {
  const shifts = new Map<string, Shift>();
  for (const shift of state.shifts) {
    if (shift.externalId === undefined) continue;
    const identity = identityOf(shift.source, shift.externalId);
    const other = shifts.get(identity);
    if (other === undefined || endedOf(shift) <= endedOf(other)) shifts.set(identity, shift);
  }
  const candidates = new Map<string, CandidateShift>();
  for (const candidate of state.candidates) {
    const identity = identityOfEvent(candidate.event);
    const other = candidates.get(identity);
    if (other === undefined || weightOf(candidate) >= weightOf(other)) {
      candidates.set(identity, candidate);
    }
  }
  const assignments = new Map(state.assignments?.map((one) => [one.id, one]));
  return {
    shifts,
    candidates,
    suggestions: new Map(
      state.assignmentSuggestions?.map((one) => [identityOfEvent(one.event), one]),
    ),
    assignmentById: (id) => assignments.get(id),
  };
}

/** Of several candidates of one event, an accepted one counts, and a withdrawn one least. */
function weightOf({ status }: CandidateShift): number {
  return ['removed', 'ignored', 'pending', 'accepted'].indexOf(status);
}

function noChanges(linkedShiftIds: ReadonlySet<string> | undefined): RunChanges {
  const notices: SyncNotice[] = [];
  return {
    newCandidates: [],
    updatedCandidates: [],
    updatedShifts: [],
    autoAddedShifts: [],
    newSuggestions: [],
    updatedSuggestions: [],
    notices,
    pastNotices: [],
    settledPastShifts: [],
    notify: (shiftId, kind) => {
      const hasLinkedReceipts = linkedShiftIds?.has(shiftId) ?? false;
      notices.push({ shiftId, kind, hasLinkedReceipts });
    },
  };
}
