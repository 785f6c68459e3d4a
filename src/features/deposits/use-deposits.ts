import { useMemo } from 'react';
import {
  likelyMatches,
  likelyMatchesBesideExpenses,
  type DepositMatch,
} from '@/domain/billing/deposit-matches';
import type { PayableInvoices } from '@/domain/billing/open-invoices';
import type { Assignment } from '@/domain/records/assignment';
import type { Deposit } from '@/domain/records/deposit';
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

/** The assignment whose expenses a deposit seems to pay back. */
export function useRepaidAssignment({ amountCents }: Deposit): Assignment | undefined {
  return useStore((state) => selectAssignmentsByClaim(state).get(amountCents));
}

/** What a deposit is most likely for, the likeliest first. */
export function useDepositSuggestions(
  deposit: Deposit,
  payable: PayableInvoices,
  limit?: number,
): readonly DepositMatch[] {
  const isRepayment = useRepaidAssignment(deposit) !== undefined;
  return useMemo(
    () => (isRepayment ? likelyMatchesBesideExpenses : likelyMatches)(deposit, payable, limit),
    [deposit, isRepayment, limit, payable],
  );
}
