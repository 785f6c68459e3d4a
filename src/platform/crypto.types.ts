import type { Bytes } from './bytes';

export interface Crypto {
  /** Cryptographically secure random bytes. */
  randomBytes(count: number): Bytes;
  /** A version 4 UUID in lower case. */
  randomUuid(): string;
  sha256(bytes: Bytes): Promise<Bytes>;
  /** AES-256-GCM under a 32-byte key and a 12-byte nonce: the ciphertext, then a 16-byte tag. */
  seal(key: Bytes, nonce: Bytes, bytes: Bytes, associatedData?: Bytes): Promise<Bytes>;
  /** Reverses `seal`. Rejects when the tag does not match: wrong key or damaged bytes. */
  open(key: Bytes, nonce: Bytes, sealed: Bytes, associatedData?: Bytes): Promise<Bytes>;
}
