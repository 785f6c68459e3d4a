import { useMemo } from 'react';
import { useStore as useZustand } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import {
  oneTapMatch,
  suggestMatches,
  type MatchContext,
  type MatchSuggestion,
} from '@/domain/receipts/matching/match-suggestions';
import type { ReceiptView } from '@/domain/receipts/receipt-views';
import type { OwedBalance } from '@/domain/receipts/reimbursement/owed-balances';
import type { Receipt } from '@/domain/records/receipt';
import type { ExpenseClass, ReceiptCategory } from '@/domain/records/receipt-category';
import type { Id } from '@/domain/values/id';
import { photosBeingTaken, waitsToBeRead } from '@/services/receipts/photos-being-taken';
import {
  selectClassificationSource,
  selectMatchContext,
  selectOwedBalances,
  selectOwedCurrencyNotes,
  selectReceiptViews,
  selectRuleClassification,
  selectSubmittedCents,
  selectUnmatchedReceipts,
} from '@/store/selectors';
import { useStore } from '@/store/store';
import { useShiftLabel } from '../shifts/use-shifts';

/** All receipts with their status, the newest first. */
export function useReceiptViews(): readonly ReceiptView[] {
  return useStore(selectReceiptViews);
}

/** The receipts that the user has yet to match, the newest first. */
export function useUnmatchedReceipts(): readonly ReceiptView[] {
  return useStore(selectUnmatchedReceipts);
}

/** The records in which a receipt looks for its shift; the same object until one changes. */
export function useMatchContext(): MatchContext {
  return useStore(selectMatchContext);
}

/** The shifts that a receipt was most likely spent for, the best first. */
export function useSuggestions(receipt: Receipt | undefined, limit = 3): MatchSuggestion[] {
  const context = useMatchContext();
  return useMemo(
    () => (receipt ? suggestMatches(receipt, context, limit) : []),
    [context, limit, receipt],
  );
}

/** The shift that the receipt can be given to with one tap, and the line that names it. */
export function useOneTapMatch(
  receipt: Receipt | undefined,
): { shiftId: Id; label: string } | undefined {
  const context = useMatchContext();
  const shiftLabel = useShiftLabel();
  const shiftId = useMemo(() => receipt && oneTapMatch(receipt, context), [context, receipt]);
  return shiftId === undefined ? undefined : { shiftId, label: shiftLabel(shiftId) };
}

/** What each payer owes, in US dollars, the largest debt first. */
export function useOwedBalances(): readonly OwedBalance[] {
  return useStore(selectOwedBalances);
}

/** Says which receipts the balances leave out for want of an exchange rate. */
export function useOwedCurrencyNotes(): readonly string[] {
  return useStore(selectOwedCurrencyNotes);
}

/** What was handed in and is not paid back yet. */
export function useSubmittedCents(): number {
  return useStore(selectSubmittedCents);
}

/** Whose rules classify the receipt, in words. */
export function useClassificationSource(receiptId: Id): string {
  return useStore((state) => selectClassificationSource(state, receiptId));
}

/** What a receipt of this category counts as by the rules, while the user has chosen nothing. */
export function useRuleClassification(
  receiptId: Id | undefined,
  category: ReceiptCategory | null,
): ExpenseClass | undefined {
  return useStore((state) =>
    category ? selectRuleClassification(state, receiptId, category) : undefined,
  );
}

/** How many drafts wait to be read, and how many for the user. */
export type DraftCounts = { waiting: number; toConfirm: number };

export function useDraftCounts(): DraftCounts {
  const beingTaken = useZustand(photosBeingTaken);
  return useStore(
    useShallow(({ drafts }) => {
      const waiting = drafts.filter((draft) => waitsToBeRead(draft, beingTaken)).length;
      return { waiting, toConfirm: drafts.length - waiting };
    }),
  );
}
