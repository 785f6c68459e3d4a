import { addDays } from '../../dates/calendar-days';
import { DAY_MS } from '../../dates/durations';
import type { CalendarEvent } from '../../records/calendar-event';
import type { SyncWindow } from '../../records/calendar-mirror';
import { allDayRange } from '../../shifts/shift-days';
import { appendTo } from '../../values/append-to';
import { err, ok, type Result } from '../../values/result';
import type { Timestamp } from '../../values/timestamp';
import { CALENDAR_POLICY, type IcsFeedPolicy } from '../policy';
import { allDayEventFields } from '../providers/event-fields';
import { parseComponents, textOf, type IcsComponent } from './components';
import {
  charactersOf,
  isReadable,
  readFeedEntry,
  readingsIn,
  writtenFields,
  type FeedEntry,
  type FeedEvent,
} from './feed-event';
import { looksLikeICalendar } from './feed-text';
import { instantOf, timeInSeries, wallIn, type FeedTime, type ListedTime } from './feed-times';
import { timeReaders, type TimeReader } from './feed-zones';
import { visitSeries, type SeriesLimits } from './series';
import { callsOff, type UnreadableEntry } from './unreadable-entries';

export type IcsParseOptions = {
  readonly calendarId: string;
  /** Events outside it are left out. */
  readonly window: SyncWindow;
  /** The phone's, for times without a zone. */
  readonly timeZone?: string | undefined;
  readonly fetchedAt: Timestamp;
};

export type IcsFeed = {
  readonly calendarName?: string;
  readonly events: readonly CalendarEvent[];
  /** There was too much to read, and some events are missing. */
  readonly truncated: boolean;
  /** How many events could not be read. */
  readonly skipped: number;
  readonly unreadable: readonly UnreadableEntry[];
};

export type IcsParseError = 'too_large' | 'not_calendar' | 'malformed';

// What a whole feed may cost. A real one stays far below, and a hostile one ends within seconds.
const MAX_STEPS = 1_000_000;
const MAX_EVENTS = 5_000;
/** Of what all events say: each occurrence repeats the texts of its series. */
const MAX_CHARACTERS = 2_000_000;

const NONE: readonly FeedTime[] = [];

/** What is gathered while a feed is read. */
type Reading = SeriesLimits & {
  readonly options: IcsParseOptions;
  readonly events: CalendarEvent[];
  readonly unreadable: UnreadableEntry[];
  characters: number;
  /** There is no place for one more event. */
  isFull: boolean;
  truncated: boolean;
};

/** Reads the events of a schedule feed that touch the window. */
export function parseIcsFeed(
  text: string,
  options: IcsParseOptions,
  policy: IcsFeedPolicy = CALENDAR_POLICY.sync.ics,
): Result<IcsFeed, IcsParseError> {
  if (text.length > policy.maxBytes) return err('too_large');
  if (!looksLikeICalendar(text)) return err('not_calendar');
  const components = parseComponents(text.replace(/^\uFEFF?\s*/, ''));
  if (!components) return err('malformed');

  const { window, timeZone } = options;
  const reading: Reading = {
    options,
    fromMs: Date.parse(window.from),
    toMs: Date.parse(window.to),
    maxOccurrences: policy.maxOccurrencesPerSeries,
    budget: { steps: MAX_STEPS },
    events: [],
    unreadable: [],
    characters: 0,
    isFull: false,
    truncated: false,
  };
  const years = {
    from: Number(window.from.slice(0, 4)) - 1,
    to: Number(window.to.slice(0, 4)) + 1,
  };
  const readerOf = timeReaders(timeZone, years, reading.budget);
  const calendars = components.filter(({ name }) => name === 'VCALENDAR');
  for (const calendar of calendars) collectCalendar(calendar, readerOf(calendar), reading);

  const calendarName = calendars
    .map((calendar) => textOf(calendar, 'X-WR-CALNAME'))
    .find((name) => name !== undefined);
  const { events, unreadable, isFull, truncated, budget } = reading;
  return ok({
    ...(calendarName !== undefined && { calendarName }),
    events: latestById(events),
    truncated: truncated || isFull || budget.steps < 0,
    skipped: unreadable.length,
    unreadable,
  });
}

function collectCalendar(calendar: IcsComponent, reader: TimeReader, reading: Reading): void {
  const written = calendar.components
    .filter(({ name }) => name === 'VEVENT')
    .map((component) => readFeedEntry(component, reader));

  // An event may stand before the series in which it replaces an occurrence.
  const series = new Map(
    written.filter(({ repeats, start }) => repeats && start).map((entry) => [entry.uid, entry]),
  );
  const entries = written.map((entry) => inSeries(entry, series.get(entry.uid)));
  const replaced = new Map<string, FeedTime[]>();
  const singles = new Map<string, number>();
  for (const { uid, repeats, replaces } of entries) {
    if (replaces) appendTo(replaced, uid, replaces);
    else if (!repeats) singles.set(uid, (singles.get(uid) ?? 0) + 1);
  }

  for (const entry of entries) {
    if (reading.isFull) return;
    const { uid, replaces } = entry;
    const id = replaces ? `${uid}#${occurrenceKey(replaces, series.get(uid)?.start)}` : uid;
    if (!isReadable(entry)) {
      passOver(entry, id, reading);
    } else if (entry.repeats) {
      const outcome = visitSeries(entry, reader, replaced.get(uid) ?? NONE, reading, (time) =>
        emit(entry, time, `${uid}#${occurrenceKey(time, entry.start)}`, reading),
      );
      if (outcome === 'unreadable') passOver(entry, id, reading);
      if (outcome === 'cut_short') reading.truncated = true;
    } else {
      const isOneOfMany = !replaces && singles.get(uid) !== 1;
      emit(entry, entry.start, isOneOfMany ? `${uid}#${occurrenceKey(entry.start)}` : id, reading);
    }
  }
}

