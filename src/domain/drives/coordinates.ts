import type { Coordinates } from '../records/drive';

const EARTH_DIAMETER_METERS = 12_742_017.6;
const METERS_PER_MILE = 1609.344;

export function metersToMiles(meters: number): number {
  return meters / METERS_PER_MILE;
}

/** The way between two points along the surface of the earth. */
export function distanceMeters(from: Coordinates, to: Coordinates): number {
  const halfLat = radians(to.lat - from.lat) / 2;
  const halfLng = radians(to.lng - from.lng) / 2;
  const haversine =
    Math.sin(halfLat) ** 2 +
    Math.cos(radians(from.lat)) * Math.cos(radians(to.lat)) * Math.sin(halfLng) ** 2;
  // Between opposite points, rounding can lift the root just above 1, which has no arcsine.
  return EARTH_DIAMETER_METERS * Math.asin(Math.min(1, Math.sqrt(haversine)));
}

function radians(degrees: number): number {
  return (degrees * Math.PI) / 180;
}

/** A point as text, to about 100 meters. */
export function formatCoordinates({ lat, lng }: Coordinates): string {
  return `${lat.toFixed(3)}, ${lng.toFixed(3)}`;
}
