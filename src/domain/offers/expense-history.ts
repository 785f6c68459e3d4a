import { dayCount, daysBetween, earlierDay, isWithin, laterDay } from '../dates/calendar-days';
import { DAY_MS } from '../dates/durations';
import type { DateRange } from '../dates/local-dates';
import { toUsd } from '../money/exchange-rates';
import { sumCents } from '../money/sums';
import { allocationsFor } from '../receipts/matching/allocations';
import type { Allocation } from '../records/allocation';
import type { Assignment } from '../records/assignment';
import type { Receipt } from '../records/receipt';
import type { ReceiptCategory } from '../records/receipt-category';
import type { Shift } from '../records/shift';
import { takesPlace } from '../shifts/confirmation';
import { shiftTouchedDays } from '../shifts/shift-days';
import type { CostRecords } from '../tax/own-costs';
import { compareText } from '../text/compare-text';
import { appendTo } from '../values/append-to';
import { toCents, type Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import { DEFAULT_OFFER_COSTS, isLikelyPrice } from './offer-evaluation';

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
  const trips = tripsOf(finished, records);
  const spent = awaySpending(trips, records);
  const { airfareCents, lodgingNightlyCents, rentalDailyCents } = DEFAULT_OFFER_COSTS;
  const airfares = ownPrices(leftToPay(spent.airfare), airfareCents, () => 1);
  const rentals = leftToPay(spent.rental_car);
  // Who has a rental car needs few taxis, so the two make one way of getting around.
  const withTaxis = rentals.map(([trip, cents]): [Trip, Cents] => [
    trip,
    cents + (spent.ground.get(trip) ?? 0),
  ]);
  const meals = leftToPay(spent.meals);
  return {
    assignments: finished.length,
    days: totalDays([...trips.ofAssignment.values()].flat()),
    dailyCents: {
      lodging: perDay(leftToPay(spent.lodging), lodgingNightlyCents),
      rental_car: perDay(withTaxis, rentalDailyCents),
      ground: rentals.length > 0 ? undefined : perDay(leftToPay(spent.ground), rentalDailyCents),
      meals: average(meals, meals.length),
    },
    airfarePerTripCents: average(airfares, airfares.length),
  };
}

/** The trips of each assignment and each shift. */
type Trips = { ofAssignment: Map<Assignment, Trip[]>; ofShift: Map<Id, Trip> };

/** An assignment of a year may be a week each month. */
function tripsOf(assignments: readonly Assignment[], { shifts }: ExpenseHistoryRecords): Trips {
  const worked = new Map<Assignment, Shift[]>();
  for (const shift of shifts) {
    const assignment = findById(assignments, shift.assignmentId);
    if (assignment && takesPlace(shift)) appendTo(worked, assignment, shift);
  }
  const trips: Trips = { ofAssignment: new Map(), ofShift: new Map() };
  for (const assignment of assignments) {
    const { startDate, endDate } = assignment;
    const stretches = stretchesOf(worked.get(assignment) ?? []);
    const own = stretches.map(({ first, last, shiftIds }, i) => {
      const { from } = shiftTouchedDays(first);
      const { to } = shiftTouchedDays(last);
      const trip = {
        from: i === 0 ? earlierDay(startDate, from) : from,
        to: i === stretches.length - 1 ? laterDay(to, endDate) : to,
      };
      for (const id of shiftIds) trips.ofShift.set(id, trip);
      return trip;
    });
    trips.ofAssignment.set(assignment, own.length > 0 ? own : [{ from: startDate, to: endDate }]);
  }
  return trips;
}

/** Shifts without a long pause between them, and which of them begins first and ends last. */
type Stretch = { first: Shift; last: Shift; shiftIds: Id[] };

function stretchesOf(shifts: readonly Shift[]): Stretch[] {
  const stretches: Stretch[] = [];
  for (const shift of [...shifts].sort((a, b) => compareText(a.start, b.start))) {
    const stretch = stretches.at(-1);
    if (!stretch || isAfterPause(stretch.last, shift)) {
      stretches.push({ first: shift, last: shift, shiftIds: [shift.id] });
    } else {
      stretch.shiftIds.push(shift.id);
      if (shift.end > stretch.last.end) stretch.last = shift;
    }
  }
  return stretches;
}

function isAfterPause(last: Shift, next: Shift): boolean {
  // The days of a shift are slow to tell, and most follow each other within a week.
  if (Date.parse(next.start) - Date.parse(last.end) < MOST_DAYS_OFF * DAY_MS) return false;
  return daysBetween(shiftTouchedDays(last).to, shiftTouchedDays(next).from) > MOST_DAYS_OFF + 1;
}

/** What was paid for one kind of thing during each trip, or on each day. */
type Spending<Time> = Map<Time, Cents>;

/** What being away cost, whoever paid it back. */
function awaySpending(trips: Trips, records: ExpenseHistoryRecords) {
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
function tripFinder({ ofAssignment, ofShift }: Trips, shifts: readonly Shift[]) {
  const finished = [...ofAssignment.keys()].sort((a, b) => lengthOf(a) - lengthOf(b));
  // Thousands of receipts share some hundreds of days.
  const byDate = new Map<DateKey, Trip | undefined>();
  return (date: DateKey, shiftId?: Id): Trip | undefined => {
    if (shiftId !== undefined) {
      const trip = ofShift.get(shiftId);
      if (trip) return trip;
      // One that was called off may still hold its flight.
      const shift = findById(shifts, shiftId);
      const assignment = findById(finished, shift?.assignmentId);
      if (!shift || !assignment) return undefined;
      return tripOn(shiftTouchedDays(shift).from, ofAssignment.get(assignment));
    }
    if (!byDate.has(date)) {
      const around = finished.find(({ startDate, endDate }) => isWithin(date, startDate, endDate));
      byDate.set(date, around && tripOn(date, ofAssignment.get(around)));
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

/**
 * Without the trips of which the user paid next to nothing, such as one night at the airport: beside
 * those that they paid for, these would make an average too low.
 */
function ownPrices(
  spending: readonly [Trip, Cents][],
  rough: Cents,
  unitsOf: (trip: Trip) => number,
): readonly [Trip, Cents][] {
  const own = spending.filter(([trip, cents]) => isLikelyPrice(cents / unitsOf(trip), rough));
  return own.length > 0 ? own : spending;
}

function perDay(spending: readonly [Trip, Cents][], rough: Cents): Cents | undefined {
  const own = ownPrices(spending, rough, daysOf);
  return average(own, totalDays(own.map(([trip]) => trip)));
}

function average(spending: readonly [unknown, Cents][], count: number): Cents | undefined {
  return count > 0 ? toCents(sumCents(spending.map(([, cents]) => cents)) / count) : undefined;
}

function totalDays(trips: readonly Trip[]): number {
  return trips.reduce((sum, trip) => sum + daysOf(trip), 0);
}

function daysOf({ from, to }: Trip): number {
  return dayCount(from, to);
}
