/*
 * Fills the store with made-up drives so that the review screen has something to show. Two of them
 * are timed around the latest started shift, or around an invented one when there is none, and
 * three repeat one route on different days. Each drive is built backwards from its end time, with
 * miles and duration worked out from the coordinates.
 */
import { DAY_MS, HOUR_MS, MINUTE_MS } from '@/domain/dates/durations';
import { distanceMeters, metersToMiles } from '@/domain/drives/coordinates';
import type { Coordinates, DetectedDrive } from '@/domain/records/drive';
import { findById } from '@/domain/values/find-by-id';
import { toTimestamp } from '@/domain/values/timestamp';
import { clock } from '@/platform/clock';
import { uiReviewEnabled } from '@/services/ui-review';
import { createId } from '@/store/edits/records';
import { selectActiveShifts } from '@/store/selectors';
import { useStore } from '@/store/store';

/** Only for builds that are looked at by hand: nothing else adds drives to them. */
export const sampleDrivesAvailable = uiReviewEnabled;

const HOME: Coordinates = { lat: 46.78, lng: -92.1 };
const HOSPITAL: Coordinates = { lat: 46.87, lng: -91.978 };
const SECOND_STOP: Coordinates = { lat: 46.88, lng: -91.969 };
const THIRD_PLACE: Coordinates = { lat: 46.75, lng: -92.152 };

/** Roads are longer than the straight line. */
const DETOUR = 1.3;

function driveEndingAt(end: number, from: Coordinates, to: Coordinates): DetectedDrive {
  const miles = metersToMiles(distanceMeters(from, to)) * DETOUR;
  // Two minutes a mile, with a floor of five. HOME to HOSPITAL is about 11 miles after the detour,
  // so 22 minutes; HOSPITAL to SECOND_STOP is about one mile, which would give 2 and is raised to
  // 5.
  const minutes = Math.max(5, Math.round(miles * 2));
  return {
    id: createId('drive'),
    start: toTimestamp(new Date(end - minutes * MINUTE_MS)),
    end: toTimestamp(new Date(end)),
    from,
    to,
    miles,
  };
}

/** Adds drives to and from the last shift, and three on one route that has nothing to do with it. */
export function loadSampleDrives(): void {
  const state = useStore.getState();
  const now = clock.now().getTime();
  // Takes the last match in the selector's order, so shifts that start later than now are passed
  // over.
  const shift = selectActiveShifts(state).findLast(({ start }) => Date.parse(start) < now);
  const assignment = findById(state.assignments, shift?.assignmentId) ?? state.assignments[0];
  const hospital = findById(state.hospitals, assignment?.hospitalId);
  // Without a shift, one is assumed that began 24 hours ago and lasted 12.
  const shiftStart = shift ? Date.parse(shift.start) : now - DAY_MS;
  const shiftEnd = shift ? Date.parse(shift.end) : shiftStart + 12 * HOUR_MS;

  state.addDetectedDrives(
    [
      driveEndingAt(shiftStart - 20 * MINUTE_MS, HOME, HOSPITAL),
      driveEndingAt(shiftEnd + 25 * MINUTE_MS, HOSPITAL, SECOND_STOP),
      ...[2, 4, 6].map((days) => driveEndingAt(now - days * DAY_MS, HOME, THIRD_PLACE)),
    ],
    hospital && [{ hospitalId: hospital.id, coordinates: HOSPITAL, label: hospital.name }],
  );
}
