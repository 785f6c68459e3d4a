/*
 * Reads calendars and events from Microsoft Graph, and keeps the subscriptions through which Graph
 * reports changes. Every Graph request here goes through `inTurn`, which shares the count
 * `underWay` and the queue `waiting`, while `graph` gets its tokens from `microsoftAuth`. Listings
 * run page by page through `listAll`, and events are then converted to the app's own form.
 * Connecting has to come first, because it stores the session from which later tokens are made.
 */
import type { z } from 'zod';
import { fetchCalendarsIsolated } from '@/domain/calendar/providers/calendar-fetch';
import { CALENDAR_KINDS } from '@/domain/calendar/providers/calendar-kinds';
import {
  collectGraphPages,
  graphCalendarEvent,
  GraphCalendarOwnerSchema,
  GraphCalendarSchema,
  GraphEventSchema,
  graphInstant,
  GraphSubscriptionPageSchema,
  GraphSubscriptionSchema,
} from '@/domain/calendar/providers/graph-events';
import {
  hasStatus,
  ProviderResponseError,
  toSourceError,
} from '@/domain/calendar/providers/source-failures';
import { toTimestamp } from '@/domain/values/timestamp';
import { clock, nowIso } from '@/platform/clock';
import { assertNetworkAllowed } from '../session/demo-guard';
import { createAuthorizedFetch } from './authorized-fetch';
import { noteCalendar } from './calendar-debug';
import type { CalendarProvider, EventWindow, WatchRequest } from './calendar-provider';
import { microsoftAuth } from './microsoft-auth';

const GRAPH = 'https://graph.microsoft.com/v1.0';
/**
 * Without `offline_access` Microsoft sends no refresh token, and `microsoftAuth.signIn` then
 * throws instead of storing a session.
 */
export const GRAPH_CALENDAR_SCOPES = ['Calendars.Read', 'offline_access'] as const;

const EVENT_FIELDS =
  'id,subject,location,bodyPreview,start,end,isAllDay,originalStartTimeZone,originalEndTimeZone,' +
  'isCancelled,showAs,seriesMasterId,lastModifiedDateTime,iCalUId,categories,type,importance,' +
  'sensitivity,responseStatus';
const PAGE_PREFERENCES = 'outlook.timezone="UTC", odata.maxpagesize=250';

/** Seven days, the most that Graph grants, less five minutes. */
const SUBSCRIPTION_MS = 604_500_000;

/**
 * Both functions can be handed over bare, since neither uses `this`.
 */
const graph = createAuthorizedFetch(GRAPH, 'Microsoft Graph', {
  get: microsoftAuth.getAccessToken,
  invalidate: microsoftAuth.invalidateAccessToken,
});

const note = (message: string) => noteCalendar('outlook', message);

/** Graph refuses a mailbox's fifth request at a time, so the others wait for their turn. */
const MAX_AT_ONCE = 4;
/**
 * Counts the slots taken, not the calls made: a slot that passes to a waiting request stays
 * counted.
 */
let underWay = 0;
const waiting: (() => void)[] = [];

/**
 * Runs the request once one of the four slots is free. A fifth call leaves its `start` in
 * `waiting` and sleeps until an earlier request ends. Never call this from within a request that
 * already has a slot: four such calls would wait for each other forever.
 */
async function inTurn<T>(request: () => Promise<T>): Promise<T> {
  if (underWay >= MAX_AT_ONCE) await new Promise<void>((start) => void waiting.push(start));
  else underWay += 1;
  try {
    return await request();
  } finally {
    // Runs after a failure too, or the slot would be lost. The longest waiting request takes over
    // the slot while `underWay` stays at 4, so a newcomer can't slip in between and make five.
    const next = waiting.shift();
    if (next) next();
    else underWay -= 1;
  }
}

async function listAll<Item>(first: string, item: z.ZodType<Item>) {
  const list = await collectGraphPages({
    first,
    item,
    trustedPrefix: `${GRAPH}/`,
    // The slot is taken for one page, not for the whole list, so a long calendar lets other
    // requests in between its pages.
    fetchPage: (link) => inTurn(() => graph.raw(link, { headers: { prefer: PAGE_PREFERENCES } })),
  });
  if (!list.ok) throw new ProviderResponseError(list.error);
  return list.value;
}

/**
 * `calendarView` returns the single occurrences of a series within the window, so no recurrence
 * rule has to be worked out here.
 */
async function listCalendarEvents(calendarId: string, { from, to }: EventWindow) {
  const span = `startDateTime=${toTimestamp(from)}&endDateTime=${toTimestamp(to)}`;
  const path = `/me/calendars/${encodeURIComponent(calendarId)}/calendarView`;
  const list = await listAll(`${path}?${span}&$select=${EVENT_FIELDS}`, GraphEventSchema);
  const { items, pages, truncated } = list;

  // Counted for the debug note alone: cancelled and free events stay in the list.
  const cancelled = items.filter((item) => item.isCancelled).length;
  const free = items.filter((item) => item.showAs === 'free').length;
  note(
    `calendar ${calendarId} fetched=${items.length} pages=${pages} cancelled=${cancelled} ` +
      `free=${free}${truncated ? ' truncated' : ''}`,
  );

  const now = nowIso();
  const events = items.map((item) => {
    const event = graphCalendarEvent(calendarId, item, now);
    if (event.allDay) return event;
    // Times were asked for in UTC. Another zone is noted but doesn't stop the listing; all-day
    // events have returned before this check.
    for (const { timeZone } of [item.start, item.end]) {
      if (timeZone !== 'UTC') note(`unexpected timeZone ${timeZone}; treating as UTC`);
    }
    return event;
  });
  return { events, truncated, complete: !truncated };
}

