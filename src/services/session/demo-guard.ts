import { useStore } from '@/store/store';
import { accountSignInAvailable } from './build-provider';
import { demoBlockedMessage } from './session-texts';

export class DemoModeError extends Error {
  override readonly name = 'DemoModeError';

  constructor() {
    super(demoBlockedMessage(accountSignInAvailable));
  }
}

/** Comes before every request that leaves the phone: a demo session never reaches the network. */
export function assertNetworkAllowed(): void {
  if (useStore.getState().session?.provider === 'demo') throw new DemoModeError();
}
