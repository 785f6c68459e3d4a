import { hospitalIdForShift } from '../../assignments/shift-hospital';
import { wallClockToInstant, zoneOffsetMs } from '../../dates/zone-instants';
import { addressTimeZone, hospitalTimeZone } from '../../places/hospital-time-zones';
import type { TimeZone } from '../../places/time-zones';
import { eventKey, type CalendarEvent } from '../../records/calendar-event';
import { findById } from '../../values/find-by-id';
import { once } from '../../values/once';
import { toTimestamp, type Timestamp } from '../../values/timestamp';
import type { DetectionHospital } from '../detection/detection-context';
import { matchHospital } from '../detection/hospital-match';
import { linksOf } from '../event-links';
import type { SyncState } from '../sync-records';

// A schedule that names no zone means the clocks where the work is, and not those of the phone,
// which may still be at home.

/** The events with their times as the clocks of their places show them, where those are known. */
export function readAtPlaces(
  events: readonly CalendarEvent[],
  state: SyncState,
): readonly CalendarEvent[] {
  const zoneOf = placeZones(state);
  return events.map((event) => {
    const { clock } = event;
    const zone = clock && zoneOf(event);
    if (!clock || zone === undefined || zone === state.timeZone) return event;
    return { ...event, start: timeThere(clock.start, zone), end: timeThere(clock.end, zone) };
  });
}

function timeThere(shown: string, zone: TimeZone): Timestamp {
  const wall = Date.parse(`${shown}Z`);
  return toTimestamp(new Date(wallClockToInstant(wall, (at) => zoneOffsetMs(at, zone))));
}

/** Tells the zone of where an event takes place, if that is known. */
export function placeZones({
  assignments = [],
  hospitals = [],
  shifts,
}: SyncState): (event: CalendarEvent) => TimeZone | undefined {
  const hospitalIds = once(
    () =>
      new Map(
        shifts
          .filter(({ deletedAt }) => deletedAt === undefined)
          .flatMap((shift) => {
            const hospitalId = hospitalIdForShift(shift, assignments);
            return hospitalId ? linksOf(shift).map((key) => [key, hospitalId] as const) : [];
          }),
      ),
  );
  const hospitalOf = (event: CalendarEvent) =>
    findById(hospitals, hospitalIds().get(eventKey(event))) ??
    matchHospital(event, hospitals)?.hospital;
  const withOwnZone = new Set(hospitals.filter(hasOwnZone));
  return (event) => {
    const told = addressTimeZone(event.location ?? '');
    if (told && withOwnZone.size === 0) return told;
    const hospital = hospitalOf(event);
    return told && !(hospital && withOwnZone.has(hospital))
      ? told
      : hospital && hospitalTimeZone(hospital);
  };
}

/** Whether the user has said that its shift times are in another zone than that of its place. */
function hasOwnZone({ timeZone, ...place }: DetectionHospital): boolean {
  const told = hospitalTimeZone(place);
  return timeZone !== undefined && told !== undefined && timeZone !== told;
}
