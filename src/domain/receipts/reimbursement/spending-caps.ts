import { isWithin } from '../../dates/calendar-days';
import { toUsd } from '../../money/exchange-rates';
import { formatCents } from '../../money/format-cents';
import type { RateBook } from '../../money/rate-book';
import type { Assignment, SpendingCaps } from '../../records/assignment';
import type { Receipt } from '../../records/receipt';
import type { ReceiptCategory } from '../../records/receipt-category';
import { compareText } from '../../text/compare-text';
import type { Cents } from '../../values/cents';
import type { DateKey } from '../../values/date-key';
import type { Id } from '../../values/id';

/** What one receipt, or its share of one shift, adds to the spending of its day. */
export type CapLine = Pick<Receipt, 'date' | 'category' | 'classification' | 'amountCents'> & {
  receiptId: Id;
};

/** A receipt as it is entered or saved; the id is empty before it is saved. */
export type CappedReceipt = Omit<CapLine, 'receiptId'> & Pick<Receipt, 'id' | 'currency'>;

/** A day on which more was spent in a category than the payer gives back. */
export type CapWarning = {
  date: DateKey;
  category: ReceiptCategory;
  capCents: Cents;
  spentCents: Cents;
  overCents: Cents;
  /** Each once. */
  receiptIds: Id[];
};

/** Ordered by date, then by category. */
export function capWarnings(lines: readonly CapLine[], caps: SpendingCaps = {}): CapWarning[] {
  const days = new Map<string, CapWarning>();
  for (const { date, category, classification, amountCents, receiptId } of lines) {
    const capCents = caps[category];
    if (!capCents || classification === 'personal') continue;
    const key = `${date} ${category}`;
    const day = days.get(key);
    const spentCents = (day?.spentCents ?? 0) + amountCents;
    const receiptIds = [...new Set(day?.receiptIds).add(receiptId)];
    const overCents = spentCents - capCents;
    days.set(key, { date, category, capCents, spentCents, overCents, receiptIds });
  }
  return [...days]
    .sort(([a], [b]) => compareText(a, b))
    .map(([, day]) => day)
    .filter(({ overCents }) => overCents > 0);
}

/** "$12.00 over the $60.00 daily cap ($72.00 spent)" */
export function capWarningText({ overCents, capCents, spentCents }: CapWarning): string {
  const [over, cap, spent] = [overCents, capCents, spentCents].map((cents) => formatCents(cents));
  return `${over} over the ${cap} daily cap (${spent} spent)`;
}

/** The assignment that a day belongs to; of several, the one still under way. */
export function assignmentOnDate(
  date: DateKey,
  assignments: readonly Assignment[],
): Assignment | undefined {
  const covering = assignments.filter(({ startDate, endDate }) =>
    isWithin(date, startDate, endDate),
  );
  return covering.find(({ status }) => status === 'active') ?? covering[0];
}

type CapRecords = {
  receipts: readonly Receipt[];
  assignments: readonly Assignment[];
  /** The user's own exchange rates. */
  rates?: RateBook;
};

/**
 * What the receipt's own day shows, if its category is over the cap on it. Caps are in US dollars:
 * what has no rate can't be held against them.
 */
export function receiptCapWarning(
  receipt: CappedReceipt,
  { receipts, assignments, rates }: CapRecords,
): CapWarning | null {
  const caps = assignmentOnDate(receipt.date, assignments)?.spendingCaps;
  if (!caps?.[receipt.category] || receipt.classification === 'personal') return null;
  const others = receipts.filter(
    ({ id, date, category }) =>
      id !== receipt.id && date === receipt.date && category === receipt.category,
  );
  const day: readonly CappedReceipt[] = [...others, receipt];
  const lines = day.flatMap((one) => {
    const amount = toUsd(one, one.amountCents, rates);
    return amount.ok ? [{ ...one, amountCents: amount.cents, receiptId: one.id }] : [];
  });
  const warning = capWarnings(lines, caps)[0];
  return warning?.receiptIds.includes(receipt.id) ? warning : null;
}
