import { assignmentTitle, hasMadeTitle } from '@/domain/assignments/assignment-title';
import type { Assignment } from '@/domain/records/assignment';
import type { Hospital } from '@/domain/records/hospital';
import { withFittingTitle } from '@/domain/shifts/shift-titles';
import type { Timestamp } from '@/domain/values/timestamp';
import type { StoreState } from '../state';

/**
 * The assignments and shifts of a hospital that gets another name. The app made their titles of the
 * old one, where the user gave them none, and payers read them.
 */
export function withHospitalRenamed(
  { hospitals, shifts }: Pick<StoreState, 'hospitals' | 'shifts'>,
  after: { assignments: Assignment[]; hospitals: Hospital[] },
  { id, name }: Hospital,
  updatedAt: Timestamp,
): Pick<StoreState, 'assignments' | 'shifts'> {
  return {
    assignments: after.assignments.map((assignment) => {
      const isNamed = assignment.hospitalId === id && hasMadeTitle(assignment, hospitals);
      return isNamed
        ? { ...assignment, title: assignmentTitle(name, assignment), updatedAt }
        : assignment;
    }),
    shifts: shifts.map((shift) => {
      const places = { assignments: after.assignments, hospitals };
      const { title } = withFittingTitle(shift, shift, places, after);
      return title === shift.title ? shift : { ...shift, title, updatedAt };
    }),
  };
}
