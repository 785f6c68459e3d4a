/*
 * Shows two notes on a single receipt, each worked out from the store on render and each drawing
 * nothing when it has nothing to say. One compares the receipt with the spending cap of its day
 * and category, using the other receipts, the assignments and the exchange rates; the other looks
 * up the per diem of its date.
 */
import { useMemo } from 'react';
import { formatCents as money } from '@/domain/money/format-cents';
import {
  receiptCapWarning,
  type CappedReceipt,
} from '@/domain/receipts/reimbursement/spending-caps';
import type { Receipt } from '@/domain/records/receipt';
import { assignmentsNotAtHome } from '@/domain/tax/away-from-tax-home';
import { gsaRatesCaption, perDiemForDate } from '@/domain/tax/per-diem';
import { useStore } from '@/store/store';
import { Callout } from '@/ui/components/callout';
import { CapWarningList } from './cap-warning-list';

// What the assignment of its day says about a single receipt, saved or being entered.

/** Warns when the day's spending in the receipt's category is more than the payer gives back. */
export function ReceiptCapWarning({ receipt }: { receipt: CappedReceipt }) {
  const receipts = useStore((state) => state.receipts);
  const assignments = useStore((state) => state.assignments);
  const rates = useStore((state) => state.taxOptions);
  // Taken apart so that the memo depends on the values and not on the object: a caller that builds
  // a new receipt on each render, as while one is being entered, causes no new calculation until a
  // field changes.
  const { id, date, category, classification, amountCents, currency } = receipt;
  const warning = useMemo(
    () =>
      receiptCapWarning(
        { id, date, category, classification, amountCents, currency },
        { receipts, assignments, rates },
      ),
    [amountCents, assignments, category, classification, currency, date, id, rates, receipts],
  );
  return warning ? <CapWarningList warnings={[warning]} /> : null;
}

/** Says that a meal falls on a day whose meals an allowance covers. */
export function ReceiptPerDiemNote({ receipt }: { receipt: Pick<Receipt, 'date' | 'category'> }) {
  const assignments = useStore((state) => state.assignments);
  const hospitals = useStore((state) => state.hospitals);
  const taxHome = useStore((state) => state.taxHome);
  // Comes after the store hooks, which must run on every render, and before the search through the
  // assignments, which other categories don't need.
  if (receipt.category !== 'meals') return null;
  // The allowance is looked up only among the assignments that this leaves, so a day covered by
  // none of them gets no note.
  const away = assignmentsNotAtHome(assignments, hospitals, taxHome);
  const allowance = perDiemForDate(receipt.date, away, hospitals);
  if (!allowance) return null;

  const { rate, meals } = allowance;
  const parts = (['breakfast', 'lunch', 'dinner', 'incidentals'] as const).map(
    (part) => `${part} ${money(meals[part])}`,
  );
  // May come out empty, and then the callout has a single paragraph.
  const caption = gsaRatesCaption([rate]);
  return (
    <Callout
      tone="info"
      title={`Per diem day · ${money(rate.dailyMieCents)} M&IE`}
      body={[
        `${rate.label}: ${parts.join(', ')}. Meals this day are covered by per diem.`,
        ...(caption ? [caption] : []),
      ]}
    />
  );
}
