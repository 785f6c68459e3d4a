import { identityOf, type CalendarEvent, type EventKey } from '../../records/calendar-event';
import type { MirroredEvent, SnapshotCalendar } from '../../records/calendar-mirror';
import { once } from '../../values/once';
import { rememberedByText } from '../../values/remembered';
import {
  FORMER_PHONE,
  eventEndMs,
  isFormerPhone,
  lastSeenByKey,
  mirroredEventKey,
  mirroredEventOf,
  mirrorKeyOf,
  placedIn,
  unreadCalendars,
} from '../calendar-mirror';
import { saysItIsOff } from '../detection/event-vetoes';
import { endedOf, identityOfEvent, identityOfShift, isOfSource } from '../event-links';
import {
  lastKnownEvent,
  olderRecord,
  olderShift,
  partedRecord,
  partedShift,
} from '../former-phone';
import { CALENDAR_KINDS } from '../providers/calendar-kinds';
import type { SyncState } from '../sync-records';
import { afterFlight } from './flights';
import { followEvents, likenessSearch, lossTest, uidOf, type LossTest } from './followed-events';
import { knownIdentities } from './next-mirror';
import { readAtPlaces } from './place-clocks';

// Not all that a calendar says, or keeps silent about, tells of the user's work. This comes before
// the other steps, which may then take the events and the state at their word.

/** What the calendars say, and what was known before. */
type Heard = {
  events: readonly CalendarEvent[];
  state: SyncState;
  /** The identities of events of which nothing is made yet. */
  undecided: ReadonlySet<string>;
};

export function hearEvents(told: readonly CalendarEvent[], before: SyncState, now: string): Heard {
  const fetched = told.map((event): CalendarEvent =>
    saysItIsOff(event) ? { ...event, status: 'cancelled' } : event,
  );
  const parted = partedFromFormerPhone(before, now);
  const isLost = lossTest(fetched, parted);
  const followed = followEvents(fetched, parted, isLost, now);
  const there = readAtPlaces(fetched, followed);
  const { events, state: here, earlierMs } = afterFlight(there, followed, now);
  const state = { ...here, mirror: stillAwaited(here, now) };
  return {
    ...withoutLeftOut(events, state, isLost, now, earlierMs),
    undecided: undecidedEvents(events, state),
  };
}

/**
 * Parts the records from the phone's events when its calendars are read for the first time. A phone
 * only numbers its events, so that after a move to another phone, the number of a shift may be that
 * of a dentist's appointment there. What is ahead is then followed as from a calendar that is gone:
 * by what its events said.
 */
function partedFromFormerPhone(state: SyncState, now: string): SyncState {
  const { assignmentSuggestions, candidates, mirror, shifts, snapshot } = state;
  const isOfPhone = ({ provider }: Pick<CalendarEvent, 'provider'>) =>
    provider === FORMER_PHONE.provider;
  if (mirror === undefined) return state;
  if (mirror.some((calendar) => isOfPhone(calendar) && !isFormerPhone(calendar))) return state;
  if (snapshot?.calendars.some(isOfPhone) !== true) return state;

  const reviewed = candidates.map(olderRecord).map(partedRecord);
  const suggestions = assignmentSuggestions?.map(olderRecord).map(partedRecord);
  const own = shifts.map(olderShift).map(partedShift);
  const accepted = new Map(reviewed.map(({ event }) => [event.externalId, event]));
  const inReview = [...reviewed, ...(suggestions ?? [])].filter(
    ({ event, status }) => isOfPhone(event) && (status === 'pending' || status === 'ignored'),
  );
  const events = [
    ...inReview.map(({ event }) => mirroredEventOf(event)),
    ...own
      .filter((shift) => shift.source === FORMER_PHONE.provider && endedOf(shift) !== 1)
      .map((shift) => lastKnownEvent(shift, accepted.get(shift.externalId ?? ''))),
  ];
  return {
    ...state,
    candidates: reviewed,
    ...(suggestions && { assignmentSuggestions: suggestions }),
    shifts: own,
    mirror: [
      ...mirror.filter((calendar) => !isFormerPhone(calendar)),
      { ...FORMER_PHONE, seenAt: now, events },
    ],
  };
}

/**
 * What was found has left the record of the former phone, or its shift knows it as the copy of an
 * event in another source. The rest stays there until it is over: a new phone's calendars fill
 * little by little, and the user may choose the right one later.
 */
function stillAwaited(
  { mirror, shifts }: Pick<SyncState, 'mirror' | 'shifts'>,
  now: string,
): SyncState['mirror'] {
  if (mirror?.some(isFormerPhone) !== true) return mirror;
  const former = `${mirrorKeyOf(FORMER_PHONE)}:`;
  const isHere = (key: EventKey) =>
    isOfSource(key, FORMER_PHONE.provider) && !key.startsWith(former);
  const found = new Set(
    shifts.filter(({ sourceLinks }) => sourceLinks?.some(isHere)).map(identityOfShift),
  );
  return mirror.flatMap((calendar) => {
    if (!isFormerPhone(calendar)) return [calendar];
    const events = calendar.events.filter(
      (event) =>
        eventEndMs(event) > Date.parse(now) &&
        !found.has(identityOf(calendar.provider, event.externalId)),
    );
    return events.length === 0 ? [] : [{ ...calendar, events }];
  });
}

/**
 * The events without a UID or a record that look just like one of a calendar that wasn't read. They
 * may have been dragged here, and nobody needs to be asked about them until that is known.
 */
