import { addDays } from '../dates/calendar-days';
import { dateKeyToDate, timestampToDateKey } from '../dates/local-dates';
import { recordsAround } from '../dates/records-around';
import type { CardTransaction } from '../records/card-transaction';
import type { StoredDraft } from '../records/draft';
import type { Receipt } from '../records/receipt';
import type { RecurringCadence, RecurringSeries } from '../records/recurring-series';
import { isOwnMoney } from '../statements/own-money';
import type { Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import type { Id } from '../values/id';
import { toTimestamp, type Timestamp } from '../values/timestamp';
import { autoAddDraftId, recurringDueDates } from './due-dates';
import {
  DUE_WINDOW_DAYS,
  isSimilarAmount,
  receiptCharge,
  statementCharge,
} from './recurring-charge';

/** After a long absence, nobody wants a draft for each month of it. */
const LATEST_DUE_DATES = 3;

const HALF_PERIOD_DAYS: Readonly<Record<RecurringCadence, number>> = { monthly: 15, yearly: 182 };

/** The drafts to add for costs that fell due and of which nothing is recorded yet. */
export function dueAutoAddDrafts({
  series,
  receipts,
  transactions,
  drafts,
  knownDraftIds,
  now,
}: {
  series: readonly RecurringSeries[];
  receipts: readonly Receipt[];
  transactions: readonly CardTransaction[];
  drafts: readonly Pick<StoredDraft, 'id'>[];
  /** Of drafts that the user saved or discarded. */
  knownDraftIds: readonly Id[];
  now: Timestamp;
}): StoredDraft[] {
  const active = series.filter((each) => each.autoAdd && !isOwnMoney(each));
  if (active.length === 0) return [];

  const today = timestampToDateKey(now);
  const taken = new Set([
    ...knownDraftIds,
    ...drafts.map(({ id }) => id),
    ...receipts.flatMap(({ draftId }) => draftId ?? []),
  ]);

  return active.flatMap((each) =>
    recurringDueDates(each.anchorDate, each.cadence, each.autoAddFrom, today)
      .slice(-LATEST_DUE_DATES)
      .filter((dueDate) => !taken.has(autoAddDraftId(each.id, dueDate, each.cadence)))
      .flatMap((dueDate) => missingDraft(each, dueDate, { receipts, transactions }) ?? []),
  );
}

type Payments = {
  receipts: readonly Receipt[];
  transactions: readonly CardTransaction[];
};

/** What the merchant of a series got on a day and so many days before and after it. */
function paymentsAround(
  { id }: RecurringSeries,
  day: DateKey,
  days: number,
  { receipts, transactions }: Payments,
): Cents[] {
  return [
    ...recordsAround(receipts, day, days).map(receiptCharge),
    // A line that the user ignored or linked tells of a payment like any other.
    ...recordsAround(transactions, day, days, ({ deletedAt }) => !deletedAt).map(statementCharge),
  ]
    .filter(({ key, cents }) => key === id && cents > 0)
    .map(({ cents }) => cents);
}

/**
 * What was paid last before the days around a due date, as the price may have changed since the
 * series began. Something else may have been bought there, so all payments of a period count, that
 * with the likeliest amount first.
 */
function latestPrices(series: RecurringSeries, dueDate: DateKey, payments: Payments): Cents[] {
  const { anchorDate, cadence, typicalCents } = series;
  const half = HALF_PERIOD_DAYS[cadence];
  let day = addDays(dueDate, -(DUE_WINDOW_DAYS[cadence] + 1 + half));
  for (; addDays(day, half) >= anchorDate; day = addDays(day, -(2 * half + 1))) {
    const paid = paymentsAround(series, day, half, payments);
    const distance = (cents: Cents) => Math.abs(cents - typicalCents);
    if (paid.length > 0) return paid.sort((a, b) => distance(a) - distance(b));
  }
  return [typicalCents];
}

/** The draft of a cost that fell due, unless its payment is on record. */
function missingDraft(
  series: RecurringSeries,
  dueDate: DateKey,
  payments: Payments,
): StoredDraft | undefined {
  const { cadence, typicalCents } = series;
  const paid = paymentsAround(series, dueDate, DUE_WINDOW_DAYS[cadence], payments);
  const isPaid = (price: Cents) => paid.some((cents) => isSimilarAmount(cents, price));
  // Mostly the price is the old one, and to look for another takes longer.
  if (isPaid(typicalCents)) return undefined;
  const prices = latestPrices(series, dueDate, payments);
  return prices.some(isPaid) ? undefined : autoAddDraft(series, dueDate, prices[0]!);
}

/** Merchant and category are known; the user confirms the amount and the day. */
function autoAddDraft(series: RecurringSeries, dueDate: DateKey, cents: Cents): StoredDraft {
  return {
    id: autoAddDraftId(series.id, dueDate, series.cadence),
    source: 'manual',
    fields: {
      merchant: { value: series.merchant, confidence: 0.9 },
      amountCents: { value: cents, confidence: 0.5 },
      taxCents: { value: null, confidence: 1 },
      date: { value: dueDate, confidence: 0.5 },
      category: { value: series.category, confidence: 0.9 },
    },
    rawText: '',
    receivedAt: toTimestamp(dateKeyToDate(dueDate)),
    autoAdded: { seriesId: series.id, dueDate },
  };
}
