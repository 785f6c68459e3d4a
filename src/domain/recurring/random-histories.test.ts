/*
 * Compares the detector with a second, simpler reckoning on 400 generated histories. `history`
 * turns a seed into receipts and statement lines, `slowly` merges them into charges, and `costAt`
 * looks for a cost in those of one merchant. Both ways must agree on each cost, on its fields and
 * on the order. A change of the rules in the detector therefore has to be made here as well, or
 * the test fails.
 */
import { expect, test } from 'vitest';
import { randomNumbers } from '../../../tests/random-numbers';
import { addDays, daysBetween } from '../dates/calendar-days';
import { receiptOf } from '../receipts/test-records';
import type { CardTransaction } from '../records/card-transaction';
import type { Receipt } from '../records/receipt';
import { isOwnMoney, movesOwnMoney } from '../statements/own-money';
import { compareNames, compareText } from '../text/compare-text';
import { detectRecurringCosts, trackableRecurringCosts } from './detect-recurring-costs';
import {
  isSimilarAmount,
  receiptCharge,
  statementCharge,
  type RecurringCharge,
} from './recurring-charge';
import type { RecurringCost } from './recurring-cost';

/**
 * Holds ordinary merchants, one that pays a card's bill, and one whose name and description have
 * no letter or digit to tell it by.
 */
const MERCHANTS = [
  ['UpToDate', 'PAYPAL *UPTODATE 781-392-2000 MA', 'other'],
  ['Harbor Inn', 'HARBOR INN 0042 DULUTH MN', 'lodging'],
  ['State Medical Board', 'STATE MEDICAL BOARD LICENSE', 'licensing'],
  ['Scrubs & Beyond', 'SCRUBS & BEYOND #12', 'supplies'],
  ['WF Credit Card Auto Pay', 'WF CREDIT CARD AUTO PAY', 'other'],
  ['#', '***', 'other'],
] as const;

/** Costs that come back, more or less in time and at their price, among others. */
function history(seed: number) {
  const below = randomNumbers(seed);
  const receipts: Receipt[] = [];
  const lines: CardTransaction[] = [];
  for (let series = 0; series < 8; series += 1) {
    // Eight series drawn from six merchants mean that at least two share one, so rhythms overlap
    // there.
    const [merchant, description, usual] = MERCHANTS[below(MERCHANTS.length)]!;
    // The weekly gap brings merchants used too often to have a monthly cost.
    const gap = [30, 30, 365, 7][below(4)]!;
    const price = below(20) === 0 ? 0 : 1000 + below(3) * 900;
    let date = addDays('2021-01-01', below(700));
    for (let n = below(14); n >= 0; n -= 1) {
      // Shifts each gap by up to 4 days, so a monthly one is 26 to 34 days and stays within the 25
      // to 35 allowed. Longer gaps arise where a statement line comes late.
      date = addDays(date, gap + below(9) - 4);
      const amountCents = price + below(4) * 60;
      // 0 gives a statement line alone, 1 both a receipt and a line, 2 and 3 a receipt alone.
      const kind = below(4);
      if (kind > 0) {
        const classification = below(12) === 0 ? 'personal' : 'tax_deductible';
        const category = below(6) === 0 ? 'meals' : usual;
        const id = `r${receipts.length}`;
        receipts.push(receiptOf({ id, merchant, category, date, amountCents, classification }));
      }
      if (kind < 2) {
        lines.push({
          id: `l${lines.length}`,
          date: addDays(date, below(6)),
          description,
          amountCents: amountCents + below(2) * 100,
          importedAt: '2026-01-01T12:00:00.000Z',
          ...(below(15) === 0 && { ignoredAt: '2026-01-01T12:00:00.000Z' }),
          ...(below(15) === 0 && { receiptId: 'r0' }),
        });
      }
    }
  }
  return { receipts, lines };
}

// The same costs, reckoned with no regard to time.

const RHYTHMS = [
  { cadence: 'monthly', needed: 3, least: 25, usual: 30, most: 35 },
  { cadence: 'yearly', needed: 2, least: 350, usual: 365, most: 380 },
] as const;

function middle(values: readonly number[]): number {
  const sorted = [...values].sort((a, b) => a - b);
  const half = Math.floor(sorted.length / 2);
  const odd = sorted.length % 2 === 1;
  // Halves are rounded up, so 1999 and 2000 give 2000.
  return odd ? sorted[half]! : Math.floor((sorted[half - 1]! + sorted[half]!) / 2 + 0.5);
}

