import { useMemo } from 'react';
import {
  likelyMatchesBesideExpenses,
  likelyMatchesWithExpenses,
  type DepositMatch,
} from '@/domain/billing/deposit-matches';
import type { PayableInvoices } from '@/domain/billing/open-invoices';
import { timestampToDateKey } from '@/domain/dates/local-dates';
import type { Deposit } from '@/domain/records/deposit';
import type { Cents } from '@/domain/values/cents';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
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

export type RepaidAssignment = {
  readonly id: Id;
  readonly title: string;
  /** Nobody has marked its expenses as paid, which were asked for before the deposit came. */
  readonly isAwaited: boolean;
};

/** The assignment whose expenses a deposit, or what invoices leave of it, seems to pay back. */
export function useRepaidAssignment({ date }: Deposit, cents: Cents): RepaidAssignment | undefined {
  const repaid = useStore((state) => selectAssignmentsByClaim(state).get(cents));
  const awaiting = findById(useStore(selectAwaitingPayment), repaid?.id);
  if (!repaid) return undefined;
  const { id, title, statusSetAt } = repaid;
  // Each stay's expenses may come to the same, and an earlier deposit paid those of the one before.
  const isSentLater = statusSetAt !== undefined && timestampToDateKey(statusSetAt) > date;
  return { id, title, isAwaited: !isSentLater && !!awaiting && awaiting.status !== 'closed' };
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
    const awaited = [...claims].flatMap(([cents, { id }]) => (findById(awaiting, id) ? cents : []));
    return likelyMatchesWithExpenses(deposit, payable, awaited, limit);
  }, [awaiting, claims, deposit, limit, payable]);
}
