import { shiftsToAutoAttach } from '../assignments/assignment-shifts';
import type { Assignment } from '../records/assignment';
import type { SyncDeletions } from '../records/cloud-backup-settings';
import type { Hospital } from '../records/hospital';
import type { Shift } from '../records/shift';
import { isUntouchedDraft } from '../shifts/one-job';
import {
  isDeleted,
  liveRecordsOf,
  recordsOf,
  type Snapshot,
  type SnapshotRecord,
} from '../values/snapshot';
import { without } from './merge-collection';

// Saving or deleting an assignment changes its shifts, too, without an edit of theirs. When phones
// merge, the assignments are merged first, and the shifts of both sides then follow them.

type Records = readonly SnapshotRecord[];

/** The shifts of one side as the merged assignments have them. */
export function shiftsAsAssigned(
  side: Snapshot,
  other: Snapshot,
  deletions: SyncDeletions,
  merged: Snapshot,
): Records {
  const now = hospitalsOfAssignments(merged);
  const before = hospitalsOfAssignments(side);
  const back = backInAssignments(side, other, deletions, merged);
  const shifts = joiningNewDays(back, side, other, merged);
  return withDraftsInDays(shifts, side, other, merged).map((shift) => {
    const { assignmentId, hospitalId } = shift;
    const next = now.get(assignmentId);
    // A shift that was where its assignment was stays with it.
    const follows = next !== undefined && before.get(assignmentId) === hospitalId;
    return follows ? withHospital(shift, next, side, merged) : shift;
  });
}

/**
 * The shifts of one side, back in the assignments that were deleted there and stand again, as they
 * were edited later on the other side. Without its shifts, such an assignment would earn nothing.
 */
function backInAssignments(
  side: Snapshot,
  other: Snapshot,
  { assignments: deleted = {} }: SyncDeletions,
  merged: Snapshot,
): Records {
  const shifts = recordsOf(side, 'shifts');
  const revived = new Set(
    liveRecordsOf(merged, 'assignments')
      .filter(({ id }) => Object.hasOwn(deleted, String(id)))
      .map(({ id }) => id),
  );
  if (revived.size === 0) return shifts;

  const members = recordsOf(other, 'shifts').filter(({ assignmentId }) =>
    revived.has(assignmentId),
  );
  const known = new Map(members.map((shift) => [shift.id, shift]));
  const there = hospitalsOfAssignments(other);
  const now = hospitalsOfAssignments(merged);
  return shifts.map((shift) => {
    const elsewhere = known.get(shift.id);
    if (shift.assignmentId !== undefined || elsewhere === undefined) return shift;
    const { assignmentId, hospitalId } = elsewhere;
    const isDraftGone = isDeleted(shift) && followsAssignment(shift);
    const member = isDraftGone ? elsewhere : { ...shift, assignmentId };
    // The assignment may have moved since.
    return there.get(assignmentId) === hospitalId
      ? withHospital(member, now.get(assignmentId), side, merged)
      : member;
  });
}

/**
 * The shifts of one side in the assignments that were extended on the other: who did that there
 * could not yet take in what was accepted here. What is without an assignment there stays so, as does
 * what the user took out of one here: nobody would hear that it joined another.
 */
function joiningNewDays(
  shifts: Records,
  side: Snapshot,
  other: Snapshot,
  merged: Snapshot,
): Records {
  // What a snapshot holds was checked against the schemas.
  const assignmentsOf = (snapshot: Snapshot) =>
    liveRecordsOf(snapshot, 'assignments') as unknown as readonly Assignment[];
  const before = new Map(assignmentsOf(side).map((assignment) => [assignment.id, assignment]));
  // One that was moved has taken its drafts along, which may stand for the very shifts accepted here.
  const extended = assignmentsOf(merged).filter(({ endDate, id, startDate }) => {
    const known = before.get(id);
    if (!known || startDate > known.startDate || endDate < known.endDate) return false;
    return startDate !== known.startDate || endDate !== known.endDate;
  });
  if (extended.length === 0) return shifts;
  const loose = new Set(
    recordsOf(other, 'shifts').flatMap(({ assignmentId, id }) => (assignmentId ? [] : id)),
  );
  const open = shifts.filter(({ id }) => !loose.has(id)) as unknown as readonly Shift[];
  const hospitals = liveRecordsOf(merged, 'hospitals') as unknown as readonly Hospital[];
  const joined = new Map<unknown, Assignment>();
  for (const assignment of extended) {
    const joining = shiftsToAutoAttach(open, assignment, hospitals, before.get(assignment.id));
    for (const { id, userEditedFields } of joining) {
      if (!userEditedFields?.includes('assignmentId')) joined.set(id, assignment);
    }
  }
  return shifts.map((shift) => {
    const { hospitalId, id } = joined.get(shift.id) ?? {};
    return id === undefined ? shift : { ...shift, assignmentId: id, hospitalId };
  });
}