const subscriptionPath = (id: string) => `/subscriptions/${encodeURIComponent(id)}`;
const removeSubscription = (id: string) =>
  inTurn(() => graph.send(subscriptionPath(id), { method: 'DELETE' }));
/**
 * Reckoned anew for each request: asked at noon on 2 March, it gives 11:55 on 9 March, UTC.
 */
const nextExpiry = () => toTimestamp(new Date(clock.now().getTime() + SUBSCRIPTION_MS));

/**
 * Graph repeats `clientState` in its notices, by which the receiver can tell that they belong to
 * this subscription.
 */
function subscribe(resource: string, { address, token }: WatchRequest) {
  const body = {
    changeType: 'created,updated,deleted',
    notificationUrl: address,
    lifecycleNotificationUrl: address,
    resource,
    clientState: token,
    expirationDateTime: nextExpiry(),
  };
  const options = { method: 'POST', body: JSON.stringify(body) };
  return inTurn(() => graph.json('/subscriptions', GraphSubscriptionSchema, options));
}

/** Graph takes no second subscription for one calendar: an earlier one of ours makes room. */
async function removeDuplicates(resource: string, address: string): Promise<void> {
  // Makes `/me/Calendars/A1/events` and `me/calendars/a1/events` equal, so a different spelling of
  // the path doesn't hide a duplicate.
  const plain = (name: string) => name.replace(/^\//, '').toLowerCase();
  const { value } = await inTurn(() => graph.json('/subscriptions', GraphSubscriptionPageSchema));
  const duplicates = value.filter(
    (other) => other.notificationUrl === address && plain(other.resource) === plain(resource),
  );
  // One failed removal rejects the whole, and `watchEvents` then doesn't try again.
  await Promise.all(duplicates.map(({ id }) => removeSubscription(id)));
  note(`replaced ${duplicates.length} duplicate subscription(s) for ${resource}`);
}

export const outlookCalendarProvider: CalendarProvider = {
  id: 'outlook',
  label: CALENDAR_KINDS.outlook.label,
  isAvailable: () => microsoftAuth.isReady,

  async connect() {
    // Has to precede the sign-in, so that when it throws, no browser opens and no session is
    // stored.
    assertNetworkAllowed();
    await microsoftAuth.signIn(GRAPH_CALENDAR_SCOPES);
    const { owner } = await inTurn(() =>
      graph.json('/me/calendar?$select=owner', GraphCalendarOwnerSchema),
    );
    // `||` rather than `??`, so that an empty address gives way to the name as well.
    return { accountLabel: owner?.address || owner?.name || 'Outlook account' };
  },

  disconnect: microsoftAuth.signOut,

  async listCalendars() {
    const path = '/me/calendars?$select=id,name,isDefaultCalendar';
    const { items } = await listAll(path, GraphCalendarSchema);
    // `primary` is left out when Graph doesn't say, rather than set to false.
    return items.map(({ id, name, isDefaultCalendar }) => ({
      id,
      name,
      ...(isDefaultCalendar != null && { primary: isDefaultCalendar }),
    }));
  },

  listEvents: (calendarIds, window) =>
    fetchCalendarsIsolated(calendarIds, (id) => listCalendarEvents(id, window), toSourceError),

  async watchEvents(calendarId, request) {
    const resource = `me/calendars/${calendarId}/events`;
    // Only a conflict (409) is worth a second try, after the duplicates are gone. A second
    // conflict goes to the caller, so this can't loop.
    const subscription = await subscribe(resource, request).catch(async (error: unknown) => {
      if (!hasStatus(error, 409)) throw error;
      await removeDuplicates(resource, request.address);
      return subscribe(resource, request);
    });
    // `resourceId` is the subscription's own id, which `renewWatch` and `stopWatch` need later.
    // The expiry comes from Graph's reply, not from what was asked.
    return {
      resourceId: subscription.id,
      expiresAt: graphInstant(subscription.expirationDateTime),
    };
  },

  // Moves the expiry alone, so address and `clientState` stay as they were when the subscription
  // was made.
  async renewWatch({ resourceId }) {
    const options = {
      method: 'PATCH',
      body: JSON.stringify({ expirationDateTime: nextExpiry() }),
    };
    const { expirationDateTime } = await inTurn(() =>
      graph.json(subscriptionPath(resourceId), GraphSubscriptionSchema, options),
    );
    return { expiresAt: graphInstant(expirationDateTime) };
  },

  stopWatch: ({ resourceId }) => removeSubscription(resourceId),
};
