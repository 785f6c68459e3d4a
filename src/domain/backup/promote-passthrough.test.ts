import { describe, expect, it } from 'vitest';
import {
  DEFAULT_CLOUD_BACKUP_SETTINGS,
  type BackupPassthrough,
} from '../records/cloud-backup-settings';
import type { PersistedStateIssue } from '../storage/quarantine';
import { isSnapshotRecord, type Snapshot } from '../values/snapshot';
import type { StateParser } from './passthrough';
import { promoteStoredPassthrough } from './promote-passthrough';

const NOW = '2026-03-01T12:00:00.000Z';
const LATER = '2026-03-01T13:00:00.000Z';
const PHOTOS = 'file:///app/documents/receipts';

/** Stands for this version of the app: it reads receipts with an amount and plain settings. */
const parse: StateParser = (stored) => {
  // A shallow copy, so that replacing receipts below leaves the caller's object alone.
  const state: Record<string, unknown> = isSnapshotRecord(stored) ? { ...stored } : {};
  const issues: PersistedStateIssue[] = [];
  if (Array.isArray(state.receipts)) {
    const isReadable = (entry: unknown) =>
      isSnapshotRecord(entry) && typeof entry.amountCents === 'number';
    // Issues are collected before the filter, so each index is the place in the list as it was
    // handed in.
    state.receipts.forEach((value, index) => {
      if (!isReadable(value)) issues.push({ key: 'receipts', index, message: 'No amount', value });
    });
    state.receipts = state.receipts.filter(isReadable);
  }
  return { state, issues };
};

/**
 * The given state may replace any default above cloudBackup, but not cloudBackup itself, which
 * comes last. By default r1 was edited at NOW, so a carried r1 wins or loses by its own stamp.
 */
function storeWith(passthrough: Partial<BackupPassthrough>, state: Snapshot = {}) {
  return {
    receipts: [{ id: 'r1', amountCents: 100, userEditedAt: NOW }],
    consumedDraftIds: ['d1'],
    settingStamps: { taxHome: NOW },
    deletedRecords: { trips: [{ id: 't1', deletedAt: NOW }] },
    ...state,
    cloudBackup: {
      ...DEFAULT_CLOUD_BACKUP_SETTINGS,
      enabled: true,
      passthrough: { keys: {}, stamps: {}, records: {}, ...passthrough },
    },
  };
}

/**
 * All photos share one blob id, so only their keys tell them apart.
 */
const photo = (key: string) => ({ key, blobId: 'a'.repeat(64), sizeBytes: 5 });

