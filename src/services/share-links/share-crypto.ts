/*
 * Fits the platform's `seal` and `open` to the `ShareCrypto` interface. A key handle is a plain
 * `Uint8Array` here, checked and copied before each use.
 */
import type { ShareCrypto } from '@/domain/share-links/envelope';
import type { Bytes } from '@/platform/bytes';
import { crypto } from '@/platform/crypto';

function keyBytes(handle: unknown): Bytes {
  if (handle instanceof Uint8Array) return new Uint8Array(handle);
  throw new TypeError('share key must be imported first');
}

/** The phone's own encryption, which reads the key anew each time, in the shape of Web Crypto. */
export const deviceShareCrypto: ShareCrypto = {
  randomBytes: crypto.randomBytes,
  subtle: {
    importKey: async (_format, key) => new Uint8Array(key),
    async encrypt({ iv, additionalData }, key, plaintext) {
      const sealed = await crypto.seal(keyBytes(key), iv, plaintext, additionalData);
      // `slice` copies into a buffer of exactly this length; the buffer behind a view could hold
      // more than the sealed bytes.
      return sealed.slice().buffer;
    },
    async decrypt({ iv, additionalData }, key, ciphertext) {
      const opened = await crypto.open(keyBytes(key), iv, ciphertext, additionalData);
      return opened.slice().buffer;
    },
  },
};