/**
 * The drafts of one side as the other has them, where their assignment is as the other has it, in its
 * days or gone: each side has moved its own, or deleted those that were left without a day.
 */
function withDraftsInDays(
  shifts: Records,
  side: Snapshot,
  other: Snapshot,
  merged: Snapshot,
): Records {
  const [there, now] = [daysOfAssignments(other), daysOfAssignments(merged)];
  const changed = new Set<unknown>(
    [...daysOfAssignments(side)]
      .filter(([id, days]) => now.get(id) !== days && now.get(id) === there.get(id))
      .map(([id]) => id),
  );
  if (changed.size === 0) return shifts;
  const drafts = recordsOf(other, 'shifts').filter(followsAssignment);
  const known = new Map(drafts.map((draft) => [draft.id, draft]));
  return shifts.map((shift) =>
    changed.has(shift.assignmentId) && followsAssignment(shift)
      ? (known.get(shift.id) ?? shift)
      : shift,
  );
}

/** Whether a shift is a draft that only its assignment has moved or deleted since it was made. */
function followsAssignment(record: SnapshotRecord): boolean {
  // What a snapshot holds was checked against the schemas.
  const shift = record as unknown as Shift;
  return shift.sameJobAs === undefined && isUntouchedDraft(shift);
}

/**
 * The merged shifts without assignments that are gone. Whoever deletes an assignment keeps its
 * shifts, also those that another phone has added to it.
 */
export function withoutGoneAssignments(
  merged: Snapshot,
  { assignments: deleted = {} }: SyncDeletions,
): Records {
  const gone = new Set<unknown>(Object.keys(deleted));
  for (const assignment of recordsOf(merged, 'assignments')) {
    if (!isDeleted(assignment)) gone.delete(assignment.id);
  }
  const shifts = recordsOf(merged, 'shifts');
  if (!shifts.some(({ assignmentId }) => gone.has(assignmentId))) return shifts;
  return shifts.map((shift) =>
    gone.has(shift.assignmentId) ? without(shift, ['assignmentId']) : shift,
  );
}

/** The shift at another hospital, also by its title, where that was the hospital's name. */
function withHospital(
  shift: SnapshotRecord,
  hospitalId: unknown,
  side: Snapshot,
  merged: Snapshot,
): SnapshotRecord {
  // A hospital that was only renamed leaves the titles of its shifts as they are.
  if (shift.hospitalId === hospitalId) return shift;
  const name = hospitalName(merged, hospitalId);
  const isNamedAfter =
    shift.source === 'manual' &&
    name !== undefined &&
    shift.title === hospitalName(side, shift.hospitalId);
  return { ...shift, hospitalId, ...(isNamedAfter && { title: name }) };
}

function hospitalName(snapshot: Snapshot, hospitalId: unknown): string | undefined {
  const name = recordsOf(snapshot, 'hospitals').find(({ id }) => id === hospitalId)?.name;
  return typeof name === 'string' && name.trim() !== '' ? name.trim() : undefined;
}

function daysOfAssignments(snapshot: Snapshot): Map<unknown, string> {
  return new Map(
    liveRecordsOf(snapshot, 'assignments').map(({ id, startDate, endDate }) => [
      id,
      `${String(startDate)} ${String(endDate)}`,
    ]),
  );
}

function hospitalsOfAssignments(snapshot: Snapshot): Map<unknown, unknown> {
  return new Map(
    liveRecordsOf(snapshot, 'assignments').map(({ id, hospitalId }) => [id, hospitalId]),
  );
}