/** Where the time of the replaced occurrence can be read in two ways, as the series has it. */
function inSeries(entry: FeedEntry, series: FeedEntry | undefined): FeedEntry {
  const start = series?.start;
  const readings = start && entry.replaces ? readingsIn(series)(entry.replaces) : [];
  if (!start || readings.length < 2) return entry;
  const timeOfDay = (time: FeedTime) => wallIn(time, start.zone) % DAY_MS;
  const meant = readings.find((time) => timeOfDay(time) === timeOfDay(start));
  return meant ? { ...entry, replaces: meant } : entry;
}

function passOver(entry: FeedEntry, id: string, { fromMs, toMs, unreadable }: Reading): void {
  const { repeats, replaces, start = replaces } = entry;
  const isOver = start !== undefined && !repeats && start.wall < fromMs - DAY_MS;
  const isFarAhead = start !== undefined && start.wall > toMs + DAY_MS;
  unreadable.push({ entry, id, isNear: !isOver && !isFarAhead && !callsOff(entry) });
}

/**
 * Names an occurrence within its series, for good: by its instant, whatever zone that is written
 * in. Where the feed names no zone, the clock's time must do, or a flight would give every shift
 * another name.
 */
function occurrenceKey(written: FeedTime, series: FeedTime = written): string {
  const time = timeInSeries(written, series);
  if (time.isDate) return isoOf(time.wall).slice(0, 10);
  return series.zone.isPhones ? clockText(wallIn(time, series.zone)) : isoOf(instantOf(time));
}

function clockText(wall: number): string {
  return isoOf(wall).slice(0, 19);
}

function isoOf(time: number): string {
  return new Date(time).toISOString();
}

/** Adds one event, or one occurrence of a series, if it touches the window. */
function emit(entry: FeedEvent, start: ListedTime, externalId: string, reading: Reading): void {
  if (reading.isFull) return;
  const event = start.length ? { ...entry, length: start.length } : entry;
  const times = start.isDate ? wholeDays(event, start, reading) : hours(event, start, reading);
  const { options, events } = reading;
  if (!times) return;
  reading.characters += charactersOf(event);
  reading.isFull = events.length === MAX_EVENTS || reading.characters > MAX_CHARACTERS;
  if (reading.isFull) return;
  events.push({
    provider: 'ics',
    externalId,
    calendarId: options.calendarId,
    updated: options.fetchedAt,
    ...writtenFields(event.component),
    ...times,
    ...((event.repeats || event.replaces) && { recurringEventId: event.uid }),
  });
}

type EventTimes = Pick<CalendarEvent, 'start' | 'end' | 'allDay' | 'dates' | 'clock'>;

function wholeDays(
  { length }: FeedEvent,
  start: FeedTime,
  { options: { window } }: Reading,
): EventTimes | undefined {
  const startDate = isoOf(start.wall).slice(0, 10);
  const dates = allDayRange(startDate, addDays(startDate, Math.floor(length.ms / DAY_MS)));
  const isInWindow =
    dates &&
    dates.endDateExclusive > window.from.slice(0, 10) &&
    dates.startDate <= window.to.slice(0, 10);
  return isInWindow ? allDayEventFields(dates) : undefined;
}

function hours(
  { length }: FeedEvent,
  time: FeedTime,
  { fromMs, toMs }: Reading,
): EventTimes | undefined {
  // To ask for a zone is slow, and most events of a feed are years old.
  if (time.wall + length.ms < fromMs - DAY_MS || time.wall > toMs + DAY_MS) return undefined;
  const start = instantOf(time);
  const end = Math.max(
    start,
    length.byTheClock ? instantOf({ ...time, wall: time.wall + length.ms }) : start + length.ms,
  );
  const isInWindow = start < toMs && (end > fromMs || (end === start && start >= fromMs));
  if (!isInWindow) return undefined;
  const clock = time.zone.isPhones && {
    start: clockText(time.wall),
    end: clockText(time.wall + Math.max(0, length.ms)),
  };
  return { start: isoOf(start), end: isoOf(end), allDay: false, ...(clock && { clock }) };
}

/** Of copies with one id, the one that was changed last, or else the later one. */
function latestById(events: readonly CalendarEvent[]): CalendarEvent[] {
  const latest = new Map<string, CalendarEvent>();
  for (const event of events) {
    const known = latest.get(event.externalId);
    if (!known || event.updated >= known.updated) latest.set(event.externalId, event);
  }
  return [...latest.values()];
}
