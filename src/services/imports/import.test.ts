/*
 * Takes exports through the whole round trip: a replaced share sheet catches the file, a replaced
 * picker hands the same bytes back, and the store, the photos and the set-aside copies are
 * compared afterwards. Most tests export the seeded data, empty the phone, then preview and apply.
 * The variable that holds the shared bytes links the two halves, so an export has to come before a
 * preview unless the test fills it itself.
 */
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { receiptOf } from '@/domain/receipts/test-records';
import { assignmentOf, shiftOf } from '@/domain/shifts/test-records';
import type { Bytes } from '@/platform/bytes';
import { filePicker } from '@/platform/file-picker';
import { files } from '@/platform/files';
import { shareSheet } from '@/platform/share-sheet';
import { listSetAsideStores } from '@/store/sealed-file/set-aside';
import { initialState, rereadStoredState, saveNow, useStore } from '@/store/store';
import { setClock, startFresh, state } from '@/store/test-store';
import { exportAllData, exportAllDataWithPhotos } from '../exports/export-data';
import { deleteAllPhotos, photoKeys } from '../photos/photo-cleanup';
import { PHOTO_FOLDER } from '../photos/photo-files';
import { readPhotoBytesByKey } from '../photos/read-photo';
import { restorePhoto } from '../photos/store-photo';
import { describeImportError } from './import-errors';
import { pickImportFile } from './import-file';
import { discardImportUndo, loadImportUndo, undoLastImport } from './import-undo';

startFresh();

const session = (signedInAt: string) =>
  ({ userId: 'a', email: '', provider: 'local', signedInAt }) as const;
/**
 * Different seeds give different bytes, by which photos can be told apart and found inside a zip.
 * At index 100, seed 3 gives 300 & 255 = 44.
 */
const photo = (seed: number) => Uint8Array.from({ length: 300 }, (_, at) => (at * seed) & 255);

/** The file that was shared last, which is also the one that the user picks. */
let shared: Bytes;
/** Changes the bytes that are read of it. */
let damage: (file: Bytes) => void;

beforeEach(async () => {
  // Takes away the failing disks and free-space figures of earlier tests. It must run before the
  // spies below are set, or it would remove them too.
  vi.restoreAllMocks();
  damage = () => {};
  vi.spyOn(shareSheet, 'shareFile').mockImplementation(async (uri) => {
    // Keeps the bytes, not the address, so that a later pick doesn't depend on the file still
    // being there.
    shared = await files.readBytes(uri);
  });
  vi.spyOn(filePicker, 'pickSingleFile').mockImplementation(async () => {
    // A copy, so that damage spoils one pick and not the shared file.
    const file = shared.slice();
    damage(file);
    return {
      name: 'velno-export-2026-03-02.zip',
      size: file.length,
      read: async (from, length) => file.slice(from, from + length),
      release: async () => {},
    };
  });
  // The undo note and the photos are kept outside the store, so setting its state doesn't clear
  // them.
  await discardImportUndo();
  await deleteAllPhotos();
  useStore.setState({
    session: session('2026-01-01T00:00:00.000Z'),
    assignments: [assignmentOf('block')],
    shifts: [shiftOf('night', '2026-03-06 19:00', '2026-03-07 07:00', { assignmentId: 'block' })],
    receipts: ['a', 'b', 'gone'].map((id) =>
      // As a record that came from another phone has it.
      receiptOf({ id, imageUri: `file:///another/phone/receipts/${id}.jpg` }),
    ),
    taxHome: { state: 'MN', address: 'Duluth' },
  });
  // Only two of the three receipts get a photo; the third stands for one whose file is lost.
  await restorePhoto('a.jpg', photo(3));
  await restorePhoto('b.jpg', photo(7));
});

async function startOnEmptyPhone(): Promise<void> {
  await deleteAllPhotos();
  // Replaces the whole state, where a plain setState would leave the old records in place. The
  // later sign-in makes it another session.
  useStore.setState({ ...initialState, session: session('2026-02-01T00:00:00.000Z') }, true);
}

async function preview() {
  const picked = await pickImportFile();
  if (!picked.ok || !picked.preview) throw new Error(picked.ok ? 'cancelled' : picked.error);
  return picked.preview;
}

test('all records and photos come back on an empty phone, and none changes where they are', async () => {
  const before = state();
  expect(await exportAllDataWithPhotos()).toEqual({ photos: 2, missing: 1 });
  const again = await preview();
  expect(again).toMatchObject({ photos: 0, missingPhotos: 1, quarantined: 0 });
  expect(again.summary.totals).toMatchObject({ added: 0, updated: 0, keptBoth: 0 });

  await startOnEmptyPhone();
  const { apply, photos, summary } = await preview();
  // One assignment, one shift and three receipts make five; the tax home isn't counted.
  expect([summary.totals.added, photos]).toEqual([5, 2]);
  expect(await apply()).toEqual({ ok: true, photosRestored: 2, photosSkipped: 0 });
  const { assignments, receipts, shifts, taxHome } = state();
  expect({ assignments, shifts, taxHome }).toEqual({
    assignments: before.assignments,
    shifts: before.shifts,
    taxHome: before.taxHome,
  });
  // Even the receipt without a photo now points at this phone's folder, so a photo that comes
  // later will be found.
  expect(receipts.map(({ imageUri }) => imageUri)).toEqual(
    ['a', 'b', 'gone'].map((id) => `${PHOTO_FOLDER}${id}.jpg`),
  );
  expect(await readPhotoBytesByKey('a.jpg')).toEqual(photo(3));
});

