import { HOUR_MS, MINUTE_MS } from '../../dates/durations';
import { zoneOffsetMs, type OffsetAt } from '../../dates/zone-instants';
import { isKnownTimeZone } from '../../places/time-zones';
import {
  allProperties,
  firstProperty,
  parameter,
  rawValue,
  textOf,
  type IcsComponent,
  type IcsProperty,
} from './components';
import {
  readListedTime,
  readTime,
  UTC,
  type FeedTime,
  type FeedZone,
  type ListedTime,
} from './feed-times';
import { occurrencesInYear, type StepBudget } from './recurrence';
import { parseRecurrenceRule } from './recurrence-rule';
import { abbreviatedZone, ianaZoneFor } from './zone-names';

/** Reads the times that a property holds, in the zone that it or its calendar names. */
export type TimeReader = {
  time(property: IcsProperty): FeedTime | undefined;
  /** Those of a list; nothing when one of them can't be read, or when the budget is used up. */
  times(property: IcsProperty): ListedTime[] | undefined;
};

/** The years for which the zones that a feed defines itself must be right. */
export type YearSpan = { readonly from: number; readonly to: number };

/** A real feed names some few zones, and to ask the phone for one that it doesn't know is slow. */
const MAX_UNKNOWN_NAMES = 100;
const LONGEST_NAME = 200;

/** To read one date of a list takes as long as so many steps through a rule. */
const STEPS_PER_DATE = 50;

/** Gives the reader of each calendar in a feed. Times without a zone are those of the phone. */
export function timeReaders(
  phoneZone: string | undefined,
  years: YearSpan,
  budget: StepBudget,
): (calendar: IcsComponent) => TimeReader {
  const phones = { ...(phoneZoneNamed(phoneZone) ?? UTC), isPhones: true };
  const known = new Map<string, FeedZone>();
  let unknownNames = 0;

  const zoneNamed = (name: string, definition?: IcsComponent): FeedZone | undefined => {
    if (name === 'Z') return UTC;
    if (name.length > LONGEST_NAME || unknownNames >= MAX_UNKNOWN_NAMES) return undefined;
    const iana = (definition ? undefined : abbreviatedZone(name)) ?? ianaZoneFor(name);
    // "EST" and "AST" mean another zone to some phones than to the feed that defines them.
    const isVague = iana === name && !name.includes('/') && !['UTC', 'GMT'].includes(name);
    if (iana !== undefined && !(definition && isVague)) {
      const zone = known.get(iana) ?? phoneZoneNamed(iana);
      if (zone) known.set(iana, zone);
      return zone;
    }
    unknownNames += 1;
    return definition && definedZone(definition, years, budget);
  };

  return (calendar) => {
    const ofCalendar = textOf(calendar, 'X-WR-TIMEZONE');
    const floating = (ofCalendar && zoneNamed(ofCalendar)) || phones;
    const definitions = new Map(
      calendar.components
        .filter(({ name }) => name === 'VTIMEZONE')
        .map((definition) => [textOf(definition, 'TZID')?.trim(), definition]),
    );
    const zones = new Map<string | undefined, FeedZone>([[undefined, floating]]);
    const zoneOf = (property: IcsProperty): FeedZone => {
      const name = parameter(property, 'TZID');
      const zone = zones.get(name) ?? zoneNamed(name ?? '', definitions.get(name)) ?? floating;
      zones.set(name, zone);
      return zone;
    };
    return {
      time: (property) => readTime(rawValue(property), zoneOf(property)),
      times(property) {
        if (budget.steps < 0) return undefined;
        const times = listedTimes(property, zoneOf(property), budget);
        return times.every((time) => time !== undefined) ? times : undefined;
      },
    };
  };
}

function listedTimes(
  property: IcsProperty,
  zone: FeedZone,
  budget: StepBudget,
): (ListedTime | undefined)[] {
  const texts = rawValue(property)
    .split(',')
    .filter((text) => text.trim() !== '');
  budget.steps -= STEPS_PER_DATE * texts.length;
  if (budget.steps < 0) return [undefined];
  return texts.map((text) => readListedTime(text, zone));
}

