import { KEY_RENAMES } from '@/domain/storage/storage-names';
import { files } from '@/platform/files';
import { encryptedFileStorage } from './sealed-file/encrypted-file-storage';
import { destroyEncryptionKey } from './sealed-file/store-key';
import { sealedFileNames, STORE_NAME } from './sealed-file/stored-files';
import { deleteEncryptedFile, deleteSecureKey } from './sealed-file/stored-names';
import { initialState, saveNow, useStore } from './store';

// What the store has to do with it when all data is deleted.

/** Tries every name: one that can't be deleted keeps no other. */
export async function removeEach(
  folder: string,
  names: readonly string[],
  failure: string,
): Promise<void> {
  const removals = names.map((name) => files.remove(folder + encodeURIComponent(name)));
  const results = await Promise.allSettled(removals);
  if (results.some(({ status }) => status === 'rejected')) throw new Error(failure);
}

/** What waits to be saved is wanted no more. */
export async function deleteStoreFile(): Promise<void> {
  await encryptedFileStorage.removeItem(STORE_NAME);
}

/** Also set-aside copies, and what was cut short. */
export async function deleteSealedFiles(): Promise<void> {
  const failure = 'Some sealed files could not be deleted';
  await removeEach(files.documentDirectory, await sealedFileNames(), failure);
}

export async function deleteStoreKey(): Promise<void> {
  await destroyEncryptionKey();
}

/**
 * Deletes once more whatever has two names. A sync that was ending may have saved since, and made a
 * new key for it. That one must go from memory, too: it would seal all later saves, and no start
 * find it again.
 */
export async function deleteRenamed(): Promise<void> {
  for (const rename of Object.values(KEY_RENAMES)) {
    await deleteEncryptedFile(rename);
    await (rename === KEY_RENAMES.storeKey ? destroyEncryptionKey() : deleteSecureKey(rename));
  }
}

/** Empties the app. What a save may have stored since the deletion is replaced by that. */
export async function resetStore(): Promise<void> {
  useStore.setState(initialState, true);
  await saveNow();
}
