import type { CalendarConnection, CalendarInfo } from '../../records/calendar-connection';
import type { Hospital } from '../../records/hospital';
import type { IgnorePattern } from '../../records/ignore-pattern';
import type { EventAvailabilityRules, ShiftFilterRules } from '../../records/shift-filter';
import { stableJson } from '../../values/stable-json';

/** What decides whether an event may be a shift, as far as the user sets it. */
export type UserRules = {
  readonly filterRules: ShiftFilterRules;
  readonly availabilityRules: EventAvailabilityRules;
  readonly ignorePatterns: readonly IgnorePattern[];
  /** Events that name one of them look like shifts. */
  readonly hospitals: readonly Pick<Hospital, 'name'>[];
};

/**
 * Whether an event that was turned down before may be a shift now. A calendar with a cursor only
 * tells what changed, so it would never name that event again.
 */
export function admitsMore(before: UserRules, after: UserRules): boolean {
  const rulesOf = ({ filterRules, availabilityRules }: UserRules) =>
    stableJson([{ ...filterRules, calendarIds: undefined }, availabilityRules]);
  const patterns = new Set(after.ignorePatterns.map(({ id }) => id));
  const names = new Set(before.hospitals.map(({ name }) => name));
  return (
    before.ignorePatterns.some(({ id }) => !patterns.has(id)) ||
    after.hospitals.some(({ name }) => !names.has(name)) ||
    rulesOf(before) !== rulesOf(after)
  );
}

/** Whether a calendar was to be listed in full since, as nobody would drop its cursor otherwise. */
export function lostCursors(before: CalendarConnection, after: CalendarConnection): boolean {
  const withCursor = (connection: CalendarConnection) =>
    [connection, ...(connection.connections ?? [])].flatMap(({ calendars }) =>
      calendars.filter(({ cursor }) => cursor).map(({ id }) => id),
    );
  const kept = new Set(withCursor(after));
  return withCursor(before).some((id) => !kept.has(id));
}

/** Has every calendar listed in full the next time. Gives the very same record without cursors. */
export function withoutCursors(connection: CalendarConnection): CalendarConnection {
  const { calendars, connections = [] } = connection;
  const hasCursor = (list: readonly CalendarInfo[]) => list.some(({ cursor }) => cursor);
  const cleared = (list: readonly CalendarInfo[]) =>
    list.map(({ cursor: _cursor, ...calendar }) => calendar);
  if (![connection, ...connections].some((source) => hasCursor(source.calendars))) {
    return connection;
  }
  return {
    ...connection,
    calendars: cleared(calendars),
    ...(connections.length > 0 && {
      connections: connections.map((source) => ({
        ...source,
        calendars: cleared(source.calendars),
      })),
    }),
  };
}
