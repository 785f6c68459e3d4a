/*
 * Holds sealing and opening to one fixed example, byte for byte, then changes one input at a time
 * and expects a rejection. Comparing with known bytes also fixes the layout, which a mere round
 * trip would not.
 */
import { describe, expect, it } from 'vitest';
import { crypto } from './crypto';

const hex = (text: string) => new Uint8Array(Buffer.from(text, 'hex'));

describe('crypto', () => {
  // A published AES-256-GCM example, so that files sealed on one device open on any other.
  const key = hex('feffe9928665731c6d6a8f9467308308feffe9928665731c6d6a8f9467308308');
  const nonce = hex('cafebabefacedbaddecaf888');
  const associated = hex('feedfacedeadbeeffeedfacedeadbeefabaddad2');
  const plain = hex(
    'd9313225f88406e5a55909c5aff5269a86a7a9531534f7da2e4c303d8a318a721c3c0c95956809532fcf0e2449a6b525b16aedf5aa0de657ba637b39',
  );
  // 60 bytes of ciphertext, as many as the plain text has, then the tag of 16.
  const sealed = hex(
    '522dc1f099567d07f47f37a32a84427d643a8cdcbfe5c0c97598a2bd2555d1aa8cb08e48590dbb3da7b08b1056828838c5f61e6393ba7a0abcc9f662' +
      '76fc6ece0f4e1768cddf8853bb2d551b',
  );

  it('seals to the ciphertext and the tag, and opens them again', async () => {
    expect(await crypto.seal(key, nonce, plain, associated)).toEqual(sealed);
    expect(await crypto.open(key, nonce, sealed, associated)).toEqual(plain);
  });

  it('refuses damaged bytes, another key and other associated data', async () => {
    // `with` returns a changed copy, so `sealed` stays whole for the later checks. Byte 3 was f0,
    // so zero really differs.
    const damaged = sealed.with(3, 0);
    await expect(crypto.open(key, nonce, damaged, associated)).rejects.toThrow();
    await expect(crypto.open(key.with(0, 0), nonce, sealed, associated)).rejects.toThrow();
    await expect(crypto.open(key, nonce, sealed)).rejects.toThrow();
  });
});
