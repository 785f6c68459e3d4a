import type { AvailabilityProfile } from '../records/availability-profile';
import { presentFields } from '../values/present-fields';

/** Whether the server holds a copy of the profile, or may still hold one. */
export function isAvailabilityProfileShared(profile: AvailabilityProfile): boolean {
  return (
    profile.visibility === 'anonymous' ||
    profile.publishedAt !== undefined ||
    profile.deletePending === true
  );
}

function copyToWithdraw({ lostCopyUntil, publishedAt }: AvailabilityProfile) {
  return presentFields({ deletePending: true, lostCopyUntil, publishedAt });
}

/**
 * Adopts a profile from a backup or another phone. It is never shared just by arriving, and the
 * copy that the replaced profile left on the server has to go.
 */
export function restoredAvailabilityProfile(
  current: AvailabilityProfile | undefined,
  incoming: AvailabilityProfile,
): AvailabilityProfile {
  const {
    publishedAt: _publishedAt,
    deletePending: _deletePending,
    lostCopyUntil: _lostCopyUntil,
    endedElsewhere: _endedElsewhere,
    ...content
  } = incoming;
  const isEnded = current?.visibility === 'anonymous' || current?.endedElsewhere;
  return {
    ...content,
    visibility: 'off',
    ...(current && isAvailabilityProfileShared(current) && copyToWithdraw(current)),
    ...(isEnded && { endedElsewhere: true }),
  };
}
