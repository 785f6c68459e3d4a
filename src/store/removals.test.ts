/*
 * Checks what the store notes down when data changes, so that a later merge respects it. Changes
 * made through `changing` must keep removed records from coming back out of an older backup, and
 * must stamp the setting that changed. Store actions whose result should give way to other phones
 * must leave no stamp. Each test starts from the initial state with one record in every list that
 * is tested for removal.
 */
import { beforeEach, expect, it } from 'vitest';
import { toBackupState } from '@/domain/backup/backup-state';
import { syncMergeSnapshots } from '@/domain/merging/sync-merge';
import { STAMPED_SETTINGS, TOMBSTONE_COLLECTIONS } from '@/domain/storage/stored-data';
import { changing } from './create-state';
import { applyBackupMerge } from './merges/apply-merge';
import { initialState, useStore } from './store';

/** Has what makes a record the same in any collection, and points at its like in the others. */
const record = {
  id: 'x',
  receiptId: 'x',
  shiftId: 'x',
  payer: 'Mercy',
  merchantKey: 'uber',
  event: { provider: 'google', externalId: 'e1' },
  status: 'accepted',
  source: 'manual',
  amountCents: 100,
  createdAt: '2026-03-01T00:00:00.000Z',
};

// `true` replaces the whole state, so stamps of an earlier test can't leak in. The lists are
// filled by the plain `setState`, outside `changing`.
beforeEach(() => {
  useStore.setState(initialState, true);
  const lists = [...TOMBSTONE_COLLECTIONS, 'shifts'].map((key) => [key, [record]]);
  useStore.setState(Object.fromEntries(lists));
});

it.each(TOMBSTONE_COLLECTIONS)('what a change leaves out of %s stays away', (collection) => {
  // Taken before the removal, so this backup still holds the record that the merge could bring
  // back.
  const older = toBackupState({ ...useStore.getState() });
  // Shares come and go with an edit of their receipt.
  const edited = [{ ...record, userEditedAt: '2026-03-02T00:00:00.000Z' }];
  const change = { ...(collection === 'allocations' && { receipts: edited }), [collection]: [] };
  changing(useStore.setState)(Object.fromEntries(Object.entries(change)));
  expect(useStore.getState()[collection]).toEqual([]);
  applyBackupMerge((own) => syncMergeSnapshots(own, older));
  expect(useStore.getState()[collection]).toEqual([]);
});

it.each(STAMPED_SETTINGS)('a change of %s is stamped, and nothing else', (setting) => {
  // The value is no real setting: only that it differs from the one before matters.
  changing(useStore.setState)(Object.fromEntries([[setting, { changed: true }]]));
  expect(Object.keys(useStore.getState().settingStamps)).toEqual([setting]);
});

it('what gives way to other phones, or stays on this one, is not stamped', () => {
  const store = useStore.getState();
  store.setCalendarConnection({ calendars: [{ id: 'work', name: 'Work', selected: false }] });
  store.presetFilterRules({ includeKeywords: ['locum'] });
  store.toggleCalendar('work');
  const { filterRules, settingStamps } = useStore.getState();
  // Shows that the preset and the toggle did change the rules, so the missing stamps don't come
  // from calls without effect. The same key is stamped once `setFilterRules` writes it.
  expect(filterRules).toMatchObject({ includeKeywords: ['locum'], calendarIds: ['work'] });
  expect(settingStamps).toEqual({});
  store.setFilterRules({ includeKeywords: ['locum', 'call'] });
  expect(Object.keys(useStore.getState().settingStamps)).toEqual(['filterRules']);
});
