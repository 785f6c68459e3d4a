/*
 * Remembers what the user decided about deductions: which suggestions to hide, and which recurring
 * costs should get receipt drafts. Each action works out the next list from the current one.
 */
import type { RecurringSeries } from '@/domain/records/recurring-series';
import type { RecurringCost } from '@/domain/recurring/recurring-cost';
import { setRecurringAutoAdd } from '@/domain/recurring/recurring-series';
import { nowIso } from '@/platform/clock';
import type { CreateSlice } from '../slice';

export type DeductionsSlice = {
  /** Possible deductions that the user doesn't want to see. */
  dismissedDeductionIds: string[];
  /** Recurring costs that the user wants receipt drafts for, or wanted. */
  recurringSeries: RecurringSeries[];
  dismissDeduction(suggestionId: string): void;
  restoreDeduction(suggestionId: string): void;
  setRecurringAutoAdd(cost: RecurringCost, on: boolean): void;
};

export const createDeductionsSlice: CreateSlice<DeductionsSlice> = (set) => ({
  dismissedDeductionIds: [],
  recurringSeries: [],

  // An id that is already there returns the same array, so dismissing twice stores it once.
  dismissDeduction: (suggestionId) =>
    set(({ dismissedDeductionIds: ids }) => ({
      dismissedDeductionIds: ids.includes(suggestionId) ? ids : [...ids, suggestionId],
    })),

  restoreDeduction: (suggestionId) =>
    set(({ dismissedDeductionIds }) => ({
      dismissedDeductionIds: dismissedDeductionIds.filter((id) => id !== suggestionId),
    })),

  // In the body, setRecurringAutoAdd is the imported function: an object's key makes no binding,
  // so this doesn't call itself.
  setRecurringAutoAdd: (cost, on) =>
    set(({ recurringSeries }) => ({
      recurringSeries: setRecurringAutoAdd(recurringSeries, cost, on, nowIso()),
    })),
});