test('photos that come after the records are shown by them', async () => {
  await exportAllData();
  const records = shared;
  await exportAllDataWithPhotos();
  const zip = shared;
  await startOnEmptyPhone();
  // The first file has records only. Its addresses must already be rewritten then, because the
  // second brings photos for records that are here.
  for (const file of [records, zip]) {
    shared = file;
    expect(await (await preview()).apply()).toMatchObject({ ok: true });
    expect(state().receipts.map(({ imageUri }) => imageUri)).toEqual(
      ['a', 'b', 'gone'].map((id) => `${PHOTO_FOLDER}${id}.jpg`),
    );
  }
  expect(await readPhotoBytesByKey('a.jpg')).toEqual(photo(3));
});

describe('an import', () => {
  it('is undone as long as nothing that it brought was changed', async () => {
    useStore.setState({ overdueNoticeIds: ['there'] });
    await exportAllData();
    await startOnEmptyPhone();
    const trip = { date: '2026-03-01', from: 'A', to: 'B', purpose: 'Shift', roundTrip: true };
    // Entered before the import, so undoing must leave it alone.
    state().saveTrip({ ...trip, miles: 9 });
    const before = state();
    expect(await (await preview()).apply()).toMatchObject({ ok: true });
    expect(state().receipts).toHaveLength(3);

    // Neither a restart nor what the app notes by itself stands in the way.
    await saveNow();
    // Rereading makes new objects of equal values, so the undo has to compare by fingerprint and
    // not by identity.
    await rereadStoredState();
    useStore.setState({ overdueNoticeIds: ['there', 'block'] });
    expect(await undoLastImport()).toEqual({ ok: true });
    expect(state().overdueNoticeIds).toContain('block');
    const { receipts, shifts, taxHome, trips } = state();
    expect({ receipts, shifts, taxHome, trips }).toEqual({
      receipts: [],
      shifts: [],
      taxHome: before.taxHome,
      trips: before.trips,
    });
    // The first undo discarded its note, which leaves nothing to take back.
    expect(await undoLastImport()).toEqual({ ok: false, error: 'no_import' });
  });

  it.each([
    [
      'a trip is entered for its shift',
      () => {
        // The file brings no trip, but this one names an imported shift, and undoing would leave
        // it pointing at nothing.
        const trip = { date: '2026-03-01', from: 'A', to: 'B', purpose: 'Shift', roundTrip: true };
        state().saveTrip({ ...trip, miles: 9, shiftId: 'night' });
      },
    ],
    [
      'a reminder is sent for its invoice',
      () => {
        // The test doesn't choose the invoice's id, so it is read from the imported assignment.
        const [invoiceId = ''] = state().assignments[0]!.invoices!.map(({ id }) => id);
        state().logInvoiceContact({ invoiceId, kind: 'reminder', subject: 'Due' });
      },
    ],
  ])('stays once %s', async (_, build) => {
    state().saveInvoice('block', {
      amountCents: 90_000,
      sentOn: '2026-03-01',
      dueOn: '2026-03-31',
    });
    await exportAllData();
    await startOnEmptyPhone();
    await (await preview()).apply();
    build();
    expect(await undoLastImport()).toEqual({ ok: false, error: 'changed_since_import' });
    expect(state()).toMatchObject({ assignments: [{ id: 'block' }], shifts: [{ id: 'night' }] });
  });

  it('leaves a copy to be restored after an edit, in the place of the last one', async () => {
    await exportAllData();
    await startOnEmptyPhone();
    // Copies of earlier tests may still be there, as the setup discards only the note. The count
    // at the end is therefore relative.
    const others = (await listSetAsideStores()).length;
    await (await preview()).apply();
    const first = await loadImportUndo();
    state().deleteReceipt('a');
    expect(await undoLastImport()).toEqual({ ok: false, error: 'changed_since_import' });

    // What brings no news leaves the way back.
    await (await preview()).apply();
    // This import changed no values, so its own copy was removed and the first note stayed.
    expect(await loadImportUndo()).toEqual(first);
    setClock('2026-03-02T18:00:00.000Z');
    // Empties the list without deleteReceipt, so that the next import has receipts to bring again.
    useStore.setState({ receipts: [] });
    await (await preview()).apply();
    expect(await loadImportUndo()).not.toEqual(first);
    // The third import's copy is the one that is left: the first went when the new note was
    // written, the second at once.
    expect(await listSetAsideStores()).toHaveLength(others + 1);
  });

  it('goes without the photos that are damaged', async () => {
    await exportAllDataWithPhotos();
    await startOnEmptyPhone();
    damage = (file) => {
      // Finds the photo by its plain bytes, which works only while the zip holds it uncompressed.
      // Flipping the lowest bit of the sixth byte turns 35 into 34.
      const at = Buffer.from(file).indexOf(photo(7));
      file[at + 5]! ^= 1;
    };
    const imported = await (await preview()).apply();
    // The skipped one is b.jpg. The receipt without a photo doesn't count, since the zip has no
    // entry for it.
    expect(imported).toEqual({ ok: true, photosRestored: 1, photosSkipped: 1 });
    expect(await photoKeys()).toEqual(['a.jpg']);
    expect(state().receipts).toHaveLength(3);
  });

  it('leaves a photo out that is too large, and needs no space for it', async () => {
    await restorePhoto('gone.jpg', new Uint8Array(26 * 1024 * 1024));
    await exportAllDataWithPhotos();
    await startOnEmptyPhone();
    const { apply, photos } = await preview();
    expect(photos).toBe(2);
    // Enough for the reserve of 20 MB and the small data. Were the 26 MB photo counted, over 46 MB
    // would be needed and the import refused.
    vi.spyOn(files, 'freeSpace').mockResolvedValueOnce(22 * 1024 * 1024);
    expect(await apply()).toEqual({ ok: true, photosRestored: 2, photosSkipped: 1 });
  });

  it('is not said to have been made where its data couldn’t be saved', async () => {
    await exportAllData();
    await startOnEmptyPhone();
    // Taken before the spy is set; read afterwards, it would be the replacement, which would then
    // call itself.
    const { writeBytes } = files;
    const write = vi.spyOn(files, 'writeBytes').mockImplementation(async (uri, bytes) => {
      // Fails for the state file but not for the copy made before the merge, whose address also
      // has before-merge in it. The import thus succeeds in memory and only saving it fails.
      if (/velno-state(?!.*before-merge)/.test(uri)) throw new Error('No space left on device');
      await writeBytes(uri, bytes);
    });
    expect(await (await preview()).apply()).toMatchObject({ ok: true });
    // The note is written only after a successful save, so none exists here.
    expect(await loadImportUndo()).toBeNull();
    write.mockRestore();
    expect(await saveNow()).toBe(true);
  });

  it('changes nothing when the phone is too full, or when it fails', async () => {
    await exportAllDataWithPhotos();
    await startOnEmptyPhone();
    const before = state();
    const { apply } = await preview();
    // Less than the reserve alone, so the size of the export doesn't matter.
    vi.spyOn(files, 'freeSpace').mockResolvedValueOnce(5 * 1024 * 1024);
    const refused = await apply();
    expect(refused).toMatchObject({ ok: false, error: 'no_space' });
    // Narrows the type: describeImportError doesn't take the refusals of a merge.
    if (refused.ok || refused.error !== 'no_space') throw new Error('unexpected');
    expect(describeImportError(refused)).toMatch(
      /^This import needs \d+ MB, and this device has 5 MB free\./,
    );

    const { writeBytes } = files;
    vi.spyOn(files, 'writeBytes').mockImplementation(async (uri, bytes) => {
      // Now the copy fails, without which no merge is made. The same preview is applied again, so
      // a refusal mustn't use it up.
      if (uri.includes('before-merge')) throw new Error('No space left on device');
      await writeBytes(uri, bytes);
    });
    expect(await apply()).toEqual({ ok: false, error: 'unsaved' });
    // Photos are written before the merge, so an empty list shows that they were removed again.
    expect(await photoKeys()).toEqual([]);
    // Compares identity: the state wasn't even replaced by an equal one.
    expect(state()).toBe(before);
    expect(await loadImportUndo()).toBeNull();
  });

  it('brings nothing into an app whose data was deleted meanwhile', async () => {
    await exportAllDataWithPhotos();
    const { apply } = await preview();
    // The session changes between preview and apply, and the import belongs to the one in which
    // the file was picked.
    await startOnEmptyPhone();
    expect(await apply()).toEqual({ ok: false, error: 'signed-out' });
    expect(state().receipts).toEqual([]);
    expect(await photoKeys()).toEqual([]);
  });
});

// All are refused at picking, before there is a preview. The last two differ only in the version:
// 2 is known, so its missing records count as damage, while 4 is turned away for its number.
test.each([
  ['a text', 'Dear Sir', 'not_json'],
  ['another program’s data', '{"receipts":[]}', 'not_an_export'],
  ['an export that was cut', '{"format":"velno-export","version":2}', 'damaged'],
  ['a later version’s export', '{"format":"velno-export","version":4}', 'newer_format'],
])('%s is refused', async (_, text, error) => {
  shared = new TextEncoder().encode(text);
  expect(await pickImportFile()).toEqual({ ok: false, error });
});
