import { useMemo } from 'react';
import {
  likelyMatches,
  likelyMatchesBesideExpenses,
  type DepositMatch,
} from '@/domain/billing/deposit-matches';
import type { PayableInvoices } from '@/domain/billing/open-invoices';
import type { Assignment } from '@/domain/records/assignment';
import type { Deposit } from '@/domain/records/deposit';
import type { Cents } from '@/domain/values/cents';
import {
  selectDismissedDeposits,
  selectPayableInvoices,
  selectPossibleIncome,
} from '@/store/income-selectors';
import { selectAssignmentsByClaim } from '@/store/selectors';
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

/** The assignment whose expenses a deposit, or what invoices leave of it, seems to pay back. */
export function useRepaidAssignment(cents: Cents): Assignment | undefined {
  return useStore((state) => selectAssignmentsByClaim(state).get(cents));
}

/** What a deposit is most likely for, the likeliest first. */
export function useDepositSuggestions(
  deposit: Deposit,
  payable: PayableInvoices,
  limit?: number,
): readonly DepositMatch[] {
  const isRepayment = useRepaidAssignment(deposit.amountCents) !== undefined;
  return useMemo(
    () => (isRepayment ? likelyMatchesBesideExpenses : likelyMatches)(deposit, payable, limit),
    [deposit, isRepayment, limit, payable],
  );
}
