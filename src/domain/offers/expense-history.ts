import { dayCount, daysBetween, earlierDay, isWithin, laterDay } from '../dates/calendar-days';
import type { DateRange } from '../dates/local-dates';
import { toUsd } from '../money/exchange-rates';
import { sumCents } from '../money/sums';
import { allocationsFor } from '../receipts/matching/allocations';
import type { Allocation } from '../records/allocation';
import type { Assignment } from '../records/assignment';
import type { Receipt } from '../records/receipt';
import type { ReceiptCategory } from '../records/receipt-category';
import type { Shift } from '../records/shift';
import { isCalledOff } from '../shifts/calendar-entries';
import { shiftTouchedDays } from '../shifts/shift-days';
import type { CostRecords } from '../tax/own-costs';
import { compareText } from '../text/compare-text';
import { appendTo } from '../values/append-to';
import { toCents, type Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';

/** What being away has cost the user, in US dollars, learned from past assignments. */
export type ExpenseHistory = {
  /** The finished assignments that it is learned from, and the days away in them. */
  assignments: number;
  days: number;
  /** An average day away of those on which the user paid for such a thing. */
  dailyCents: Partial<Record<ReceiptCategory, Cents>>;
  airfarePerTripCents?: Cents;
};

export type ExpenseHistoryRecords = CostRecords & {
  shifts: readonly Shift[];
  assignments: readonly Assignment[];
  /** The shifts whose calendar event changed and whose change waits for the user. */
  changedShiftIds: readonly Id[];
};

/** From the first day away to the last. */
type Trip = DateRange;

/** More days off in a row than that are spent at home. */
const MOST_DAYS_OFF = 7;

/**
 * Where an agency booked the hotel, there is no receipt of one: an average covers only the trips
 * with such costs, or it would be too low for an offer without housing.
 */
export function buildExpenseHistory(
  records: ExpenseHistoryRecords,
  today: DateKey,
): ExpenseHistory {
  const finished = records.assignments.filter(
    ({ startDate, endDate }) => startDate <= endDate && endDate < today,
  );
  const trips = tripsOfEach(finished, records);
  const spent = awaySpending(trips, records);
  const airfares = leftToPay(spent.airfare);
  const rentals = leftToPay(spent.rental_car);
  // Who has a rental car needs few taxis, so the two make one way of getting around.
  const withTaxis = rentals.map(([trip, cents]): [Trip, Cents] => [
    trip,
    cents + (spent.ground.get(trip) ?? 0),
  ]);
  const meals = leftToPay(spent.meals);
  return {
    assignments: finished.length,
    days: totalDays([...trips.values()].flat()),
    dailyCents: {
      lodging: perDay(leftToPay(spent.lodging)),
      rental_car: perDay(withTaxis),
      ground: rentals.length > 0 ? undefined : perDay(leftToPay(spent.ground)),
      meals: average(meals, meals.length),
    },
    airfarePerTripCents: average(airfares, airfares.length),
  };
}

/** The trips of each assignment. One of a year may be a week each month. */
function tripsOfEach(
  assignments: readonly Assignment[],
  { shifts, changedShiftIds }: ExpenseHistoryRecords,
): Map<Assignment, Trip[]> {
  const changed = new Set(changedShiftIds);
  const worked = new Map<Assignment, DateRange[]>();
  for (const shift of shifts) {
    const assignment = findById(assignments, shift.assignmentId);
    if (assignment && !isCalledOff(shift, changed)) {
      appendTo(worked, assignment, shiftTouchedDays(shift));
    }
  }
  return new Map(
    assignments.map((assignment) => [assignment, tripsOf(assignment, worked.get(assignment))]),
  );
}

function tripsOf({ startDate, endDate }: Assignment, worked: readonly DateRange[] = []): Trip[] {
  const [first, ...later] = [...worked].sort((a, b) => compareText(a.from, b.from));
  if (!first) return [{ from: startDate, to: endDate }];
  const trips: Trip[] = [];
  let trip = { from: earlierDay(startDate, first.from), to: first.to };
  for (const { from, to } of later) {
    if (daysBetween(trip.to, from) > MOST_DAYS_OFF + 1) {
      trips.push(trip);
      trip = { from, to };
    } else trip = { from: trip.from, to: laterDay(trip.to, to) };
  }
  return [...trips, { from: trip.from, to: laterDay(trip.to, endDate) }];
}

/** What was paid for one kind of thing during each trip, or on each day. */
type Spending<Time> = Map<Time, Cents>;

/** What being away cost, whoever paid it back. */
function awaySpending(
  trips: ReadonlyMap<Assignment, readonly Trip[]>,
  records: ExpenseHistoryRecords,
) {
  const { receipts, allocations, rates } = records;
  const spent = {
    airfare: new Map() as Spending<Trip>,
    lodging: new Map() as Spending<Trip>,
    rental_car: new Map() as Spending<Trip>,
    ground: new Map() as Spending<Trip>,
    meals: new Map() as Spending<DateKey>,
  };
  const tripOf = tripFinder(trips, records.shifts);
  for (const receipt of receipts) {
    const { category, classification, date } = receipt;
    if (classification === 'personal' || !(category in spent)) continue;
    for (const { shiftId, cents } of receiptParts(receipt, allocations)) {
      const trip = tripOf(date, shiftId);
      const amount = toUsd(receipt, cents, rates);
      if (!trip || !amount.ok) continue;
      const isMeal = category === 'meals';
      // Between two trips, people eat at home.
      if (isMeal && !shiftId && !isWithin(date, trip.from, trip.to)) continue;
      const sums: Spending<unknown> = spent[category as keyof typeof spent];
      const time = isMeal ? date : trip;
      sums.set(time, (sums.get(time) ?? 0) + amount.cents);
    }
  }
  return spent;
}

/**
 * Finds the trip that a cost belongs to: that of the shift which holds it, as a flight is paid for
 * weeks before. Only what no shift holds goes by its date, to the shortest assignment around it: a
 * year's contract at home goes on while its holder is away.
 */
function tripFinder(
  trips: ReadonlyMap<Assignment, readonly Trip[]>,
  shifts: readonly Shift[],
) {
  const finished = [...trips.keys()].sort((a, b) => lengthOf(a) - lengthOf(b));
  // Thousands of receipts share some hundreds of days.
  const byDate = new Map<DateKey, Trip | undefined>();
  return (date: DateKey, shiftId?: Id): Trip | undefined => {
    if (shiftId !== undefined) {
      const shift = findById(shifts, shiftId);
      const assignment = findById(finished, shift?.assignmentId);
      return shift && assignment && tripOn(shiftTouchedDays(shift).from, trips.get(assignment));
    }
    if (!byDate.has(date)) {
      const around = finished.find(({ startDate, endDate }) => isWithin(date, startDate, endDate));
      byDate.set(date, around && tripOn(date, trips.get(around)));
    }
    return byDate.get(date);
  };
}

function lengthOf({ startDate, endDate }: Assignment): number {
  return dayCount(startDate, endDate);
}

/** What is paid for between two trips is for the next. */
function tripOn(date: DateKey, trips: readonly Trip[] = []): Trip | undefined {
  return trips.find(({ to }) => date <= to) ?? trips.at(-1);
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

function perDay(spending: readonly [Trip, Cents][]): Cents | undefined {
  return average(spending, totalDays(spending.map(([trip]) => trip)));
}

function average(spending: readonly [unknown, Cents][], count: number): Cents | undefined {
  return count > 0 ? toCents(sumCents(spending.map(([, cents]) => cents)) / count) : undefined;
}

function totalDays(trips: readonly Trip[]): number {
  return trips.reduce((sum, { from, to }) => sum + dayCount(from, to), 0);
}
