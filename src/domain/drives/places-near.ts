import type { Coordinates, DrivePlace } from '../records/drive';
import { distanceMeters } from './coordinates';

/** How near a hospital a drive must begin or end to belong to it. */
export const HOSPITAL_RADIUS_METERS = 800;

/** A little more than the radius in degrees of latitude, each of which is some 111 kilometers. */
const RADIUS_DEGREES = HOSPITAL_RADIUS_METERS / 111_000;

/** The places of hospitals around a point, as they are stored. */
export function placesNear(
  point: Coordinates,
  places: readonly DrivePlace[],
): { place: DrivePlace; distance: number }[] {
  const near: { place: DrivePlace; distance: number }[] = [];
  for (const place of places) {
    // Spares thousands of drives the exact distance to what lies far to the north or south.
    if (Math.abs(place.coordinates.lat - point.lat) > RADIUS_DEGREES) continue;
    const distance = distanceMeters(point, place.coordinates);
    if (distance <= HOSPITAL_RADIUS_METERS) near.push({ place, distance });
  }
  return near;
}
