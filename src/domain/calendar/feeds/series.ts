import { DAY_MS } from '../../dates/durations';
import { appendTo } from '../../values/append-to';
import { remembered } from '../../values/remembered';
import { allProperties, rawValue } from './components';
import { readingsIn, type FeedEvent } from './feed-event';
import {
  instantOf,
  readTime,
  timeInSeries,
  type EventLength,
  type FeedTime,
  type ListedTime,
} from './feed-times';
import type { TimeReader } from './feed-zones';
import { visitOccurrences, type StepBudget } from './recurrence';
import { parseRecurrenceRule, type RecurrenceRule } from './recurrence-rule';

/** What a series says of its dates. */
type Series = {
  readonly rules: readonly { rule: RecurrenceRule; untils: readonly FeedTime[] }[];
  readonly added: readonly ListedTime[];
  readonly removed: readonly FeedTime[];
};

export type SeriesLimits = {
  /** Instants; what lies well outside them is passed over. */
  readonly fromMs: number;
  readonly toMs: number;
  readonly maxOccurrences: number;
  readonly budget: StepBudget;
};

/** Zones are less than a day from UTC. Within this distance, times must be told exactly. */
const MARGIN_MS = DAY_MS;

/** To read a rule takes as long as so many steps through it. */
const STEPS_PER_RULE = 25;

/**
 * Visits the start of every occurrence near the limits, and its length where it has one of its own.
 * `replaced` are those of other events.
 */
export function visitSeries(
  event: FeedEvent,
  reader: TimeReader,
  replaced: readonly FeedTime[],
  { fromMs, toMs, maxOccurrences, budget }: SeriesLimits,
  visit: (start: ListedTime) => void,
): 'complete' | 'cut_short' | 'unreadable' {
  budget.steps -= STEPS_PER_RULE * allProperties(event.component, 'RRULE').length;
  if (budget.steps < 0) return 'cut_short';
  const series = readSeries(event, reader);
  if (budget.steps < 0) return 'cut_short';
  if (!series) return 'unreadable';

  const { start, length } = event;
  const firstOf = ({ ms }: EventLength) => fromMs - Math.max(0, ms) - MARGIN_MS;
  const first = firstOf(length);
  const last = toMs + MARGIN_MS;
  const isRemoved = matcherOf(series.removed);
  const isReplaced = matcherOf(replaced);
  const visitNear = (time: ListedTime) => {
    const isNear = time.wall >= firstOf(time.length ?? length) && time.wall <= last;
    if (isNear && !isRemoved(time) && !isReplaced(time)) visit(time);
  };

  if (series.rules.length === 0) visitNear(start);
  series.added.forEach(visitNear);
  let isCutShort = false;
  for (const { rule, untils } of series.rules) {
    let visited = 0;
    visitOccurrences(rule, start.wall, last, budget, (wall) => {
      const time = { ...start, wall };
      if (untils.length > 0 && untils.every((until) => isAfter(time, until))) return false;
      visited += 1;
      if (visited > maxOccurrences) isCutShort = true;
      else if (wall >= first) visitNear(time);
      return visited <= maxOccurrences;
    });
  }
  return isCutShort || budget.steps < 0 ? 'cut_short' : 'complete';
}

function readSeries(event: FeedEvent, reader: TimeReader): Series | undefined {
  const { component, start } = event;
  const readings = readingsIn(event);
  const rules = allProperties(component, 'RRULE').map((property) => {
    const rule = parseRecurrenceRule(rawValue(property));
    if (rule?.until === undefined) return rule && { rule, untils: [] };
    const until = readTime(rule.until, start.zone);
    return until && { rule, untils: readings(until) };
  });
  const timesOf = (name: string) =>
    allProperties(component, name).map((property) => reader.times(property));
  const added = timesOf('RDATE');
  const removed = timesOf('EXDATE');
  return isReadable(rules) && isReadable(added) && isReadable(removed)
    ? {
        rules,
        added: added.flat().map((time) => timeInSeries(time, start)),
        removed: removed.flat().flatMap(readings),
      }
    : undefined;
}

function isReadable<Part>(parts: readonly (Part | undefined)[]): parts is readonly Part[] {
  return !parts.includes(undefined);
}

/** The last day counts whole. A last instant is compared as such: most feeds write it in UTC. */
function isAfter(time: FeedTime, until: FeedTime): boolean {
  if (time.isDate || until.isDate) return dayOf(time) > dayOf(until);
  return time.wall > until.wall - MARGIN_MS && instantOf(time) > instantOf(until);
}

/**
 * Tells whether a time is among others, whatever zones they are written in. A mere date stands for
 * the occurrence of that day.
 */
const matcherOf = remembered((times: readonly FeedTime[]): ((time: FeedTime) => boolean) => {
  const byDay = new Map<number, FeedTime[]>();
  for (const time of times) appendTo(byDay, dayOf(time), time);
  const dates = new Set(times.filter(({ isDate }) => isDate).map(dayOf));
  // Zones are asked for the few days that matter, and once for each.
  const instants = new Map<number, ReadonlySet<number>>();
  const instantsOf = (day: number) => {
    const known = instants.get(day) ?? new Set(byDay.get(day)?.map(instantOf));
    instants.set(day, known);
    return known;
  };
  return (time) => {
    const day = dayOf(time);
    if (time.isDate) return byDay.has(day);
    return dates.has(day) || [-1, 0, 1].some((days) => instantsOf(day + days).has(instantOf(time)));
  };
});

function dayOf({ wall }: FeedTime): number {
  return Math.floor(wall / DAY_MS);
}