function slowly(receipts: readonly Receipt[], lines: readonly CardTransaction[]): RecurringCost[] {
  const charges = receipts
    .filter((each) => each.classification !== 'personal' && !isOwnMoney(each))
    .map(receiptCharge);
  for (const line of lines) {
    if (line.ignoredAt || line.receiptId || movesOwnMoney(line)) continue;
    const charge = statementCharge(line);
    // Compares with all charges so far, of any merchant, hence the check of the key. The detector
    // looks into two weeks of one merchant instead.
    const isKnown = charges.some(
      (other) =>
        other.key === charge.key &&
        isSimilarAmount(other.cents, charge.cents) &&
        Math.abs(daysBetween(other.date, charge.date)) <= 3,
    );
    if (!isKnown) charges.push(charge);
  }
  const counted = charges.filter(({ key, cents }) => key !== '' && cents > 0);
  return [...new Set(counted.map(({ key }) => key))]
    .flatMap((key) => costAt(counted.filter((charge) => charge.key === key)) ?? [])
    .sort(
      (a, b) =>
        compareText(a.nextDueDate, b.nextDueDate) || compareNames(a.merchantKey, b.merchantKey),
    );
}

function costAt(unordered: readonly RecurringCharge[]): RecurringCost | undefined {
  const charges = [...unordered].sort(
    (a, b) =>
      compareText(a.date, b.date) ||
      a.cents - b.cents ||
      compareText(a.merchant, b.merchant) ||
      compareText(a.category, b.category) ||
      compareText(a.transactionId ?? '', b.transactionId ?? ''),
  );
  const usual = middle(charges.map(({ cents }) => cents));
  const steady = charges.filter(({ cents }) => isSimilarAmount(cents, usual));
  for (const { cadence, needed, ...rhythm } of RHYTHMS) {
    // Holds one chain for each steady charge, the longest that can end there, copied in full
    // instead of linked.
    const chains: RecurringCharge[][] = [];
    for (const charge of steady) {
      const gapOf = (chain: RecurringCharge[]) => daysBetween(chain.at(-1)!.date, charge.date);
      // Sorting is stable, so of chains equal in length and beat the earliest wins, as in the
      // detector. If none fits, the empty default lets the charge start a chain of its own.
      const [best = []] = chains
        .filter((chain) => gapOf(chain) >= rhythm.least && gapOf(chain) <= rhythm.most)
        .sort(
          (a, b) =>
            b.length - a.length ||
            Math.abs(gapOf(a) - rhythm.usual) - Math.abs(gapOf(b) - rhythm.usual),
        );
      chains.push([...best, charge]);
    }
    // Keeps the latest 12, which must equal the detector's longest run.
    const run = chains.findLast(({ length }) => length >= needed)?.slice(-12);
    // Counts from the first day of the run, with the charges of odd amounts, and is empty if there
    // is no run.
    const noise = charges.filter((charge) => run && charge.date >= run[0]!.date);
    if (!run || (noise.length - run.length) * 3 > run.length) continue;
    const latest = run.at(-1)!;
    const gaps = run.slice(1).map(({ date }, i) => daysBetween(run[i]!.date, date));
    return {
      merchantKey: latest.key,
      merchant: latest.merchant,
      cadence,
      category: latest.category,
      typicalCents: middle(run.map(({ cents }) => cents)),
      count: run.length,
      lastDate: latest.date,
      nextDueDate: addDays(latest.date, middle(gaps)),
      ...(latest.transactionId && { latestTransactionId: latest.transactionId }),
    };
  }
  return undefined;
}

test('random histories give the costs that a slow reckoning finds', () => {
  let found = 0;
  for (let seed = 1; seed <= 400; seed += 1) {
    const { receipts, lines } = history(seed);
    const expected = slowly(receipts, lines);
    // The seed in the message is enough to build a failing history again.
    expect(detectRecurringCosts(receipts, lines), `seed ${seed}`).toEqual(expected);
    const trackable = expected.filter(({ category }) => !['lodging', 'meals'].includes(category));
    expect(trackableRecurringCosts(receipts, lines), `seed ${seed}`).toEqual(trackable);
    found += expected.length;
  }
  // Two empty lists would agree as well, so this makes sure that the histories hold more than one
  // cost each on average.
  expect(found).toBeGreaterThan(400);
});
