import { hospitalIdForShift } from '../../assignments/shift-hospital';
import { wallClockToInstant, zoneOffsetMs } from '../../dates/zone-instants';
import { addressTimeZone, hospitalTimeZone } from '../../places/hospital-time-zones';
import type { TimeZone } from '../../places/time-zones';
import { eventKey, type CalendarEvent } from '../../records/calendar-event';
import { findById } from '../../values/find-by-id';
import { once } from '../../values/once';
import { rememberedByText } from '../../values/remembered';
import { toTimestamp, type Timestamp } from '../../values/timestamp';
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

/** A schedule repeats a few addresses. */
const zoneOfAddress = rememberedByText(addressTimeZone);

function placeZones({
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
  return (event) => {
    const told = zoneOfAddress(event.location ?? '');
    if (told) return told;
    const hospital =
      findById(hospitals, hospitalIds().get(eventKey(event))) ??
      matchHospital(event, hospitals)?.hospital;
    return hospital && hospitalTimeZone(hospital);
  };
}
