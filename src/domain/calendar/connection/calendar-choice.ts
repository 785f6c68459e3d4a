import type { CalendarInfo } from '../../records/calendar-connection';

/** A calendar as its source lists it. */
type ListedCalendar = { readonly id: string; readonly name: string; readonly primary?: boolean };

const WORK_NAME = /work|locum|shift|hospital|schedule|roster|rota\b|\b(er|ed|icu|call|duty)\b/i;

/**
 * The calendars to read at first: the account's main one, those named after work, and those that shifts
 * came from before their source was removed.
 */
export function preselectCalendarIds(
  listed: readonly ListedCalendar[],
  withShifts: ReadonlySet<string | undefined> = new Set(),
): Set<string> {
  const likely = listed.filter(
    ({ id, name, primary }) => primary || withShifts.has(id) || WORK_NAME.test(name),
  );
  return new Set((likely.length > 0 ? likely : listed).map(({ id }) => id));
}

/** Holidays, birthdays and the like have one id for everybody, so they tell no account apart. */
const isPublic = (id: string) => id.endsWith('@group.v.calendar.google.com');

/** The user's own choice after a new sign-in; another account is chosen for afresh. */
export function reselectCalendarIds(
  stored: readonly CalendarInfo[],
  listed: readonly ListedCalendar[],
): Set<string> {
  const known = new Set(stored.map(({ id }) => id));
  if (!listed.some(({ id }) => known.has(id) && !isPublic(id))) return preselectCalendarIds(listed);
  const selected = new Set(stored.flatMap((one) => (one.selected ? [one.id] : [])));
  return new Set(listed.flatMap(({ id }) => (selected.has(id) ? [id] : [])));
}
