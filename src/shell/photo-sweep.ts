import {
  cmePhotoUris,
  credentialPhotoUris,
  evidencePhotoUris,
  quarantinedPhotoUris,
  referencedPhotoUris,
} from '@/domain/receipts/photos/unreferenced-photos';
import { recordsOf } from '@/domain/values/snapshot';
import { clock } from '@/platform/clock';
import { reportHandled } from '@/services/error-reports/reporter';
import { deleteUnreferencedPhotos } from '@/services/photos/photo-cleanup';
import type { StoreState } from '@/store/state';
import { saveNow, useStore } from '@/store/store';

/** The app has better things to do when it opens. */
const DELAY_MS = 20_000;

let isDone = false;

/** The photos that a record names, also one that was deleted and may come back. */
function namedPhotos(state: StoreState): string[] {
  const deleted = (collection: string) => recordsOf(state.deletedRecords, collection);
  return [
    ...referencedPhotoUris(
      [...state.receipts, ...deleted('receipts')],
      [...state.drafts, ...deleted('drafts')],
    ),
    ...credentialPhotoUris([...state.credentials, ...deleted('credentials')]),
    ...cmePhotoUris([...state.cmeActivities, ...deleted('cmeActivities')]),
    ...evidencePhotoUris(state.taxHomeRecord),
    ...quarantinedPhotoUris(state.quarantinedRecords),
  ];
}

/** Gives the number deleted, or null when the photos have to stay for now. */
export async function deleteUnnamedPhotos(): Promise<number | null> {
  // What can't be saved may be lost, and the records as they are stored name other photos.
  if (!(await saveNow())) return null;
  return deleteUnreferencedPhotos(() => namedPhotos(useStore.getState()));
}

/**
 * Deletes the photos that no record names, once in the life of the app. Gives what calls it off.
 */
export function sweepPhotosLater(): () => void {
  let cancel = () => {};
  let isOff = false;

  function wait(): void {
    if (!isDone && !isOff) cancel = clock.after(DELAY_MS, () => void sweep());
  }

  async function sweep(): Promise<void> {
    const deleted = await deleteUnnamedPhotos().catch((error: unknown) => {
      const detail = { operation: 'cleanup' };
      reportHandled(error, { area: 'photos', level: 'warning', detail });
      return 0;
    });
    if (isOff) return;
    if (deleted === null) wait();
    else isDone = true;
  }

  wait();
  return () => {
    isOff = true;
    cancel();
  };
}
