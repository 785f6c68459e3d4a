import { eventKey, identityOf, type CalendarEvent } from '../records/calendar-event';
import type { CalendarMirror, MirroredEvent } from '../records/calendar-mirror';
import type { CandidateShift } from '../records/candidate-shift';
import type { Shift } from '../records/shift';
import { compareText } from '../text/compare-text';
import { appendTo } from '../values/append-to';
import { notAmong } from '../values/merge-by-id';
import { presentFields } from '../values/present-fields';
import type { Timestamp } from '../values/timestamp';
import { byExternalId, FORMER_PHONE, isFormerPhone, mirrorKeyOf } from './calendar-mirror';
import { identityOfEvent, identityOfShift, isStanding } from './event-links';
import { lastKnownEvent } from './former-phone';
import { sameValues, valuesOf } from './review/source-conflicts';

/** What a merge may change of what is known of the calendars. */
export type CalendarRecords = {
  readonly shifts: readonly Shift[];
  readonly candidates: readonly CandidateShift[];
  readonly calendarMirror: CalendarMirror[];
};

/**
 * The mirror after a merge. Of each shift ahead that came or changed with it, the mirror says what
 * its event said last, whatever was seen here since: the next run compares the two again. So it
 * finds the events of shifts from another phone, and moves or cancels once more what an older
 * version of a shift has taken back. An event that the merge took out of review is what that of an
 * arriving shift was made anew as: it goes from the mirror and leaves that one its UID, by which the
 * next run finds it, wherever it has moved. Gives the very same mirror when nothing is to be found.
 */
export function mirrorAfterMerge(
  before: CalendarRecords,
  after: CalendarRecords,
  now: Timestamp,
): CalendarMirror[] {
  const madeAnew = eventsGone(before, after);
  const mirror = withoutEvents(before.calendarMirror, madeAnew);
  const known = new Set(before.shifts);
  const standing = new Map(
    before.shifts.filter(isStanding).map((shift) => [shift.id, identityOfShift(shift)]),
  );
  const open = after.shifts.filter(
    (shift) =>
      isStanding(shift) &&
      shift.externalId !== undefined &&
      Date.parse(shift.end) > Date.parse(now) &&
      (!known.has(shift) || isOfFormerPhone(shift)),
  );
  if (open.length === 0) return mirror;

  const accepted = new Map(after.candidates.map(({ event }) => [identityOfEvent(event), event]));
  const places = placesOf(mirror);
  const arriving = new Map<string, MirroredEvent[]>();
  // Another phone has seen the event made anew. Were its earlier names still looked for, the shift
  // would be called off for them.
  const formerNames = new Set<string>();
  const calendars = new Map(mirror.map((calendar) => [mirrorKeyOf(calendar), calendar]));
  for (const shift of open) {
    const name = identityOfShift(shift) ?? '';
    const seen = places.get(name);
    const last = lastKnownEvent(shift, accepted.get(name));
    if (seen && sameValues(valuesOf(seen.event), valuesOf(last))) continue;
    // It stood without its event before, as after a move to another scheduling app.
    if (!seen && standing.get(shift.id) === name && !isOfFormerPhone(shift)) continue;
    const { source, calendarId = '', sourceLinks = [] } = shift;
    if (source === 'manual') continue;
    if (!seen) sourceLinks.forEach((link) => formerNames.add(link));
    const calendar = seen?.calendar ?? { provider: source, calendarId, seenAt: now, events: [] };
    const key = mirrorKeyOf(calendar);
    if (!calendars.has(key)) calendars.set(key, calendar);
    const next = madeAnew.find(
      ({ provider, start, title }) =>
        provider === source && title === shift.title && start === shift.start,
    );
    const { iCalUID = next?.iCalUID ?? next?.externalId, identity } = seen?.event ?? {};
    appendTo(arriving, key, { ...last, ...presentFields({ iCalUID, identity }) });
  }
  if (arriving.size === 0) return mirror;
  return [...calendars]
    .sort(([a], [b]) => compareText(a, b))
    .map(([key, calendar]) => {
      const events = arriving.get(key);
      if (events === undefined) return calendar;
      const staying = calendar.events.filter(
        ({ externalId }) => !formerNames.has(eventKey({ ...calendar, externalId })),
      );
      return { ...calendar, events: byExternalId([...staying, ...events]) };
    });
}

function eventsGone(before: CalendarRecords, after: CalendarRecords): CalendarEvent[] {
  if (before.candidates === after.candidates) return [];
  const waiting = before.candidates.filter(({ status }) => status === 'pending');
  return notAmong(waiting, after.candidates).map(({ event }) => event);
}

function withoutEvents(
  mirror: CalendarMirror[],
  leaving: readonly CalendarEvent[],
): CalendarMirror[] {
  if (leaving.length === 0) return mirror;
  const gone = new Set(leaving.map(identityOfEvent));
  return mirror.map((calendar) => {
    const events = calendar.events.filter(
      ({ externalId }) => !gone.has(identityOf(calendar.provider, externalId)),
    );
    return events.length === calendar.events.length ? calendar : { ...calendar, events };
  });
}

function isOfFormerPhone({ calendarId = '', source }: Shift): boolean {
  return source === FORMER_PHONE.provider && isFormerPhone({ provider: source, calendarId });
}

type Place = { readonly calendar: CalendarMirror; readonly event: MirroredEvent };

function placesOf(mirror: readonly CalendarMirror[]): Map<string, Place> {
  const places = new Map<string, Place>();
  for (const calendar of mirror) {
    for (const event of calendar.events) {
      places.set(identityOf(calendar.provider, event.externalId), { calendar, event });
    }
  }
  return places;
}
