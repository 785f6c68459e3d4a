/*
 * Runs plain values through backup reading, the quarantine of unreadable entries, the pruning of
 * remembered deletions and the choice of backups to merge. Nothing is mocked and the time is
 * passed in as a constant, so each test stands alone. The cases sit mostly at the edges: format
 * gates, full lists and the exact end of the year.
 */
import { describe, expect, it, test } from 'vitest';
import { isBeyondSyncHorizon, pruneSyncDeletions } from '../merging/sync-deletions';
import { MAX_QUARANTINED_RECORDS } from '../storage/quarantine';
import { readBackupPayload, readBackupPayloadState } from './backup-payload';
import { quarantineBackupIssues } from './quarantine-issues';
import { rememberBackups, unseenBackups } from './seen-backups';

const NOW = '2026-03-01T12:00:00.000Z';

describe('a backup', () => {
  const payload = { createdAt: NOW, state: {} };
  // The third row has neither time nor state, yet gives 'newer_format': the envelope is judged
  // before the whole payload is parsed.
  it.each([
    ['of this format', { ...payload, formatVersion: 1 }, true, undefined],
    ['that older readers may read', { ...payload, formatVersion: 2, minReaderVersion: 1 }, true],
    ['for newer readers', { formatVersion: 2 }, false, 'newer_format'],
    ['without a state', { formatVersion: 1 }, false, 'invalid'],
    ['that is none', 'odd', false, 'invalid'],
  ])('%s', (_case, value, ok, error?) => {
    expect(readBackupPayload(value)).toMatchObject(error ? { ok, error } : { ok });
  });

  it('is read as far as it is sound, and the rest is carried along', () => {
    const trip = { id: 't1', note: 'written by a newer version' };
    const state = { trips: [trip], newList: [1], settingStamps: { newList: NOW } };
    // The refused trip shows up twice, as an issue with its index and untouched under
    // `passthrough.records`.
    expect(readBackupPayloadState({ state })).toMatchObject({
      state: { trips: [] },
      issues: [{ key: 'trips', index: 0, value: trip }],
      passthrough: { keys: { newList: [1] }, stamps: { newList: NOW }, records: { trips: [trip] } },
    });
  });
});

test('unreadable values of a backup are listed once, and never in place of own ones', () => {
  const issue = (key: string, value: unknown) => ({ key, value, message: 'Odd' });
  const own = [issue('receipts', 1), issue('receipts', 2)];
  const setting = [issue('taxHome', 'x')];
  const once = quarantineBackupIssues(own, setting);
  expect(once).toEqual([...own, issue('backup:taxHome', 'x')]);
  expect(quarantineBackupIssues(once, setting)).toEqual(once);

  const many = Array.from({ length: MAX_QUARANTINED_RECORDS }, (_, i) => issue('trips', i));
  const full = quarantineBackupIssues(once, many);
  expect(full).toHaveLength(MAX_QUARANTINED_RECORDS);
  // Two own issues, 'backup:taxHome' and a full list of trips are three too many. The oldest
  // backup entries go: taxHome, then trips 0 and 1.
  expect(full.slice(0, 3)).toEqual([...own, issue('backup:trips', 2)]);
});

test('deletions are remembered for a year, and who was away for longer has missed some', () => {
  // One millisecond apart, on either side of the limit: exactly a year still counts as within it.
  const [yearAgo, earlier] = ['2025-03-01T12:00:00.000Z', '2025-03-01T11:59:59.999Z'];
  const ledger = { receipts: { r1: yearAgo, r2: earlier }, trips: { t1: earlier } };
  expect(pruneSyncDeletions(ledger, NOW)).toEqual({ receipts: { r1: yearAgo } });
  expect([yearAgo, earlier, null].map((last) => isBeyondSyncHorizon(last, NOW))).toEqual([
    false,
    true,
    false,
  ]);
});

test('each backup is merged once, the oldest first', () => {
  const backup = (id: string, createdAt: string) => ({
    id,
    createdAt,
    sizeBytes: 1,
    formatVersion: 1,
  });
  const listed = [backup('c', '3'), backup('b', '2'), backup('a', '1')];
  expect(unseenBackups(listed, ['b']).map(({ id }) => id)).toEqual(['a', 'c']);
  const seen = Array.from({ length: 12 }, (_, i) => `s${i}`);
  // Thirteen distinct ids for twelve places: s0 drops out, and s5, seen again, moves to the end.
  expect(rememberBackups(seen, ['new', 's5'])).toEqual([
    ...seen.slice(1).filter((id) => id !== 's5'),
    'new',
    's5',
  ]);
});
