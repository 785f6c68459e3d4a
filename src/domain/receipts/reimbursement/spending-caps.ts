import { addDays, dayCount, earlierDay, isWithin, laterDay } from '../../dates/calendar-days';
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
import { isStay } from '../stays';

/** What one receipt, or its share of one shift, adds to the spending of its day. */
export type CapLine = Pick<Receipt, 'date' | 'category' | 'classification' | 'amountCents'> & {
  receiptId: Id;
};

/** A receipt as it is entered or saved; the id is empty before it is saved. */
export type CappedReceipt = Omit<CapLine, 'receiptId'> & Pick<Receipt, 'id' | 'currency'>;

/** The days of an assignment. */
type Period = Pick<Assignment, 'startDate' | 'endDate'>;

/** A day, or a stay, for which more was spent in a category than the payer gives back. */
export type CapWarning = {
  /** Of a stay, that of its earliest receipt. */
  date: DateKey;
  category: ReceiptCategory;
  /** For one day. */
  capCents: Cents;
  /** For how many days it was spent, if it is a stay. */
  days?: number;
  spentCents: Cents;
  overCents: Cents;
  /** Each once. */
  receiptIds: Id[];
};

/**
 * Ordered by date, then by category. One bill pays for many nights or days with a car, whichever it
 * is dated on: all of an assignment are held against the cap of all its days, and of the night before.
 */
export function capWarnings(
  lines: readonly CapLine[],
  caps: SpendingCaps | undefined,
  { startDate, endDate }: Period,
): CapWarning[] {
  // While its dates are edited, an assignment may end before it begins.
  const lastDay = laterDay(startDate, endDate);
  const stayDays = dayCount(addDays(startDate, -1), lastDay);
  const groups = new Map<string, CapWarning>();
  for (const line of lines) {
    const { date, category, classification, amountCents, receiptId } = line;
    const capCents = caps?.[category];
    if (!capCents || classification === 'personal') continue;
    const days = isStay(line) ? stayDays : undefined;
    const key = days ? category : `${date} ${category}`;
    const group = groups.get(key);
    const spentCents = (group?.spentCents ?? 0) + amountCents;
    groups.set(key, {
      date: earlierDay(date, group?.date ?? date),
      category,
      capCents,
      ...(days && { days }),
      spentCents,
      overCents: spentCents - capCents * (days ?? 1),
      receiptIds: [...new Set(group?.receiptIds).add(receiptId)],
    });
  }
  return [...groups.values()]
    .filter(({ overCents }) => overCents > 0)
    .sort((a, b) => compareText(a.date, b.date) || compareText(a.category, b.category));
}

/**
 * "$12.00 over the $60.00 daily cap ($72.00 spent)", and of a stay "$160.00 over the $130.00 daily cap
 * ($1,200.00 spent in 8 days)"
 */
export function capWarningText({ overCents, capCents, spentCents, days }: CapWarning): string {
  const [over, cap, spent] = [overCents, capCents, spentCents].map((cents) => formatCents(cents));
  return `${over} over the ${cap} daily cap (${spent} spent${days ? ` in ${days} days` : ''})`;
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

/** The assignment whose caps hold for a receipt. A stay may begin on the night before. */
function cappingAssignment(
  receipt: Pick<Receipt, 'date' | 'category'>,
  assignments: readonly Assignment[],
): Assignment | undefined {
  const { date } = receipt;
  return (
    assignmentOnDate(date, assignments) ??
    (isStay(receipt) ? assignmentOnDate(addDays(date, 1), assignments) : undefined)
  );
}

/**
 * What the receipt's own day shows, or all of its assignment if it is for a stay, if its category is
 * over the cap. Caps are in US dollars: what has no rate can't be held against them.
 */
export function receiptCapWarning(
  receipt: CappedReceipt,
  { receipts, assignments, rates }: CapRecords,
): CapWarning | null {
  const { id, date, category, classification } = receipt;
  const assignment = cappingAssignment(receipt, assignments);
  if (!assignment?.spendingCaps?.[category] || classification === 'personal') return null;
  const { startDate, endDate } = assignment;
  const [from, to] = isStay(receipt) ? [addDays(startDate, -1), endDate] : [date, date];
  const others = receipts.filter(
    (other) =>
      other.id !== id &&
      other.category === category &&
      isWithin(other.date, from, to) &&
      cappingAssignment(other, assignments) === assignment,
  );
  const spent: readonly CappedReceipt[] = [...others, receipt];
  const lines = spent.flatMap((one) => {
    const amount = toUsd(one, one.amountCents, rates);
    return amount.ok ? [{ ...one, amountCents: amount.cents, receiptId: one.id }] : [];
  });
  const warning = capWarnings(lines, assignment.spendingCaps, assignment)[0];
  return warning?.receiptIds.includes(id) ? warning : null;
}
