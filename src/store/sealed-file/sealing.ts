import { joinBytes, type Bytes } from '@/platform/bytes';
import { crypto } from '@/platform/crypto';
import { HydrationStepError, isStepTimeout } from '../time-limits';
import { loadKey, otherKey, type StoreKey } from './store-key';

const NONCE_LENGTH = 12;
const TAG_LENGTH = 16;

/** A fresh nonce, then the ciphertext and its tag. */
export async function sealBytes(bytes: Bytes): Promise<Bytes> {
  const nonce = crypto.randomBytes(NONCE_LENGTH);
  const ciphertext = await crypto.seal(await loadKey(), nonce, bytes);
  return joinBytes([nonce, ciphertext]);
}

function openWith(key: StoreKey, sealed: Bytes): Promise<Bytes> {
  return crypto.open(key, sealed.subarray(0, NONCE_LENGTH), sealed.subarray(NONCE_LENGTH));
}

/**
 * Rejects when no key opens the bytes, and, with a `HydrationStepError`, when a key can't be read
 * now: then nothing is known about the bytes.
 */
export async function openBytes(sealed: Bytes): Promise<Bytes> {
  if (sealed.length < NONCE_LENGTH + TAG_LENGTH) throw new Error('Too few bytes to be sealed');
  try {
    return await openWith(await loadKey(), sealed);
  } catch (error) {
    if (isStepTimeout(error)) throw error;
    const other = await otherKey();
    if (!other) throw error;
    return openWith(other, sealed);
  }
}

/** Whether a key opens the bytes. Rejects when none can be read now. */
export async function canOpenBytes(sealed: Bytes): Promise<boolean> {
  await loadKey();
  try {
    await openBytes(sealed);
    return true;
  } catch (error) {
    if (error instanceof HydrationStepError) throw error;
    return false;
  }
}
