import { differentPlaces, hospitalPlace, statedPlace } from '../../places/city-and-state';
import type { Shift } from '../../records/shift';
import { foldText } from '../../text/fold-text';
import { appendTo } from '../../values/append-to';
import { findById } from '../../values/find-by-id';
import { lastById } from '../../values/merge-by-id';
import type { DetectionHospital } from '../detection/detection-context';
import { houseNameOf } from '../detection/named-houses';
import { placeAmong } from '../detection/told-place';
import { isStanding } from '../event-links';
import type { SyncRun } from './sync-run';

type Move = { readonly before: Shift; readonly after: Shift };

/**
 * Keeps shifts at their hospital, with its pay, when the schedule only calls it by a new name. For
 * one shift alone, that looks as if it had moved to another house. When all that lie ahead go there
 * together, at the same hours and in the same town, the house was renamed.
 */
export function keepAtRenamedHouses(run: SyncRun, shifts: readonly Shift[]): void {
  const { changes, context, detection } = run;
  const updates = new Map(lastById(changes.updatedShifts).map((shift) => [shift.id, shift]));
  const byAssignment = new Map<string, Move[]>();
  for (const before of shifts) {
    const after = updates.get(before.id);
    const { assignmentId } = before;
    if (!after || !assignmentId || after.assignmentId === assignmentId) continue;
    appendTo(byAssignment, assignmentId, { before, after });
  }
  for (const [assignmentId, left] of byAssignment) {
    const stays = (shift: Shift) =>
      shift.assignmentId === assignmentId &&
      shift.externalId !== undefined &&
      Date.parse(shift.start) > Date.parse(context.now) &&
      isStanding(shift) &&
      !isNamedAnew(shift);
    if (shifts.some((shift) => stays(updates.get(shift.id) ?? shift))) continue;
    const { hospitalId } = findById(detection.assignments, assignmentId) ?? {};
    const hospital = findById(detection.hospitals, hospitalId);
    if (!hospital || !isRenaming(left, hospital)) continue;
    for (const { before, after } of left) {
      const { hospitalId: at, userEditedFields } = before;
      const edited = userEditedFields && { userEditedFields };
      changes.updatedShifts.push({
        ...after,
        assignmentId,
        ...(at && { hospitalId: at }),
        ...edited,
      });
    }
  }
}

/** Whether the user has entered another name than the calendar now has, which therefore asks. */
function isNamedAnew({ sourceConflicts = [] }: Shift): boolean {
  return sourceConflicts.some(({ field }) => field === 'location' || field === 'title');
}

function isRenaming(left: readonly Move[], hospital: DetectionHospital): boolean {
  const [first, ...others] = left;
  if (!first || others.length === 0) return false;
  const house = houseOf(first.after);
  const known = hospitalPlace(placeAmong([first.before], hospital));
  const town = { ...statedPlace(first.after.location ?? ''), ...known };
  return (
    house !== undefined &&
    left.every(
      ({ before, after }) =>
        after.hospitalId === undefined &&
        after.start === before.start &&
        after.end === before.end &&
        houseOf(after) === house &&
        !differentPlaces(statedPlace(after.location ?? ''), town),
    )
  );
}

function houseOf(shift: Shift): string | undefined {
  const name = houseNameOf(shift);
  return name && foldText(name);
}
