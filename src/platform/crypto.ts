/*
 * Implements the app's cryptography with expo-crypto. `seal` and `open` import the raw key on each
 * call and share one layout, ciphertext followed by tag, which `open` splits again by the tag's
 * length.
 */
import * as ExpoCrypto from 'expo-crypto';
import type { Bytes } from './bytes';
import type { Crypto } from './crypto.types';

const TAG_LENGTH = 16;

/**
 * Narrows the type without copying where it can: the result is then a view of the same memory.
 * Only bytes on another kind of buffer, such as a shared one, are copied.
 */
function ownBytes(bytes: Uint8Array): Bytes {
  return bytes.buffer instanceof ArrayBuffer
    ? new Uint8Array(bytes.buffer, bytes.byteOffset, bytes.byteLength)
    : new Uint8Array(bytes);
}

export const crypto: Crypto = {
  randomBytes: (count) => ExpoCrypto.getRandomValues(new Uint8Array(count)),

  randomUuid: () => ExpoCrypto.randomUUID().toLowerCase(),

  async sha256(bytes) {
    return new Uint8Array(await ExpoCrypto.digest(ExpoCrypto.CryptoDigestAlgorithm.SHA256, bytes));
  },

  async seal(key, nonce, bytes, associatedData) {
    const sealed = await ExpoCrypto.aesEncryptAsync(
      bytes,
      await ExpoCrypto.AESEncryptionKey.import(key),
      { nonce: { bytes: nonce }, additionalData: associatedData },
    );
    return ownBytes(await sealed.ciphertext({ includeTag: true, encoding: 'bytes' }));
  },

  async open(key, nonce, sealed, associatedData) {
    const bytes = await ExpoCrypto.aesDecryptAsync(
      ExpoCrypto.AESSealedData.fromParts(nonce, sealed, TAG_LENGTH),
      await ExpoCrypto.AESEncryptionKey.import(key),
      { output: 'bytes', additionalData: associatedData },
    );
    // The cipher may ask for more room than it fills, and the module gives all of it.
    return ownBytes(bytes).subarray(0, sealed.length - TAG_LENGTH);
  },
};
