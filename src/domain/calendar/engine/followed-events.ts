import { DAY_MS, HOUR_MS } from '../../dates/durations';
import {
  eventKey,
  identityOf,
  type CalendarEvent,
  type EventKey,
} from '../../records/calendar-event';
import type { MirroredEvent, SnapshotCalendar } from '../../records/calendar-mirror';
import type { Shift } from '../../records/shift';
import { appendTo } from '../../values/append-to';
import {
  FORMER_PHONE,
  isFormerPhone,
  isSelected,
  lastSeenByKey,
  mirroredEventKey,
  mirroredEventOf,
  mirrorKeyOf,
  placedIn,
  unreadCalendars,
} from '../calendar-mirror';
import { correctedEvents } from '../corrected-events';
import {
  bringsLinks,
  endedOf,
  identityOfEvent,
  identityOfPlaced,
  identityOfShift,
  withLinks,
} from '../event-links';
import { CALENDAR_KINDS } from '../providers/calendar-kinds';
import { SAME, sameValues, valuesOf } from '../review/source-conflicts';
import type { PlacedEvent, SyncState } from '../sync-records';
import { readBeside } from './flights';
import { knownIdentities, withMovedEntries } from './next-mirror';

// Records know an event by the id that its calendar gives it. That id changes when a scheduler
// deletes the event and makes it anew, when a phone drags it to another calendar, and when an
// account is connected once more. So the records and the mirror go along first, and all later steps
// see one event that may have changed.

/** An event that is no more where it was last seen, and the one that it goes on as. */
export type Succession = { from: PlacedEvent; to: CalendarEvent };

/** Whether an event that a calendar held is gone from there. */
export type LossTest = (
  calendar: SnapshotCalendar,
  event: Pick<MirroredEvent, 'externalId'>,
) => boolean;

/** The state with its records and its mirror at the events that theirs go on as. */
export function followEvents(
  events: readonly CalendarEvent[],
  state: SyncState,
  isLost: LossTest,
  now: string,
): SyncState {
  const successions = findMoves(events, state, isLost);
  if (successions.length === 0) return state;

  const renewed = successions.filter(
    ({ from, to }) => identityOfPlaced(from) !== identityOfEvent(to),
  );
  const byIdentity = new Map(renewed.map(({ from, to }) => [identityOfPlaced(from), to]));
  // A shift may know an event only as the copy that it was before somebody dragged that.
  const byKey = new Map(successions.map(({ from, to }) => [from.key, eventKey(to)]));
  const leaderOf = knownIdentities(state.mirror ?? []);
  const taken = new Set(renewed.map(({ to }) => leaderOf(identityOfEvent(to))));

  const followedShift = (shift: Shift): Shift => {
    const to = byIdentity.get(identityOfShift(shift) ?? '');
    const keys = shift.sourceLinks?.flatMap((key) => byKey.get(key) ?? []) ?? [];
    if (to === undefined && !bringsLinks(shift, keys)) return shift;
    const { calendarId, externalId } = to ?? shift;
    const place = to === undefined ? {} : { calendarId, externalId };
    return { ...shift, ...place, ...withLinks(shift, keys), updatedAt: now };
  };
  const followed = <Item extends { event: CalendarEvent }>(record: Item): Item => {
    const to = byIdentity.get(identityOfEvent(record.event));
    if (to === undefined) return record;
    const { calendarId, externalId, iCalUID } = to;
    const uid = iCalUID === undefined ? {} : { iCalUID };
    return { ...record, event: { ...record.event, calendarId, externalId, ...uid } };
  };
  const { assignmentSuggestions, mirror = [], snapshot } = state;
  return {
    ...state,
    shifts: state.shifts.map(followedShift),
    // The new event may have come up for review before, also as its copy in another source.
    candidates: state.candidates.map((candidate) =>
      candidate.status === 'pending' && taken.has(leaderOf(identityOfEvent(candidate.event)))
        ? { ...candidate, status: 'removed' }
        : followed(candidate),
    ),
    ...(assignmentSuggestions && { assignmentSuggestions: assignmentSuggestions.map(followed) }),
    mirror: withMovedEntries(mirror, snapshot?.calendars ?? [], successions),
  };
}

