import { useMemo } from 'react';
import {
  likelyMatches,
  likelyMatchesBesideExpenses,
  likelyMatchesWithExpenses,
  type DepositMatch,
} from '@/domain/billing/deposit-matches';
import type { PayableInvoices } from '@/domain/billing/open-invoices';
import type { Assignment } from '@/domain/records/assignment';
import type { Deposit } from '@/domain/records/deposit';
import type { Cents } from '@/domain/values/cents';
import { findById } from '@/domain/values/find-by-id';
import {
  selectDismissedDeposits,
  selectPayableInvoices,
  selectPossibleIncome,
} from '@/store/income-selectors';
import { selectAssignmentsByClaim, selectAwaitingPayment } from '@/store/selectors';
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
  const claims = useStore(selectAssignmentsByClaim);
  const awaiting = useStore(selectAwaitingPayment);
  return useMemo(() => {
    if (claims.has(deposit.amountCents)) {
      return likelyMatchesBesideExpenses(deposit, payable, limit);
    }
    const matches = likelyMatches(deposit, payable, limit);
    if (matches[0] && matches[0].kind !== 'short') return matches;
    // Agencies often pay the work and its expenses at once, which would pass for a part payment.
    const awaited = [...claims].flatMap(([cents, { id }]) => (findById(awaiting, id) ? cents : []));
    const withExpenses = likelyMatchesWithExpenses(deposit, payable, awaited);
    return [...withExpenses, ...matches].slice(0, limit);
  }, [awaiting, claims, deposit, limit, payable]);
}
