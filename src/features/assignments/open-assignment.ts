import { router } from 'expo-router';
import { hospitalOfShift } from '@/domain/assignments/shift-hospital';
import { assignmentsToJoin } from '@/domain/assignments/shifts-to-assign';
import { pathTo, toParam } from '@/domain/paths';
import type { Shift } from '@/domain/records/shift';
import { shiftDayInZone, workTimeZone } from '@/domain/shifts/hospital-days';
import type { DateKey } from '@/domain/values/date-key';
import type { Id } from '@/domain/values/id';
import type { StoreState } from '@/store/state';
import { useStore } from '@/store/store';
import { useRecordMade } from '@/ui/navigation/use-record-made';

/** Opens the editor of a new assignment that starts on the given day, or is made for a shift. */
export function openNewAssignment(startDate: DateKey, shiftId?: Id): void {
  router.push({
    pathname: pathTo('assignment', 'new'),
    params: { startDate, ...(shiftId && { shiftId: toParam(shiftId) }) },
  });
}

/** Gives what opens that editor, for a screen that goes on with the assignment made there. */
export function useNewAssignment(onMade: (assignmentId: Id) => void): typeof openNewAssignment {
  const leaveToMake = useRecordMade(assignmentIds, onMade);
  return (startDate, shiftId) => {
    leaveToMake();
    openNewAssignment(startDate, shiftId);
  };
}

const assignmentIds = ({ assignments }: StoreState) => assignments.map(({ id }) => id);

/** Opens an assignment where its rate is typed, which is far down on a phone. */
export function openRate(assignmentId: Id): void {
  router.push({ pathname: pathTo('assignment', assignmentId), params: { field: 'rate' } });
}

/**
 * Opens where a shift without an assignment gets one: its own editor, if there is one to join, or that of
 * a new assignment. Which of several it belongs to is left to the user: another one pays otherwise.
 */
export function openToAssign(shift: Shift): void {
  const records = useStore.getState();
  const zone = workTimeZone(hospitalOfShift(shift, records), shift.location);
  const day = shiftDayInZone(shift, zone);
  const [joinedId, ...others] = assignmentsToJoin(shift, day, records);
  if (!joinedId) openNewAssignment(day, shift.id);
  else {
    const params = others.length === 0 ? { assignmentId: toParam(joinedId) } : {};
    router.push({ pathname: pathTo('shift', shift.id, 'edit'), params });
  }
}