/** Tells which events are gone from their calendars; one that wasn't read may call some off. */
export function lossTest(
  events: readonly CalendarEvent[],
  { mirror = [], rules, snapshot }: SyncState,
): LossTest {
  const fetched = new Map(events.map((event) => [eventKey(event), event.status]));
  const unread = new Set(
    unreadCalendars(mirror, snapshot?.calendars ?? [], rules.calendarIds).map(mirrorKeyOf),
  );
  return (calendar, event) => {
    const status = fetched.get(mirroredEventKey(calendar, event));
    return status === 'cancelled' || (status === undefined && !unread.has(mirrorKeyOf(calendar)));
  };
}

function findMoves(
  events: readonly CalendarEvent[],
  state: SyncState,
  isLost: LossTest,
): Succession[] {
  const { mirror = [], rules, snapshot } = state;
  if (snapshot === undefined) return [];
  const living = events.filter(({ status }) => status !== 'cancelled');
  const lastSeen = lastSeenByKey(mirror);
  // What a calendar held that the user no longer reads, only a new event can go on.
  const hasNews = living.some((event) => !lastSeen.has(eventKey(event)));
  const lost = mirror
    .filter(
      (calendar) => hasNews || isFormerPhone(calendar) || isSelected(calendar, rules.calendarIds),
    )
    .flatMap((calendar) =>
      calendar.events
        .filter((event) => isLost(calendar, event))
        .map((event) => placedIn(calendar, event)),
    );
  if (lost.length === 0) return [];

  const livingById = new Map(living.map((event) => [identityOfEvent(event), event]));
  const dragged = lost.flatMap((from) => {
    const to = livingById.get(identityOfPlaced(from));
    return to === undefined ? [] : [{ from, to }];
  });
  // One that is known to lie in a calendar that wasn't read is gone from its old calendar only.
  const elsewhere = new Set(
    unreadCalendars(mirror, snapshot.calendars, rules.calendarIds).flatMap((calendar) =>
      calendar.events
        .filter((event) => !isLost(calendar, event))
        .map(({ externalId }) => identityOf(calendar.provider, externalId)),
    ),
  );
  const gone = lost.filter((event) => {
    const identity = identityOfPlaced(event);
    return !livingById.has(identity) && !elsewhere.has(identity);
  });
  return gone.length === 0 ? dragged : [...dragged, ...findRenewals(gone, living, state)];
}

/** Finds the events that others were made anew as, those of standing shifts first. */
function findRenewals(
  gone: readonly PlacedEvent[],
  living: readonly CalendarEvent[],
  state: SyncState,
): Succession[] {
  const { mirror = [], rules } = state;
  const { holderOf, isInReview } = recordSearch(state);
  const followers = gone.flatMap((from) => {
    const identity = identityOfPlaced(from);
    const holder = holderOf(from.key, identity);
    const ended = holder && endedOf(holder);
    if (ended === 1 || (holder === undefined && !isInReview(identity))) return [];
    return { from, holder, stands: ended === 0 };
  });

  // What has no shift that stands says nothing of an event that has a record of its own, and from a
  // calendar that was left, nothing of what others bring later.
  const calendars = new Set(mirror.map(mirrorKeyOf));
  const isNewForm = (from: PlacedEvent, to: CalendarEvent) =>
    !isInReview(identityOfEvent(to)) &&
    (isFormerPhone(from) || isSelected(from, rules.calendarIds) || !calendars.has(mirrorKeyOf(to)));

  const lastSeen = lastSeenByKey(mirror);
  const found = new Map<PlacedEvent, CalendarEvent>();
  const claimed = new Set<string>();
  const findAmong = (targetsOf: (from: PlacedEvent) => CalendarEvent[]) => {
    for (const { from, holder, stands } of followers) {
      if (found.has(from)) continue;
      const to = targetsOf(from).find((event) => {
        // What stood beside an event in its calendar is another one.
        if (lastSeen.has(mirroredEventKey(from, event))) return false;
        const identity = identityOfEvent(event);
        const other = holderOf(eventKey(event), identity);
        const isFree = other === undefined || other === holder || endedOf(other) === 1;
        return !claimed.has(identity) && isFree && (stands || isNewForm(from, event));
      });
      if (to === undefined) continue;
      claimed.add(identityOfEvent(to));
      found.set(from, to);
    }
  };
  followers.sort((a, b) => Number(b.stands) - Number(a.stands));
  // An occurrence that was moved may look like the next one did.
  findAmong(uidSearch(gone, living, lastSeen));
  findAmong(likenessSearch(living, lastSeen));
  const unknown = living.filter((event) => {
    const [key, identity] = [eventKey(event), identityOfEvent(event)];
    const hasRecord = claimed.has(identity) || holderOf(key, identity) || isInReview(identity);
    return !hasRecord && !lastSeen.has(key);
  });
  const lost = gone.filter((from) => !found.has(from));
  findAmong(correctionSearch(lost, unknown));
  return [...found].map(([from, to]) => ({ from, to }));
}

