/*
 * Checks that sealed backups and photos can still be opened, and that opening gives null when the
 * key, the id or any byte differs. Bytes sealed earlier are opened with keys derived from a fixed
 * secret, then fresh ones are sealed, altered and tried again. The last test covers the stored
 * secret itself.
 */
import { expect, it } from 'vitest';
import { secureItems } from '@/platform/secure-items';
import { loadRecoverySecret, newRecoverySecret, saveRecoverySecret } from './recovery-secret';
import {
  blobIdOf,
  deriveBackupKeys,
  openBackup,
  openBlob,
  sealBackup,
  sealBlob,
  sealedBlobSize,
} from './sealing';

const TEXT = '{"receipts":["Café"]}';
const PHOTO = Uint8Array.of(1, 2, 3);
const ZEROS = new Uint8Array(16);
/**
 * Sealing draws a new nonce each time, so these bytes can't be made again for comparison; they can
 * only be opened.
 */
const SEALED = 'b4nbRUtBMBguzIsadUkOq1preZocasCd9rRz8ljFLDHKfoCeFnc/kBQG/l2dJhSq40VE5BaGI21ebQ==';
const SEALED_PHOTO = 'ABEiM0RVZneImaq7GBDe4MLyFJLcQEKvrAXBbr/V0Q==';

it('opens a backup that was sealed by the first version', async () => {
  // No later version may change any of this: it would open no backup made before.
  const { key, vaultToken } = await deriveBackupKeys(ZEROS);
  expect(vaultToken).toBe('d9755b01a445ebae1a0b17149e5a75162cd74c9c6f1940bae32d5d27c4ca643e');
  const id = 'a36e67e4aaa587c8ce6041b9d572922a25722757774fff0990bed45708354d3b';
  expect(await blobIdOf(key, PHOTO)).toBe(id);
  const bytesOf = (base64: string) => Uint8Array.from(Buffer.from(base64, 'base64'));
  expect(await openBackup(key, bytesOf(SEALED))).toBe(TEXT);
  expect(await openBlob(key, id, bytesOf(SEALED_PHOTO))).toEqual(PHOTO);
});

it('opens nothing that was changed, cut short or sealed for something else', async () => {
  const { key } = await deriveBackupKeys(ZEROS);
  const { key: otherKey } = await deriveBackupKeys(newRecoverySecret());
  const sealed = await sealBackup(key, new TextEncoder().encode(TEXT));
  expect(await openBackup(otherKey, sealed)).toBe(null);
  // 0 and 5 fall short of the 28 bytes of nonce and tag; one byte less than the whole fails only
  // in decryption.
  for (const length of [0, 5, sealed.length - 1]) {
    expect(await openBackup(key, sealed.slice(0, length))).toBe(null);
  }
  expect(await openBackup(key, sealed.with(20, sealed[20]! ^ 1))).toBe(null);

  const id = await blobIdOf(key, PHOTO);
  const blob = await sealBlob(key, id, PHOTO);
  // 12 bytes of nonce, 3 of photo and 16 of tag make 31.
  expect(blob).toHaveLength(sealedBlobSize(PHOTO.length));
  expect(await openBlob(key, id, blob)).toEqual(PHOTO);
  expect(await openBlob(key, 'f'.repeat(64), blob)).toBe(null);
});

it('takes no damaged secret for one', async () => {
  expect(await loadRecoverySecret()).toBe(null);
  await saveRecoverySecret(ZEROS);
  expect(await loadRecoverySecret()).toEqual(ZEROS);
  // The first is hex but too short; the second has the right 32 characters, but not all are hex.
  for (const damaged of ['abcdef', 'abcdefghijklmnopqrstuvwxyz012345']) {
    await secureItems.set('velno.backup.secret.v1', damaged, 'afterFirstUnlockThisDeviceOnly');
    expect(await loadRecoverySecret()).toBe(null);
  }
});
