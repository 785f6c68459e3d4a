import type { Assignment, Hospital, Shift } from '@/domain';
import type { CreateSlice } from './slice';

export type ShiftsSlice = {
  hospitals: Hospital[];
  assignments: Assignment[];
  /** Deleted shifts stay here, with `deletedAt`. */
  shifts: Shift[];
};

export const createShiftsSlice: CreateSlice<ShiftsSlice> = () => ({
  hospitals: [],
  assignments: [],
  shifts: [],
});
