import { DEFAULT_HYDRATION_POLICY } from '@/domain/storage/hydration';
import { clock } from '@/platform/clock';
import { hydrationState, loadingPatience } from './hydration';
import { reportStoreError } from './report-store-error';
import type { TextStorage } from './text-storage';
import { withTimeout } from './time-limits';

let stallReported = false;

function reportHeldWrite(): void {
  const { status, attempts, errorClass } = hydrationState();
  if (status !== 'failed' || stallReported) return;
  stallReported = true;
  reportStoreError(new Error('Writes held after a failed read'), {
    area: 'hydration',
    level: 'warning',
    detail: { event: 'writeGateStall', attempts, errorClass },
  });
}

/**
 * Lets no write through until stored data was merged into the state: before that, the state holds
 * defaults, and writing them would replace what the user has stored. Such writes are dropped, not
 * queued; the next one that passes carries the whole state.
 */
export function gatedStorage(storage: TextStorage): TextStorage {
  return {
    getItem: (name) =>
      withTimeout(
        () => storage.getItem(name),
        DEFAULT_HYDRATION_POLICY.readTimeoutMs * loadingPatience(),
        clock,
        `read ${name}`,
      ),
    setItem(name, text) {
      if (hydrationState().writable) storage.setItem(name, text);
      else reportHeldWrite();
    },
    removeItem: (name) => storage.removeItem(name),
  };
}
