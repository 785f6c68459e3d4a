/*
 * Runs the photo sweep against the test store and checks which photos are still there afterwards.
 * The first test sets the records in memory at odds with the stored ones by making a write fail.
 * The second builds a value from every stored schema that has a photo field, so a new field of
 * that kind is covered without a change here. Both put the photos in place before they sweep, and
 * compare names with what the folder lists.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { ZodType } from 'zod';
import { STORED_DATA, STORED_KEYS } from '@/domain/storage/stored-data';
import { soundValue } from '@/domain/storage/test-values';
import { files } from '@/platform/files';
import { deleteAllPhotos } from '@/services/photos/photo-cleanup';
import { photoUriForKey } from '@/services/photos/photo-files';
import type { StoreState } from '@/store/state';
import { saveNow, useStore } from '@/store/store';
import { LATER, setClock, startFresh, state } from '@/store/test-store';
import { deleteUnnamedPhotos } from './photo-sweep';

startFresh();
beforeEach(deleteAllPhotos);

it('deletes no photo that the records name as they are stored', async () => {
  // Kept from one call of attach to the next: the first saves a new receipt, the later ones save
  // that same receipt with another photo.
  let id: string | undefined;
  const attach = (name: string) => {
    const about = { merchant: 'Deli', amountCents: 900, date: '2026-03-02' };
    const imageUri = photoUriForKey(name);
    id = state().saveReceipt({ id, ...about, category: 'meals', source: 'manual', imageUri });
  };
  const names = ['1-as-taken.jpg', '2-as-stored.jpg', '3-as-changed.jpg'];
  for (const name of names) await files.writeText(photoUriForKey(name), 'a photo');
  attach('1-as-taken.jpg');
  attach('2-as-stored.jpg');
  await saveNow();

  setClock(LATER);
  // The save fails, so memory names the third photo while the stored receipt still names the
  // second. The sweep has to answer null and delete nothing.
  const writing = vi.spyOn(files, 'writeBytes').mockRejectedValue(new Error('No space left'));
  attach('3-as-changed.jpg');
  expect(await deleteUnnamedPhotos()).toBeNull();
  writing.mockRestore();
  // Now the save goes through, and nothing names the second photo any more. The first one stays,
  // though the receipt was given two others since.
  expect(await deleteUnnamedPhotos()).toBe(1);
  expect(await files.list(photoUriForKey(''))).toEqual(['1-as-taken.jpg', '3-as-changed.jpg']);
});

it('deletes no photo that any stored record can name, also a removed one', async () => {
  const photos: string[] = [];
  /** What a schema takes with every field set, and with a photo of its own in each that names one. */
  function withPhotos(key: string, schema: ZodType): unknown {
    return JSON.parse(JSON.stringify(soundValue(schema)), (field, member: unknown) => {
      if (typeof member !== 'string' || !/uri$/i.test(field)) return member;
      // The count in front makes each name unique, also where two records have a field of the same
      // name.
      const name = `${photos.length}-${key}-${field}.jpg`;
      photos.push(name);
      return photoUriForKey(name);
    });
  }

  const deletedRecords: Record<string, [unknown]> = {};
  for (const key of STORED_KEYS) {
    const row = STORED_DATA[key];
    // The schema of one record for a list, or of the whole value. It is false for unchecked data,
    // which the loop then passes over.
    const schema = 'each' in row ? row.each() : row.whole !== 'unchecked' && row.whole();
    const known = photos.length;
    const value = schema && withPhotos(key, schema);
    if (!schema || photos.length === known) continue;
    useStore.setState({ [key]: 'each' in row ? [value] : value });
    // A second call makes new names, so these photos are named by the removed record alone.
    if ('tombstones' in row) deletedRecords[key] = [withPhotos(`removed-${key}`, schema)];
  }
  useStore.setState({ deletedRecords } as Partial<StoreState>);
  for (const name of photos) await files.writeText(photoUriForKey(name), 'a photo');

  setClock(LATER);
  await deleteUnnamedPhotos();
  const kept = new Set(await files.list(photoUriForKey('')));
  // Without this the test would pass with no photo at all, for example if the pattern for field
  // names matched nothing.
  expect(photos.length).toBeGreaterThan(10);
  expect(photos.filter((name) => !kept.has(name))).toEqual([]);
});
