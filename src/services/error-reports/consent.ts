import { keyValue } from '@/platform/key-value';
import { useStore } from '@/store/store';

/**
 * There while the user wants no reports. The setting itself is lost with a store file that no key
 * opens, and its default is "on".
 */
const REPORTS_OFF = 'velno.reportsOff';

let settled = false;

/** False until it is known whether the user agreed to reports: none may leave the phone before. */
export function isConsentSettled(): boolean {
  return settled;
}

/** To be called once the stored data is loaded. */
export async function settleConsent(): Promise<void> {
  const { crashReportsEnabled, setCrashReportsEnabled } = useStore.getState();
  if (!crashReportsEnabled) await remember(false);
  else if (await keyValue.get(REPORTS_OFF).catch(() => null)) setCrashReportsEnabled(false);
  settled = true;

  useStore.subscribe((state, previous) => {
    if (state.crashReportsEnabled !== previous.crashReportsEnabled) {
      void remember(state.crashReportsEnabled);
    }
  });
}

async function remember(enabled: boolean): Promise<void> {
  try {
    await (enabled ? keyValue.remove(REPORTS_OFF) : keyValue.set(REPORTS_OFF, 'true'));
  } catch {
    // The setting in the store still holds.
  }
}
