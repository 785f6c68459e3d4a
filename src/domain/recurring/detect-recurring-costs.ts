import { addDays, daysBetween } from '../dates/calendar-days';
import type { CardTransaction } from '../records/card-transaction';
import type { Receipt } from '../records/receipt';
import { RecurringCadenceSchema, type RecurringCadence } from '../records/recurring-series';
import { compareNames, compareText } from '../text/compare-text';
import { isCardBill, paysCardBill } from '../statements/card-bills';
import { appendTo } from '../values/append-to';
import { toCents } from '../values/cents';
import {
  isSameCharge,
  isSimilarAmount,
  receiptCharge,
  statementCharge,
  type RecurringCharge,
} from './recurring-charge';
import type { RecurringCost } from './recurring-cost';

/** How many charges show a cadence, and how many days may lie between two of them. */
const RHYTHMS: Readonly<Record<RecurringCadence, Rhythm>> = {
  monthly: { charges: 3, minDays: 25, days: 30, maxDays: 35 },
  yearly: { charges: 2, minDays: 350, days: 365, maxDays: 380 },
};
type Rhythm = { charges: number; minDays: number; days: number; maxDays: number };

const LONGEST_RUN = 12;

/** The categories whose costs come back; meals and rides only seem to. */
const TRACKABLE = ['other', 'licensing', 'supplies'];

/** The costs that come back every month or year at about the same amount, the next due first. */
export function detectRecurringCosts(
  receipts: readonly Receipt[],
  transactions: readonly CardTransaction[],
): RecurringCost[] {
  return [...chargesByMerchant(receipts, transactions).values()]
    .flatMap((charges) => recurringCost(charges) ?? [])
    .sort(
      (a, b) =>
        compareText(a.nextDueDate, b.nextDueDate) || compareNames(a.merchantKey, b.merchantKey),
    );
}

export function trackableRecurringCosts(
  receipts: readonly Receipt[],
  transactions: readonly CardTransaction[],
): RecurringCost[] {
  return detectRecurringCosts(receipts, transactions).filter(({ category }) =>
    TRACKABLE.includes(category),
  );
}

/** A payment with both a receipt and a statement line counts once. */
function chargesByMerchant(
  receipts: readonly Receipt[],
  transactions: readonly CardTransaction[],
): Map<string, RecurringCharge[]> {
  const byMerchant = new Map<string, RecurringCharge[]>();
  const byDay = new Map<string, RecurringCharge[]>();
  const add = (charge: RecurringCharge) => {
    if (!charge.key || charge.cents <= 0) return;
    appendTo(byMerchant, charge.key, charge);
    appendTo(byDay, `${charge.date} ${charge.key}`, charge);
  };
  const isKnown = (charge: RecurringCharge) =>
    [-3, -2, -1, 0, 1, 2, 3].some((days) =>
      byDay
        .get(`${addDays(charge.date, days)} ${charge.key}`)
        ?.some((other) => isSameCharge(charge, other)),
    );

  for (const receipt of receipts) {
    const isCost = receipt.classification !== 'personal' && !isCardBill(receipt);
    if (isCost) add(receiptCharge(receipt));
  }
  for (const transaction of transactions) {
    if (transaction.ignoredAt || transaction.receiptId || paysCardBill(transaction)) continue;
    const charge = statementCharge(transaction);
    if (!isKnown(charge)) add(charge);
  }
  return byMerchant;
}

function recurringCost(charges: readonly RecurringCharge[]): RecurringCost | undefined {
  const ordered = [...charges].sort(byTime);
  const usual = median(ordered.map(({ cents }) => cents));
  const steady = ordered.filter(({ cents }) => isSimilarAmount(cents, usual));
  for (const cadence of RecurringCadenceSchema.options) {
    const run = latestRun(steady, RHYTHMS[cadence]);
    if (run && isRegular(run, ordered)) return costOf(run, cadence);
  }
  return undefined;
}

function byTime(a: RecurringCharge, b: RecurringCharge): number {
  return (
    compareText(a.date, b.date) ||
    a.cents - b.cents ||
    compareText(a.merchant, b.merchant) ||
    compareText(a.category, b.category) ||
    compareText(a.transactionId ?? '', b.transactionId ?? '')
  );
}

/** Of a merchant used every few days, some charges always lie a month apart. */
function isRegular(run: readonly RecurringCharge[], all: readonly RecurringCharge[]): boolean {
  const since = all.filter(({ date }) => date >= run[0]!.date).length;
  return (since - run.length) * 3 <= run.length;
}

type Link = { charge: RecurringCharge; length: number; previous?: Link };

/** The latest charges that follow each other in the rhythm, oldest first. */
function latestRun(
  charges: readonly RecurringCharge[],
  rhythm: Rhythm,
): RecurringCharge[] | undefined {
  const links: Link[] = [];
  let oldest = 0;
  for (const charge of charges) {
    const daysSince = (link: Link) => daysBetween(link.charge.date, charge.date);
    while (oldest < links.length && daysSince(links[oldest]!) > rhythm.maxDays) oldest += 1;
    const offBeat = (link: Link) => Math.abs(daysSince(link) - rhythm.days);
    let previous: Link | undefined;
    for (let i = oldest; i < links.length && daysSince(links[i]!) >= rhythm.minDays; i += 1) {
      const link = links[i]!;
      const isBetter =
        !previous ||
        link.length > previous.length ||
        (link.length === previous.length && offBeat(link) < offBeat(previous));
      if (isBetter) previous = link;
    }
    links.push({ charge, length: (previous?.length ?? 0) + 1, ...(previous && { previous }) });
  }

  const run: RecurringCharge[] = [];
  let link = links.findLast(({ length }) => length >= rhythm.charges);
  for (; link && run.length < LONGEST_RUN; link = link.previous) run.unshift(link.charge);
  return run.length > 0 ? run : undefined;
}

function costOf(run: readonly RecurringCharge[], cadence: RecurringCadence): RecurringCost {
  const latest = run.at(-1)!;
  const gaps = run.slice(1).map(({ date }, i) => daysBetween(run[i]!.date, date));
  return {
    merchantKey: latest.key,
    merchant: latest.merchant,
    cadence,
    category: latest.category,
    typicalCents: median(run.map(({ cents }) => cents)),
    count: run.length,
    lastDate: latest.date,
    nextDueDate: addDays(latest.date, median(gaps)),
    ...(latest.transactionId && { latestTransactionId: latest.transactionId }),
  };
}

/** The middle value, or the mean of the two in the middle, as a whole number. */
function median(values: readonly number[]): number {
  const sorted = [...values].sort((a, b) => a - b);
  const middle = sorted.length / 2;
  return toCents((sorted[Math.ceil(middle) - 1]! + sorted[Math.floor(middle)]!) / 2);
}
