import type { AssignmentSuggestion } from '../records/assignment-suggestion';
import type { CalendarMirror } from '../records/calendar-mirror';
import type { CandidateShift } from '../records/candidate-shift';
import type { PastShiftNotice } from '../records/past-shift-notice';
import type { Shift } from '../records/shift';
import { notAmong } from '../values/merge-by-id';
import { presentFields } from '../values/present-fields';
import { mergePastNotices, withoutOutdatedNotices } from './review/past-notices';
import type { SyncPatch } from './sync-records';

/** The stored collections that a sync changes. */
export type SyncedCollections = {
  candidates: CandidateShift[];
  shifts: Shift[];
  /** Shifts with a calendar change that the user has not looked at yet. */
  changedShiftIds: string[];
  calendarMirror: CalendarMirror[];
  pastShiftNotices?: PastShiftNotice[];
  assignmentSuggestions?: AssignmentSuggestion[];
};

/** The collections after a sync. An update never brings back a record that is no longer stored. */
export function applySyncPatch(state: SyncedCollections, patch: SyncPatch): SyncedCollections {
  const { pastShiftNotices, assignmentSuggestions } = state;
  const { newAssignmentSuggestions, updatedAssignmentSuggestions } = patch;
  const changesSuggestions = newAssignmentSuggestions ?? updatedAssignmentSuggestions;
  return {
    candidates: withinRoom(
      merged(state.candidates, patch.updatedCandidates, patch.newCandidates, candidateAfter),
    ),
    shifts: merged(state.shifts, patch.updatedShifts, patch.autoAddedShifts, shiftAfter),
    changedShiftIds: [
      ...new Set([...state.changedShiftIds, ...patch.notices.map(({ shiftId }) => shiftId)]),
    ],
    calendarMirror: patch.mirror ?? state.calendarMirror,
    ...((pastShiftNotices ?? patch.pastNotices) !== undefined && {
      pastShiftNotices: mergePastNotices(
        withoutOutdatedNotices(pastShiftNotices ?? [], patch),
        patch.pastNotices ?? [],
      ),
    }),
    ...((assignmentSuggestions ?? changesSuggestions) !== undefined && {
      assignmentSuggestions: withinRoom(
        merged(assignmentSuggestions ?? [], updatedAssignmentSuggestions, newAssignmentSuggestions),
      ),
    }),
  };
}

function merged<Record extends { id: string }>(
  stored: readonly Record[],
  updated: readonly Record[] = [],
  added: readonly Record[] = [],
  after: (stored: Record, updated: Record) => Record = (_stored, update) => update,
): Record[] {
  const updates = new Map(updated.map((record) => [record.id, record]));
  return [
    ...stored.map((record) => {
      const update = updates.get(record.id);
      return update === undefined ? record : after(record, update);
    }),
    ...notAmong(added, stored),
  ];
}

type Found = CandidateShift | AssignmentSuggestion;

function isDecided(found: Found): boolean {
  const isSetAside = 'ignoredBy' in found && found.ignoredBy === 'detection';
  return found.status === 'accepted' || (found.status === 'ignored' && !isSetAside);
}

/** As many as a feed can hold. */
const MOST_UNDECIDED = 5_000;

/**
 * Without the oldest of what the user hasn't decided about, where there is too much of it: a feed may
 * name all its events anew each time it is read, and would fill the phone.
 */
function withinRoom<Item extends Found>(found: Item[]): Item[] {
  const undecided = found.filter((item) => !isDecided(item));
  if (undecided.length <= MOST_UNDECIDED) return found;
  const dropped = new Set(undecided.slice(0, -MOST_UNDECIDED));
  return found.filter((item) => !dropped.has(item));
}

/** What the user decided while the sync was fetching stays decided. */
function candidateAfter(stored: CandidateShift, update: CandidateShift): CandidateShift {
  const isSame = stored.status === update.status && stored.ignoredBy === update.ignoredBy;
  const isReopened = (update.userEditedAt ?? '') > (stored.userEditedAt ?? '');
  return isDecided(stored) && !isSame && !isReopened ? stored : update;
}

/**
 * What the user edited or deleted while the sync was fetching stays. Such a shift takes from the
 * sync only what no later one would tell again: its place in the calendar, and a cancellation.
 */
function shiftAfter(stored: Shift, update: Shift): Shift {
  const isUntouched = (['userEditedAt', 'confirmedAt', 'deletedAt'] as const).every(
    (field) => stored[field] === update[field],
  );
  if (isUntouched) return update;
  const isCancelled = update.sourceState === 'cancelled' && stored.deletedAt === undefined;
  return {
    ...stored,
    ...(update.externalId !== undefined && { externalId: update.externalId }),
    ...(update.calendarId !== undefined && { calendarId: update.calendarId }),
    ...(update.sourceLinks !== undefined && { sourceLinks: update.sourceLinks }),
    ...(isCancelled &&
      presentFields({ sourceState: update.sourceState, sameJobAs: update.sameJobAs })),
  };
}
