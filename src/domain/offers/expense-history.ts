import { dayCount, isWithin } from '../dates/calendar-days';
import { toUsd } from '../money/exchange-rates';
import { sumCents } from '../money/sums';
import { allocationsFor } from '../receipts/matching/allocations';
import type { Allocation } from '../records/allocation';
import type { Assignment } from '../records/assignment';
import type { Receipt } from '../records/receipt';
import type { ReceiptCategory } from '../records/receipt-category';
import type { Shift } from '../records/shift';
import type { CostRecords } from '../tax/own-costs';
import { toCents, type Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';

/** What being away has cost the user, in US dollars, learned from past assignments. */
export type ExpenseHistory = {
  /** The finished assignments that it is learned from, and their days. */
  assignments: number;
  days: number;
  /** An average day away of those on which the user paid for such a thing. */
  dailyCents: Partial<Record<ReceiptCategory, Cents>>;
  airfarePerTripCents?: Cents;
};

export type ExpenseHistoryRecords = CostRecords & {
  shifts: readonly Shift[];
  assignments: readonly Assignment[];
};

/**
 * Where an agency booked the hotel, there is no receipt of one: an average covers only the
 * assignments with such costs, or it would be too low for an offer without housing.
 */
export function buildExpenseHistory(
  records: ExpenseHistoryRecords,
  today: DateKey,
): ExpenseHistory {
  const finished = records.assignments.filter(
    ({ startDate, endDate }) => startDate <= endDate && endDate < today,
  );
  const spent = awaySpending(finished, records);
  const airfares = leftToPay(spent.airfare);
  const rentals = leftToPay(spent.rental_car);
  // Who has a rental car needs few taxis, so the two make one way of getting around.
  const withTaxis = rentals.map(([block, cents]): [Assignment, Cents] => [
    block,
    cents + (spent.ground.get(block) ?? 0),
  ]);
  const meals = leftToPay(spent.meals);
  return {
    assignments: finished.length,
    days: totalDays(finished),
    dailyCents: {
      lodging: perDay(leftToPay(spent.lodging)),
      rental_car: perDay(withTaxis),
      ground: rentals.length > 0 ? undefined : perDay(leftToPay(spent.ground)),
      meals: average(meals, meals.length),
    },
    airfarePerTripCents: average(airfares, airfares.length),
  };
}

/** What was paid for one kind of thing during each assignment, or on each day. */
type Spending<Time> = Map<Time, Cents>;

/** What being away cost, whoever paid it back. */
function awaySpending(finished: readonly Assignment[], records: ExpenseHistoryRecords) {
  const { receipts, allocations, rates } = records;
  const spent = {
    airfare: new Map() as Spending<Assignment>,
    lodging: new Map() as Spending<Assignment>,
    rental_car: new Map() as Spending<Assignment>,
    ground: new Map() as Spending<Assignment>,
    meals: new Map() as Spending<DateKey>,
  };
  const assignmentOf = assignmentFinder(finished, records.shifts);
  for (const receipt of receipts) {
    const { category, classification, date } = receipt;
    if (classification === 'personal' || !(category in spent)) continue;
    for (const { shiftId, cents } of receiptParts(receipt, allocations)) {
      const assignment = assignmentOf(date, shiftId);
      const amount = toUsd(receipt, cents, rates);
      if (!assignment || !amount.ok) continue;
      const sums: Spending<unknown> = spent[category as keyof typeof spent];
      const time = category === 'meals' ? date : assignment;
      sums.set(time, (sums.get(time) ?? 0) + amount.cents);
    }
  }
  return spent;
}

/**
 * Finds the assignment that a cost belongs to: that of the shift which holds it, as a flight is paid
 * for weeks before. Only what no shift holds goes by its date.
 */
function assignmentFinder(finished: readonly Assignment[], shifts: readonly Shift[]) {
  // Thousands of receipts share some hundreds of days.
  const byDate = new Map<DateKey, Assignment | undefined>();
  return (date: DateKey, shiftId?: Id): Assignment | undefined => {
    if (shiftId !== undefined) return findById(finished, findById(shifts, shiftId)?.assignmentId);
    if (!byDate.has(date)) {
      byDate.set(
        date,
        finished.find(({ startDate, endDate }) => isWithin(date, startDate, endDate)),
      );
    }
    return byDate.get(date);
  };
}

/** What each shift holds of a receipt, or all of it when none does. */
function receiptParts(
  { id, amountCents }: Receipt,
  allocations: readonly Allocation[],
): { shiftId?: Id; cents: Cents }[] {
  const shares = allocationsFor(id, allocations);
  if (shares.length === 0) return [{ cents: amountCents }];
  return shares.map((share) => ({ shiftId: share.shiftId, cents: share.amountCents }));
}

/** Without what was refunded in full: that cost nothing, as if somebody else had paid. */
function leftToPay<Time>(spending: Spending<Time>): [Time, Cents][] {
  return [...spending].filter(([, cents]) => cents > 0);
}

function perDay(spending: readonly [Assignment, Cents][]): Cents | undefined {
  return average(spending, totalDays(spending.map(([assignment]) => assignment)));
}

function average(spending: readonly [unknown, Cents][], count: number): Cents | undefined {
  return count > 0 ? toCents(sumCents(spending.map(([, cents]) => cents)) / count) : undefined;
}

function totalDays(assignments: readonly Assignment[]): number {
  return assignments.reduce((sum, { startDate, endDate }) => sum + dayCount(startDate, endDate), 0);
}
