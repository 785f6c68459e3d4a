export interface Crypto {
  /** Cryptographically secure random bytes. */
  randomBytes(count: number): Uint8Array<ArrayBuffer>;
  /** A version 4 UUID in lower case. */
  randomUuid(): string;
  sha256(bytes: Uint8Array<ArrayBuffer>): Promise<Uint8Array<ArrayBuffer>>;
  /** AES-256-GCM under a 32-byte key and a 12-byte nonce: the ciphertext, then a 16-byte tag. */
  seal(
    key: Uint8Array<ArrayBuffer>,
    nonce: Uint8Array<ArrayBuffer>,
    bytes: Uint8Array<ArrayBuffer>,
    associatedData?: Uint8Array<ArrayBuffer>,
  ): Promise<Uint8Array<ArrayBuffer>>;
  /** Reverses `seal`. Rejects when the tag does not match: wrong key or damaged bytes. */
  open(
    key: Uint8Array<ArrayBuffer>,
    nonce: Uint8Array<ArrayBuffer>,
    sealed: Uint8Array<ArrayBuffer>,
    associatedData?: Uint8Array<ArrayBuffer>,
  ): Promise<Uint8Array<ArrayBuffer>>;
}
