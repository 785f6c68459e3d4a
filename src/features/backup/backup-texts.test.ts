/*
 * Pins down the wording that the backup screens and settings show for sizes, photos, restores,
 * syncs and the overall status. Each group starts from an unremarkable base object and overrides a
 * few fields, so a row shows just what makes its text differ. Many rows combine two conditions on
 * purpose: they fix which one is named first, and reordering the checks in the texts breaks them.
 */
import { expect, test } from 'vitest';
import type { Restored } from '@/services/backup/restore';
import {
  backupSize,
  backupStatus,
  photoNote,
  restoredText,
  syncAnywayNote,
  syncNote,
} from './backup-texts';

// Sizes count in steps of 1024: 13,400 / 1024 is 13.09, hence 13 KB, and 900 bytes round up from
// 0.88. Exactly 1,048,576 is no longer below a megabyte and switches the unit.
test.each([
  [900, '1 KB'],
  [13_400, '13 KB'],
  [1_048_576, '1.0 MB'],
  [5_242_880, '5.0 MB'],
])('%i bytes are %s', (bytes, text) => {
  expect(backupSize(bytes)).toBe(text);
});

const summary = { listed: 12, uploaded: 3, tooLarge: 0, overQuota: 0, waiting: 0, failed: 0 };

// The number adds up all causes, but only one is named: the photo limit before the size of a
// photo, and that before failed uploads. So 4 over quota and 1 too large make 5, blamed on the
// limit.
test.each([
  [{ failed: 2 }, '2 left out because some uploads failed'],
  [{ failed: 2, tooLarge: 1 }, '3 left out because some are over 8 MB'],
  [{ overQuota: 4, tooLarge: 1 }, '5 left out because the 200 MB photo limit is reached'],
  [{ waiting: 1 }, '1 left out because the 200 MB photo limit is reached'],
])('a backup says why it lacks photos: %j', (missing, text) => {
  const note = photoNote({ summary: { ...summary, ...missing } });
  expect(note).toBe(` 12 photos included. ${text}; they stay on this phone.`);
});

test('a backup says how many photos it has, if any were to be in it', () => {
  expect(photoNote(undefined)).toBe('');
  expect(photoNote({ summary: { ...summary, listed: 1 } })).toBe(' 1 photo included.');
  expect(photoNote({ error: 'Offline', failed: 1 })).toBe(
    ' Photos couldn’t be backed up this time (Offline); the records are saved.',
  );
});

test('a restore counts the photos that came and those that did not', () => {
  // The defaults describe a restore without photos, in which case isFetchedLater has no effect on
  // the text.
  const textOf = (outcome: Partial<Restored>) =>
    restoredText({
      restored: 0,
      failed: 0,
      isFetchedLater: true,
      needsCalendar: false,
      ...outcome,
    });
  // The $ matters: it proves that no sentence about photos or calendars follows.
  expect(textOf({})).toMatch(/kept their changes\.$/);
  expect(textOf({ needsCalendar: true })).toMatch(/ Calendars and alerts don’t come .*\.$/);
  expect(textOf({ restored: 90, failed: 1 })).toMatch(
    / 90 photos restored\. 1 photo couldn’t be downloaded .* by itself, with the next syncs on Wi-Fi\.$/,
  );
  expect(textOf({ failed: 1, isPhoneFull: true })).toMatch(
    / 1 photo didn’t fit: your phone’s storage is full\. Velno fetches /,
  );
  expect(textOf({ failed: 2, isFetchedLater: false })).toMatch(
    / 2 photos couldn’t be .* Restore again to fetch them\.$/,
  );
});

