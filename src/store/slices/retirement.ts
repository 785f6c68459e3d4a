import type { RetirementInputs } from '@/domain';
import type { CreateSlice } from './slice';

export type RetirementSlice = {
  retirementInputs: RetirementInputs;
  /** The reminders that were delivered. */
  retirementReminderKeys: string[];
};

export const createRetirementSlice: CreateSlice<RetirementSlice> = () => ({
  retirementInputs: {},
  retirementReminderKeys: [],
});
