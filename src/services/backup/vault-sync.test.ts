import { beforeEach, describe, expect, it, vi } from 'vitest';
import { formatRecoveryCode } from '@/domain/backup/recovery-code';
import { BackupPhone, pass } from '../../../tests/phones-with-backup';
import { createStandInServer } from '../../../tests/stand-in-server';

let server = createStandInServer();
let phone: BackupPhone;
let tablet: BackupPhone;

beforeEach(async () => {
  server = createStandInServer();
  phone = await BackupPhone.start(server);
  const code = await phone.setUp();
  tablet = await BackupPhone.start(server);
  await tablet.restore(code);
  // An hour is well beyond the quarter of an hour in which an unforced sync would be skipped as
  // recent.
  pass(60);
});

const vault = () => [...server.state.vaults.values()][0]!;

it('begins at once when it is switched on, and then once in a quarter of an hour', async () => {
  expect(await tablet.app.setAutoSync(false)).toBe(null);
  expect(await tablet.app.syncWithVault()).toEqual({ status: 'skipped', reason: 'off' });
  // Not awaited, so the sync that this starts is still running when the next line asks for
  // another.
  const first = tablet.app.setAutoSync(true);
  expect(await tablet.app.syncWithVault()).toEqual({ status: 'skipped', reason: 'busy' });
  expect(await first).toMatchObject({ status: 'synced', uploaded: true });
  pass(14);
  expect(await tablet.app.syncWithVault()).toEqual({ status: 'skipped', reason: 'recent' });
  // 14 and 1 make exactly 15 minutes, which is enough. Nothing has changed since, so nothing is
  // uploaded.
  pass(1);
  expect(await tablet.app.syncWithVault()).toMatchObject({ status: 'synced', uploaded: false });
});

it('waits for the user after a year, as deletions may be forgotten', async () => {
  await phone.app.syncWithVault();
  pass(366 * 24 * 60);
  expect(await phone.app.syncWithVault()).toEqual({ status: 'skipped', reason: 'stale' });
  expect(await phone.app.previewNewestBackup()).toMatchObject({ ok: true });
  expect(await phone.app.syncAnyway()).toMatchObject({ status: 'synced' });
  // Past the 15 minutes, so a plain sync shows that the wait after a year is over, too.
  pass(20);
  expect(await phone.app.syncWithVault()).toMatchObject({ status: 'synced' });
});

it('takes nothing back from a backup of over a year ago, unless the user asks for it', async () => {
  const id = await phone.addReceipt('Deleted');
  await phone.app.backUpNow();
  const old = vault().backups[0]!;
  phone.state.deleteReceipt(id);
  // The sealed contents stay the old ones under a new id and a present date, so the listing
  // doesn't give away their age.
  const relisted = (id: string) => {
    const backup = { ...old.backup, id, createdAt: new Date().toISOString() };
    vault().backups = [{ ...old, backup }];
  };
  // 14 times 30 days is 420, over a year for the backup, while the phone syncs often enough never
  // to be stale itself.
  for (let month = 0; month < 14; month += 1) {
    pass(30 * 24 * 60);
    expect(await phone.app.syncWithVault()).toMatchObject({ status: 'synced' });
  }
  // It has forgotten the deletion by now.
  const { syncDeletions: _forgotten, ...cloudBackup } = phone.state.cloudBackup;
  // With both records of the deletion gone, only the age of the backup can keep the receipt out.
  phone.app.useStore.setState({ cloudBackup, deletedRecords: {} });
  // A new id each time, so the second isn't passed over merely as one already seen.
  for (const name of ['one', 'two']) {
    relisted(name);
    const result = await phone.app.syncWithVault({ force: true });
    expect(result).toMatchObject({ status: 'synced', pulled: 0 });
    expect(phone.merchants).toEqual([]);
  }
  expect(phone.state.cloudBackup.syncedBackupIds).toContain('two');

  relisted('three');
  // Only prepared, never applied: the phone would gain the receipt if the user agreed.
  const prepared = await phone.app.prepareRestore('three');
  expect(prepared).toMatchObject({ preview: { summary: { totals: { added: 1 } } } });
  // For a phone that goes over to this code, the backup is all there is.
  const code = formatRecoveryCode((await phone.app.loadRecoverySecret())!);
  await tablet.app.setAutoSync(false);
  await tablet.wipe();
  // The wiped tablet first gets a code of its own, so that it then changes from one code to
  // another.
  await tablet.app.finishBackupSetup(tablet.app.startBackupSetup().secret);
  await tablet.app.syncWithVault({ force: true });
  expect(await tablet.app.adoptRecoveryCode(code)).toEqual({ ok: true });
  pass(20);
  expect(await tablet.app.syncWithVault({ force: true })).toMatchObject({ pulled: 1 });
  expect(tablet.merchants).toEqual(['Deleted']);
});

