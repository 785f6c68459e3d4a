import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { secretToHex } from '@/domain/backup/recovery-code';
import { BackupPhone, pass } from '../../../tests/phones-with-backup';
import { createStandInServer } from '../../../tests/stand-in-server';

let server = createStandInServer();
let other: BackupPhone;
let next: BackupPhone;

beforeAll(async () => {
  other = await BackupPhone.start(server);
  next = await BackupPhone.start(server);
});
// Tests name a backup by its number, as in backup-2, and compare the whole list of vaults, so
// nothing of an earlier test may be left on the server.
beforeEach(() => {
  server = createStandInServer();
});

/** Whether a new phone gets back these receipts and their photos with one of the codes. */
async function isSafe(codes: readonly string[], merchants: readonly string[]): Promise<boolean> {
  // One code has to bring back everything by itself; what two codes restore is never added up,
  // because the phone is wiped before each try.
  for (const code of codes) {
    await next.wipe();
    // A code that opens nothing is an ordinary outcome here. The error is dropped, the phone stays
    // empty and the comparison below fails for that code.
    await next.restore(code).catch(() => undefined);
    // The count has to match exactly: two merchants need two photos, so a receipt that returns
    // without its photo makes the answer false.
    const photos = Object.values(await next.photos()).filter(Boolean);
    if (
      merchants.every((name) => next.merchants.includes(name)) &&
      photos.length === merchants.length
    ) {
      return true;
    }
  }
  return false;
}

/**
 * The first two stop the app at the chosen change, without or with a save just before. The third
 * lets the app run on with an error, so it has to cope by trying again.
 */
const FAULTS = ['ends', 'ends with all saved', 'loses a reply'] as const;

/** Changes the code of one of two phones, with the fault after so many changes of the outside. */
async function playChange(fault: (typeof FAULTS)[number], at: number): Promise<boolean> {
  // One test calls this many times, while beforeEach runs just once for it, so each round needs a
  // server of its own.
  server = createStandInServer();
  // Set only while a step of the change runs, so that setting up, adding receipts and checking
  // don't count as changes.
  let isArmed = false;
  let changes = 0;
  let end = () => {};
  // Resolves to null when the app is to end, which tells this apart from the result object of a
  // finished call.
  let ended = new Promise<null>((resolve) => {
    end = () => resolve(null);
  });
  const first = await BackupPhone.start(server, {
    async after() {
      // The count rises only while armed, and the fault strikes once: with at = 3, calls 1 and 2
      // pass, call 3 fails and call 4 passes again. That is why a repeated try can succeed.
      if (!isArmed || (changes += 1) !== at) return undefined;
      if (fault === 'loses a reply') throw new TypeError('Failed to fetch');
      // Reading first inside its own options works because nothing is armed until start has
      // returned.
      if (fault === 'ends with all saved') await first.app.saveNow();
      end();
      return 'ends';
    },
  });
  await first.addReceipt('Mine', [1]);
  const oldCode = await first.setUp({ photos: true });
  await other.wipe();
  await other.restore(oldCode);
  // The receipt added next has a photo, and isSafe counts photos as well as names.
  other.app.setBackupPhotos(true);
  await other.addReceipt('Theirs', [2]);
  expect(await other.app.backUpNow()).toMatchObject({ ok: true });
  await first.app.saveNow();

  // Both lists outlive a restart: codes holds what the user has been shown, backedUp what those
  // codes have to bring back.
  const codes = [oldCode];
  const backedUp = ['Mine', 'Theirs'];
  /** The user tries until it is done, and works for days before saving the new code. */
  async function change(phone: BackupPhone): Promise<'done' | 'ended'> {
    const { app } = phone;
    const done = async <Result extends { ok: boolean }>(run: () => Promise<Result>) => {
      for (let tries = 0; tries < 3; tries += 1) {
        isArmed = true;
        // A call cut off by the end of the app may never settle, so the race with ended is what
        // lets the test go on.
        const result = await Promise.race([run(), ended]);
        isArmed = false;
        if (!result || result.ok) return result;
      }
      throw new Error('It is never done');
    };
    const changed = await done(() => app.rotateRecoveryCode());
    if (!changed) return 'ended';
    // After a restart this is skipped if the first run already came this far. By then the switch
    // may have taken place, and the old code could no longer be expected to open everything.
    if (!backedUp.includes('Later')) {
      for (const [one, merchant] of [
        [other, 'Later'],
        [phone, 'Later here'],
      ] as const) {
        // The lengths 5 and 10 give these photos values different from each other and from the 1
        // and 2 used above.
        await one.addReceipt(merchant, [merchant.length]);
        expect(await one.app.backUpNow()).toMatchObject({ ok: true });
        backedUp.push(merchant);
      }
      await app.saveNow();
      expect(await isSafe([oldCode], backedUp)).toBe(true);
    }
    // Only from here does the new code count as seen. If the app ended earlier, the old code alone
    // has to open everything.
    if (changed.ok) codes.push(changed.code);
    return (await done(() => app.finishRotation())) ? 'done' : 'ended';
  }

  if ((await change(first)) === 'ended') {
    expect(await isSafe(codes, backedUp), `lost after change ${at}`).toBe(true);
    // The old promise has already resolved to null and could win each race after the restart, so
    // one that never settles takes its place.
    ended = new Promise(() => undefined);
    const restarted = await first.restart(server);
    // A sync ends a switch that was cut short.
    expect(await restarted.app.setAutoSync(true)).toMatchObject({ status: 'synced' });
    // After the sync the record may wait for the user or be gone, which gives undefined, but it
    // may not be left in the middle of a switch.
    expect(['checked', 'prepared', 'uploaded', undefined]).toContain(
      (await restarted.app.loadRotation())?.phase,
    );
    expect(await isSafe(codes, backedUp), `lost by the sync after change ${at}`).toBe(true);
    expect(await change(restarted)).toBe('done');
  }
  // At the end the newest code has to do it alone, and the old one must not even open the first
  // receipt.
  expect(await isSafe(codes.slice(-1), backedUp), `incomplete after change ${at}`).toBe(true);
  expect(await isSafe([oldCode], ['Mine'])).toBe(false);
  // False once the fault lay beyond the last change: if a change makes 11 calls, the round with at
  // = 12 runs undisturbed and returns false.
  return changes >= at;
}

