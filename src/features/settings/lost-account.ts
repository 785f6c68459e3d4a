import type { DeviceRegistrationResponse } from '@/domain/server/device-registration';
import { replacePushChannels } from '@/services/calendars/push-channels';
import { emailForwardingEnabled } from '@/services/config';
import { reportHandledAs } from '@/services/error-reports/reporter';
import { api } from '@/services/server/api';
import { isAccountUnknown } from '@/services/server/api-error';
import { createAccount } from '@/services/server/requests';
import { endAccountCheck, isAccountCheckDue } from '@/services/session/session';
import { sessionTest } from '@/store/still-wanted';
import { useStore } from '@/store/store';
import { showLastingDialog } from '@/ui/feedback/dialog';
import { inTurn } from './email-forwarding';

/**
 * After a sign-in, gives this phone a new account if the server no longer knows the one it has.
 * Without a sign-in it keeps that: a short fault of the server would cost the user the address to
 * which they forward receipts. Gives whether there is a new one, and never rejects.
 */
export async function renewLostAccount(): Promise<boolean> {
  const isDemo = useStore.getState().session?.provider === 'demo';
  if (!isAccountCheckDue() || isDemo) return false;
  const detail = { operation: 'renewAccount' };
  // No settings are read meanwhile: those of a new account would take back the user's consent.
  return inTurn(renewInTurn).catch((error: unknown) => {
    reportHandledAs('settings', { level: 'warning', detail })(error);
    return false;
  });
}

async function renewInTurn(): Promise<boolean> {
  const { account: lost } = useStore.getState();
  const isWanted = sessionTest();
  if (!lost || (await isKnown())) {
    endAccountCheck();
    return false;
  }
  // It may be unknown because the user has just deleted it.
  if (!isWanted()) return false;
  const account = await createAccount();
  if (useStore.getState().aiConsent) await api.setAiConsent(true, account.token);
  if (!isWanted() || useStore.getState().account?.token !== lost.token) return false;
  endAccountCheck();
  takeOver(account);
  return true;
}

async function isKnown(): Promise<boolean> {
  try {
    await api.me();
    return true;
  } catch (error) {
    if (isAccountUnknown(error)) return false;
    throw error;
  }
}

function takeOver(account: DeviceRegistrationResponse): void {
  const state = useStore.getState();
  state.setAccount(account);
  state.setTrustedSenders([]);
  state.setForwardingAddresses({ forwardingAddresses: [], pendingForwardingAddresses: [] });
  state.markProfileLost();
  void replacePushChannels();
  if (!emailForwardingEnabled) return;
  // Nothing else says that the address is another one: what fails meanwhile must not hide it.
  showLastingDialog(
    'New forwarding address',
    `From now on, forward receipts to ${account.inboxAddress}. What is sent to the old address is lost. Add the addresses that you forward from again in Settings.`,
    [{ text: 'OK' }],
  );
}
