import { isWithin } from '../dates/calendar-days';
import type { DateRange } from '../dates/local-dates';
import { currencyConversion, type CurrencyConversion } from '../money/currency-conversion';
import { toUsd } from '../money/exchange-rates';
import type { RateBook } from '../money/rate-book';
import { sumCents } from '../money/sums';
import {
  allocationReimbursement,
  receiptShares,
  shareClass,
  turnedFor,
} from '../receipts/matching/allocations';
import { sharesByShift } from '../receipts/matching/shift-shares';
import type { Allocation } from '../records/allocation';
import type { Receipt, ReimbursementState } from '../records/receipt';
import type { Shift } from '../records/shift';
import type { Cents } from '../values/cents';

type ClaimedReceipt = Pick<Receipt, 'id' | 'amountCents' | 'classification' | 'reimbursement'>;

/** What the user still carries of a receipt, in its own currency; of a refund, below 0. */
export function unreimbursedCents(
  receipt: ClaimedReceipt,
  allocations: readonly Allocation[] = [],
): Cents {
  const notBorne = receiptShares(receipt, allocations)
    .filter(({ reimbursement }) => !isBorne(receipt, reimbursement, allocations))
    .map(({ amountCents }) => amountCents);
  const turned = turnedFor(receipt);
  return turned(Math.max(0, turned(receipt.amountCents - sumCents(notBorne))));
}

/** Whether the user carries those parts of a receipt whose money is in this state. */
function isBorne(
  receipt: ClaimedReceipt,
  state: ReimbursementState,
  allocations: readonly Allocation[],
): boolean {
  const counted = shareClass(receipt, state, allocations);
  return counted === 'tax_deductible' || (counted === 'reimbursable' && state !== 'reimbursed');
}

/** What the user still carries of the part that a shift holds. */
function borneShareCents(
  allocation: Allocation,
  receipt: Receipt,
  allocations: readonly Allocation[],
): Cents {
  const state = allocationReimbursement(allocation, receipt);
  return isBorne(receipt, state, allocations) ? allocation.amountCents : 0;
}

/** A receipt with what counts of it, in its own currency and in US dollars. */
export type Cost = { receipt: Receipt; ownCents: Cents; cents: Cents };

/** The receipts of which there is something to count, and those that would need a rate for it. */
export type Costs = { costs: Cost[]; withoutRate: Receipt[] };

export function costsInDollars(
  receipts: readonly Receipt[],
  centsOf: (receipt: Receipt) => Cents,
  rates?: RateBook,
): Costs {
  const costs: Cost[] = [];
  const withoutRate: Receipt[] = [];
  for (const receipt of receipts) {
    const ownCents = centsOf(receipt);
    if (ownCents === 0) continue;
    const amount = toUsd(receipt, ownCents, rates);
    if (!amount.ok) withoutRate.push(receipt);
    else if (amount.cents !== 0) costs.push({ receipt, ownCents, cents: amount.cents });
  }
  return { costs, withoutRate };
}

/** What came back of costs of the work. */
export function paidBackInDollars(
  receipts: readonly Receipt[],
  allocations: readonly Allocation[],
  rates?: RateBook,
): Costs {
  return costsInDollars(
    receipts.filter(({ classification }) => classification !== 'personal'),
    (receipt) => receipt.amountCents - unreimbursedCents(receipt, allocations),
    rates,
  );
}

export type CostRecords = {
  receipts: readonly Receipt[];
  allocations: readonly Allocation[];
  /** The user's own exchange rates. */
  rates?: RateBook;
};

/** What the user carries of the receipts of some days, whether a shift holds them or not. */
export function costsWithin({ from, to }: DateRange, records: CostRecords): Costs {
  const { receipts, allocations, rates } = records;
  return costsInDollars(
    receipts.filter(({ date }) => isWithin(date, from, to)),
    (receipt) => unreimbursedCents(receipt, allocations),
    rates,
  );
}

/** What the user carries of the receipts that some shifts hold, whatever their dates. */
export function costsOfShifts(shifts: readonly Shift[], records: CostRecords): Costs {
  const shares = sharesByShift(records);
  const borne = new Map<Receipt, Cents>();
  for (const { allocation, receipt } of shifts.flatMap(({ id }) => shares.get(id) ?? [])) {
    borne.set(
      receipt,
      (borne.get(receipt) ?? 0) + borneShareCents(allocation, receipt, records.allocations),
    );
  }
  return costsInDollars([...borne.keys()], (receipt) => borne.get(receipt) ?? 0, records.rates);
}

export function conversionOf(costs: readonly Costs[], rates?: RateBook): CurrencyConversion {
  const receipts = costs.flatMap((each) => [...receiptsOf(each.costs), ...each.withoutRate]);
  return currencyConversion(receipts, rates);
}

export function totalOf(costs: readonly Cost[]): Cents {
  return sumCents(costs.map(({ cents }) => cents));
}

export function receiptsOf(costs: readonly Cost[]): Receipt[] {
  return costs.map(({ receipt }) => receipt);
}
