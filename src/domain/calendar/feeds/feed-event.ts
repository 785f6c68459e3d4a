import type { CalendarEvent } from '../../records/calendar-event';
import { remembered } from '../../values/remembered';
import { iCalUIDField, rawEventField } from '../providers/event-fields';
import {
  allProperties,
  firstProperty,
  listOf,
  MAX_TEXT_LENGTH,
  parameter,
  rawValue,
  textOf,
  type IcsComponent,
  type IcsProperty,
} from './components';
import { icsContentHash } from './feed-text';
import {
  isPossible,
  lengthBetween,
  readDuration,
  readTime,
  UTC,
  type EventLength,
  type FeedTime,
} from './feed-times';
import type { TimeReader } from './feed-zones';

/** What stands between the BEGIN and the END of an event. It may stand for many. */
export type FeedEntry = {
  readonly component: IcsComponent;
  readonly uid: string;
  readonly start?: FeedTime;
  readonly repeats: boolean;
  /** The start of the occurrence of a series in whose place this event stands. */
  readonly replaces?: FeedTime;
};

/** An entry that can be read. */
export type FeedEvent = FeedEntry & {
  readonly start: FeedTime;
  readonly length: EventLength;
};

export function readFeedEntry(component: IcsComponent, reader: TimeReader): FeedEntry | FeedEvent {
  const startProperty = firstProperty(component, 'DTSTART');
  const start = startProperty && reader.time(startProperty);
  const uid =
    textOf(component, 'UID') ??
    `nouid-${icsContentHash(`${textOf(component, 'SUMMARY') ?? ''}|DTSTART${startProperty?.rest ?? ''}`)}`;
  const replacedProperty = firstProperty(component, 'RECURRENCE-ID');
  const replaces = replacedProperty && reader.time(replacedProperty);
  const repeats =
    !replacedProperty &&
    component.properties.some(({ name }) => name === 'RRULE' || name === 'RDATE');
  const entry = { component, uid, repeats, ...(start && { start }), ...(replaces && { replaces }) };

  const idProperty = firstProperty(component, 'UID');
  const isNamed =
    (!idProperty || rawValue(idProperty).length <= MAX_TEXT_LENGTH) &&
    (!replacedProperty || replaces !== undefined);
  const length = start && isNamed && lengthOf(component, start, reader);
  return length && isPossible(length) ? { ...entry, start, length } : entry;
}

/**
 * What a time may mean that a series names. Beside a start without a zone, some programs write the
 * clock's time with a "Z" all the same.
 */
export function readingsIn({ component, start }: FeedEntry): (time: FeedTime) => FeedTime[] {
  const startProperty = firstProperty(component, 'DTSTART');
  const hasZone =
    !start || start.zone === UTC || !startProperty || parameter(startProperty, 'TZID');
  return (time) => (hasZone || time.zone !== UTC ? [time] : [time, { ...time, zone: start.zone }]);
}

export function isReadable(entry: FeedEntry | FeedEvent): entry is FeedEvent {
  return 'length' in entry;
}

function lengthOf(
  component: IcsComponent,
  start: FeedTime,
  reader: TimeReader,
): EventLength | undefined {
  const endProperty = filledProperty(component, 'DTEND');
  const end = endProperty && reader.time(endProperty);
  if (endProperty && !end) return undefined;
  if (end?.isDate === start.isDate) return lengthBetween(start, end);
  const durationProperty = filledProperty(component, 'DURATION');
  const ms = durationProperty ? readDuration(rawValue(durationProperty)) : 0;
  return ms === undefined ? undefined : { ms, byTheClock: false };
}

/** Some programs write "DTEND:" for an event without an end. */
function filledProperty(component: IcsComponent, name: string): IcsProperty | undefined {
  const property = firstProperty(component, name);
  return property && rawValue(property).trim() !== '' ? property : undefined;
}

type WrittenFields = Pick<
  CalendarEvent,
  'title' | 'location' | 'description' | 'iCalUID' | 'status' | 'availability' | 'raw'
> & { updated?: string };

/** What an event says beside its times, the same for all its occurrences. */
export const writtenFields = remembered((component: IcsComponent): WrittenFields => {
  const location = textOf(component, 'LOCATION');
  const description = textOf(component, 'DESCRIPTION');
  const status = textOf(component, 'STATUS')?.toUpperCase();
  const isFree = textOf(component, 'TRANSP')?.toUpperCase() === 'TRANSPARENT';
  const updated = stampOf(component, 'LAST-MODIFIED') ?? stampOf(component, 'DTSTAMP');
  const sequence = Number(textOf(component, 'SEQUENCE') ?? Number.NaN);
  const attendeeCount = allProperties(component, 'ATTENDEE').length;
  return {
    title: textOf(component, 'SUMMARY') ?? '(no title)',
    ...(location !== undefined && { location }),
    ...(description !== undefined && { description }),
    ...iCalUIDField(textOf(component, 'UID')),
    status: status === 'CANCELLED' ? 'cancelled' : 'confirmed',
    availability: status === 'TENTATIVE' ? 'tentative' : isFree ? 'free' : 'busy',
    ...(updated !== undefined && { updated }),
    ...rawEventField({
      categories: allProperties(component, 'CATEGORIES').flatMap(listOf),
      classification: textOf(component, 'CLASS'),
      color: textOf(component, 'COLOR'),
      busyStatus: textOf(component, 'X-MICROSOFT-CDO-BUSYSTATUS'),
      sequence,
      attendeeCount: attendeeCount || undefined,
    }),
  };
});

/** How much an event says, its name included. */
export function charactersOf({ component, uid }: FeedEntry): number {
  const { title, location = '', description = '' } = writtenFields(component);
  return title.length + location.length + description.length + uid.length;
}

function stampOf(component: IcsComponent, name: string): string | undefined {
  const property = firstProperty(component, name);
  const time = property && readTime(rawValue(property), UTC);
  return time && new Date(time.wall).toISOString();
}
