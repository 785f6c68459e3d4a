import { daysBetween, isWithin } from '../dates/calendar-days';
import { splitEvenly } from '../money/apportion-cents';
import { toUsd } from '../money/exchange-rates';
import { sumCents } from '../money/sums';
import { allocationsFor } from '../receipts/matching/allocations';
import type { Allocation } from '../records/allocation';
import type { Assignment } from '../records/assignment';
import type { Receipt } from '../records/receipt';
import type { ReceiptCategory } from '../records/receipt-category';
import type { Shift } from '../records/shift';
import type { CostRecords } from '../reports/own-costs';
import { toCents, type Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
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

/** What was paid for one kind of thing during each assignment. */
type Spending = ReadonlyMap<Assignment, Cents>;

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
  const costs = awayCosts(finished, records);
  const spentOn = (...categories: ReceiptCategory[]) =>
    totals(costs, categories, ({ assignment }) => assignment);

  // Who has a rental car needs few taxis, so the two make one way of getting around.
  const rentals = spentOn('rental_car');
  const withTaxis = [...spentOn('rental_car', 'ground')].filter(([block]) => rentals.has(block));
  const airfares = [...spentOn('airfare').values()];
  const meals = [...totals(costs, ['meals'], ({ date }) => date).values()];
  const dailyCents = {
    lodging: perDay(spentOn('lodging')),
    rental_car: perDay(new Map(withTaxis)),
    ground: rentals.size > 0 ? undefined : perDay(spentOn('ground')),
    meals: average(meals, meals.length),
  };
  return {
    assignments: finished.length,
    days: totalDays(finished),
    dailyCents,
    airfarePerTripCents: average(airfares, airfares.length),
  };
}

type AwayCost = { assignment: Assignment; category: ReceiptCategory; date: DateKey; cents: Cents };

/** What the assignments cost, whoever paid it back. */
function awayCosts(finished: readonly Assignment[], records: ExpenseHistoryRecords): AwayCost[] {
  const { receipts, allocations, shifts, rates } = records;
  const assignmentsById = new Map(finished.map((assignment) => [assignment.id, assignment]));
  const byShift = new Map(
    shifts.map(({ id, assignmentId = '' }) => [id, assignmentsById.get(assignmentId)]),
  );
  // Thousands of receipts share some hundreds of days.
  const byDate = new Map<DateKey, Assignment | undefined>();
  const assignmentOn = (date: DateKey) => {
    if (!byDate.has(date)) {
      byDate.set(
        date,
        finished.find(({ startDate, endDate }) => isWithin(date, startDate, endDate)),
      );
    }
    return byDate.get(date);
  };

  return receipts.flatMap((receipt) => {
    const { classification, category, date } = receipt;
    if (classification === 'personal') return [];
    const held = heldParts(receipt, allocations).map(({ shiftId, cents }) => ({
      assignment: byShift.get(shiftId),
      cents,
    }));
    // A flight is paid weeks before: only what no shift holds belongs to the days it was paid on.
    const parts =
      held.length > 0
        ? held
        : [{ assignment: assignmentOn(date), cents: receipt.amountCents }];
    return parts.flatMap(({ assignment, cents }) => {
      const amount = toUsd(receipt, cents, rates);
      return assignment && amount.ok
        ? [{ assignment, category, date, cents: amount.cents }]
        : [];
    });
  });
}

/** What shifts hold of a receipt. Of a refund they hold no amounts, so each has an equal part. */
function heldParts(
  { id, amountCents }: Receipt,
  allocations: readonly Allocation[],
): { shiftId: Id; cents: Cents }[] {
  const shares = allocationsFor(id, allocations);
  const refunds = amountCents < 0 ? splitEvenly(amountCents, shares.length) : [];
  return shares.map((share, i) => ({
    shiftId: share.shiftId,
    cents: refunds[i] ?? share.amountCents,
  }));
}

/** The sum of each group in which something is left to pay after refunds. */
function totals<Group>(
  costs: readonly AwayCost[],
  categories: readonly ReceiptCategory[],
  groupOf: (cost: AwayCost) => Group,
): ReadonlyMap<Group, Cents> {
  const sums = new Map<Group, Cents>();
  for (const cost of costs) {
    if (!categories.includes(cost.category)) continue;
    const group = groupOf(cost);
    sums.set(group, (sums.get(group) ?? 0) + cost.cents);
  }
  return new Map([...sums].filter(([, cents]) => cents > 0));
}

function perDay(spending: Spending): Cents | undefined {
  return average([...spending.values()], totalDays([...spending.keys()]));
}

function average(amounts: readonly Cents[], count: number): Cents | undefined {
  return count > 0 ? toCents(sumCents(amounts) / count) : undefined;
}

function totalDays(assignments: readonly Assignment[]): number {
  return assignments.reduce(
    (sum, { startDate, endDate }) => sum + daysBetween(startDate, endDate) + 1,
    0,
  );
}