/** Finds the shift that stands for an event, in whichever source that was made of its copies. */
function recordSearch({ assignmentSuggestions = [], candidates, mirror = [], shifts }: SyncState) {
  const leaderOf = knownIdentities(mirror);
  const byLeader = new Map<string, Shift>();
  const byLink = new Map<EventKey, Shift>();
  // Of several, one that stands comes last and counts.
  for (const shift of [...shifts].sort((a, b) => endedOf(b) - endedOf(a))) {
    const identity = identityOfShift(shift);
    if (identity !== undefined) byLeader.set(leaderOf(identity), shift);
    for (const key of shift.sourceLinks ?? []) byLink.set(key, shift);
  }
  const inReview = new Set(
    [...candidates, ...assignmentSuggestions]
      .filter(({ status }) => status !== 'removed')
      .map(({ event }) => identityOfEvent(event)),
  );
  return {
    holderOf: (key: EventKey, identity: string) =>
      byLeader.get(leaderOf(identity)) ?? byLink.get(key),
    isInReview: (identity: string) => inReview.has(identity),
  };
}

const SAME_OCCURRENCE_MS = 12 * HOUR_MS;

/** More events than that at about one time tell nothing, and comparing them would take minutes. */
export const MOST_ALIKE = 50;

/**
 * Finds the events with the same UID. The occurrences of a series share theirs, and a removed one
 * is none of the others: those start at other times.
 */
function uidSearch(
  gone: readonly PlacedEvent[],
  living: readonly CalendarEvent[],
  lastSeen: ReadonlyMap<EventKey, MirroredEvent>,
): (from: PlacedEvent) => CalendarEvent[] {
  const halfDayOf = (startMs: number) => Math.floor(startMs / SAME_OCCURRENCE_MS);
  const byUid = new Map<string, CalendarEvent[]>();
  const byHalfDay = new Map<string, CalendarEvent[]>();
  for (const event of living) {
    const uid = uidOf(event);
    appendTo(byUid, uid, event);
    appendTo(byHalfDay, `${halfDayOf(Date.parse(event.start))} ${uid}`, event);
  }
  // A phone gives an occurrence that differs from its series an id of its own.
  const newDeviations = new Map<string, CalendarEvent[]>();
  for (const event of living) {
    const differs = event.recurringEventId !== undefined && !event.externalId.includes('@');
    const { hasLocalIds } = CALENDAR_KINDS[event.provider];
    if (!hasLocalIds || !differs || lastSeen.has(eventKey(event))) continue;
    appendTo(newDeviations, uidOf(event), event);
  }
  const goneByUid = new Map<string, MirroredEvent[]>();
  for (const { event, provider } of gone) appendTo(goneByUid, uidOf({ provider, ...event }), event);

  return ({ event, provider }) => {
    const uid = uidOf({ provider, ...event });
    const withUid = byUid.get(uid) ?? [];
    const isSingle = withUid[0]?.recurringEventId === undefined;
    const isOnly = isOne(goneByUid.get(uid) ?? []);
    if (isSingle && isOnly && isOne(withUid)) return withUid;

    const startMs = Date.parse(event.start);
    const apartMs = ({ start }: CalendarEvent) => Math.abs(Date.parse(start) - startMs);
    const [moved, ...others] = newDeviations.get(uid) ?? [];
    if (moved && isOnly && others.length === 0 && apartMs(moved) < 7 * DAY_MS) return [moved];

    const halfDays = [-1, 0, 1].map(
      (apart) => byHalfDay.get(`${halfDayOf(startMs) + apart} ${uid}`) ?? [],
    );
    if (halfDays.reduce((sum, { length }) => sum + length, 0) > MOST_ALIKE) return [];
    return halfDays
      .flat()
      .filter((to) => apartMs(to) < SAME_OCCURRENCE_MS)
      .sort((a, b) => apartMs(a) - apartMs(b));
  };
}

