import { draftsGone, laterShifts } from '@/domain/assignments/later-shifts';
import { formatShortDateKey } from '@/domain/dates/format-dates';
import type { Assignment } from '@/domain/records/assignment';
import { plural } from '@/domain/text/phrases';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { useStore } from '@/store/store';
import { showToast } from '@/ui/feedback/toast';
import { removeShifts } from '../calendar/shift-review-actions';

/**
 * Says what became of the shifts of days that a job has lost. Those after its last day that are still
 * there would be billed, and the planned ones that went may be work of the days that are left.
 */
export function tellOfLaterShifts(assignmentId: Id, before: Assignment | undefined): void {
  const state = useStore.getState();
  const assignment = findById(state.assignments, assignmentId);
  const gone = assignment && before ? draftsGone(assignment, before, state) : [];
  if (assignment && gone.length > 0) {
    showToast(`${plural(gone.length, 'planned shift')} outside the new dates deleted`);
  }
  // This one asks for something, and takes the place of the other.
  offerToDeleteLaterShifts(assignmentId, before);
}

function offerToDeleteLaterShifts(assignmentId: Id, before: Assignment | undefined): void {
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
