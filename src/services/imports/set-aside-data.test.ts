/*
 * Checks the ways to get older data back: restoring a copy whole, merging one and undoing that,
 * and picking an encrypted file. The tests change the shared store, put its data aside with
 * `keepCopy`, and then look at what a restore or merge leaves in the store. A restore puts the
 * data it replaces aside in turn, so the newest copy can be restored next.
 */
import { expect, test, vi } from 'vitest';
import { STORE_FILE_IMPORT_MAX_BYTES } from '@/domain/backup/store-file';
import { nowIso } from '@/platform/clock';
import { filePicker } from '@/platform/file-picker';
import { files } from '@/platform/files';
import { listSetAsideStores, setAsideStoreCopy } from '@/store/sealed-file/set-aside';
import { saveNow } from '@/store/store';
import { storedText } from '@/store/stored-text';
import { hotel, LATER, setClock, startFresh, state } from '@/store/test-store';
import {
  pickEncryptedDataMerge,
  prepareSetAsideMerge,
  restoreSetAside,
  undoStoreFileMerge,
} from './set-aside-data';

startFresh();

/** Puts a copy of the present data aside, and gives its name. */
async function keepCopy(): Promise<string> {
  const text = new TextDecoder().decode(storedText(state()));
  const copy = await setAsideStoreCopy(text, nowIso());
  if (!copy.ok) throw new Error(copy.error);
  return copy.value;
}

test('a backup that was set up since goes on when older data is restored', async () => {
  const carried = { keys: { later: 1 }, stamps: {}, records: {} };
  state().setCloudBackup({ passthrough: carried, codeChanged: true });
  const copy = await keepCopy();
  setClock(LATER);
  state().saveReceipt(hotel);
  const { codeChanged: _old, ...present } = state().cloudBackup;
  const settings = { ...present, enabled: true, lastBackupAt: LATER, syncedBackupIds: ['b'] };
  // Emptied here, so that a `passthrough` found after the restore can have come from the copy
  // alone.
  state().setCloudBackup({ ...settings, passthrough: undefined, codeChanged: undefined });
  await saveNow();

  expect(await restoreSetAside(copy)).toBe('restored');
  expect(state().receipts).toEqual([]);
  // The present backup settings stay and just `passthrough` comes from the copy. Its `codeChanged:
  // true` must not return: `toEqual` overlooks an undefined property, but not that one.
  expect(state().cloudBackup).toEqual({ ...settings, passthrough: carried });
  // A restore uses its copy up, so the same name is not found again.
  expect(await restoreSetAside(copy)).toBe('missing');

  // What was in use is a copy now, and comes back the same way.
  const [newest] = await listSetAsideStores();
  expect(await restoreSetAside(newest!.name)).toBe('restored');
  expect(state().receipts).toHaveLength(1);
});

test('an undo brings back the data from before the merge, and keeps what was merged', async () => {
  state().saveReceipt(hotel);
  const copy = await keepCopy();
  state().deleteReceipt(state().receipts[0]!.id);
  state().saveReceipt({ ...hotel, merchant: 'Mine' });
  const merchants = () => state().receipts.map(({ merchant }) => merchant);

  const prepared = await prepareSetAsideMerge(copy);
  // It was deleted after the copy was made.
  expect(prepared).toMatchObject({ ok: true, value: { changes: false } });
  if (!prepared.ok) throw new Error(prepared.error);
  setClock('2026-03-05T16:00:00.000Z');
  const merged = await prepared.value.apply();
  if (!merged.ok) throw new Error(merged.error);
  // Saved between merge and undo, so it belongs to neither the data from before nor the copy that
  // was merged. The undo has to drop it from the store, yet keep it in the copy that it sets
  // aside.
  state().saveReceipt({ ...hotel, merchant: 'Later' });
  expect(await undoStoreFileMerge(merged.value)).toBe('restored');
  expect(merchants()).toEqual(['Mine']);
  const [newest] = await listSetAsideStores();
  expect(await restoreSetAside(newest!.name)).toBe('restored');
  expect(merchants()).toContain('Later');
});

test('a merge that only removes what was deleted since changes something, too', async () => {
  state().saveReceipt(hotel);
  const older = await keepCopy();
  setClock(LATER);
  state().deleteReceipt(state().receipts[0]!.id);
  const newer = await keepCopy();
  await saveNow();
  // Back to one receipt, while `newer` knows of its deletion. Merging that copy adds nothing and
  // takes the count from 1 to 0, which must still count as a change.
  expect(await restoreSetAside(older)).toBe('restored');
  expect(state().receipts).toHaveLength(1);

  const prepared = await prepareSetAsideMerge(newer);
  expect(prepared).toMatchObject({ ok: true, value: { changes: true } });
  if (prepared.ok) await prepared.value.apply();
  expect(state().receipts).toEqual([]);
});

/** What the phone has sealed, as the user would have saved it elsewhere. */
async function sealed(text: string) {
  // Seals whatever text it is given, so a test can get a file that opens properly but holds no
  // valid store.
  const copy = await setAsideStoreCopy(text, nowIso());
  return files.readBytes(`${files.documentDirectory}${copy.ok && copy.value}.enc`);
}

// Each case gets one step further: the first is refused by its size, the second can't be opened
// because it is plain text, and the third opens but its `state` is a list.
test.each([
  ['too-large', async () => new Uint8Array(), STORE_FILE_IMPORT_MAX_BYTES + 1],
  ['unreadable', async () => new TextEncoder().encode('{"formatVersion":2}'), 1],
  ['not-a-store', () => sealed('{"state":[]}'), 1],
])('a picked file can be %s', async (error, content, size) => {
  const bytes = await content();
  const release = vi.fn(async () => {});
  // The size is stated apart from the bytes, so the too-large case needs no large content.
  const file = { size, read: async () => bytes, release };
  vi.spyOn(filePicker, 'pickSingleFile').mockResolvedValue(file);
  expect(await pickEncryptedDataMerge()).toEqual({ ok: false, error });
  expect(release).toHaveBeenCalled();
});
