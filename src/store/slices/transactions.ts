import type { CardTransaction, Deposit } from '@/domain';
import { createDeductionsSlice, type DeductionsSlice } from './deductions';
import type { CreateSlice } from './slice';

export type TransactionsSlice = DeductionsSlice & {
  /** Charges of imported statements. */
  transactions: CardTransaction[];
  /** Money that came in, of imported statements. */
  deposits: Deposit[];
};

export const createTransactionsSlice: CreateSlice<TransactionsSlice> = (set, get) => ({
  ...createDeductionsSlice(set, get),
  transactions: [],
  deposits: [],
});
