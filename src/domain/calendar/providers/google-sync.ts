/*
 * Lists one Google calendar, either as changes since a sync token or as a whole window. A cursor
 * that is still near the window is tried first; if its token has expired, the same call goes on to
 * a full list. Both ways share one paging loop, which gathers raw items before they are converted
 * and counted. The cursor that comes back carries the window of the last full list, by which a
 * later call judges whether another is due.
 */
import { z } from 'zod';
import { DAY_MS, HOUR_MS } from '../../dates/durations';
import type { CalendarSyncCursor } from '../../records/calendar-connection';
import type { CalendarEvent } from '../../records/calendar-event';
import type { SyncWindow } from '../../records/calendar-mirror';
import { err, ok, type Result } from '../../values/result';
import type { Timestamp } from '../../values/timestamp';
import { SourceErrorSchema, type SourceError } from '../connection/source-errors';
import { CALENDAR_POLICY, type CalendarSyncPolicy } from '../policy';
import type { CalendarFetch, KnownEvent } from './calendar-fetch';
import { googleCalendarEvent, GoogleEventSchema, type GoogleEvent } from './google-events';
import { classifyHttpFailure, parseProviderResponse } from './source-failures';

/**
 * Used when a caller of collectGooglePages sets no limit; syncGoogleCalendar passes that of its
 * policy.
 */
export const MAX_GOOGLE_PAGES = CALENDAR_POLICY.sync.paging.maxGooglePages;

/** The phone's zone and the calendar's may lie this far apart. */
const ALL_DAY_MARGIN_MS = 14 * HOUR_MS;
/** A daily sync at about the same hour lists in full every time. */
const RELIST_LEAD_MS = 2 * HOUR_MS;

/**
 * One item that breaks the event schema fails its page, and with it the list; an item that fits
 * but has unreadable times is only skipped later.
 */
export const GoogleEventListSchema = z.looseObject({
  items: z.array(GoogleEventSchema),
  nextPageToken: z.string().nullish(),
  nextSyncToken: z.string().nullish(),
});

export const GoogleReplySchema = z.strictObject({
  status: z.int(),
  body: z.unknown(),
  retryAfter: z.string().nullish(),
});
export type GoogleReply = z.infer<typeof GoogleReplySchema>;

/** "reset" says that the sync token has expired. */
export const GoogleListFailureSchema = z.union([
  SourceErrorSchema,
  z.strictObject({ kind: z.literal('reset') }),
]);
export type GoogleListFailure = z.infer<typeof GoogleListFailureSchema>;

/**
 * syncToken is null when the list was cut short or when Google sent none; either way there is
 * nothing to continue from.
 */
export const GooglePagesSchema = z.strictObject({
  items: z.array(GoogleEventSchema),
  pages: z.int().min(0),
  truncated: z.boolean(),
  syncToken: z.string().nullable(),
});
export type GooglePages = z.infer<typeof GooglePagesSchema>;

function pageOf({ status, body, retryAfter = null }: GoogleReply) {
  // Must come before the general check of the status, or an expired token would look like any
  // other failure and never lead to a full list.
  if (status === 410) return err({ kind: 'reset' as const });
  if (status < 200 || status >= 300) return err(classifyHttpFailure({ status, body, retryAfter }));
  const page = parseProviderResponse(GoogleEventListSchema, body, 'Google Calendar');
  return page.ok ? page : err({ kind: 'bad_response' as const, detail: page.error });
}

/**
 * Follows page tokens until a page names no next one. A failure on any page discards the items of
 * the pages before it.
 */
export async function collectGooglePages(options: {
  readonly fetchPage: (pageToken: string | null) => Promise<GoogleReply>;
  readonly maxPages?: number;
}): Promise<Result<GooglePages, GoogleListFailure>> {
  const { fetchPage, maxPages = MAX_GOOGLE_PAGES } = options;
  const items: GoogleEvent[] = [];
  const seen = new Set<string>();
  let pageToken: string | null = null;
  // The exits are all inside the body. The limit is checked after a page is read, so at least one
  // page is fetched even with a limit of zero.
  for (let pages = 1; ; pages += 1) {
    const page = pageOf(await fetchPage(pageToken));
    if (!page.ok) return page;
    const { items: more, nextPageToken, nextSyncToken } = page.value;
    for (const item of more) items.push(item);
    if (!nextPageToken) {
      return ok({ items, pages, truncated: false, syncToken: nextSyncToken || null });
    }
    // A token seen before would lead round in a circle, so it ends the list just as the limit
    // does. What was gathered is kept but marked as truncated.
    if (pages >= maxPages || seen.has(nextPageToken)) {
      return ok({ items, pages, truncated: true, syncToken: null });
    }
    seen.add(nextPageToken);
    pageToken = nextPageToken;
  }
}

/** Whether the window has moved on from the one for which the cursor was issued. */
export function needsFullList(
  cursor: CalendarSyncCursor,
  window: SyncWindow,
  policy: CalendarSyncPolicy = CALENDAR_POLICY.sync,
): boolean {
  // With a policy of one day the limit is 24 - 2 = 22 hours: a window that moved by 21 hours is
  // still near, one that moved by 22 is not.
  const limit = policy.relistAfterDays.google * DAY_MS - RELIST_LEAD_MS;
  const isNear = (a: string, b: string) => Math.abs(Date.parse(a) - Date.parse(b)) < limit;
  // Both ends must be near. A date that can't be parsed gives NaN, which is never below the limit,
  // so it leads to a full list.
  return !(isNear(cursor.window.from, window.from) && isNear(cursor.window.to, window.to));
}

