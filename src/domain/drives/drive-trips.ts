import { timestampToDateKey } from '../dates/local-dates';
import type {
  Coordinates,
  DetectedDrive,
  DriveConfirmation,
  DrivePlace,
} from '../records/drive';
import type { Trip } from '../records/trip';
import type { Id } from '../values/id';
import { err, ok, type Result } from '../values/result';
import { distanceMeters, formatCoordinates } from './coordinates';

/** How near a hospital a drive must begin or end to belong to it. */
export const HOSPITAL_RADIUS_METERS = 800;
export const DEFAULT_DRIVE_PURPOSE = 'Business drive';
export const DETECTED_DRIVE_NOTE = 'Logged from a detected drive';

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
  return ownLabel?.trim() || nearestLabel(point, places) || formatCoordinates(point);
}

function nearestLabel(point: Coordinates, places: readonly DrivePlace[]): string | undefined {
  let nearest: { label: string; distance: number } | undefined;
  for (const { coordinates, label } of places) {
    const name = label?.trim();
    const distance = distanceMeters(point, coordinates);
    if (!name || distance > HOSPITAL_RADIUS_METERS) continue;
    if (!nearest || distance < nearest.distance) nearest = { label: name, distance };
  }
  return nearest?.label;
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
    from: driveEndpointLabel(drive.from, places, confirmation.fromLabel),
    to: driveEndpointLabel(drive.to, places, confirmation.toLabel),
    miles: Math.round(drive.miles * 10) / 10,
    purpose: purpose?.trim() || DEFAULT_DRIVE_PURPOSE,
    ...(shiftId !== undefined && { shiftId }),
    roundTrip: false,
    notes: DETECTED_DRIVE_NOTE,
  });
}
