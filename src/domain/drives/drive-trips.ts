import { timestampToDateKey } from '../dates/local-dates';
import type { Coordinates, DetectedDrive, DriveConfirmation, DrivePlace } from '../records/drive';
import type { Trip } from '../records/trip';
import { appendTo } from '../values/append-to';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import { remembered } from '../values/remembered';
import { err, ok, type Result } from '../values/result';
import { roundToTenth } from '../values/rounding';
import { formatCoordinates } from './coordinates';
import { placesNear } from './places-near';

export const DEFAULT_DRIVE_PURPOSE = 'Business drive';
export const DETECTED_DRIVE_NOTE = 'Logged from a detected drive';

/** Payers read the trip in expense reports: its coordinates would show them the user's front door. */
const UNNAMED_PLACE = 'Unnamed place';

/** The id of the trip made from a drive, by which it can be replaced and taken back. */
export function driveTripId(driveId: Id): Id {
  return `drive:${driveId}`;
}

/** What one end of a drive is called: by the user, by a place nearby, or by where it lies. */
export function driveEndpointLabel(
  point: Coordinates,
  places: readonly DrivePlace[],
  ownLabel?: string,
): string {
  return endpointName(point, places, ownLabel) ?? formatCoordinates(point);
}

function endpointName(
  point: Coordinates,
  places: readonly DrivePlace[],
  ownLabel?: string,
): string | undefined {
  const [nearest] = placesNear(point, places)
    .filter(({ place }) => place.label?.trim())
    .sort((a, b) => a.distance - b.distance);
  return ownLabel?.trim() || nearest?.place.label?.trim();
}

/** Makes the mileage trip of a drive that the user called business. */
export function confirmedDriveToTrip(
  drive: DetectedDrive,
  confirmation: DriveConfirmation,
  places: readonly DrivePlace[],
): Result<Trip, 'drive_mismatch' | 'not_business'> {
  const { driveId, classification, confirmedAt, purpose, shiftId } = confirmation;
  if (driveId !== drive.id) return err('drive_mismatch');
  if (classification !== 'business') return err('not_business');
  return ok({
    id: driveTripId(drive.id),
    createdAt: confirmedAt,
    updatedAt: confirmedAt,
    userEditedAt: confirmedAt,
    date: timestampToDateKey(drive.start),
    from: endpointName(drive.from, places, confirmation.fromLabel) ?? UNNAMED_PLACE,
    to: endpointName(drive.to, places, confirmation.toLabel) ?? UNNAMED_PLACE,
    miles: roundToTenth(drive.miles),
    purpose: purpose?.trim() || DEFAULT_DRIVE_PURPOSE,
    ...(shiftId !== undefined && { shiftId }),
    roundTrip: false,
    notes: DETECTED_DRIVE_NOTE,
  });
}

const typedTripsByDay = remembered((trips: readonly Trip[]) => {
  const days = new Map<DateKey, Trip[]>();
  for (const trip of trips) {
    if (!trip.id.startsWith(driveTripId(''))) appendTo(days, trip.date, trip);
  }
  return days;
});

/** By what part their miles may differ. */
const MILES_TOLERANCE = 0.2;

/**
 * The trip that the user has typed for a drive already, as it seems, perhaps with the miles of the way
 * there and back in one. Both would be deducted.
 */
export function tripTypedFor(
  { start, miles }: Pick<DetectedDrive, 'start' | 'miles'>,
  trips: readonly Trip[],
): Trip | undefined {
  return typedTripsByDay(trips)
    .get(timestampToDateKey(start))
    ?.find((trip) =>
      [miles, 2 * miles].some((way) => Math.abs(trip.miles - way) <= MILES_TOLERANCE * way),
    );
}

/** The trips of all business drives, in the order of the decisions. */
export function confirmedDrivesToTrips(
  drives: readonly DetectedDrive[],
  confirmations: readonly DriveConfirmation[],
  places: readonly DrivePlace[],
): Trip[] {
  return confirmations.flatMap((confirmation) => {
    const drive = findById(drives, confirmation.driveId);
    const trip = drive && confirmedDriveToTrip(drive, confirmation, places);
    return trip?.ok ? [trip.value] : [];
  });
}