/** A removal counts wherever it happens; of events that are new, only those in the window. */
export function touchesWindow(event: CalendarEvent, window: SyncWindow): boolean {
  if (event.status === 'cancelled') return true;
  const margin = event.allDay ? ALL_DAY_MARGIN_MS : 0;
  // Both comparisons are strict: an event with hours that ends exactly when the window opens is
  // outside. A whole day may end up to, but not including, 14 hours earlier and still count.
  return (
    Date.parse(event.start) - margin < Date.parse(window.to) &&
    Date.parse(event.end) + margin > Date.parse(window.from)
  );
}

export type GoogleSyncRequest = {
  readonly calendarId: string;
  readonly cursor: CalendarSyncCursor | null;
  readonly window: SyncWindow;
  readonly http: (path: string) => Promise<GoogleReply>;
  /**
   * Looks up an event held from before. It fills in cancelled events and keeps changed ones that
   * have left the window.
   */
  readonly known?: (externalId: string) => KnownEvent | undefined;
  readonly now: Timestamp;
  readonly policy?: CalendarSyncPolicy;
};

export type GoogleSyncResult = CalendarFetch & {
  readonly mode: 'full' | 'changes';
  /** The sync token had expired. */
  readonly reset: boolean;
  /** How many pages were asked for. */
  readonly calls: number;
  /** How many events were left out, because their times could not be read. */
  readonly skipped: number;
};

/** Lists one calendar: what changed since the cursor, or all of the window. */
export async function syncGoogleCalendar(
  request: GoogleSyncRequest,
): Promise<Result<GoogleSyncResult, SourceError>> {
  const { calendarId, cursor, window, http, known, policy = CALENDAR_POLICY.sync } = request;
  // Counted across both lists, so a sync whose token had expired includes the refused request.
  let calls = 0;

  const list = (query: string) =>
    collectGooglePages({
      maxPages: policy.paging.maxGooglePages,
      // Repeats the whole query for each page, as a page token belongs to the query that produced
      // it.
      fetchPage(pageToken) {
        calls += 1;
        const path = `/calendars/${encodeURIComponent(calendarId)}/events?singleEvents=true&showDeleted=true`;
        const page = pageToken === null ? '' : `&pageToken=${encodeURIComponent(pageToken)}`;
        return http(`${path}&maxResults=${policy.pageSize.google}&${query}${page}`);
      },
    });
  // Events without readable times drop out here, so the difference in length from the items is the
  // number skipped.
  const eventsOf = (items: readonly GoogleEvent[]) =>
    items
      .map((item) => googleCalendarEvent(calendarId, item, request))
      .filter((event) => event !== null);
  // Without a token the cursor is null, and the next sync that is given it lists in full.
  const cursorOf = (syncToken: string | null, listed: SyncWindow): CalendarSyncCursor | null =>
    syncToken ? { kind: 'google', syncToken, window: listed } : null;

  let reset = false;
  if (cursor && !needsFullList(cursor, window, policy)) {
    // The token stands alone, since Google doesn't accept timeMin or timeMax beside it; that is
    // why the events are held against the window afterwards.
    const changes = await list(`syncToken=${encodeURIComponent(cursor.syncToken)}`);
    if (changes.ok) {
      const { items, syncToken } = changes.value;
      // Skipped events are counted before the filter, so one that lies outside the window is not
      // taken for an unreadable one.
      const events = eventsOf(items);
      return ok({
        mode: 'changes',
        reset,
        calls,
        skipped: items.length - events.length,
        // A shift may be put off by half a year, and must not stay at its old date.
        events: events.filter(
          (event) => touchesWindow(event, window) || known?.(event.externalId) !== undefined,
        ),
        truncated: false,
        complete: false,
        // The token still speaks for the window of the full list with which it began.
        cursor: cursorOf(syncToken, cursor.window),
      });
    }
    // Only an expired token leads on to the full list; other failures, such as a rate limit, go
    // back to the caller.
    if (changes.error.kind !== 'reset') return err(changes.error);
    reset = true;
  }

  const { from, to } = window;
  const all = await list(`timeMin=${encodeURIComponent(from)}&timeMax=${encodeURIComponent(to)}`);
  if (!all.ok) {
    const { error } = all;
    // No token was sent this time, so a reset has no meaning for the caller and is reported as a
    // bad response.
    if (error.kind !== 'reset') return err(error);
    return err({ kind: 'bad_response', detail: 'HTTP 410 during a full list' });
  }
  const { items, truncated, syncToken } = all.value;
  const events = eventsOf(items);
  const skipped = items.length - events.length;
  // complete needs both the last page and no skipped event. One unreadable event makes it false
  // but doesn't cost the cursor, whereas a truncated list has no token and so no cursor.
  return ok({
    mode: 'full',
    reset,
    calls,
    skipped,
    events,
    truncated,
    complete: !truncated && skipped === 0,
    cursor: cursorOf(syncToken, { from, to }),
  });
}