test('a sync speaks up only when it has something to tell', () => {
  // The const assertions keep status and reason as literal types, by which SyncResult tells its
  // variants apart.
  const synced = { status: 'synced', pulled: 2, unreadable: 0, uploaded: true } as const;
  const failed = { status: 'failed', message: 'Couldn’t reach Velno: no connection' } as const;
  const skipped = { status: 'skipped', reason: 'busy' } as const;
  expect(syncNote(null)).toBe('');
  expect(syncNote(skipped)).toBe('');
  expect(syncNote(synced)).toBe('Merged 2 backups from your other devices.');
  expect(syncNote({ ...synced, pulled: 0 })).toBe('Everything is up to date.');
  expect(syncNote(failed)).toBe(
    'Sync is on, but the first sync failed: Couldn’t reach Velno: no connection. It retries when you next open Velno.',
  );

  // The user has asked for this one, and hears of it whatever became of it.
  expect(syncAnywayNote(skipped)).toMatch(/^Sync couldn’t run right now/);
  expect(syncAnywayNote({ ...skipped, reason: 'code_changed' })).toMatch(/Enter the new code/);
  expect(syncAnywayNote({ ...skipped, reason: 'update_required' })).toMatch(/Update the app/);
  expect(syncAnywayNote(failed)).toBe('Sync failed: Couldn’t reach Velno: no connection');
});

/**
 * Counted back from the present, so it reads “30d ago” whenever the tests run and stays well
 * within the year after which syncs pause.
 */
const lastMonth = new Date(Date.now() - 30 * 24 * 3_600_000).toISOString();
const fine = {
  enabled: true,
  autoSync: true,
  lastBackupAt: lastMonth,
  lastBackupSizeBytes: 1,
  lastSyncAt: lastMonth,
};
/**
 * Added to rows with a graver obstacle to show that the streak is then passed over, and to the one
 * without autoSync to show that it wins there.
 */
const failing = { failureStreak: { since: lastMonth, notified: true } };
/**
 * Records kept in passthrough are those this phone can't show. A row below gives one of them a
 * deletedAt, and it isn't counted; two without it make “2 records”.
 */
const carrying = (receipts: unknown[]) => ({ keys: {}, stamps: {}, records: { receipts } });
const pending = '0'.repeat(32);

// Once a backup exists, the line names an obstacle first, then missing photos, then unreadable
// records, and only then the encryption. Being off hides even a changed code. Without a first
// backup, a failure streak has a text of its own.
test.each([
  [{}, {}, 'End-to-end encrypted · last backup 30d ago'],
  [{ enabled: false, codeChanged: true }, {}, 'Off · end-to-end encrypted when on'],
  [{ lastBackupAt: null }, {}, 'Not backed up yet · tap to back up'],
  [{ lastBackupAt: null, ...failing }, {}, 'First backup failed · tap to retry'],
  [{ codeChanged: true, ...failing }, {}, /^Recovery code changed on another device · last backup/],
  [failing, { isSetUp: false }, /^No recovery code on this phone · /],
  [{ newerFormatSeen: 2, ...failing }, {}, /^Update Velno to back up · /],
  [{ autoSync: false, ...failing }, {}, /^Backups are failing · /],
  [{ autoSync: false }, { rotation: { phase: 'checked', pending } }, /^New records wait for /],
  [{ lastSyncAt: '2020-01-01T00:00:00.000Z' }, {}, /^Sync paused · /],
  [
    { failedPhotos: 3 },
    { rotation: { phase: 'checked', pending } },
    /^Save your new recovery code · /,
  ],
  [{ failedPhotos: 12 }, {}, '12 photos aren’t backed up yet · last backup 30d ago'],
  [{ failedPhotos: 1 }, {}, /^1 photo isn’t backed up yet · /],
  [{ passthrough: carrying([]) }, {}, /^End-to-end encrypted · /],
  [{ passthrough: carrying([{ id: 'a', deletedAt: lastMonth }]) }, {}, /^End-to-end encrypted · /],
  [
    { passthrough: carrying([{ id: 'a' }, { id: 'b' }]) },
    {},
    /^2 records can’t be shown on this phone · /,
  ],
] as const)(
  'the settings say first what keeps backups from being made: %j, %j',
  (change, stored, text) => {
    const status = backupStatus(
      { ...fine, ...change },
      { isSetUp: true, rotation: null, ...stored },
    );
    // A string must match in full; a pattern covers only the part that the row is about.
    expect(status).toEqual(typeof text === 'string' ? text : expect.stringMatching(text));
  },
);
