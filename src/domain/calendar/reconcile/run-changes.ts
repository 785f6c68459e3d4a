/*
 * Collects what one run does to the stored records and condenses it into the patch. The lists
 * start empty in `noChanges` and may hold several versions of a record while the run goes on.
 * `patchOf` thins them out at the end, so it has to come after the last change; later ones may
 * miss the patch.
 */
import type { AssignmentSuggestion } from '../../records/assignment-suggestion';
import type { CandidateShift } from '../../records/candidate-shift';
import type { PastShiftNotice } from '../../records/past-shift-notice';
import type { Shift } from '../../records/shift';
import { withStoredEvent } from '../../records/stored-event';
import { lastById } from './last-by-id';
import { mergePastNotices } from './past-notices';
import type { SettledPastShift, SyncNotice, SyncNoticeKind, SyncPatch } from './sync-records';

/** What a run has changed so far. Of a record that it changes twice, the later version holds. */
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

export function noChanges(linkedShiftIds: ReadonlySet<string> | undefined): RunChanges {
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
    // Pushes into the same array that is returned as `notices`, so that list may be added to but
    // not replaced. Without a set of linked shifts the receipts flag is false.
    notify: (shiftId, kind) => {
      const hasLinkedReceipts = linkedShiftIds?.has(shiftId) ?? false;
      notices.push({ shiftId, kind, hasLinkedReceipts });
    },
  };
}

/**
 * The last five keys are absent rather than empty when there is nothing to tell, because spreading
 * `false` adds nothing.
 */
export function patchOf(changes: RunChanges): SyncPatch {
  const { autoAddedShifts, newSuggestions, settledPastShifts } = changes;
  const updatedSuggestions = lastById(changes.updatedSuggestions);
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

/**
 * A map keeps the place of the first entry and the value of the last: A moved, B cancelled, A
 * cancelled gives A cancelled, then B cancelled.
 */
function lastByShift(notices: readonly SyncNotice[]): SyncNotice[] {
  return [...new Map(notices.map((notice) => [notice.shiftId, notice])).values()];
}
