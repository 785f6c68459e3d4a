/*
 * Checks the planners of photo backups on small literals: a vault of 100 bytes, of which a backup
 * may list 90. Uploads, photo order and restores are each called directly, and mostly whole
 * results are compared, so a changed count or order fails too.
 */
import { expect, it } from 'vitest';
import { BACKUP_BLOB_MAX_BYTES } from './backup-photos';
import { inPhotoOrder, planBlobRestore, planBlobUploads } from './photo-plans';

const photo = (key: string, blob = key, sizeBytes = 10) => ({ key, blobId: blob, sizeBytes });
const vault = (usedBytes: number, ...ids: string[]) => ({
  ids: new Set(ids),
  usedBytes,
  quotaBytes: 100,
});

it('uploads each photo once, the first ones first, as far as the vault has room', () => {
  const known = photo('known', 'in vault');
  const first = photo('first', 'a', 60);
  const copy = photo('originals/first', 'a', 60);
  const small = photo('small', 'c', 10);
  const candidates = [
    known,
    first,
    copy,
    first,
    photo('../outside'),
    photo('no-room', 'b', 40),
    photo('originals/no-room', 'b', 40),
    small,
  ];
  // Listed bytes run 10, then 70. No-room would make 110, over 90, while small still fits at 80
  // and fills the vault to exactly 100. The two keys of no-room count as one blob.
  expect(planBlobUploads(candidates, vault(30, 'in vault'))).toEqual({
    upload: [first, small],
    manifest: [known, first, copy, small],
    waiting: 0,
    skipped: { tooLarge: 0, overQuota: 1 },
  });
  // The limit itself still passes, one byte more is too large.
  const sizes = [BACKUP_BLOB_MAX_BYTES, BACKUP_BLOB_MAX_BYTES + 1];
  const large = sizes.map((size) => photo(`p${size}`, `b${size}`, size));
  const plan = planBlobUploads(large, { ...vault(0), quotaBytes: 10 * BACKUP_BLOB_MAX_BYTES });
  expect(plan).toMatchObject({ upload: [large[0]], skipped: { tooLarge: 1, overQuota: 0 } });
});

it('lets the last photos drop out of a full vault, but never what may be nowhere else', () => {
  const papers = photo('papers', 'p', 30);
  const newest = photo('newest', 'n', 30);
  const old = photo('old', 'o', 30);
  // The kept blob takes 30 listed bytes, papers makes 60 and newest 90. Newest waits because 90 +
  // 30 stored bytes exceed 100, yet its share is reserved, so old drops out although the vault
  // holds it.
  const full = vault(90, 'p', 'o', 'k');
  // It is swept out once no backup lists it any more.
  expect(
    planBlobUploads([papers, newest, old], { ...full, kept: [photo('kept', 'k', 30)] }),
  ).toEqual({ upload: [], manifest: [papers], waiting: 1, skipped: { tooLarge: 0, overQuota: 1 } });
  // Without the old blob, 60 + 30 stored bytes fit.
  const swept = vault(60, 'p', 'k');
  expect(
    planBlobUploads([papers, newest, old], { ...swept, kept: [photo('kept', 'k', 30)] }),
  ).toEqual({
    upload: [newest],
    manifest: [papers, newest],
    waiting: 0,
    skipped: { tooLarge: 0, overQuota: 1 },
  });

  const receipts = [
    { date: '2025-01-01' },
    { date: '2026-01-01' },
    { date: '2027-01-01', deletedAt: 'x' },
  ];
  // Entries are compared because toEqual ignores the order of an object's keys. The deleted
  // receipt comes last despite its date.
  const ordered = inPhotoOrder({ receipts, credentials: [] });
  expect(Object.entries(ordered)).toEqual([
    ['credentials', []],
    ['receipts', [receipts[1], receipts[0], receipts[2]]],
  ]);
});

it('fetches only what is in use and not here, each blob once', () => {
  const manifest = [
    photo('a', 'x'),
    photo('here', 'y'),
    photo('unused', 'z'),
    photo('originals/a', 'x'),
    photo('../../b', 'x'),
  ];
  const keys = {
    referencedKeys: new Set(['a', 'originals/a', 'here', '../../b']),
    presentKeys: new Set(['here']),
  };
  expect(planBlobRestore(manifest, keys)).toEqual([
    { blobId: 'x', sizeBytes: 10, keys: ['a', 'originals/a'] },
  ]);
});
