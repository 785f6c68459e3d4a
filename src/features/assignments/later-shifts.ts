import { laterShifts } from '@/domain/assignments/later-shifts';
import { formatShortDateKey } from '@/domain/dates/format-dates';
import type { Assignment } from '@/domain/records/assignment';
import { plural } from '@/domain/text/phrases';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { useStore } from '@/store/store';
import { showToast } from '@/ui/feedback/toast';
import { removeShifts } from '../calendar/shift-review-actions';

/**
 * Says that a job which ends earlier than before still has shifts after that, and offers to delete them:
 * they would be billed.
 */
export function offerToDeleteLaterShifts(assignmentId: Id, before: Assignment | undefined): void {
  const laterIds = () => {
    const state = useStore.getState();
    const assignment = findById(state.assignments, assignmentId);
    const isShorter = assignment && before && assignment.endDate < before.endDate;
    return isShorter ? laterShifts(assignment, state).map(({ id }) => id) : [];
  };
  const count = laterIds().length;
  if (count === 0) return;
  const lastDay = findById(useStore.getState().assignments, assignmentId)!.endDate;
  showToast(`${plural(count, 'shift')} still planned after ${formatShortDateKey(lastDay)}`, {
    label: 'Delete',
    onPress() {
      const ids = laterIds();
      if (ids.length > 0) removeShifts(ids, `${plural(ids.length, 'shift')} deleted`);
    },
  });
}
