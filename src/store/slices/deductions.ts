import type { RecurringSeries } from '@/domain';
import type { CreateSlice } from './slice';

export type DeductionsSlice = {
  dismissedDeductionIds: string[];
  recurringSeries: RecurringSeries[];
};

export const createDeductionsSlice: CreateSlice<DeductionsSlice> = () => ({
  dismissedDeductionIds: [],
  recurringSeries: [],
});
