import {
  dayCount,
  daysBetween,
  earlierDay,
  isWithin,
  laterDay,
  yearOf,
} from '../dates/calendar-days';
import { formatDateKey } from '../dates/format-dates';
import type { DateRange } from '../dates/local-dates';
import { yearPeriod } from '../dates/periods';
import { stateFromLocation } from '../places/locations';
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { TaxHome } from '../records/tax-settings';
import { compareNames, compareText } from '../text/compare-text';
import { foldText } from '../text/fold-text';
import { joinAnd, plural } from '../text/phrases';
import { appendTo } from '../values/append-to';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import { isValidDateKey } from '../values/valid-date-key';
import { assignmentsNotAtHome } from './away-from-tax-home';

// Work at one place is temporary, and travel there deductible, only while it lasts a year at most
// and isn't expected to last longer.

export const ONE_YEAR_DAYS = 365;

export type OneYearLevel = 'ok' | 'nine_months' | 'eleven_months' | 'one_year';

/** The days from which on each level holds: nine and eleven twelfths of a year, and all of it. */
export const ONE_YEAR_THRESHOLD_DAYS = {
  nine_months: 274,
  eleven_months: 335,
  one_year: ONE_YEAR_DAYS,
} as const satisfies Partial<Record<OneYearLevel, number>>;

/** The days off after which work at a place is no longer seen as one with what came before. */
const DAYS_BETWEEN_SERIES = 213;
/** So few days a year at a place don't make it a regular one. */
const SERIES_DAYS_A_YEAR = 35;

const ADVICE: Readonly<Record<OneYearLevel, string>> = {
  ok: '',
  nine_months:
    'Plan when this stay ends; travel costs here stop being deductible once work here lasts or is expected to last over a year.',
  eleven_months:
    'You are close to one year at this location. Ending or pausing the work here before it reaches a year keeps it temporary.',
  one_year:
    'Work here has reached one year, so it is likely no longer temporary: travel, lodging and meals here are likely not deductible. Talk to a tax professional.',
};

/** How long the user has worked at a place, and will. */
export type WorkLocationTime = {
  key: string;
  label: string;
  hospitalIds: Id[];
  /** Those whose days count, by date. */
  assignmentIds: Id[];
  firstDay: DateKey;
  expectedLastDay: DateKey;
  elapsedDays: number;
  expectedDays: number;
  /** Goes by the days so far. */
  level: OneYearLevel;
  expectedOverYear: boolean;
  warnings: string[];
};

export type WorkLocationRecords = {
  assignments: readonly Assignment[];
  hospitals: readonly Hospital[];
  taxHome?: TaxHome;
};

export function levelForDays(days: number): OneYearLevel {
  const levels = ['one_year', 'eleven_months', 'nine_months'] as const;
  return levels.find((level) => days >= ONE_YEAR_THRESHOLD_DAYS[level]) ?? 'ok';
}

/** "9.4 months"; never rounded up, or a year would seem over before it is. */
export function monthsText(days: number): string {
  return `${(Math.floor((days * 120) / ONE_YEAR_DAYS) / 10).toFixed(1)} months`;
}

/** The places away from the tax home where the user works or soon will, the longest stay first. */
export function workLocationTimes(
  { assignments, hospitals, taxHome }: WorkLocationRecords,
  today: DateKey,
): WorkLocationTime[] {
  const places = new Map<string, Assignment[]>();
  for (const assignment of assignmentsNotAtHome(assignments, hospitals, taxHome)) {
    appendTo(places, locationKey(assignment, hospitals), assignment);
  }
  return [...places]
    .flatMap(([key, own]) => {
      const stays = countedStays(staysOf(own), today);
      return stays ? [timeAtLocation(key, own, stays, hospitals, today)] : [];
    })
    .sort((a, b) => b.expectedDays - a.expectedDays || compareNames(a.label, b.label));
}

export function isLocationOverOneYear({ expectedOverYear }: WorkLocationTime): boolean {
  return expectedOverYear;
}

export function oneYearWarnings(locations: readonly WorkLocationTime[]): string[] {
  return locations.flatMap(({ warnings }) => warnings);
}

/** "9.4 months so far · 12.5 months scheduled · 2 assignments" */
export function locationTimeDetail(location: WorkLocationTime): string {
  const { elapsedDays, expectedDays, assignmentIds } = location;
  return [
    `${monthsText(elapsedDays)} so far`,
    ...(expectedDays > elapsedDays ? [`${monthsText(expectedDays)} scheduled`] : []),
    plural(assignmentIds.length, 'assignment'),
  ].join(' · ');
}

/** The same for hospitals in one town. The state may stand in the location or apart from it. */
function locationKey({ hospitalId }: Assignment, hospitals: readonly Hospital[]): string {
  const { location = '', state } = findById(hospitals, hospitalId) ?? {};
  const isComplete = !state || stateFromLocation(location) === state;
  const words = (text: string) =>
    foldText(text)
      .replace(/[^a-z0-9]+/g, ' ')
      .trim();
  if (!words(location)) return `hospital:${hospitalId}`;
  return `place:${words(isComplete ? location : `${location} ${state}`)}`;
}

/** Days of work without a break. */
type Stay = DateRange & { assignmentIds: Id[] };

function staysOf(assignments: readonly Assignment[]): Stay[] {
  const stays: Stay[] = [];
  const ordered = assignments
    .filter(({ startDate, endDate }) => startDate <= endDate)
    .sort((a, b) => compareText(a.startDate, b.startDate));
  for (const { id, startDate, endDate } of ordered) {
    const current = stays.at(-1);
    if (current && daysOff(current.to, startDate) <= 0) {
      current.to = laterDay(current.to, endDate);
      current.assignmentIds.push(id);
    } else {
      stays.push({ from: startDate, to: endDate, assignmentIds: [id] });
    }
  }
  return stays;
}

