/*
 * Checks what Microsoft Graph sends against loose schemas, walks its paged lists and turns a
 * listed event into the app's own calendar event. Each page goes from the caller's fetchPage
 * through parseProviderResponse into one array, and a reply of the wrong form comes back as an err
 * result, not as a throw. graphCalendarEvent then maps a single parsed event and takes its times
 * either from graphAllDayRange or from graphInstant.
 */
import { z } from 'zod';
import type { CalendarEvent } from '../../records/calendar-event';
import { err, ok, type Result } from '../../values/result';
import { toTimestamp, type Timestamp } from '../../values/timestamp';
import { CALENDAR_POLICY } from '../policy';
import {
  allDayEventFields,
  availabilityFromGraphShowAs,
  graphAllDayRange,
  iCalUIDField,
  rawEventField,
} from './event-fields';
import { parseProviderResponse } from './source-failures';

export const MAX_GRAPH_PAGES = CALENDAR_POLICY.sync.paging.maxGraphPages;

/**
 * Lets a missing field and null pass alike, so whoever reads such a field has to handle both.
 */
const OptionalText = z.string().nullish();

export const GraphDateTimeSchema = z.looseObject({ dateTime: z.string(), timeZone: z.string() });

/** An event as Microsoft Graph lists it. */
export const GraphEventSchema = z.looseObject({
  id: z.string(),
  subject: OptionalText,
  location: z.looseObject({ displayName: OptionalText }).nullish(),
  bodyPreview: OptionalText,
  start: GraphDateTimeSchema,
  end: GraphDateTimeSchema,
  isAllDay: z.boolean().nullish(),
  originalStartTimeZone: OptionalText,
  originalEndTimeZone: OptionalText,
  isCancelled: z.boolean().nullish(),
  showAs: OptionalText,
  seriesMasterId: OptionalText,
  lastModifiedDateTime: OptionalText,
  iCalUId: OptionalText,
  /** The user's own answer to an invitation. */
  responseStatus: z.looseObject({ response: OptionalText }).nullish(),
});
/**
 * Loose objects keep keys that the schema doesn't declare, typed as unknown. graphCalendarEvent
 * reads categories, type, importance and sensitivity that way; a plain z.object would drop them.
 */
export type GraphEvent = z.infer<typeof GraphEventSchema>;

export const GraphCalendarSchema = z.looseObject({
  id: z.string(),
  name: z.string(),
  isDefaultCalendar: z.boolean().nullish(),
});

export const GraphCalendarOwnerSchema = z.looseObject({
  owner: z.looseObject({ name: OptionalText, address: OptionalText }).nullish(),
});

/** A request to be told when a calendar changes. */
export const GraphSubscriptionSchema = z.looseObject({
  id: z.string(),
  resource: z.string(),
  notificationUrl: z.string(),
  expirationDateTime: z.string(),
});

/**
 * One item that doesn't fit fails its whole page, because the array is parsed as a unit.
 */
export function graphPageSchema<Item extends z.ZodType>(item: Item) {
  return z.looseObject({ value: z.array(item), '@odata.nextLink': OptionalText });
}
export const GraphSubscriptionPageSchema = graphPageSchema(GraphSubscriptionSchema);

export type GraphPages<Item> = {
  readonly items: readonly Item[];
  readonly pages: number;
  /**
   * True when the walk stopped with a link still to follow: an item that is absent from the list
   * may then still exist.
   */
  readonly truncated: boolean;
};

/** Follows the links from page to page, and never to another host: the token would go with them. */
export async function collectGraphPages<Item>(options: {
  readonly first: string | undefined;
  readonly item: z.ZodType<Item>;
  readonly trustedPrefix: string;
  readonly fetchPage: (link: string) => Promise<unknown>;
  readonly maxPages?: number;
}): Promise<Result<GraphPages<Item>, string>> {
  const { first, trustedPrefix, fetchPage, maxPages = MAX_GRAPH_PAGES } = options;
  const schema = graphPageSchema(options.item);
  const items: Item[] = [];
  // Does two jobs: its size counts the pages asked for, and its content catches a link that leads
  // back to an earlier page.
  const seen = new Set<string>();
  let link = first;
  while (link) {
    // Tested before the fetch, so at most maxPages requests go out. With maxPages 2 and three
    // pages, the third link meets a size of 2 and the items of two pages return as truncated; a
    // list of just two pages ends the loop without that mark.
    if (seen.size >= maxPages || seen.has(link)) {
      return ok({ items, pages: seen.size, truncated: true });
    }
    if (seen.size > 0 && !link.startsWith(trustedPrefix)) {
      return err('Microsoft Graph returned an untrusted next link');
    }
    seen.add(link);
    const page = parseProviderResponse(schema, await fetchPage(link), 'Microsoft Graph');
    // The items of earlier pages are dropped with the error; a caller gets no partial list here.
    if (!page.ok) return page;
    for (const item of page.value.value) items.push(item);
    link = page.value['@odata.nextLink'] ?? undefined;
  }
  return ok({ items, pages: seen.size, truncated: false });
}

/**
 * Graph writes times without a zone and with more decimals than a date can read; they are in UTC.
 */
export function graphInstant(dateTime: string): Timestamp {
  // The first 19 characters end with the seconds: 07:30:00.0000000 is cut to 07:30:00. Without the
  // added Z, the date would be read in the device's own zone.
  return toTimestamp(new Date(`${dateTime.slice(0, 19)}Z`));
}

/** Throws when its times can't be read. */
export function graphCalendarEvent(
  calendarId: string,
  item: GraphEvent,
  now: Timestamp,
): CalendarEvent {
  // This result, and not isAllDay directly, picks the branch for start and end below.
  const dates = graphAllDayRange(item);
  const location = item.location?.displayName;
  return {
    provider: 'outlook',
    externalId: item.id,
    calendarId,
    title: item.subject || '(no title)',
    ...(dates
      ? allDayEventFields(dates)
      : {
          start: graphInstant(item.start.dateTime),
          end: graphInstant(item.end.dateTime),
          allDay: false,
        }),
    ...(location && { location }),
    ...(item.bodyPreview && { description: item.bodyPreview }),
    ...(item.seriesMasterId && { recurringEventId: item.seriesMasterId }),
    ...iCalUIDField(item.iCalUId),
    status: item.isCancelled ? 'cancelled' : 'confirmed',
    availability: availabilityFromGraphShowAs(item.showAs),
    updated: item.lastModifiedDateTime ?? now,
    ...rawEventField({
      categories: item.categories,
      eventType: item.type,
      importance: item.importance,
      responseStatus: item.responseStatus?.response,
      sensitivity: item.sensitivity,
      timeZone: item.originalStartTimeZone,
      endTimeZone: item.originalEndTimeZone,
    }),
  };
}
