import { formatShortDateKey } from '../../dates/format-dates';
import type { CalendarSourceConnection } from '../../records/calendar-connection';
import type { CalendarProviderId } from '../../records/calendar-event';
import type {
  CalendarMirror,
  MirrorHold,
  MirrorRelease,
  SnapshotCalendar,
} from '../../records/calendar-mirror';
import type { Shift } from '../../records/shift';
import { shiftCalendarDays } from '../../shifts/shift-days';
import { compareText } from '../../text/compare-text';
import { joinFirst, keepTogether } from '../../text/phrases';
import { mirrorKeyOf } from '../calendar-mirror';
import { isStanding, ownEventKeys } from '../event-links';
import { CALENDAR_KINDS } from '../providers/calendar-kinds';

/** Writes down the user's answer; the next complete read of the calendar acts on it. */
export function releaseMirrorHold(
  mirror: readonly CalendarMirror[],
  calendar: SnapshotCalendar,
  release: MirrorRelease,
): CalendarMirror[] {
  const key = mirrorKeyOf(calendar);
  return mirror.map((record) =>
    record.hold !== undefined && mirrorKeyOf(record) === key
      ? { ...record, hold: { ...record.hold, release } }
      : record,
  );
}

/** The calendars that wait for the user's answer. */
export function heldCalendars(mirror: readonly CalendarMirror[]): CalendarMirror[] {
  return mirror.filter(({ hold }) => hold !== undefined && hold.release === undefined);
}

/** Those that are still read: nobody has to answer for a calendar that the user has left. */
export function holdsToAnswer(
  mirror: readonly CalendarMirror[],
  sources: readonly CalendarSourceConnection[],
): CalendarMirror[] {
  return heldCalendars(mirror).filter(({ provider, calendarId }) => {
    const source = sources.find((one) => one.provider === provider);
    const calendar = source?.calendars.find(({ id }) => id === calendarId);
    return source !== undefined && calendar?.selected !== false;
  });
}

/** The title of the notice about a calendar of which too many events vanished at once. */
export function syncHoldTitle(provider: CalendarProviderId, calendarName?: string): string {
  return collapseRepeatedWords(
    `Your ${syncHoldSourceName(provider, calendarName)} returned far fewer events than usual`,
  );
}

/** Asks about the shifts of its missing events, by their days. */
export function syncHoldText({ events = [] }: MirrorHold, shifts: readonly Shift[]): string {
  const missing = new Set(events);
  const days = shifts
    .filter((shift) => isStanding(shift) && ownEventKeys(shift).some((key) => missing.has(key)))
    .map((shift) => shiftCalendarDays(shift).from)
    .sort(compareText);
  const dates = [...new Set(days)].map((day) => keepTogether(formatShortDateKey(day)));
  const named = joinFirst(dates, 'day');
  const lost = days.length === 1 ? `Your shift on ${named} is` : `Your shifts on ${named} are`;
  return [
    ...(days.length > 0 ? [`${lost} missing.`] : []),
    "We didn't change anything, and offer no new shifts from there until you answer.",
    'If you removed those events, apply the changes: their shifts go to review, nothing is deleted.',
  ].join(' ');
}

export function syncHoldSourceName(provider: CalendarProviderId, calendarName = ''): string {
  const { access, nameInText } = CALENDAR_KINDS[provider];
  // A feed is one calendar, whatever its file says.
  if (access === 'link') return nameInText;
  const name = calendarName.trim().replace(/((^|\s+)calendar)+$/i, '');
  return name === '' ? nameInText : `${name} calendar`;
}

/** Drops a word that says the same as the one before it, as in "Your Your shifts". */
export function collapseRepeatedWords(text: string): string {
  let last = '';
  const kept = text.split(/\s+/).filter((word) => {
    const letters = word.toLowerCase().replace(/[^\p{L}\p{Nd}]/gu, '');
    if (letters === '') return word !== '';
    const repeated = letters === last;
    last = letters;
    return !repeated;
  });
  return kept.join(' ');
}