/**
 * The stays that add up: those with less than a year between them. Of several such runs the one
 * under way counts, until it is a year back, and then the next one.
 */
function countedStays(stays: readonly Stay[], today: DateKey): Stay[] | undefined {
  const runs = runsOf(stays, ONE_YEAR_DAYS);
  const begun = runs.findLast(([first]) => first!.from <= today);
  const isCurrent = begun && daysOff(begun.at(-1)!.to, today) < ONE_YEAR_DAYS;
  return isCurrent ? begun : runs.find(([first]) => first!.from > today);
}

/** The stays in groups, with fewer than so many days off between any two that follow each other. */
function runsOf(stays: readonly Stay[], leastDaysOff: number): Stay[][] {
  const runs: Stay[][] = [];
  for (const stay of stays) {
    const run = runs.at(-1);
    if (run && daysOff(run.at(-1)!.to, stay.from) < leastDaysOff) run.push(stay);
    else runs.push([stay]);
  }
  return runs;
}

/** The full days between the last day of one stay and the first of the next. */
function daysOff(last: DateKey, next: DateKey): number {
  return daysBetween(last, next) - 1;
}

function timeAtLocation(
  key: string,
  assignments: readonly Assignment[],
  stays: readonly Stay[],
  hospitals: readonly Hospital[],
  today: DateKey,
): WorkLocationTime {
  const hospitalIds = [...new Set(assignments.map(({ hospitalId }) => hospitalId))];
  const begun = stays.filter(({ from }) => from <= today);
  const elapsedDays = totalDays(begun.map(({ from, to }) => ({ from, to: earlierDay(to, today) })));
  const expectedDays = totalDays(stays);
  const time = {
    key,
    label: locationLabel(hospitalIds, hospitals),
    hospitalIds,
    assignmentIds: stays.flatMap(({ assignmentIds }) => assignmentIds),
    firstDay: stays[0]!.from,
    expectedLastDay: stays.at(-1)!.to,
    elapsedDays,
    expectedDays,
    level: levelForDays(elapsedDays),
    expectedOverYear: isOverYear(expectedDays, stays),
  };
  return { ...time, warnings: [...warningsOf(time), ...seriesWarnings(time, stays)] };
}

/** Short stays at one place, again and again for years, may count as one job that never ends. */
function seriesWarnings(
  { label, expectedOverYear }: Omit<WorkLocationTime, 'warnings'>,
  stays: readonly Stay[],
): string[] {
  if (expectedOverYear) return [];
  return runsOf(stays, DAYS_BETWEEN_SERIES)
    .filter((series) => {
      const all = { from: series[0]!.from, to: series.at(-1)!.to };
      return isOverYear(dayCount(all.from, all.to), [all]) && isRegular(series);
    })
    .map(
      (series) =>
        `${label}: your assignments here run from ${formatDateKey(series[0]!.from)} to ${formatDateKey(series.at(-1)!.to)}. Together they may count as one indefinite job, and travel costs here may then not be deductible. Talk to a tax professional.`,
    );
}

/** Whether one of the calendar years has more than a few of the days. */
function isRegular(series: readonly Stay[]): boolean {
  const lastYear = yearOf(series.at(-1)!.to);
  for (let year = yearOf(series[0]!.from); year <= lastYear; year += 1) {
    const { from, to } = yearPeriod(year);
    const within = series.filter((stay) => stay.from <= to && stay.to >= from);
    const days = totalDays(
      within.map((stay) => ({ from: laterDay(stay.from, from), to: earlierDay(stay.to, to) })),
    );
    if (days > SERIES_DAYS_A_YEAR) return true;
  }
  return false;
}

/** A year with February 29 in it, as that from January 1 to December 31, 2028, has 366 days. */
function isOverYear(days: number, ranges: readonly DateRange[]): boolean {
  return days > ONE_YEAR_DAYS + Number(ranges.some(holdsLeapDay));
}

function holdsLeapDay({ from, to }: DateRange): boolean {
  const leapDays = [from, to].map((day) => `${day.slice(0, 4)}-02-29`).filter(isValidDateKey);
  return leapDays.some((day) => isWithin(day, from, to));
}

function totalDays(ranges: readonly DateRange[]): number {
  return ranges.reduce((sum, { from, to }) => sum + dayCount(from, to), 0);
}

/** "Mercy and Birch Valley (Austin, TX)" */
function locationLabel(hospitalIds: readonly Id[], hospitals: readonly Hospital[]): string {
  const own = hospitalIds.map((id) => findById(hospitals, id));
  const names = joinAnd(own.map((hospital) => hospital?.name ?? 'Unknown hospital'));
  const location = own.find((hospital) => hospital?.location?.trim())?.location;
  return location ? `${names} (${location})` : names;
}

function warningsOf(time: Omit<WorkLocationTime, 'warnings'>): string[] {
  const { label, elapsedDays, expectedDays, expectedLastDay, level, expectedOverYear } = time;
  // Exactly a year is still temporary.
  const advice = ADVICE[level === 'one_year' && !expectedOverYear ? 'eleven_months' : level];
  return [
    ...(advice ? [`${label}: ${monthsText(elapsedDays)} so far. ${advice}`] : []),
    ...(expectedOverYear && level !== 'one_year'
      ? [
          `${label}: scheduled assignments through ${formatDateKey(expectedLastDay)} (including any extension) bring the stay to ${monthsText(expectedDays)}. Once work is expected to last over a year, it stops being temporary from the day that becomes expected, not only after a year.`,
        ]
      : []),
  ];
}
