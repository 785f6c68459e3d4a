import { files } from '@/platform/files';
import { keyValue } from '@/platform/key-value';
import {
  deleteRenamed,
  deleteSealedFiles,
  deleteStoreFile,
  deleteStoreKey,
  removeEach,
  resetStore,
} from '@/store/delete-stored';
import { noteWipe } from '@/store/unfinished-wipe';
import { destroyRecoverySecret, destroyRotationRecord } from '../backup/recovery-secret';
import { microsoftAuth } from '../calendars/microsoft-auth';
import { noteDataReplaced } from '../calendars/source-versions';
import { deleteIcsFeedUrl } from '../calendars/stored-feed-link';
import { reportHandled } from '../error-reports/reporter';
import { clearReportQueue } from '../error-reports/stored-queue';
import { discardImportUndo } from '../imports/import-undo';
import { clearNotifications } from '../notifications/delivery';
import { deleteAllPhotos } from '../photos/photo-cleanup';

async function clearCache(): Promise<void> {
  const { cacheDirectory: cache } = files;
  const names = [...(await files.list(cache)), ...(await files.listFolders(cache))];
  await removeEach(cache, names, 'Some cached files could not be deleted');
}

async function clearPlainValues(): Promise<void> {
  try {
    // First, or the next report would write the old ones back.
    await clearReportQueue();
  } finally {
    // Whatever fails: with the note of this wipe, the next start would delete what was entered since.
    await keyValue.clear();
  }
}

/** In this order. Reports name a step by its number, which therefore stays its own. */
const STEPS: Readonly<Record<number, () => Promise<unknown>>> = {
  0: clearNotifications,
  1: deleteAllPhotos,
  2: clearCache,
  3: deleteStoreFile,
  4: discardImportUndo,
  5: deleteSealedFiles,
  6: deleteStoreKey,
  7: destroyRecoverySecret,
  8: destroyRotationRecord,
  9: microsoftAuth.signOut,
  10: deleteIcsFeedUrl,
  11: deleteRenamed,
  12: clearPlainValues,
};

const PLAIN_VALUES = 12;

async function takeStep(step: number): Promise<void> {
  try {
    await STEPS[step]?.();
  } catch (error) {
    const detail = { operation: 'wipeDevice', count: step };
    reportHandled(error, { area: 'deletion', detail });
  }
}

/**
 * Deletes all that the app has stored on the phone, and empties it. Should it be cut short, the next
 * start does it again. Never rejects.
 */
export async function wipeDevice(): Promise<void> {
  await noteWipe();
  for (const step of Object.keys(STEPS).map(Number)) {
    if (step !== PLAIN_VALUES) await takeStep(step);
  }
  noteDataReplaced();
  await resetStore();
  // A sync that ended since may have brought back alerts, with the names of hospitals in them.
  await takeStep(0);
  // With the note, once the app is empty: until then, a change that is saved brings back all data.
  await takeStep(PLAIN_VALUES);
}
