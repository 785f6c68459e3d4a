import type { Assignment } from '../../records/assignment';
import type { AssignmentSuggestion } from '../../records/assignment-suggestion';
import type { CandidateShift } from '../../records/candidate-shift';
import type { Shift } from '../../records/shift';
import { identityOfEvent, identityOfShift } from './event-identity';
import { endedOf } from './shift-standing';
import type { SyncState } from './sync-records';

/** The stored records by the identity of their event. */
export type StoredRecords = {
  shifts: ReadonlyMap<string, Shift>;
  candidates: ReadonlyMap<string, CandidateShift>;
  suggestions: ReadonlyMap<string, AssignmentSuggestion>;
  assignmentById: (id: string) => Assignment | undefined;
};

export function storedRecordsOf(state: SyncState): StoredRecords {
  const assignments = new Map(state.assignments?.map((one) => [one.id, one]));
  return {
    shifts: shiftsByIdentity(state.shifts),
    candidates: candidatesByIdentity(state.candidates),
    suggestions: new Map(
      state.assignmentSuggestions?.map((one) => [identityOfEvent(one.event), one]),
    ),
    assignmentById: (id) => assignments.get(id),
  };
}

/** A shift may go on as an event of which a cancelled one was made: the one that stands counts. */
export function shiftsByIdentity(shifts: readonly Shift[]): Map<string, Shift> {
  const byIdentity = new Map<string, Shift>();
  for (const shift of shifts) {
    const identity = identityOfShift(shift);
    if (identity === undefined) continue;
    const other = byIdentity.get(identity);
    if (other === undefined || endedOf(shift) <= endedOf(other)) byIdentity.set(identity, shift);
  }
  return byIdentity;
}

/** Candidates follow their event from copy to copy, so that two may come to stand for one event. */
function candidatesByIdentity(
  candidates: readonly CandidateShift[],
): Map<string, CandidateShift> {
  const byIdentity = new Map<string, CandidateShift>();
  for (const candidate of candidates) {
    const identity = identityOfEvent(candidate.event);
    const other = byIdentity.get(identity);
    if (other === undefined || weightOf(candidate) >= weightOf(other)) {
      byIdentity.set(identity, candidate);
    }
  }
  return byIdentity;
}

/** Of several candidates of one event, an accepted one counts, and a withdrawn one least. */
function weightOf({ status }: CandidateShift): number {
  return ['removed', 'ignored', 'pending', 'accepted'].indexOf(status);
}