it.each(FAULTS)(
  'a code that the user has seen opens all backups when the app %s at any step',
  async (fault) => {
    let at = 1;
    while (await playChange(fault, at)) at += 1;
    // Guards against a hook that never fires: the loop would then stop at 1 and the test would
    // have tried no fault at all.
    expect(at).toBeGreaterThan(10);
  },
  120_000,
);

describe('a change of the code', () => {
  /** Two phones with one code, with their receipts backed up. */
  async function pair() {
    const phone = await BackupPhone.start(server);
    await phone.addReceipt('Mine', [1]);
    const code = await phone.setUp({ photos: true });
    await other.wipe();
    await other.restore(code);
    return { phone, code };
  }

  it('that goes on after days takes along what was backed up in between', async () => {
    const { phone, code } = await pair();
    const path = 'GET /v1/backups/backup-2';
    // Setting up the pair makes the first backup, so backup-2 is the one the change uploads. As it
    // can't be read back, the change stops at verifying and no new code is shown yet.
    server.breakRoute(path, 'drops');
    expect(await phone.app.rotateRecoveryCode()).toMatchObject({ step: 'verify' });
    expect(await phone.app.loadRotation()).toMatchObject({ phase: 'uploaded' });
    expect(await phone.app.pendingNewCode()).toBe(null);
    server.mendRoutes();
    await phone.addReceipt('In between', [2]);
    pass();
    expect(await phone.app.backUpNow()).toMatchObject({ ok: true });
    pass();
    const changed = await phone.app.rotateRecoveryCode();
    if (!changed.ok) throw new Error(changed.error);
    expect(await phone.app.pendingNewCode()).toBe(changed.code);
    expect(await phone.app.loadRotation()).toMatchObject({ phase: 'checked' });
    // Until the user has saved the new code, all goes on under the old one, also between phones.
    await phone.addReceipt('While waiting', [3]);
    expect(await phone.app.setAutoSync(true)).toMatchObject({ uploaded: true });
    await other.app.setAutoSync(true);
    expect(other.merchants).toEqual(['In between', 'Mine', 'While waiting']);
    expect(await isSafe([code], other.merchants)).toBe(true);

    // The server's clock may have been set back since: only the ids of backups count.
    const [old] = server.state.vaults.values();
    // With one and the same time on all of them, createdAt can't tell which backup is the latest.
    old!.backups = old!.backups.map(({ backup, ...stored }) => ({
      ...stored,
      backup: { ...backup, createdAt: '2027-01-01T00:00:00.000Z' },
    }));
    const made = server.state.backupsMade;
    expect(await phone.app.finishRotation()).toEqual({ ok: true });
    // Finishing makes exactly one more backup, and the new code then also opens what was added
    // while the change was waiting.
    expect(server.state.backupsMade).toBe(made + 1);
    expect(await phone.app.loadRotation()).toBe(null);
    expect(await phone.app.pendingNewCode()).toBe(null);
    expect(await isSafe([changed.code], other.merchants)).toBe(true);
  });

  const syncs = (phone: BackupPhone) => phone.app.syncWithVault({ force: true });
  it.each([
    ['syncs', '/backups', syncs],
    ['syncs', '/backup-blobs/', syncs],
    ['“Back up now”', '/backups', (phone: BackupPhone) => phone.app.backUpNow()],
  ])(
    'that is never confirmed leaves a month of work to both codes, by %s, also once %s fails',
    async (_how, path, backUp) => {
      const { phone, code } = await pair();
      const changed = await phone.app.rotateRecoveryCode();
      if (!changed.ok) throw new Error(changed.error);
      phone.state.setCloudBackup({ autoSync: true });
      for (let day = 1; day <= 30; day += 1) {
        await phone.addReceipt(`Day ${day}`, [day, 2]);
        // One day in minutes, so the loop plays thirty days.
        pass(24 * 60);
        // On the last day, all of it arrives only in the old vault. The next backup makes up for that.
        let uploads = 0;
        // The counter starts anew each day. On day 30 the first upload to the path gets through
        // and the second throws, so only one of the two vaults is complete.
        vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
          const isUpload = init.method === 'PUT' && url.includes(path);
          if (day === 30 && isUpload && (uploads += 1) === 2) throw new TypeError('No network');
          return server.fetch(url, init);
        });
        await backUp(phone);
      }
      vi.stubGlobal('fetch', server.fetch);
      // The new code still lacks the last day. One more backup with the network restored has to
      // fill the gap: 31 receipts are 'Mine' and the thirty days.
      expect(await isSafe([changed.code], phone.merchants)).toBe(false);
      await backUp(phone);
      expect(phone.merchants).toHaveLength(31);
      expect(await isSafe([code], phone.merchants)).toBe(true);
      expect(await isSafe([changed.code], phone.merchants)).toBe(true);
    },
  );

  it('pushes nothing out that a phone with the new code has backed up, and ends when given up', async () => {
    const { phone } = await pair();
    const changed = await phone.app.rotateRecoveryCode();
    if (!changed.ok) throw new Error(changed.error);
    await other.wipe();
    await other.restore(changed.code);
    await other.addReceipt('Theirs', [2]);
    expect(await other.app.backUpNow()).toMatchObject({ ok: true });
    // Four backups in a row from the phone with the old code are more than the three a vault is
    // seen to keep at the end, so they could crowd out the one holding 'Theirs'.
    for (const merchant of ['A', 'B', 'C', 'D']) {
      await phone.addReceipt(merchant, [merchant.charCodeAt(0)]);
      expect(await phone.app.backUpNow()).toMatchObject({ ok: true });
    }
    await next.wipe();
    await next.restore(changed.code);
    expect(next.merchants).toEqual(['A', 'B', 'C', 'D', 'Mine', 'Theirs']);

    let uploads = 0;
    vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
      const isUpload = init.method === 'PUT' && url.endsWith('/backups');
      // Cancels while a backup is between its two uploads, before the second reaches the server.
      // The backup still succeeds, and the vault of the new code must end up empty.
      if (isUpload && (uploads += 1) === 2) {
        expect(await phone.app.cancelRotation()).toEqual({ ok: true });
      }
      return server.fetch(url, init);
    });
    expect(await phone.app.backUpNow()).toMatchObject({ ok: true });
    expect([...server.state.vaults.values()].map(({ backups }) => backups.length)).toEqual([3, 0]);
  });

  it('that breaks off before the switch leaves the old code in use, and says so', async () => {
    const { phone, code } = await pair();
    const changed = await phone.app.rotateRecoveryCode();
    server.breakRoute('PUT /v1/backups', 'drops');
    const failed = await phone.app.finishRotation();
    if (failed.ok) throw new Error('It was done');
    expect(phone.app.describeRotationError(failed)).toMatch(/Your old code still works; try again/);
    server.mendRoutes();
    // The failed attempt has not used up the change: the same new code is still waiting, so the
    // user can finish later without writing down another.
    expect(changed).toEqual({ ok: true, code: await phone.app.pendingNewCode() });
    expect(await isSafe([code], ['Mine'])).toBe(true);
  });

  it('that an earlier version had switched before the code was saved still asks for that', async () => {
    const { phone, code } = await pair();
    // Only supplies a new secret with its code; the records of a half-made change are then written
    // by hand.
    const { secret, code: newCode } = phone.app.startBackupSetup();
    const previous = secretToHex((await phone.app.loadRecoverySecret())!);
    const pending = secretToHex(secret);
    // Cut short before the switch, it can still wait for the user.
    await phone.app.saveRotationRecord({ phase: 'switching', pending, previous });
    expect(await phone.app.setAutoSync(true)).toMatchObject({ status: 'synced' });
    expect(await phone.app.loadRotation()).toEqual({ phase: 'checked', pending });

    // Now the phone already holds the new secret while the server has backups only under the old
    // one. The record names just the previous secret, so the code to show has to come from the
    // stored one.
    await phone.app.saveRecoverySecret(secret);
    await phone.app.saveRotationRecord({ phase: 'switched', previous });
    expect(await phone.app.setAutoSync(true)).toMatchObject({ status: 'synced' });
    expect(await phone.app.pendingNewCode()).toBe(newCode);
    expect(await phone.app.cancelRotation()).toMatchObject({ error: 'not_cancellable' });
    expect(await isSafe([code], ['Mine'])).toBe(true);
    expect(await phone.app.finishRotation()).toEqual({ ok: true });
    expect(await isSafe([newCode], ['Mine'])).toBe(true);
  });

  it('can be cancelled until the user has saved the new code', async () => {
    const { phone, code } = await pair();
    const { lastBackupAt } = phone.state.cloudBackup;
    server.breakRoute('GET /v1/backups/backup-2', 'drops');
    // The broken route stops the first pass at 'uploaded'. It is mended inside the loop, so the
    // second pass gets to 'checked', and cancelling is tried in both phases.
    for (const phase of ['uploaded', 'checked']) {
      await phone.app.rotateRecoveryCode();
      expect(await phone.app.loadRotation()).toMatchObject({ phase });
      server.mendRoutes();
      expect(await phone.app.cancelRotation()).toEqual({ ok: true });
      expect(await phone.app.loadRotation()).toBe(null);
    }
    expect(phone.state.cloudBackup.lastBackupAt).toBe(lastBackupAt);
    // The old vault keeps its one backup, and each of the two cancelled changes leaves an empty
    // vault behind.
    expect([...server.state.vaults.values()].map(({ backups }) => backups.length)).toEqual([
      1, 0, 0,
    ]);
    expect(await isSafe([code], ['Mine'])).toBe(true);
  });

  it('stops the other phones until they have the new code, which brings all they hold', async () => {
    const { phone, code } = await pair();
    const changed = await phone.app.rotateRecoveryCode();
    if (!changed.ok) throw new Error(changed.error);
    await phone.app.finishRotation();

    await other.addReceipt('Theirs');
    // A second new code would part the phones for good.
    expect(await other.app.rotateRecoveryCode()).toEqual({ ok: false, error: 'code_changed' });
    expect(other.state.cloudBackup.codeChanged).toBe(true);
    expect(await other.app.backUpNow()).toMatchObject({ error: 'code_changed' });

    const groups = changed.code.split('-');
    // Swaps the first and fifth groups, so A-B-C-D-E-F becomes E-B-C-D-A-F. The answer has to be
    // that no backups exist for it, and the phone must still accept the right code afterwards.
    const exchanged = [groups[4], ...groups.slice(1, 4), groups[0], ...groups.slice(5)].join('-');
    expect(await other.app.adoptRecoveryCode(exchanged)).toEqual({
      ok: false,
      error: 'no_backups',
    });
    expect(await other.app.adoptRecoveryCode(code)).toMatchObject({ error: 'code_changed' });
    expect(await other.app.adoptRecoveryCode(changed.code)).toEqual({ ok: true });
    expect(await other.app.setAutoSync(true)).toMatchObject({ uploaded: true });
    await next.wipe();
    await next.restore(changed.code);
    expect(next.merchants).toEqual(['Mine', 'Theirs']);
  });

  it('on two phones at once ends with one code for both', async () => {
    const { phone } = await pair();
    const first = await phone.app.rotateRecoveryCode();
    const second = await other.app.rotateRecoveryCode();
    if (!first.ok || !second.ok) throw new Error('No code');
    // Both changes are only prepared so far, so the old code still works for this backup, and the
    // phone that finishes first has to take it along.
    await other.addReceipt('Theirs');
    expect(await other.app.backUpNow()).toMatchObject({ ok: true });
    expect(await phone.app.finishRotation()).toEqual({ ok: true });
    expect(await other.app.finishRotation()).toEqual({ ok: false, error: 'code_changed' });
    expect(phone.state.cloudBackup.codeChanged).toBeFalsy();
    expect(other.state.cloudBackup.codeChanged).toBe(true);

    // Its own new code would part the two for good, also by way of a restore.
    expect(await other.app.adoptRecoveryCode(second.code)).toMatchObject({ error: 'code_changed' });
    // A restore accepts the code but must leave the mark in place; only adopting the code of the
    // finished change clears the way and drops this phone's own change.
    await other.restore(second.code);
    expect(other.state.cloudBackup.codeChanged).toBe(true);
    expect(await other.app.adoptRecoveryCode(first.code)).toEqual({ ok: true });
    expect(await other.app.loadRotation()).toBe(null);
    expect(await other.app.setAutoSync(true)).toMatchObject({ uploaded: true });
    // 'Theirs' was added without a photo, so the one photo of 'Mine' is the right count. The next
    // check reads what this restore left on the phone.
    expect(await isSafe([first.code], ['Mine'])).toBe(true);
    expect(next.merchants).toEqual(['Mine', 'Theirs']);
    expect(
      [...server.state.vaults.values()].filter(({ backups }) => backups.length > 0),
    ).toHaveLength(1);
  });

  it('is no news to the phone that made it, when an upload was under way', async () => {
    const { phone } = await pair();
    let answer = () => {};
    const answered = new Promise<void>((resolve) => {
      answer = resolve;
    });
    let held = false;
    // Holds back the first upload only; those of the change itself pass, or it could not finish
    // before the answer.
    vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
      if (init.method === 'PUT' && !held) {
        held = true;
        await answered;
      }
      return server.fetch(url, init);
    });
    const upload = phone.app.backUpNow();
    // The change may start only once the upload is on its way, as that upload must have begun
    // under the old code.
    await vi.waitUntil(() => held);
    expect(await phone.app.rotateRecoveryCode()).toMatchObject({ ok: true });
    expect(await phone.app.finishRotation()).toEqual({ ok: true });
    answer();
    expect(await upload).toEqual({ ok: false, error: 'code_changed' });
    // The late upload is refused, but this phone already has the new code and must not be told to
    // ask for one.
    expect(phone.state.cloudBackup.codeChanged).toBeFalsy();
    expect(await phone.app.backUpNow()).toMatchObject({ ok: true });
  });

  it('keeps the old backups while one of them is of a newer version', async () => {
    const { phone } = await pair();
    expect(await phone.app.rotateRecoveryCode()).toMatchObject({ ok: true });
    await other.addReceipt('Theirs');
    expect(await other.app.backUpNow()).toMatchObject({ ok: true });
    const [old] = server.state.vaults.values();
    if (!old) throw new Error('No vault');
    // Altered only after the new code was made, so it is finishing that meets a backup it can't
    // take along. It has to stop and leave both old backups, from the setup and from 'Theirs', in
    // a vault still in use.
    old.backups = old.backups.map((stored) => ({
      ...stored,
      backup: { ...stored.backup, formatVersion: 2 },
    }));
    expect(await phone.app.finishRotation()).toMatchObject({ ok: false, step: 'update' });
    expect(old).toMatchObject({ isRetired: false, backups: { length: 2 } });
  });

  it('of which nobody has the new code leaves a phone the way to a code of its own', async () => {
    const { phone } = await pair();
    await phone.app.rotateRecoveryCode();
    await phone.app.finishRotation();
    // This attempt is how the phone learns that its code was changed.
    await other.app.backUpNow();
    other.app.disableBackup();
    const setup = await other.app.turnOnBackup();
    if (!setup) throw new Error('No new code');
    // A new setup alone turns nothing on; backup counts as enabled only after finishBackupSetup.
    expect(other.state.cloudBackup.enabled).toBe(false);
    expect(await other.app.finishBackupSetup(setup.secret)).toMatchObject({ ok: true });
    expect(other.state.cloudBackup).toMatchObject({ enabled: true, codeChanged: false });
    other.app.disableBackup();
    // With a code that still works, turning backup on again needs no new setup, hence null.
    expect(await other.app.turnOnBackup()).toBe(null);
  });
});
