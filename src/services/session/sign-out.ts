import { useStore } from '@/store/store';
import { reportHandledAs } from '../error-reports/reporter';
import { clearNotifications } from '../notifications/delivery';
import { buildProvider } from './build-provider';

/** Rejects, and leaves the user signed in, when the account service fails. */
export async function signOut(): Promise<void> {
  await buildProvider?.signOut();
  useStore.getState().setSession(null);
  // Nothing would take back the reminder of a shift that is called off from now on.
  const detail = { operation: 'signOut' };
  await clearNotifications().catch(reportHandledAs('notifications', { detail }));
}
