import { toDateKey } from '@/domain/dates/local-dates';
import { hydrationEscapeOffered } from '@/domain/storage/hydration';
import { err, ok, type Result } from '@/domain/values/result';
import { clock, nowIso } from '@/platform/clock';
import { reportHandled } from '@/services/error-reports/reporter';
import { shareCopy } from '@/services/exports/share-file';
import { hydrationState } from '@/store/hydration';
import { sealedStoreFile, setAsideSealedStore } from '@/store/sealed-file/set-aside';
import { ensureEncryptionKey } from '@/store/sealed-file/store-key';
import { ensureHydrated } from '@/store/store';
import { showDialog } from '@/ui/feedback/dialog';

/*
 * The ways out for a user whose stored data doesn't load. None of them changes or deletes it.
 */

export function retryHydration(): Promise<boolean> {
  return ensureHydrated();
}

/** Shares the store file as it is: only this phone's key opens it. */
export async function exportSealedStore(): Promise<Result<true, 'none' | 'failed'>> {
  try {
    const stored = await sealedStoreFile();
    if (!stored) return err('none');
    const name = `velno-encrypted-data-${toDateKey(clock.now())}`;
    await shareCopy(stored, name, 'Velno encrypted data');
    return ok(true);
  } catch (error) {
    reportHandled(error, { area: 'dataExport', detail: { operation: 'sealedStore' } });
    return err('failed');
  }
}

export async function exportEncryptedData(): Promise<void> {
  const exported = await exportSealedStore();
  if (exported.ok) return;
  if (exported.error === 'none') {
    showDialog('Nothing to export', 'There is no stored data file on this device.');
  } else {
    showDialog(
      "Couldn't export",
      'The file could not be shared. Your data is still on this device.',
    );
  }
}

/** Puts the stored data aside and opens an empty account. Whether that worked. */
export async function startFresh(): Promise<boolean> {
  try {
    // The empty account needs it too: without it, the data would be out of sight for nothing.
    await ensureEncryptionKey();
  } catch {
    return false;
  }
  // The data may have loaded since the user was asked: it is then in use, and must stay.
  if (!hydrationEscapeOffered(hydrationState())) return false;
  const moved = await setAsideSealedStore(nowIso());
  return moved.ok && retryHydration();
}

export function confirmStartFresh(): void {
  showDialog(
    'Start fresh?',
    'Velno will open with an empty account. Your old data is kept on this device and is not deleted, so it can still be recovered later. Export it first if you want a copy.',
    [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Start fresh', onPress: () => void startFreshOrSayWhy() },
    ],
  );
}

async function startFreshOrSayWhy(): Promise<void> {
  if (await startFresh()) return;
  // When the data did load after all, the app has opened with it.
  if (hydrationState().status === 'ready') return;
  // The phone may have lost its key for good, which looks the same from here.
  showDialog(
    "Couldn't start fresh",
    'Your data is still on this device. Restart your phone and try again. If that doesn’t help, reinstall Velno and restore with your recovery code: only what was backed up comes back.',
  );
}