function phoneZoneNamed(name: string | undefined): FeedZone | undefined {
  if (name === undefined || !isKnownTimeZone(name)) return undefined;
  return { offsetAt: rememberedOffsets((instant) => zoneOffsetMs(instant, name)) };
}

/** Most lookups ask for the same few midnights, and each takes a phone long. */
function rememberedOffsets(offsetAt: OffsetAt): OffsetAt {
  const offsets = new Map<number, number>();
  return (instant) => {
    let offset = offsets.get(instant);
    if (offset === undefined) {
      offset = offsetAt(instant);
      offsets.set(instant, offset);
    }
    return offset;
  };
}

/** A change of the clocks from one offset to another. */
type ClockChange = { at: number; from: number; to: number };

/**
 * A zone as the feed defines it; nothing when its rules are other than yearly, or too many for the
 * budget.
 */
function definedZone(
  definition: IcsComponent,
  years: YearSpan,
  budget: StepBudget,
): FeedZone | undefined {
  const parts = definition.components.map((part) => clockChanges(part, years, budget));
  if (!parts.every((changes) => changes !== undefined)) return undefined;
  const changes = parts.flat().sort((a, b) => a.at - b.at);
  const [first] = changes;
  if (!first) return undefined;
  return {
    offsetAt: rememberedOffsets((instant) => lastChange(changes, instant)?.to ?? first.from),
  };
}

/** The last of the changes, which are in order, that had come by then. */
function lastChange(changes: readonly ClockChange[], instant: number): ClockChange | undefined {
  let passed = 0;
  let ahead = changes.length;
  while (passed < ahead) {
    const middle = Math.floor((passed + ahead) / 2);
    if (changes[middle]!.at <= instant) passed = middle + 1;
    else ahead = middle;
  }
  return changes[passed - 1];
}

function clockChanges(
  part: IcsComponent,
  years: YearSpan,
  budget: StepBudget,
): ClockChange[] | undefined {
  if (budget.steps < 0) return undefined;
  const startProperty = firstProperty(part, 'DTSTART');
  const start = startProperty && readTime(rawValue(startProperty), UTC)?.wall;
  const from = offsetIn(part, 'TZOFFSETFROM');
  const to = offsetIn(part, 'TZOFFSETTO');
  if (start === undefined || from === undefined || to === undefined) return undefined;

  const listed = allProperties(part, 'RDATE').flatMap((each) => listedTimes(each, UTC, budget));
  const walls = [start, ...listed.flatMap((time) => time?.wall ?? [])];
  const written = firstProperty(part, 'RRULE');
  if (written) {
    const rule = parseRecurrenceRule(rawValue(written));
    if (rule?.frequency !== 'YEARLY' || rule.interval !== 1 || rule.count) return undefined;
    const until = rule.until === undefined ? Infinity : readTime(rule.until, UTC)?.wall;
    if (until === undefined) return undefined;
    // The last change of a rule that has ended may still hold.
    const last = Math.min(years.to, new Date(Math.min(until, MAX_TIME)).getUTCFullYear());
    const firstYear = Math.max(new Date(start).getUTCFullYear(), Math.min(years.from, last) - 1);
    for (let year = firstYear; year <= last; year += 1) {
      const inYear = occurrencesInYear(rule, start, year, budget);
      walls.push(...inYear.filter((wall) => wall > start && wall - from <= until));
    }
  }
  return walls.map((wall) => ({ at: wall - from, from, to }));
}

/** The latest time that a `Date` can hold. */
const MAX_TIME = 8.64e15;

function offsetIn(part: IcsComponent, name: string): number | undefined {
  const property = firstProperty(part, name);
  const [written, sign, hours, minutes] =
    /^([+-])(\d\d):?(\d\d)/.exec(property ? rawValue(property).trim() : '') ?? [];
  if (written === undefined) return undefined;
  const offset = Number(hours) * HOUR_MS + Number(minutes) * MINUTE_MS;
  return sign === '-' ? -offset : offset;
}
