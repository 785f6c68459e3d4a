import { restoredAvailabilityProfile } from '../availability/restored-availability';
import {
  AvailabilityProfileSchema,
  type AvailabilityProfile,
} from '../records/availability-profile';
import type { Snapshot } from '../values/snapshot';
import { stableJson } from '../values/stable-json';
import type { Timestamp } from '../values/timestamp';

export const BACKUP_PROFILE_KEY = 'availabilityProfile';

/** The availability profile of a snapshot, when it holds a valid one. */
export function profileOf(snapshot: Snapshot): AvailabilityProfile | undefined {
  return AvailabilityProfileSchema.safeParse(snapshot[BACKUP_PROFILE_KEY]).data;
}

/**
 * Gives an edited profile its edit stamp. What concerns this phone alone, such as whether the
 * profile is shared, is no edit: the stamp from before stays.
 */
export function stampProfile(
  before: AvailabilityProfile,
  after: AvailabilityProfile,
  stamp: Timestamp,
): AvailabilityProfile {
  const { editedAt: _editedAt, ...unstamped } = after;
  const editedAt = contentText(before) === contentText(after) ? before.editedAt : stamp;
  return editedAt === undefined ? unstamped : { ...unstamped, editedAt };
}

/** What phones share of a profile: whether it is published concerns each for itself. */
export function sharedPartOf(profile: AvailabilityProfile): AvailabilityProfile {
  return restoredAvailabilityProfile(undefined, profile);
}

function contentText(profile: AvailabilityProfile): string {
  const { editedAt: _editedAt, ...content } = sharedPartOf(profile);
  return stableJson(content);
}
