import { restoredAvailabilityProfile } from '../availability/restored-availability';
import type { Snapshot } from '../values/snapshot';
import { stableJson } from '../values/stable-json';
import { BACKUP_PROFILE_KEY, profileOf, sharedPartOf } from './profile-stamp';
import { newerStamped, type StampedValue } from './setting-stamps';

/** What phones share of the profile that was edited last, if either was. */
export function joinProfiles(current: Snapshot, incoming: Snapshot): unknown {
  return newerStamped(stampedProfile(current), stampedProfile(incoming))?.value;
}

function stampedProfile(snapshot: Snapshot): StampedValue | undefined {
  const profile = profileOf(snapshot);
  if (profile?.editedAt === undefined) return undefined;
  return { value: sharedPartOf(profile), stamp: profile.editedAt };
}

/**
 * A merged snapshot with its profile as this phone should have it. One that arrives from another
 * phone is off here, and what this phone had published of the earlier one is withdrawn.
 */
export function forThisDevice(own: Snapshot, merged: Snapshot): Snapshot {
  const [current, arriving] = [profileOf(own), profileOf(merged)];
  if (!arriving) return merged;
  const isKnown =
    current && stableJson(sharedPartOf(current)) === stableJson(sharedPartOf(arriving));
  const profile = isKnown
    ? own[BACKUP_PROFILE_KEY]
    : restoredAvailabilityProfile(current, arriving);
  return { ...merged, [BACKUP_PROFILE_KEY]: profile };
}
