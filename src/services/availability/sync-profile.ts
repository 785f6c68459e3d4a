import { hiringEnabled } from '../config';
import { retryPendingUnpublish } from './withdraw-profile';

/**
 * Brings what recruiters see in step with the phone. A withdrawal is finished also where sharing is
 * switched off by now.
 */
export async function syncPublicProfile(): Promise<void> {
  await retryPendingUnpublish();
  if (!hiringEnabled) return;
  const { refreshPublishedProfile } = await import('@/services/availability/publish-profile');
  await refreshPublishedProfile();
}
