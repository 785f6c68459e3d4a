import { router } from 'expo-router';
import { pathTo, toParam } from '@/domain/paths';
import type { DateKey } from '@/domain/values/date-key';
import type { Id } from '@/domain/values/id';
import type { StoreState } from '@/store/state';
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
