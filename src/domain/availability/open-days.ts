import { addDays, isWithin } from '../dates/calendar-days';
import { shiftWeek, startOfWeek, weekDays } from '../dates/weeks-and-months';
import { MAX_OPEN_RANGES, type OpenRange } from '../records/availability-profile';
import { bookingConflicts, type BookingContext } from '../shifts/booking-conflicts';
import { isUntouchedDraft } from '../shifts/one-job';
import { allDayLocalInstants } from '../shifts/shift-days';
import type { DateKey } from '../values/date-key';
import { remembered } from '../values/remembered';
import { PUBLIC_HORIZON_WEEKS, type OpenWeeks } from './public-profile';

const MONDAY = 1;

/** How many open days make a week worth an offer, and a gap in the calendar worth suggesting. */
export const MIN_OPEN_DAYS_PER_WEEK = 3;

const SUGGESTED_DAYS = 90;

/** How far the user has to travel says nothing about a day on which nothing is booked. */
const withoutTravel = remembered((booking: BookingContext): BookingContext => ({
  ...booking,
  travelBufferHours: 0,
}));

/**
 * The assignments whose schedule has yet to come. Their drafts only guess at the days: any other day
 * of theirs may become a shift, too.
 */
const unscheduledAssignments = remembered(({ assignments, shifts }: BookingContext) => {
  const drafts = shifts.filter((shift) => !shift.deletedAt && isUntouchedDraft(shift));
  const drafted = new Set(drafts.map(({ assignmentId }) => assignmentId));
  return assignments.filter(({ id }) => drafted.has(id));
});

function isFree(day: DateKey, booking: BookingContext): boolean {
  const mayBecomeShift = unscheduledAssignments(booking).some(({ startDate, endDate }) =>
    isWithin(day, startDate, endDate),
  );
  const span = allDayLocalInstants({ startDate: day, endDateExclusive: addDays(day, 1) });
  return !mayBecomeShift && bookingConflicts(span, withoutTravel(booking)).length === 0;
}

/** The Monday that recruiters know the week of a day by. */
export function weekStart(day: DateKey): DateKey {
  return startOfWeek(day, MONDAY);
}

/** The weeks in which the user is open to work and has enough free days left. */
export function openWeeks(
  ranges: readonly OpenRange[],
  booking: BookingContext,
  today: DateKey,
): OpenWeeks[] {
  const isOpen = (day: DateKey) =>
    day >= today && ranges.some(({ from, to }) => isWithin(day, from, to)) && isFree(day, booking);

  const found: OpenWeeks[] = [];
  for (let index = 0; index < PUBLIC_HORIZON_WEEKS; index += 1) {
    const monday = shiftWeek(weekStart(today), index);
    if (weekDays(monday, MONDAY).filter(isOpen).length < MIN_OPEN_DAYS_PER_WEEK) continue;
    const last = found.at(-1);
    if (last && shiftWeek(last.toWeek, 1) === monday) last.toWeek = monday;
    else found.push({ fromWeek: monday, toWeek: monday });
  }
  return found;
}

/** The gaps in the calendar that are long enough to work in. */
export function suggestOpenRanges(
  booking: BookingContext,
  today: DateKey,
  days = SUGGESTED_DAYS,
  shortest = MIN_OPEN_DAYS_PER_WEEK,
): OpenRange[] {
  const gaps: OpenRange[] = [];
  let gap: OpenRange | undefined;
  for (let index = 0; index < days; index += 1) {
    const day = addDays(today, index);
    if (!isFree(day, booking)) {
      gap = undefined;
    } else if (gap) {
      gap.to = day;
    } else {
      gap = { from: day, to: day };
      gaps.push(gap);
    }
  }
  return gaps.filter(({ from, to }) => addDays(from, shortest - 1) <= to).slice(0, MAX_OPEN_RANGES);
}
