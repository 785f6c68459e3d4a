import { useMemo } from 'react';
import {
  likelyMatches,
  type DepositMatch,
  type PayableInvoices,
} from '@/domain/billing/deposit-matches';
import type { Deposit } from '@/domain/records/deposit';
import {
  selectDismissedDeposits,
  selectPayableInvoices,
  selectPossibleIncome,
} from '@/store/income-selectors';
import { useStore } from '@/store/store';

/** The deposits that the user has yet to judge. */
export function usePossibleIncome(): readonly Deposit[] {
  return useStore(selectPossibleIncome);
}

/** The deposits that the user took out of their income. */
export function useDismissedDeposits(): readonly Deposit[] {
  return useStore(selectDismissedDeposits);
}

/** The invoices that a deposit can be for, with those that were marked as paid by hand. */
export function useOpenInvoices(): PayableInvoices {
  return useStore(selectPayableInvoices);
}

/** What a deposit is most likely for, the likeliest first. */
export function useDepositSuggestions(
  deposit: Deposit,
  payable: PayableInvoices,
  limit?: number,
): readonly DepositMatch[] {
  return useMemo(() => likelyMatches(deposit, payable, limit), [deposit, limit, payable]);
}