function undecidedEvents(
  fetched: readonly CalendarEvent[],
  { candidates, mirror = [], rules, shifts, snapshot }: SyncState,
): ReadonlySet<string> {
  const unnamed = fetched.filter(
    ({ iCalUID, status }) => iCalUID === undefined && status !== 'cancelled',
  );
  if (unnamed.length === 0) return new Set();
  const known = new Set([
    ...shifts.map(identityOfShift),
    ...candidates.map(({ event }) => identityOfEvent(event)),
  ]);
  const alikeTo = likenessSearch(unnamed.filter((event) => !known.has(identityOfEvent(event))));
  const unread = unreadCalendars(mirror, snapshot?.calendars ?? [], rules.calendarIds);
  return new Set(
    unread.flatMap((calendar) =>
      calendar.events
        .flatMap((event) => alikeTo(placedIn(calendar, event)))
        .filter((event) => mirrorKeyOf(event) !== mirrorKeyOf(calendar))
        .map(identityOfEvent),
    ),
  );
}

/**
 * Forgets the events that a calendar only leaves out because they have begun or are over. Many
 * schedules do, and with them all calendars that show them; that must not cancel the shifts that
 * were worked.
 */
function withoutLeftOut(
  events: readonly CalendarEvent[],
  state: SyncState,
  isLost: LossTest,
  now: string,
  earlierMs: number,
): Pick<Heard, 'events' | 'state'> {
  const nowMs = Date.parse(now);
  const restIn = rememberedByText((calendar) => restOf(calendar, events, state));
  const leaderOf = knownIdentities(state.mirror ?? []);
  const off = new Set(
    events.filter(isCancelledAhead).map((event) => leaderOf(identityOfEvent(event))),
  );
  const isLeftOut = (event: MirroredEvent, calendar: SnapshotCalendar) => {
    // After a flight, what names no zone may have begun by the clocks of either place.
    const startMs = Date.parse(event.start) - (event.clock ? Math.max(0, earlierMs) : 0);
    if (startMs >= nowMs) return false;
    // What one calendar called off, others drop for the same reason.
    if (off.has(leaderOf(identityOf(calendar.provider, event.externalId)))) return false;
    const lastSeen = lastSeenByKey(state.mirror ?? []).get(mirroredEventKey(calendar, event));
    if (lastSeen?.removedCopy !== undefined) return false;
    const { firstEndMs, seriesStartMs } = restIn(mirrorKeyOf(calendar));
    const firstOfSeriesMs = seriesStartMs.get(uidOf({ ...calendar, ...event })) ?? startMs;
    return startMs < firstEndMs && startMs <= firstOfSeriesMs;
  };
  const stillHeld = once(
    () =>
      new Set(
        state.mirror?.flatMap((calendar) =>
          calendar.events
            .filter((event) => !isLost(calendar, event))
            .map(({ externalId }) => leaderOf(identityOf(calendar.provider, externalId))),
        ),
      ),
  );
  return {
    events: events.filter((event) => event.status !== 'cancelled' || !isLeftOut(event, event)),
    state: {
      ...state,
      mirror: state.mirror?.map((calendar) => {
        // While the user is asked about a calendar, all that it lost counts.
        if (calendar.hold !== undefined && calendar.hold.release === undefined) return calendar;
        const isForgotten = (event: MirroredEvent) =>
          isLost(calendar, event) &&
          isLeftOut(event, calendar) &&
          // A record goes on with the copies that are left.
          !stillHeld().has(leaderOf(identityOf(calendar.provider, event.externalId)));
        if (!calendar.events.some(isForgotten)) return calendar;
        return { ...calendar, events: calendar.events.filter((event) => !isForgotten(event)) };
      }),
    },
  };
}

/** Whether a calendar says that an event was cancelled before it began, or lists it as such. */
function isCancelledAhead(event: CalendarEvent): boolean {
  const { provider, start, status, updated } = event;
  if (status !== 'cancelled') return false;
  if (saysItIsOff(event)) return true;
  const { cancelled, saysWhenChanged } = CALENDAR_KINDS[provider];
  return cancelled === 'calledOff' || (saysWhenChanged && Date.parse(updated) < Date.parse(start));
}

/**
 * What a calendar still has. Whatever is earlier than its first event, it may leave out. Occurrences
 * don't count there, as a series stays with all of its past; so one that is missing while an earlier
 * one is there was removed.
 */
function restOf(
  calendarKey: string,
  events: readonly CalendarEvent[],
  { mirror = [], snapshot }: SyncState,
): { firstEndMs: number; seriesStartMs: ReadonlyMap<string, number> } {
  const isMeant = (calendar: SnapshotCalendar) => mirrorKeyOf(calendar) === calendarKey;
  const told = events.filter(isMeant);
  const ids = new Set(told.map(({ externalId }) => externalId));
  // Of a calendar that told only what changed, the rest is where it was.
  const isComplete = snapshot?.calendars.some(isMeant) === true;
  const untold = mirror.filter((calendar) => !isComplete && isMeant(calendar));
  const rest = [
    ...told.filter(({ status }) => status !== 'cancelled'),
    ...untold.flatMap((calendar) =>
      calendar.events
        .filter(({ externalId }) => !ids.has(externalId))
        .map((event) => ({ ...event, provider: calendar.provider, recurringEventId: undefined })),
    ),
  ];

  const uses = new Map<string, number>();
  const seriesStartMs = new Map<string, number>();
  for (const event of rest) {
    const uid = uidOf(event);
    uses.set(uid, (uses.get(uid) ?? 0) + 1);
    seriesStartMs.set(uid, Math.min(seriesStartMs.get(uid) ?? Infinity, Date.parse(event.start)));
  }
  const single = rest.filter(
    (event) => event.recurringEventId === undefined && uses.get(uidOf(event)) === 1,
  );
  const firstEndMs = single.reduce((first, { end }) => Math.min(first, Date.parse(end)), Infinity);
  return { firstEndMs, seriesStartMs };
}
