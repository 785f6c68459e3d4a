import { useStore } from '@/store/store';
import { hiringEnabled } from '../config';
import { reportHandledAs } from '../error-reports/reporter';
import { networkState } from '../network-kind';
import { retryPendingUnpublish } from './withdraw-profile';

// Only where sharing is switched on is the rest of it loaded.
const loadPublishing = () => import('@/services/availability/publish-profile');

/**
 * Brings what recruiters see in step with the phone. A withdrawal is finished also where sharing is
 * switched off by now.
 */
export async function syncPublicProfile(): Promise<void> {
  await retryPendingUnpublish();
  if (!hiringEnabled) return;
  const { refreshPublishedProfile } = await loadPublishing();
  await refreshPublishedProfile();
}

/** The same for who doesn't wait for it: a failure is reported. */
export function beginProfileSync(): void {
  const detail = { task: 'publicProfile' };
  syncPublicProfile().catch(reportHandledAs('backgroundTask', { detail }));
}

/** Keeps what recruiters see in step until the returned function is called. */
export function watchPublicProfile(): () => void {
  const stops = [
    watchSources(),
    watchReplacement(),
    // What was hidden or changed without a network reaches recruiters once there is one again.
    networkState.subscribe((kind) => {
      if (kind !== 'offline') beginProfileSync();
    }),
  ];
  return () => stops.forEach((stop) => stop());
}

function watchSources(): () => void {
  if (!hiringEnabled) return () => undefined;
  const stop = loadPublishing().then(({ watchProfileSources }) => watchProfileSources());
  return () => void stop.then((end) => end());
}

/**
 * A profile that arrives from another phone or a backup ends the sharing here. The copy of the
 * earlier one is withdrawn at once, not only when the app next comes to the front.
 */
function watchReplacement(): () => void {
  return useStore.subscribe(({ availabilityProfile: profile }, { availabilityProfile: before }) => {
    if (profile.deletePending && profile.editedAt !== before.editedAt) void retryPendingUnpublish();
  });
}
