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
import { readTime, UTC, type FeedTime, type FeedZone } from './feed-times';
import { occurrencesInYear } from './recurrence';
import { parseRecurrenceRule } from './recurrence-rule';
import { abbreviatedZone, ianaZoneFor } from './zone-names';

/** Reads the times that a property holds, in the zone that it or its calendar names. */
export type TimeReader = {
  time(property: IcsProperty): FeedTime | undefined;
  /** Those of a list; nothing when one of them can't be read. */
  times(property: IcsProperty): FeedTime[] | undefined;
};

/** The years for which the zones that a feed defines itself must be right. */
export type YearSpan = { readonly from: number; readonly to: number };

/** A real feed names some few zones, and to ask the phone for one that it doesn't know is slow. */
const MAX_UNKNOWN_NAMES = 100;
const LONGEST_NAME = 200;

/** Gives the reader of each calendar in a feed. Times without a zone are those of the phone. */
export function timeReaders(
  phoneZone: string | undefined,
  years: YearSpan,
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
    return definition && definedZone(definition, years);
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
        const zone = zoneOf(property);
        const texts = rawValue(property)
          .split(',')
          .filter((text) => text.trim() !== '');
        // Of a period, "20250303T130000Z/PT2H", the start counts.
        const times = texts.map((text) => readTime(text.replace(/\/.*/, ''), zone));
        return times.every((time) => time !== undefined) ? times : undefined;
      },
    };
  };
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

/** A zone as the feed defines it; nothing when its rules are other than yearly. */
function definedZone(definition: IcsComponent, years: YearSpan): FeedZone | undefined {
  const parts = definition.components.map((part) => clockChanges(part, years));
  if (!parts.every((changes) => changes !== undefined)) return undefined;
  const changes = parts.flat().sort((a, b) => a.at - b.at);
  const [first] = changes;
  if (!first) return undefined;
  return {
    offsetAt: rememberedOffsets(
      (instant) => changes.findLast(({ at }) => at <= instant)?.to ?? first.from,
    ),
  };
}

function clockChanges(part: IcsComponent, years: YearSpan): ClockChange[] | undefined {
  const timeIn = (property: IcsProperty | undefined) =>
    property && readTime(rawValue(property), UTC)?.wall;
  const start = timeIn(firstProperty(part, 'DTSTART'));
  const from = offsetIn(part, 'TZOFFSETFROM');
  const to = offsetIn(part, 'TZOFFSETTO');
  if (start === undefined || from === undefined || to === undefined) return undefined;

  const walls = [start, ...allProperties(part, 'RDATE').flatMap((each) => timeIn(each) ?? [])];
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
      walls.push(
        ...occurrencesInYear(rule, start, year).filter(
          (wall) => wall > start && wall - from <= until,
        ),
      );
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
