/*
 * Reads and changes the specialty outside the profile form. The hooks follow the store, while
 * saving writes there first and then, where hiring is enabled, refreshes the published profile
 * without making the caller wait.
 */
import { PREFILLED_PROFILE_FIELDS, type Specialty } from '@/domain/records/availability-profile';
import { hiringEnabled } from '@/services/config';
import { reportHandledAs } from '@/services/error-reports/reporter';
import { useStore } from '@/store/store';

export function useSpecialty(): Specialty {
  return useStore((state) => state.availabilityProfile.specialty);
}

/** None until the user has said something of themselves. */
export function useOwnSpecialty(): Specialty | undefined {
  return useStore(({ availabilityProfile: { editedAt, specialty } }) =>
    editedAt === undefined ? undefined : specialty,
  );
}

/** The rest of a profile that was never saved stays to be suggested. */
export function saveSpecialty(specialty: Specialty): void {
  const { availabilityProfile, setAvailabilityProfile } = useStore.getState();
  // Tapping the current choice neither counts as an edit nor starts a request.
  if (specialty === availabilityProfile.specialty) return;
  // Has to be read before the write below, which sets editedAt.
  const isFirst = availabilityProfile.editedAt === undefined;
  setAvailabilityProfile({
    specialty,
    ...(isFirst && { unreviewed: [...PREFILLED_PROFILE_FIELDS] }),
  });
  if (!hiringEnabled) return;
  // Loaded on demand; the catch covers a failed import as well as a failed refresh.
  import('@/services/availability/publish-profile')
    .then((publishing) => publishing.refreshPublishedProfile())
    .catch(reportHandledAs('profile', { detail: { operation: 'saveSpecialty' } }));
}
