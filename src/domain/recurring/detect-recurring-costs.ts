/*
 * Finds costs that return in a monthly or yearly rhythm. Receipts and statement lines are first
 * grouped by merchant key, then each merchant's payments become one list of charges without
 * doubles. From the charges near the usual amount the latest chain of fitting gaps is taken, and
 * it counts if few other charges fall in its time. Groupings and charges are remembered between
 * calls, so what they return is shared and must not be changed.
 */
import { addDays, dayNumber } from '../dates/calendar-days';
import { SHIFTLESS } from '../receipts/matching/shiftless-costs';
import type { CardTransaction } from '../records/card-transaction';
import type { Receipt } from '../records/receipt';
import { RecurringCadenceSchema, type RecurringCadence } from '../records/recurring-series';
import { isOwnMoney, movesOwnMoney } from '../statements/own-money';
import { compareNames, compareText } from '../text/compare-text';
import { appendTo } from '../values/append-to';
import { toCents } from '../values/cents';
import { remembered, rememberedByText } from '../values/remembered';
import { isHealthInsurer } from './common-costs';
import {
  isSimilarAmount,
  merchantKeyOf,
  receiptCharge,
  SAME_CHARGE_DAYS,
  statementCharge,
  type RecurringCharge,
} from './recurring-charge';
import type { RecurringCost } from './recurring-cost';

/** How many charges show a cadence, and how many days may lie between two of them. */
const RHYTHMS: Readonly<Record<RecurringCadence, Rhythm>> = {
  monthly: { charges: 3, minDays: 25, days: 30, maxDays: 35 },
  yearly: { charges: 2, minDays: 350, days: 365, maxDays: 380 },
};
/**
 * Both bounds are included: a monthly gap may be 25 or 35 days, but not 36. `days` is the ideal
 * gap and decides between chains of equal length.
 */
type Rhythm = { charges: number; minDays: number; days: number; maxDays: number };

/**
 * Older charges are cut off, so the count, the typical amount and the median gap describe the
 * latest twelve at most.
 */
const LONGEST_RUN = 12;

/** The costs that come back every month or year at about the same amount, the next due first. */
export function detectRecurringCosts(
  receipts: readonly Receipt[],
  transactions: readonly CardTransaction[],
): RecurringCost[] {
  return recurringCosts(paymentsByMerchant(receipts, transactions));
}

/**
 * Those to record, which health insurance is not. Looks at no merchant that never sold anything of the
 * kind, such as inns and airlines.
 */
export function trackableRecurringCosts(
  receipts: readonly Receipt[],
  transactions: readonly CardTransaction[],
): readonly RecurringCost[] {
  return trackableCosts(receipts)(transactions);
}

/** Several screens ask for them, also after a change that says nothing new of them. */
const trackableCosts = remembered((receipts: readonly Receipt[]) =>
  remembered((transactions: readonly CardTransaction[]): readonly RecurringCost[] => {
    // Drops whole merchants before their charges are built. The category is still checked below,
    // since one trackable payment lets a merchant through while the cost takes the category of its
    // latest charge.
    const merchants = paymentsByMerchant(receipts, transactions).filter(isTrackable);
    return recurringCosts(merchants).filter(
      ({ category, merchant }) => SHIFTLESS.includes(category) && !isHealthInsurer(merchant),
    );
  }),
);

/** What may be the costs at one merchant, and whether any is of a trackable category. */
type Payments = { receipts: Receipt[]; isTrackable: boolean } & Pick<PaidLines, 'lines'>;

const isTrackable = (payments: Payments) => payments.isTrackable;

function paymentsByMerchant(
  receipts: readonly Receipt[],
  transactions: readonly CardTransaction[],
): Payments[] {
  const merchants = new Map<string, Payments>();
  const paymentsTo = (key: string): Payments => {
    let payments = merchants.get(key);
    if (!payments) {
      payments = { receipts: [], lines: [], isTrackable: false };
      merchants.set(key, payments);
    }
    return payments;
  };
  // Names that differ in spelling but share a key get the same object, which the loop below then
  // fills.
  const paymentsToName = rememberedByText((name) => paymentsTo(merchantKeyOf(name)));

  for (const receipt of receipts) {
    if (receipt.classification === 'personal') continue;
    const payments = paymentsToName(receipt.merchant);
    payments.receipts.push(receipt);
    payments.isTrackable ||= SHIFTLESS.includes(receipt.category);
  }
  for (const [key, { lines, isTrackable: areTrackable }] of linesByMerchant(transactions)) {
    const payments = paymentsTo(key);
    payments.lines = lines;
    payments.isTrackable ||= areTrackable;
  }
  // Nothing tells whom these were paid to.
  merchants.delete('');
  return [...merchants.values()];
}

type PaidLines = { lines: readonly CardTransaction[]; isTrackable: boolean };

/** The charges without a receipt of their own. Receipts change more often than statements. */
const linesByMerchant = remembered((transactions: readonly CardTransaction[]) => {
  const merchants = new Map<string, CardTransaction[]>();
  for (const line of transactions) {
    // A line linked to a receipt is left to that receipt, which would otherwise be counted twice.
    if (!line.ignoredAt && !line.receiptId) appendTo(merchants, statementCharge(line).key, line);
  }
  const isOfKind = (line: CardTransaction) => SHIFTLESS.includes(statementCharge(line).category);
  return new Map(
    [...merchants].map(([key, lines]): [string, PaidLines] => [
      key,
      { lines, isTrackable: lines.some(isOfKind) },
    ]),
  );
});

function recurringCosts(merchants: readonly Payments[]): RecurringCost[] {
  // A merchant without a cost gives an empty list and vanishes. Ties on the due date are settled
  // by key, so the order does not hang on that of the input.
  return merchants
    .flatMap((payments) => recurringCost(chargesOf(payments)) ?? [])
    .sort(
      (a, b) =>
        compareText(a.nextDueDate, b.nextDueDate) || compareNames(a.merchantKey, b.merchantKey),
    );
}

