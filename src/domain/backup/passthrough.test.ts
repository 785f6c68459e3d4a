/*
 * Checks how carried data is joined, pruned against a state and laid back over it, and which
 * photos go along. Entries are plain literals, so edit times and blob ids alone decide who wins.
 * The second test feeds one pruned result to both the photo filter and the completed state.
 */
import { expect, it } from 'vitest';
import type { BackupPassthrough } from '../records/cloud-backup-settings';
import {
  EMPTY_PASSTHROUGH,
  joinPassthrough,
  keepPassthrough,
  withPassthrough,
} from './passthrough';
import { carriedPassthroughPhotos, withCarriedPhotos } from './passthrough-photos';

const NOW = '2026-03-01T12:00:00.000Z';
const LATER = '2026-03-01T13:00:00.000Z';
const carrying = (fields: Partial<BackupPassthrough>) => ({ ...EMPTY_PASSTHROUGH, ...fields });
const photo = (key: string, blob = 'a') => ({ key, blobId: blob.repeat(64), sizeBytes: 5 });

it('joins what two backups carry, each part as it was edited last', () => {
  const earlier = carrying({
    keys: { a: 1, b: 1, c: 1 },
    stamps: { b: LATER, c: NOW },
    records: {
      receipts: [{ id: 'r1', userEditedAt: LATER }, 'odd'],
      newList: [1],
    },
    photos: [photo('1.jpg'), photo('2.jpg')],
  });
  const later = carrying({
    keys: { a: 2, b: 2, c: 2 },
    stamps: { b: NOW, c: NOW },
    records: {
      receipts: [{ id: 'r1', userEditedAt: NOW }, 'odd', { id: 'r2' }],
      newList: [1, 2],
    },
    photos: [photo('2.jpg', 'b')],
  });
  // Without stamps, or with equal ones, the later backup wins, so `a` and `c` become 2, while the
  // newer stamp keeps `b` at 1. Photos of the later backup go first, so its blob stays for 2.jpg.
  expect(joinPassthrough(earlier, later)).toEqual({
    keys: { a: 2, b: 1, c: 2 },
    stamps: { b: LATER, c: NOW },
    records: {
      receipts: [{ id: 'r1', userEditedAt: LATER }, 'odd', { id: 'r2' }],
      newList: [1, 2],
    },
    photos: [photo('2.jpg', 'b'), photo('1.jpg')],
  });
});

it('keeps only what the state lacks, and where the photos of both lie', () => {
  const carried = carrying({
    records: {
      receipts: [
        { id: 'r1', userEditedAt: NOW },
        { id: 'r2', imageUri: '/receipts/2.jpg', userEditedAt: LATER },
        { id: 'r3', userEditedAt: NOW },
      ],
    },
    photos: [photo('1.jpg'), photo('2.jpg'), photo('unused.jpg')],
  });
  const state = {
    receipts: [{ id: 'r1', imageUri: '/receipts/1.jpg', userEditedAt: LATER }],
    syncDeletions: { receipts: { r3: LATER } },
  };
  const kept = keepPassthrough(undefined, carried, state);
  // The state has a newer r1, and r3 was deleted after its last edit, so only r2 is still carried.
  expect(kept.records).toEqual({ receipts: [carried.records.receipts?.[1]] });
  const inUse = new Set(['1.jpg', '2.jpg', '3.jpg']);
  // 1.jpg outlives its dropped record, because pruning leaves photos alone.
  expect(carriedPassthroughPhotos(kept, inUse)).toEqual([photo('1.jpg'), photo('2.jpg')]);
  expect(withPassthrough(state, kept).receipts).toHaveLength(2);
});

it('lists carried photos in a new backup only where the vault still holds them', () => {
  const carried = [photo('1.jpg', 'a'), photo('2.jpg', 'b'), photo('../3.jpg', 'a')];
  const inVault = new Set(['a'.repeat(64)]);
  // Without a vault set, blobs count as present; the manifest's own 1.jpg stays, and the key with
  // a parent path is dropped.
  expect(withCarriedPhotos([photo('1.jpg', 'c')], carried)).toEqual([
    photo('1.jpg', 'c'),
    photo('2.jpg', 'b'),
  ]);
  expect(withCarriedPhotos([], carried, inVault)).toEqual([photo('1.jpg', 'a')]);
});