describe('promoteStoredPassthrough', () => {
  // The cases leave at different points. A lone stamp counts as bare, since only keys and records
  // are looked at. The last case is parsed and promoted in full, and gives back the same state
  // because the outcome has the same JSON as what was stored.
  it.each<[string, Snapshot]>([
    ['nothing', { cloudBackup: DEFAULT_CLOUD_BACKUP_SETTINGS }],
    ['no settings at all', {}],
    ['a damaged passthrough', { cloudBackup: { passthrough: { keys: [] } } }],
    ['an empty passthrough', storeWith({ stamps: { newSetting: NOW } })],
    [
      'only what still cannot be read',
      storeWith({
        keys: { newSetting: { a: 1 } },
        stamps: { newSetting: NOW },
        records: { receipts: [{ id: 'r9', amount: '5 EUR' }, 'odd'], newList: [{ id: 'n1' }] },
      }),
    ],
  ])('gives back the very same state when it holds %s', (_case, state) => {
    expect(promoteStoredPassthrough(state, parse)).toBe(state);
  });

  it('moves the records that can be read by now and keeps the others waiting', () => {
    const unreadable = { id: 'r9', amount: '5 EUR', imageUri: `${PHOTOS}/img_9.jpg` };
    const state = storeWith({
      records: {
        receipts: [
          { id: 'r1', amountCents: 200, userEditedAt: LATER },
          { id: 'r2', amountCents: 300, imageUri: `${PHOTOS}/img_2.jpg` },
          { id: 'r3', amountCents: 400, deletedAt: NOW },
          unreadable,
        ],
        consumedDraftIds: ['d1', 'd2'],
      },
      photos: [photo('img_2.jpg'), photo('img_9.jpg'), photo('img_7.jpg'), photo('../img_2.jpg')],
    });
    // Carried r1 wins by its later edit, r2 is new, and r3 goes to deletedRecords beside the trips
    // already there. The photo of r2 stays listed through the promoted receipt and that of r9
    // through the waiting one. Nothing refers to the other two keys, so they go.
    const promoted = promoteStoredPassthrough(state, parse);
    expect(promoted).toEqual({
      ...state,
      receipts: [
        { id: 'r1', amountCents: 200, userEditedAt: LATER },
        { id: 'r2', amountCents: 300, imageUri: `${PHOTOS}/img_2.jpg` },
      ],
      consumedDraftIds: ['d1', 'd2'],
      deletedRecords: {
        trips: state.deletedRecords.trips,
        receipts: [{ id: 'r3', amountCents: 400, deletedAt: NOW }],
      },
      cloudBackup: {
        ...state.cloudBackup,
        passthrough: {
          keys: {},
          stamps: {},
          records: { receipts: [unreadable] },
          photos: [photo('img_2.jpg'), photo('img_9.jpg')],
        },
      },
    });
    expect(promoteStoredPassthrough(promoted, parse)).toBe(promoted);
  });

  it('takes over carried deletions, also when they are all that it holds', () => {
    // The live r1 was edited at NOW and gives way to a deletion at LATER. The deletion of r5 is
    // kept as well, though this store never held that receipt.
    const gone = [
      { id: 'r1', amountCents: 100, deletedAt: LATER, userEditedAt: LATER },
      { id: 'r5', amountCents: 500, deletedAt: LATER, userEditedAt: LATER },
    ];
    const promoted = promoteStoredPassthrough(storeWith({ records: { receipts: gone } }), parse);
    expect(promoted).toMatchObject({ receipts: [], deletedRecords: { receipts: gone } });
  });

  it('adds carried shares to those that are here', () => {
    const share = (id: string) => ({ id, receiptId: 'r1', shiftId: 's1' });
    // The receipt r1 comes from the defaults and the shift s1 is added here, because the merge of
    // shares looks at both lists.
    const state = storeWith(
      { records: { allocations: [share('a2')] } },
      { allocations: [share('a1')], shifts: [{ id: 's1' }] },
    );
    expect(promoteStoredPassthrough(state, parse)).toMatchObject({
      allocations: [share('a1'), share('a2')],
    });
  });

  it('drops carried records that are known here in a later form or were deleted since', () => {
    // The parser can't read this r1, so it would wait on if the later r1 of the store didn't rule
    // it out first. The trip is readable, but its deletion is an hour later than its last update.
    const state = storeWith({
      records: {
        receipts: [{ id: 'r1', amount: 'old', userEditedAt: '2026-02-01T12:00:00.000Z' }],
        trips: [{ id: 't5', updatedAt: NOW }],
      },
    });
    const cloudBackup = { ...state.cloudBackup, syncDeletions: { trips: { t5: LATER } } };
    expect(promoteStoredPassthrough({ ...state, cloudBackup }, parse)).toEqual({
      ...state,
      cloudBackup: { ...cloudBackup, passthrough: { keys: {}, stamps: {}, records: {} } },
    });
  });

  it('replaces a setting of this phone only by a later edit, unless nobody chose it', () => {
    const carried = {
      keys: {
        taxHome: { state: 'NM' },
        taxOptions: { mealMethod: 'actual' },
        calendarAutoAdd: 1,
        homeCurrency: 'CAD',
      },
      stamps: { taxHome: LATER },
    };
    const state = storeWith(carried, {
      taxHome: { state: 'TX' },
      calendarAutoAdd: 2,
      homeCurrency: 'USD',
    });
    // A later stamp replaces taxHome, and taxOptions is missing here, so it is simply filled in.
    // The other two have no stamps: calendarAutoAdd stays as it is, while homeCurrency gives way
    // as a value that nobody chose.
    const promoted = promoteStoredPassthrough(state, parse);
    expect(promoted).toMatchObject({
      taxHome: { state: 'NM' },
      taxOptions: { mealMethod: 'actual' },
      calendarAutoAdd: 2,
      homeCurrency: 'CAD',
      settingStamps: { taxHome: LATER },
    });
    // The refused value is held back, not lost. The stamp of taxHome has moved into settingStamps
    // and no longer waits.
    expect(promoted.cloudBackup.passthrough).toEqual({
      keys: { calendarAutoAdd: 1 },
      stamps: {},
      records: {},
    });
    expect(promoteStoredPassthrough(promoted, parse)).toBe(promoted);
  });
});