/** Whether it is one event, though several calendars may hold it. */
function isOne(events: readonly Pick<MirroredEvent, 'externalId'>[]): boolean {
  return events.every(({ externalId }) => externalId === events[0]?.externalId);
}

/** Google names the later part of a series that was split after the series and a date. */
const SPLIT_OFF = /_R\d{8}(T\d{6})?(?=@google\.com$)/;

/**
 * The UID of an event, which all occurrences of a series share. Phones give none, but name an
 * occurrence after its series and its start.
 */
export function uidOf({
  externalId,
  iCalUID,
  provider,
  recurringEventId,
}: Pick<CalendarEvent, 'externalId' | 'iCalUID' | 'provider' | 'recurringEventId'>): string {
  const uid = iCalUID?.replace(SPLIT_OFF, '') ?? recurringEventId ?? externalId.split('@')[0];
  return `${provider}:${uid}`;
}

/**
 * Finds the events with the same title and times. What was seen before goes by how it looked then:
 * it may have moved to the place of the vanished one. Where UIDs say that two events differ, only
 * one that says all the same in the same calendar is the other one, made anew.
 */
export function likenessSearch(
  living: readonly CalendarEvent[],
  lastSeen: ReadonlyMap<EventKey, MirroredEvent> = new Map(),
): (from: PlacedEvent) => CalendarEvent[] {
  const looksOf = (event: CalendarEvent) => lastSeen.get(eventKey(event)) ?? mirroredEventOf(event);
  const byTime = new Map<string, CalendarEvent[]>();
  for (const event of living) {
    for (const key of timeKeys(event.provider, looksOf(event))) appendTo(byTime, key, event);
  }
  const alikeAt = (key: string) => {
    const alike = byTime.get(key) ?? [];
    return alike.length > MOST_ALIKE ? [] : alike;
  };
  return (from) =>
    timeKeys(from.provider, from.event)
      .flatMap(alikeAt)
      .filter((to) => {
        const before = valuesOf(from.event);
        const after = valuesOf(readBeside(looksOf(to), from.event));
        if (from.event.iCalUID === undefined || to.iCalUID === undefined) {
          return SAME.start(before, after) && SAME.end(before, after);
        }
        return mirrorKeyOf(from) === mirrorKeyOf(to) && sameValues(before, after);
      });
}

/**
 * Finds the new event that one was corrected to. Who puts "this and all following" an hour later
 * makes a new series of them, which some calendars don't name after the old one.
 */
function correctionSearch(
  gone: readonly PlacedEvent[],
  news: readonly CalendarEvent[],
): (from: PlacedEvent) => CalendarEvent[] {
  const renewing = news.filter(({ provider }) => CALENDAR_KINDS[provider].renamesSplitSeries);
  const found = new Map<MirroredEvent, CalendarEvent>();
  const compare = (lost: readonly PlacedEvent[], events: readonly CalendarEvent[]) => {
    const pairs = correctedEvents(
      lost.map(({ event }) => event),
      events,
    );
    for (const [event, former] of pairs) found.set(former, event);
  };
  for (const calendar of new Set(renewing.map(mirrorKeyOf))) {
    const isThere = (place: SnapshotCalendar) => mirrorKeyOf(place) === calendar;
    compare(gone.filter(isThere), renewing.filter(isThere));
  }
  // A former phone may have held them in any of this one's calendars, before they were corrected.
  compare(
    gone.filter(isFormerPhone),
    renewing.filter(({ provider }) => provider === FORMER_PHONE.provider),
  );
  return ({ event }) => {
    const to = found.get(event);
    return to ? [to] : [];
  };
}

/**
 * Under which keys events of the same title and start meet; all-day events also by their date, and
 * those without a zone by their clock time.
 */
function timeKeys(provider: string, { title, start, clock, dates }: MirroredEvent): string[] {
  const name = `${provider}:${title.trim().toLowerCase().replace(/\s+/g, ' ')}`;
  const local = dates?.startDate ?? clock?.start;
  const byInstant = `${name}:${Date.parse(start)}`;
  return local === undefined ? [byInstant] : [byInstant, `${name}:${local}`];
}
