import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../dates/durations';
import { utcDay } from './feed-times';
import type { RecurrenceRule, WeekdayPick } from './recurrence-rule';

// Times here are wall-clock times, written as if they were times of UTC: a shift that repeats at
// 7 AM does so at 7 AM by the clock, and a phone adds numbers far faster than it asks for a zone.

/** What all series of a feed together may still cost. */
export type StepBudget = { steps: number };

/**
 * Visits the times at which an event repeats, its start first, until the rule ends, the visitor
 * answers false, the times pass `last`, or the budget is used up.
 */
export function visitOccurrences(
  rule: RecurrenceRule,
  start: number,
  last: number,
  budget: StepBudget,
  visit: (wall: number) => boolean,
): void {
  if (budget.steps < 0 || start > last || !visit(start)) return;
  const periodAt = periodsOf(rule, start);
  let left = (rule.count ?? Infinity) - 1;
  const goesOn = (wall: number) => {
    if (wall <= start) return true;
    left -= 1;
    return left >= 0 && wall <= last && visit(wall);
  };
  for (let number = 0; ; number += 1) {
    const { first, base, offsets, cost } = periodAt(number);
    budget.steps -= cost;
    if (first > last || budget.steps < 0) return;
    if (!offsets.every((offset) => goesOn(base + offset))) return;
  }
}

/** The times that a yearly rule picks in a year. */
export function occurrencesInYear(
  rule: RecurrenceRule,
  start: number,
  year: number,
  budget: StepBudget,
): number[] {
  const periodAt = periodsOf(rule, start);
  const { base, offsets, cost } = periodAt(year - new Date(start).getUTCFullYear());
  budget.steps -= cost;
  return offsets.map((offset) => base + offset);
}

/** An hour, a day, a week, a month or a year in which a rule picks times. */
type Period = {
  /** No occurrence of this period or a later one lies before it. */
  first: number;
  /** The occurrences, in order, counted from `base`. */
  base: number;
  offsets: readonly number[];
  /** How many steps it took to find them. */
  cost: number;
};

function periodsOf(rule: RecurrenceRule, start: number): (number: number) => Period {
  const plain = plainPeriods(rule, start);
  if (plain) {
    const { first, length, offsets } = plain;
    // Nothing is made anew: a week with a shift on each of its days costs a single step.
    const cost = Math.ceil(offsets.length / 7);
    return (number) => {
      const base = first + number * length;
      return { first: base, base, offsets, cost };
    };
  }

  const isPicked = dayFilter(rule, start);
  const times = timesOf(rule, start);
  const effort = effortOf(rule);
  return (number) => {
    const units = unitsOf(rule, start, number);
    const walls = units.filter(isPicked).flatMap((unit) => times.map((time) => unit + time));
    const cost = effort * (units.length + walls.length);
    return { first: units[0]!, base: 0, offsets: atPositions(walls, rule), cost };
  };
}

/** Each day and each time is looked for in all lists of the rule. Those of real ones are short. */
function effortOf(rule: RecurrenceRule): number {
  const { weekdays, months, monthDays, yearDays, weeks, positions } = rule;
  const lists = [weekdays, months, monthDays, yearDays, weeks, positions];
  return Math.ceil(Math.max(...lists.map((list) => list?.length ?? 1)) / 20);
}

/** Most rules pick the same times in each of their days or weeks, and need no calendar. */
function plainPeriods(
  rule: RecurrenceRule,
  start: number,
): { first: number; length: number; offsets: number[] } | undefined {
  const { frequency, interval, weekdays, months, monthDays, yearDays, weeks, positions } = rule;
  if (months ?? monthDays ?? yearDays ?? weeks ?? positions) return undefined;
  const times = timesOf(rule, start);
  const day = Math.floor(start / DAY_MS) * DAY_MS;
  if (frequency === 'DAILY' && !weekdays) {
    return { first: day, length: interval * DAY_MS, offsets: times };
  }
  const isWeekly = frequency === 'WEEKLY' || (frequency === 'DAILY' && interval === 1);
  if (!isWeekly) return undefined;
  const first = startOfWeek(day, rule.weekStart);
  const picked = weekdays?.map(({ weekday }) => weekday) ?? [weekdayOf(day)];
  const offsets = daysFrom(0, 7)
    .filter((offset) => picked.includes(weekdayOf(first + offset)))
    .flatMap((offset) => times.map((time) => offset + time));
  return { first, length: interval * 7 * DAY_MS, offsets };
}

/** The days of a period, or its one hour. */
function unitsOf(rule: RecurrenceRule, start: number, number: number): number[] {
  const { frequency, interval } = rule;
  const day = Math.floor(start / DAY_MS) * DAY_MS;
  const passed = number * interval;
  const year = new Date(day).getUTCFullYear();
  const month = new Date(day).getUTCMonth() + 1;
  switch (frequency) {
    case 'HOURLY':
      return [(Math.floor(start / HOUR_MS) + passed) * HOUR_MS];
    case 'DAILY':
      return [day + passed * DAY_MS];
    case 'WEEKLY':
      return daysFrom(startOfWeek(day, rule.weekStart) + passed * 7 * DAY_MS, 7);
    case 'MONTHLY':
      return daysOfMonth(year, month + passed);
    case 'YEARLY':
      return monthsOfYear(rule, month).flatMap((each) => daysOfMonth(year + passed, each));
  }
}