it('asks after a year away also when another phone has changed the code meanwhile', async () => {
  await tablet.app.syncWithVault();
  pass(366 * 24 * 60);
  const changed = await phone.app.rotateRecoveryCode();
  if (!changed.ok) throw new Error(changed.error);
  expect(await phone.app.finishRotation()).toEqual({ ok: true });
  expect(await tablet.app.adoptRecoveryCode(changed.code)).toEqual({ ok: true });
  // Force lifts the 15-minute pause but not the wait after a year, and neither does taking on the
  // new code.
  const result = await tablet.app.syncWithVault({ force: true });
  expect(result).toEqual({ status: 'skipped', reason: 'stale' });
});

it('changes nothing under a preview that was opened while it asked the vault', async () => {
  await tablet.addReceipt('Theirs');
  await tablet.app.backUpNow();
  const syncing = phone.app.syncWithVault();
  // Taken while the sync is still under way, so the sync has to notice the lock before it merges
  // anything.
  const release = phone.app.holdBackupLock();
  expect(await syncing).toEqual({ status: 'skipped', reason: 'busy' });
  expect(phone.merchants).toEqual([]);
  release();
  // The interrupted sync must not have marked the backup as seen, or this one would pull nothing.
  expect(await phone.app.syncWithVault({ force: true })).toMatchObject({ pulled: 1 });
  expect(phone.merchants).toEqual(['Theirs']);
});

it('backs up anew when another phone had all backups deleted', async () => {
  expect(await phone.app.syncWithVault({ force: true })).toMatchObject({ status: 'synced' });
  // Shows that there is nothing new to upload, so the upload below can only come from the emptied
  // vault.
  expect(await phone.app.syncWithVault({ force: true })).toMatchObject({ uploaded: false });
  vault().backups = [];
  expect(await phone.app.syncWithVault({ force: true })).toMatchObject({ uploaded: true });
  expect(vault().backups).toHaveLength(1);
});

it('passes over a damaged backup, and looks at it again the next time', async () => {
  for (const merchant of ['A', 'B']) {
    await tablet.addReceipt(merchant);
    await tablet.app.backUpNow();
  }
  // The newest holds A and B, the older one A alone; with the newest damaged, only A can arrive.
  const [newest, older] = vault().backups;
  vault().backups = [{ ...newest!, ciphertext: 'AAAA' }, older!];
  // The older backup is pulled once and then known, while the damaged one is counted as unreadable
  // both times.
  for (const pulled of [1, 0]) {
    const result = await phone.app.syncWithVault({ force: true });
    expect(result).toMatchObject({ status: 'synced', pulled, unreadable: 1 });
  }
  expect(phone.merchants).toEqual(['A']);
});

it('tells of a run of failures once, and begins anew when a backup was made', async () => {
  server.breakRoute('GET /v1/backups', 'drops');
  // Nothing fails for want of a network: the user knows, and the next opening makes up for it.
  vi.stubGlobal('navigator', { onLine: false });
  expect(await phone.app.syncWithVault()).toMatchObject({ status: 'failed' });
  expect(phone.state.cloudBackup.failureStreak).toBe(null);
  vi.stubGlobal('navigator', { onLine: true });
  pass(20);

  // The streak starts with the first failure online; the second, 20 minutes later, must leave this
  // time as it is.
  const since = new Date().toISOString();
  for (let tries = 0; tries < 2; tries += 1) {
    expect(await phone.app.syncWithVault()).toMatchObject({ status: 'failed' });
    pass(20);
  }
  // The user hears of it once.
  await vi.waitFor(() => {
    expect(phone.state.cloudBackup.failureStreak).toEqual({ since, notified: true });
  });
  // The list has to match in length as well, so two failures may leave just one notice.
  expect(phone.state.notificationInbox).toMatchObject([{ title: 'Cloud backup failed' }]);
  server.mendRoutes();
  await phone.app.backUpNow();
  expect(phone.state.cloudBackup.failureStreak).toBe(null);
});

describe('a vault to which a newer version writes', () => {
  // Changes only the version in the listing; the contents stay readable, which lets the phone
  // still merge them.
  const setFormat = (formatVersion: number) => {
    vault().backups = vault().backups.map((stored) => ({
      ...stored,
      backup: { ...stored.backup, formatVersion },
    }));
  };

  it('is read, and not written to until no newer backup is left', async () => {
    await tablet.addReceipt('Theirs');
    await tablet.app.backUpNow();
    setFormat(2);
    // Counted after the tablet's backup, so an equal count below proves that the sync, the backup
    // and the code change uploaded nothing.
    const made = server.state.backupsMade;
    const outdated = { status: 'skipped', reason: 'update_required' };
    expect(await phone.app.syncWithVault()).toEqual(outdated);
    expect(phone.merchants).toEqual(['Theirs']);
    expect(await phone.app.backUpNow()).toEqual({ ok: false, error: 'newer_format' });
    expect(await phone.app.rotateRecoveryCode()).toEqual({ ok: false, error: 'newer_format' });
    // The change of code is refused before any record of it is kept, so there is none to resume
    // later.
    expect(await phone.app.loadRotation()).toBe(null);
    expect(server.state.backupsMade).toBe(made);
    expect(phone.state.cloudBackup.newerFormatSeen).toBe(2);
    setFormat(1);
    expect(await phone.app.syncWithVault({ force: true })).toMatchObject({ uploaded: true });
    expect(phone.state.cloudBackup.newerFormatSeen).toBe(null);
  });
});
