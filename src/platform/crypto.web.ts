/*
 * Implements the same cryptography with the browser's Web Crypto. Its AES-GCM appends the tag to
 * the ciphertext and expects it there again, so nothing is cut or joined here.
 */
import type { Bytes } from './bytes';
import type { Crypto } from './crypto.types';

const subtle = globalThis.crypto.subtle;

async function importKey(key: Bytes): Promise<CryptoKey> {
  // The false keeps the imported key from being exported again.
  return subtle.importKey('raw', key, 'AES-GCM', false, ['encrypt', 'decrypt']);
}

function parameters(nonce: Bytes, associatedData: Bytes | undefined): AesGcmParams {
  // Counted in bits: 128 are the 16 bytes that the phone's version cuts off.
  const parameters = { name: 'AES-GCM', iv: nonce, tagLength: 128 };
  return associatedData ? { ...parameters, additionalData: associatedData } : parameters;
}

export const crypto: Crypto = {
  randomBytes: (count) => globalThis.crypto.getRandomValues(new Uint8Array(count)),

  randomUuid: () => globalThis.crypto.randomUUID(),

  async sha256(bytes) {
    return new Uint8Array(await subtle.digest('SHA-256', bytes));
  },

  async seal(key, nonce, bytes, associatedData) {
    const algorithm = parameters(nonce, associatedData);
    return new Uint8Array(await subtle.encrypt(algorithm, await importKey(key), bytes));
  },

  async open(key, nonce, sealed, associatedData) {
    const algorithm = parameters(nonce, associatedData);
    return new Uint8Array(await subtle.decrypt(algorithm, await importKey(key), sealed));
  },
};
