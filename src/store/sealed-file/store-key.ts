import { KEY_RENAMES } from '@/domain/storage/storage-names';
import type { Bytes } from '@/platform/bytes';
import { crypto } from '@/platform/crypto';
import { encodings } from '@/platform/encodings';
import { secureItems } from '@/platform/secure-items';
import { boundedRead } from './bounded-read';
import { deleteSecureKey, otherKeyName, secureKeyName } from './stored-names';

export type StoreKey = Bytes;

const KEY_LENGTH = 32;
const ACCESSIBILITY = 'afterFirstUnlock';

let pending: Promise<StoreKey> | undefined;

/** The key being deleted: read meanwhile, it would seal what nothing opens at the next start. */
let deleting: Promise<unknown> = Promise.resolve();

/** A damaged text must fail here: as a wrong key it would make good files look unreadable. */
async function keyFromText(text: string): Promise<StoreKey> {
  const key = await encodings.fromHexadecimal(new TextEncoder().encode(text));
  if (key.length !== KEY_LENGTH) throw new Error('The stored key has a wrong length');
  return key;
}

async function readOrMakeKey(): Promise<StoreKey> {
  const name = await secureKeyName(KEY_RENAMES.storeKey, ACCESSIBILITY);
  const stored = await boundedRead('read store key', () => secureItems.get(name));
  if (stored) return keyFromText(stored);

  const key = crypto.randomBytes(KEY_LENGTH);
  // Nothing may be sealed with a key that isn't saved yet.
  const text = await encodings.textFromUtf8(await encodings.toHexadecimal(key));
  try {
    await secureItems.set(name, text, ACCESSIBILITY);
  } catch (error) {
    // It may be in memory all the same, where the next attempt would take it for saved.
    await secureItems.remove(name).catch(() => undefined);
    throw error;
  }
  return key;
}

/** The key of the store file and the photos. It is made on first use, and only then. */
export function loadKey(): Promise<StoreKey> {
  if (pending) return pending;

  const loading = deleting.then(readOrMakeKey);
  pending = loading;
  loading.catch(() => {
    if (pending === loading) pending = undefined;
  });
  return loading;
}

export async function ensureEncryptionKey(): Promise<void> {
  await loadKey();
}

/** The key under the store key's other name, which may have sealed older files. */
export async function otherKey(): Promise<StoreKey | undefined> {
  const name = await secureKeyName(KEY_RENAMES.storeKey, ACCESSIBILITY);
  const stored = await boundedRead('read other store key', () =>
    secureItems.get(otherKeyName(KEY_RENAMES.storeKey, name)),
  );
  if (!stored) return undefined;
  try {
    return await keyFromText(stored);
  } catch {
    return undefined;
  }
}

/** What was sealed so far can't be opened any more; the next sealing makes a new key. */
export async function destroyEncryptionKey(): Promise<void> {
  pending = undefined;
  const deletion = deleteSecureKey(KEY_RENAMES.storeKey);
  deleting = deletion.catch(() => undefined);
  await deletion;
}