/** The months in which a yearly rule can pick a day at all. */
function monthsOfYear(
  { months, monthDays, yearDays, weeks, weekdays }: RecurrenceRule,
  startMonth: number,
): readonly number[] {
  if (months) return months;
  const picksDays = monthDays ?? yearDays ?? weeks ?? weekdays;
  return picksDays ? [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12] : [startMonth];
}

/** Whether a rule picks a day, or an hour of it. What it leaves open, the event's start decides. */
function dayFilter(rule: RecurrenceRule, start: number): (unit: number) => boolean {
  const { frequency, months, yearDays, weeks, weekdays, hours, weekStart } = rule;
  const isLong = frequency === 'MONTHLY' || frequency === 'YEARLY';
  const picksDays = rule.monthDays ?? yearDays ?? weeks ?? weekdays;
  const monthDays =
    rule.monthDays ?? (isLong && !picksDays ? [new Date(start).getUTCDate()] : undefined);
  const ownWeekday = !weekdays && (frequency === 'WEEKLY' || weeks) ? weekdayOf(start) : undefined;
  // "The second Tuesday" is one of the month, or of the year where the rule names no month.
  const countsInYear = frequency === 'YEARLY' && !months;
  const monthOf = monthFinder();

  return (unit) => {
    const day = Math.floor(unit / DAY_MS);
    const weekday = weekdayOf(unit);
    if (ownWeekday !== undefined && weekday !== ownWeekday) return false;
    if (hours && frequency === 'HOURLY' && !hours.includes(new Date(unit).getUTCHours())) {
      return false;
    }
    const { month, first, end, yearFirst, yearEnd } = monthOf(day);
    const isPicked = (pick: WeekdayPick): boolean => {
      if (pick.weekday !== weekday || pick.nth === 0 || !isLong) return pick.weekday === weekday;
      return countsInYear
        ? isNth([pick.nth], weekNumber(day - yearFirst), weekNumber(yearEnd - 1 - day))
        : isNth([pick.nth], weekNumber(day - first), weekNumber(end - 1 - day));
    };
    return (
      (!weekdays || weekdays.some(isPicked)) &&
      (!months || months.includes(month)) &&
      (!monthDays || isNth(monthDays, day - first + 1, end - day)) &&
      (!yearDays || isNth(yearDays, day - yearFirst + 1, yearEnd - day)) &&
      (!weeks || isInWeek(weeks, day, weekStart, monthOf))
    );
  };
}

/**
 * Whether one of the numbers names a place, counted from the start or, below zero, from the end.
 */
function isNth(numbers: readonly number[], fromStart: number, fromEnd: number): boolean {
  return numbers.includes(fromStart) || numbers.includes(-fromEnd);
}

function weekNumber(daysBefore: number): number {
  return Math.floor(daysBefore / 7) + 1;
}

/** A week belongs to the year that holds most of its days. */
function isInWeek(
  weeks: readonly number[],
  day: number,
  weekStart: number,
  monthOf: (day: number) => Month,
): boolean {
  const middle = startOfWeek(day * DAY_MS, weekStart) / DAY_MS + 3;
  const { yearFirst, yearEnd } = monthOf(middle);
  return isNth(weeks, weekNumber(middle - yearFirst), weekNumber(yearEnd - 1 - middle));
}

/** A month and its year, by the numbers of their first days and of the days after them. */
type Month = { month: number; first: number; end: number; yearFirst: number; yearEnd: number };

/** The month of a day, found anew only when it is another than the last one. */
function monthFinder(): (day: number) => Month {
  let known: Month | undefined;
  return (day) => {
    if (known && day >= known.first && day < known.end) return known;
    const date = new Date(day * DAY_MS);
    const year = date.getUTCFullYear();
    const month = date.getUTCMonth() + 1;
    const dayNumber = (ofYear: number, ofMonth: number) => utcDay(ofYear, ofMonth, 1) / DAY_MS;
    known = {
      month,
      first: dayNumber(year, month),
      end: dayNumber(year, month + 1),
      yearFirst: dayNumber(year, 1),
      yearEnd: dayNumber(year + 1, 1),
    };
    return known;
  };
}

/** The times of a day at which the event repeats, or those of an hour. */
function timesOf({ frequency, ...rule }: RecurrenceRule, start: number): number[] {
  const date = new Date(start);
  const hours = frequency === 'HOURLY' ? [0] : (rule.hours ?? [date.getUTCHours()]);
  const minutes = rule.minutes ?? [date.getUTCMinutes()];
  const seconds = rule.seconds ?? [date.getUTCSeconds()];
  return hours.flatMap((hour) =>
    minutes.flatMap((minute) =>
      seconds.map((second) => hour * HOUR_MS + minute * MINUTE_MS + second * 1000),
    ),
  );
}

function atPositions(walls: number[], { positions }: RecurrenceRule): number[] {
  return positions ? walls.filter((_wall, i) => isNth(positions, i + 1, walls.length - i)) : walls;
}

function weekdayOf(unit: number): number {
  // 1 January 1970 was a Thursday.
  return (((Math.floor(unit / DAY_MS) + 4) % 7) + 7) % 7;
}

function startOfWeek(unit: number, weekStart: number): number {
  const day = Math.floor(unit / DAY_MS);
  return (day - ((weekdayOf(unit) - weekStart + 7) % 7)) * DAY_MS;
}

function daysOfMonth(year: number, month: number): number[] {
  const first = utcDay(year, month, 1);
  return daysFrom(first, (utcDay(year, month + 1, 1) - first) / DAY_MS);
}

function daysFrom(first: number, count: number): number[] {
  const days: number[] = [];
  for (let i = 0; i < count; i += 1) days.push(first + i * DAY_MS);
  return days;
}