type Charge = RecurringCharge & { day: number };

const withDay = (charge: RecurringCharge): Charge => ({ ...charge, day: dayNumber(charge.date) });
const chargeOfReceipt = remembered((receipt: Receipt) => withDay(receiptCharge(receipt)));
const chargeOfLine = remembered((line: CardTransaction) => withDay(statementCharge(line)));

/** A payment with both a receipt and a statement line counts once. */
function chargesOf({ receipts, lines }: Payments): Charge[] {
  const charges: Charge[] = [];
  const byWeek = new Map<number, Charge[]>();
  const weekOf = (day: number) => Math.floor(day / 7);
  const add = (charge: Charge) => {
    // Charges of nothing and refunds are no cost, and as they are not kept, no line is held to be
    // known because of them.
    if (charge.cents <= 0) return;
    charges.push(charge);
    appendTo(byWeek, weekOf(charge.day), charge);
  };
  const isKnown = (charge: Charge) => {
    const isSame = (other: Charge) =>
      Math.abs(other.day - charge.day) <= SAME_CHARGE_DAYS &&
      isSimilarAmount(other.cents, charge.cents);
    // Looking into the weeks of both ends is enough as long as the window spans at most seven
    // days. With 3 days either way, a charge of day 100 looks into weeks 13 and 14, which hold
    // days 91 to 104 and so all of 97 to 103.
    const isIn = (day: number) => byWeek.get(weekOf(day))?.some(isSame) ?? false;
    return isIn(charge.day - SAME_CHARGE_DAYS) || isIn(charge.day + SAME_CHARGE_DAYS);
  };

  // Receipts must go in before the lines, which are checked against them. Two receipts are not
  // compared with each other, so both count, but a line is also dropped if it resembles an earlier
  // line.
  for (const receipt of receipts) if (!isOwnMoney(receipt)) add(chargeOfReceipt(receipt));
  for (const line of lines) {
    const charge = chargeOfLine(line);
    if (!movesOwnMoney(line) && !isKnown(charge)) add(charge);
  }
  return charges;
}

function recurringCost(charges: readonly Charge[]): RecurringCost | undefined {
  const ordered = [...charges].sort(byTime);
  // A median is not moved by one odd charge: of 1999, 1999, 1999 and 9000 it is 1999, where the
  // mean would be about 3749.
  const usual = median(ordered.map(({ cents }) => cents));
  const steady = ordered.filter(({ cents }) => isSimilarAmount(cents, usual));
  for (const cadence of RecurringCadenceSchema.options) {
    const run = latestRun(steady, RHYTHMS[cadence]);
    // Regularity is judged against all charges, not just the steady ones, so those of odd amounts
    // count as noise. A run that fails leaves the next cadence to be tried.
    if (run && isRegular(run, ordered)) return costOf(run, cadence);
  }
  return undefined;
}

function byTime(a: Charge, b: Charge): number {
  // Breaks ties down to the transaction id, so that charges of the same day are chained alike
  // whatever order they came in.
  return (
    a.day - b.day ||
    a.cents - b.cents ||
    compareText(a.merchant, b.merchant) ||
    compareText(a.category, b.category) ||
    compareText(a.transactionId ?? '', b.transactionId ?? '')
  );
}

/** Of a merchant used every few days, some charges always lie a month apart. */
function isRegular(run: readonly Charge[], all: readonly Charge[]): boolean {
  const since = all.filter(({ day }) => day >= run[0]!.day).length;
  // Allows one other charge for each three of the run: 1 beside 3, 4 beside 12, and none beside a
  // yearly run of 2.
  return (since - run.length) * 3 <= run.length;
}

/**
 * The end of a chain that leads back through `previous`. Chains may share their older part, so a
 * link must not be changed once made.
 */
type Link = { charge: Charge; length: number; previous?: Link };

/** The latest charges that follow each other in the rhythm, oldest first. */
function latestRun(charges: readonly Charge[], rhythm: Rhythm): Charge[] | undefined {
  const links: Link[] = [];
  let oldest = 0;
  for (const charge of charges) {
    const daysSince = (link: Link) => charge.day - link.charge.day;
    // Needs charges in order of time: a link too old for this charge is too old for those after
    // it, so `oldest` never moves back.
    while (oldest < links.length && daysSince(links[oldest]!) > rhythm.maxDays) oldest += 1;
    const offBeat = (link: Link) => Math.abs(daysSince(link) - rhythm.days);
    let previous: Link | undefined;
    // Stops at the first link that is too recent, as the ones after it are no older.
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

  const run: Charge[] = [];
  // The chain need not end at the last charge. Today's date plays no part, so a cost that stopped
  // long ago is still found, with a due date in the past.
  let link = links.findLast(({ length }) => length >= rhythm.charges);
  for (; link && run.length < LONGEST_RUN; link = link.previous) run.unshift(link.charge);
  return run.length > 0 ? run : undefined;
}

function costOf(run: readonly Charge[], cadence: RecurringCadence): RecurringCost {
  const latest = run.at(-1)!;
  // Leaving out the first charge shifts the index, so `run[i]` is the one before. A run has at
  // least two charges, hence at least one gap.
  const gaps = run.slice(1).map(({ day }, i) => day - run[i]!.day);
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
  // For 3 values this is 1.5 and both indexes are 1, the same value twice. For 4 it is 2 and the
  // indexes are 1 and 2.
  const middle = sorted.length / 2;
  return toCents((sorted[Math.ceil(middle) - 1]! + sorted[Math.floor(middle)]!) / 2);
}
