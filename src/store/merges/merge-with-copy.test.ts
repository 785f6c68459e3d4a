/*
 * Checks that a merge of picked data leaves behind one sealed copy of exactly what was there
 * before, or changes nothing at all. The `merge` helper puts a hook into the writing of the copy,
 * so that a test can edit the data or change the session at the very moment when `mergeWithCopy`
 * has to notice it. The last test covers the reading side: which texts count as a store file, and
 * what a merge takes from one.
 */
import { expect, test, vi } from 'vitest';
import { toBackupState } from '@/domain/backup/backup-state';
import {
  parseStoreFile,
  planStoreFileMerge,
  readStoreFile,
  storeFileMergeChanges,
} from '@/domain/backup/store-file';
import { mergeSnapshots } from '@/domain/merging/merge-snapshots';
import { files } from '@/platform/files';
import { listSetAsideStores, readSetAsideStore } from '../sealed-file/set-aside';
import { sessionTest } from '../still-wanted';
import { hotel, NOW, startFresh, state } from '../test-store';
import { mergeWithCopy } from './merge-with-copy';

startFresh();

/**
 * Kept from before the spy is set, as the mock calls it for the real write; `files.writeBytes`
 * would lead back into the mock.
 */
const { writeBytes } = files;

/** Merges what another phone has, while `meanwhile` goes on with every copy that is written. */
async function merge(meanwhile: () => void = () => {}) {
  const incoming = { receipts: [{ ...state().receipts[0], id: 'other' }] };
  vi.spyOn(files, 'writeBytes').mockImplementation(async (uri, bytes) => {
    if (uri.includes('before-merge')) meanwhile();
    await writeBytes(uri, bytes);
  });
  const take = (own: object) => mergeSnapshots({ ...own }, incoming).state;
  return mergeWithCopy(take, { issues: [] }, sessionTest());
}

function readText(text: string) {
  const file = parseStoreFile(text);
  if (!file.ok) throw new Error(file.error);
  return readStoreFile(file.value, NOW);
}

const edit = () => void state().saveReceipt({ ...hotel, merchant: 'Meanwhile' });

test('the copy holds all from before the merge, also what came in while it was written', async () => {
  state().saveReceipt(hotel);
  let edits = 1;
  // The edit happens during the first copy only: `edits` is 1, then 0. So the first attempt finds
  // other data than it copied and drops its copy, and the second one goes through.
  const merged = await merge(() => edits-- > 0 && edit());
  if (!merged.ok) throw new Error(merged.error);
  expect(state().receipts).toHaveLength(3);

  const copies = await listSetAsideStores();
  expect(copies.map(({ name }) => name)).toEqual([merged.value.copy]);
  const text = await readSetAsideStore(merged.value.copy);
  const read = readText(text.ok ? text.value : '');
  // The copy has the hotel and the receipt from meanwhile, but not the third one, which came with
  // the merge.
  expect(read.state.receipts).toHaveLength(2);
  // The merge only added to the data, so merging the copy back in has nothing to change.
  expect(storeFileMergeChanges(planStoreFileMerge({ ...state() }, read))).toBe(false);
});

const signInAnew = () =>
  state().setSession({ userId: 'new', email: '', provider: 'local', signedInAt: NOW });

// `edit` runs with every copy, so all three attempts find changed data and the answer is "held". A
// new session makes `isWanted` false, which ends it at the next attempt.
test.each([
  ['the data never rests', 'held', edit],
  ['everything was deleted meanwhile', 'signed-out', signInAnew],
])('when %s, nothing is merged and no copy stays', async (_, error, meanwhile) => {
  const before = await listSetAsideStores();
  state().saveReceipt(hotel);
  expect(await merge(meanwhile)).toEqual({ ok: false, error });
  expect(state().receipts.some(({ id }) => id === 'other')).toBe(false);
  expect(await listSetAsideStores()).toEqual(before);
});

test('a store file is taken as a load would take it', () => {
  // In turn: nothing, a text that breaks off, a list, no state, a list as the state, and a version
  // that isn't whole.
  for (const text of ['', '{"state":{', '[]', '{}', '{"state":[]}', '{"state":{},"version":1.5}']) {
    expect(parseStoreFile(text).ok).toBe(false);
  }
  const old = { id: 'gone', ...hotel, userEditedAt: '2025-09-01T00:00:00.000Z' };
  state().saveReceipt(hotel);
  const [receipt] = state().receipts;
  const deletedAt = '2025-10-01T00:00:00.000Z';
  const stored = {
    receipts: [receipt, { id: 'bad' }],
    deletedRecords: { receipts: [{ ...receipt, ...old, deletedAt, userEditedAt: deletedAt }] },
  };
  const read = readText(JSON.stringify({ state: stored }));
  expect(read.quarantined).toMatchObject([{ key: 'receipts', index: 1 }]);
  // The tombstone has served its time, and still keeps the receipt from coming back.
  expect(read.state.receipts).toEqual([receipt]);
  // This phone still has the receipt that the file deleted. Its last edit is from September 1 and
  // the deletion from October 1, so the deletion wins.
  const own = { ...state(), receipts: [{ ...receipt!, ...old }] };
  const merged = mergeSnapshots(toBackupState(own), read.state);
  expect(merged.state.receipts).toEqual([receipt]);
  const plan = planStoreFileMerge(own, read);
  expect(plan.quarantined).toHaveLength(1);
  // A broken record that is already set aside here isn't planned again, so taking the same file
  // twice doesn't double it.
  const known = { ...own, quarantinedRecords: [...plan.quarantined] };
  expect(planStoreFileMerge(known, read).quarantined).toEqual([]);
});
