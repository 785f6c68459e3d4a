import {
  confirmDepositIn,
  mergeDeposits,
  reopenInvoices,
  setDepositDismissedIn,
  settleInvoices,
  unmatchDepositIn,
} from '@/domain/billing/deposits';
import type { CardTransaction } from '@/domain/records/card-transaction';
import type { Deposit, DepositApplication } from '@/domain/records/deposit';
import { mergeTransactions } from '@/domain/statements/merge-transactions';
import type { Id } from '@/domain/values/id';
import type { Timestamp } from '@/domain/values/timestamp';
import { nowIso } from '@/platform/clock';
import type { CreateSlice } from '../slice';

export type TransactionsSlice = {
  /** Charges of imported statements. */
  transactions: CardTransaction[];
  /** Money that came in, of imported statements. */
  deposits: Deposit[];
  /** Gives the number of lines that were new. */
  importTransactions(imported: readonly CardTransaction[]): number;
  /** Gives the number of new ones that may be income. */
  importDeposits(imported: readonly Deposit[]): number;
  /** Takes back charges and deposits that were imported wrongly. */
  removeStatementLines(lineIds: readonly Id[]): void;
  /** Notes that a charge needs no receipt. */
  ignoreTransaction(transactionId: Id): void;
  restoreTransaction(transactionId: Id): void;
  linkTransaction(transactionId: Id, receiptId: Id): void;
  clearTransactions(): void;
  /** Marks the invoices that the deposit settles as paid; a deposit is confirmed only once. */
  confirmDeposit(depositId: Id, applications: DepositApplication[], acceptShort: boolean): void;
  /** Makes a matched deposit possible income again, and opens the invoices that it had settled. */
  unmatchDeposit(depositId: Id): void;
  /** Notes that a deposit is no income, or takes that back. */
  dismissDeposit(depositId: Id, dismissed: boolean): void;
};

export const createTransactionsSlice: CreateSlice<TransactionsSlice> = (set, get) => {
  function edit(
    transactionId: Id,
    change: (now: Timestamp) => Pick<CardTransaction, 'ignoredAt' | 'receiptId'>,
  ): void {
    const now = nowIso();
    set(({ transactions }) => ({
      transactions: transactions.map((transaction) =>
        transaction.id === transactionId
          ? { ...transaction, ...change(now), userEditedAt: now }
          : transaction,
      ),
    }));
  }

  return {
    transactions: [],
    deposits: [],

    importTransactions(imported) {
      const { transactions, added } = mergeTransactions(get().transactions, imported);
      set({ transactions });
      return added;
    },

    importDeposits(imported) {
      const { deposits, added } = mergeDeposits(get().deposits, imported);
      set({ deposits });
      return added;
    },

    removeStatementLines(lineIds) {
      const ids = new Set(lineIds);
      set(({ deposits, transactions }) => ({
        transactions: transactions.filter(({ id }) => !ids.has(id)),
        deposits: deposits.filter(({ id }) => !ids.has(id)),
      }));
    },

    ignoreTransaction: (transactionId) => edit(transactionId, (now) => ({ ignoredAt: now })),
    restoreTransaction: (transactionId) => edit(transactionId, () => ({ ignoredAt: undefined })),
    linkTransaction: (transactionId, receiptId) => edit(transactionId, () => ({ receiptId })),
    clearTransactions: () => set({ transactions: [] }),

    confirmDeposit(depositId, applications, acceptShort) {
      const { assignments, deposits, saveInvoice } = get();
      const deposit = deposits.find(({ id }) => id === depositId);
      if (!deposit || deposit.matchedAt) return;
      const settled = settleInvoices({ assignments }, deposits, deposit, applications, acceptShort);
      for (const { assignmentId, invoice } of settled) saveInvoice(assignmentId, invoice);
      set({ deposits: confirmDepositIn(deposits, depositId, applications, nowIso()) });
    },

    unmatchDeposit(depositId) {
      const { assignments, deposits, saveInvoice } = get();
      const deposit = deposits.find(({ id }) => id === depositId);
      if (!deposit?.matchedAt) return;
      const reopened = reopenInvoices({ assignments }, deposits, deposit);
      // First, or the invoices would be taken for opened by the user, and release all deposits.
      set({ deposits: unmatchDepositIn(deposits, depositId, nowIso()) });
      for (const { assignmentId, invoice } of reopened) saveInvoice(assignmentId, invoice);
    },

    dismissDeposit(depositId, dismissed) {
      const now = nowIso();
      set(({ deposits }) => ({
        deposits: setDepositDismissedIn(deposits, depositId, dismissed ? now : undefined, now),
      }));
    },
  };
};
