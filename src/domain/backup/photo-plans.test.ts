import { expect, it } from 'vitest';
import { BACKUP_BLOB_MAX_BYTES } from './backup-photos';
import { planBlobRestore, planBlobUploads } from './photo-plans';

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
  expect(planBlobUploads(candidates, vault(30, 'in vault'))).toEqual({
    upload: [first, small],
    manifest: [known, first, copy, small],
    skipped: { tooLarge: 0, overQuota: 1 },
  });
  // What lies there takes no room.
  expect(planBlobUploads([known], vault(200, 'in vault')).manifest).toEqual([known]);
  const sizes = [BACKUP_BLOB_MAX_BYTES, BACKUP_BLOB_MAX_BYTES + 1];
  const large = sizes.map((size) => photo(`p${size}`, `b${size}`, size));
  const plan = planBlobUploads(large, { ...vault(0), quotaBytes: 10 * BACKUP_BLOB_MAX_BYTES });
  expect(plan).toMatchObject({ upload: [large[0]], skipped: { tooLarge: 1, overQuota: 0 } });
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
