import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { BackupPhone, pass } from '../../../tests/phones-with-backup';
import { createStandInServer } from '../../../tests/stand-in-server';

let server = createStandInServer();
let other: BackupPhone;
let next: BackupPhone;

beforeAll(async () => {
  other = await BackupPhone.start(server);
  next = await BackupPhone.start(server);
});
beforeEach(() => {
  server = createStandInServer();
});

/** Whether a new phone gets back these receipts and their photos with one of the codes. */
async function isSafe(codes: readonly string[], merchants: readonly string[]): Promise<boolean> {
  for (const code of codes) {
    await next.wipe();
    await next.restore(code).catch(() => undefined);
    const photos = Object.values(await next.photos()).filter(Boolean);
    if (merchants.every((name) => next.merchants.includes(name)) && photos.length === merchants.length) {
      return true;
    }
  }
  return false;
}

const FAULTS = ['ends', 'ends with all saved', 'loses a reply'] as const;

/** Changes the code of one of two phones, with the fault after so many changes of the outside. */
async function playChange(fault: (typeof FAULTS)[number], at: number): Promise<boolean> {
  server = createStandInServer();
  let isArmed = false;
  let changes = 0;
  let end = () => {};
  let ended = new Promise<null>((resolve) => {
    end = () => resolve(null);
  });
  const first = await BackupPhone.start(server, {
    async after() {
      if (!isArmed || (changes += 1) !== at) return undefined;
      if (fault === 'loses a reply') throw new TypeError('Failed to fetch');
      if (fault === 'ends with all saved') await first.app.saveNow();
      end();
      return 'ends';
    },
  });
  await first.addReceipt('Mine', [1]);
  const oldCode = await first.setUp({ photos: true });
  await other.wipe();
  await other.restore(oldCode);
  other.app.setBackupPhotos(true);
  await other.addReceipt('Theirs', [2]);
  expect(await other.app.backUpNow()).toMatchObject({ ok: true });
  await first.app.saveNow();

  const codes = [oldCode];
  const backedUp = ['Mine', 'Theirs'];
  /** The user tries until it is done, and writes the new code down when it shows. */
  async function change({ app }: BackupPhone): Promise<'done' | 'ended'> {
    const done = async <Result extends { ok: boolean }>(run: () => Promise<Result>) => {
      for (let tries = 0; tries < 3; tries += 1) {
        isArmed = true;
        const result = await Promise.race([run(), ended]);
        isArmed = false;
        if (!result || result.ok) return result;
      }
      throw new Error('It is never done');
    };
    const changed = await done(() => app.rotateRecoveryCode());
    if (!changed) return 'ended';
    if (changed.ok) codes.push(changed.code);
    if (!backedUp.includes('Later')) {
      await other.addReceipt('Later', [3]);
      expect(await other.app.backUpNow()).toMatchObject({ ok: true });
      backedUp.push('Later');
    }
    return (await done(() => app.finishRotation())) ? 'done' : 'ended';
  }

  if ((await change(first)) === 'ended') {
    expect(await isSafe(codes, backedUp), `lost after change ${at}`).toBe(true);
    ended = new Promise(() => undefined);
    expect(await change(await first.restart(server))).toBe('done');
  }
  expect(await isSafe(codes.slice(-1), backedUp), `incomplete after change ${at}`).toBe(true);
  expect(await isSafe([oldCode], ['Mine'])).toBe(false);
  return changes >= at;
}

it.each(FAULTS)(
  'a code that the user has seen opens all backups when the app %s at any step',
  async (fault) => {
    let at = 1;
    while (await playChange(fault, at)) at += 1;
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
    expect(await isSafe([code], ['Mine', 'In between'])).toBe(true);
    expect(await phone.app.cancelRotation()).toMatchObject({ error: 'not_cancellable' });
    expect(await phone.app.finishRotation()).toEqual({ ok: true });
    expect(await phone.app.loadRotation()).toBe(null);
    expect(await isSafe([changed.code], ['Mine', 'In between'])).toBe(true);
  });

  it('can be cancelled until the new code is in use', async () => {
    const { phone, code } = await pair();
    server.breakRoute('GET /v1/backups/backup-2', 'drops');
    await phone.app.rotateRecoveryCode();
    server.mendRoutes();
    expect(await phone.app.cancelRotation()).toEqual({ ok: true });
    expect(await phone.app.loadRotation()).toBe(null);
    expect(phone.state.cloudBackup.lastBackupAt).toBe(null);
    expect([...server.state.vaults.values()].map(({ backups }) => backups.length)).toEqual([1, 0]);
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
    const exchanged = [groups[4], ...groups.slice(1, 4), groups[0], ...groups.slice(5)].join('-');
    expect(await other.app.adoptRecoveryCode(exchanged)).toEqual({ ok: false, error: 'no_backups' });
    expect(await other.app.adoptRecoveryCode(code)).toMatchObject({ error: 'code_changed' });
    expect(await other.app.adoptRecoveryCode(changed.code)).toEqual({ ok: true });
    expect(await other.app.setAutoSync(true)).toMatchObject({ uploaded: true });
    await next.wipe();
    await next.restore(changed.code);
    expect(next.merchants).toEqual(['Mine', 'Theirs']);
  });

  it('on two phones at once ends with one code for both', async () => {
    const { phone } = await pair();
    const changed = await phone.app.rotateRecoveryCode();
    expect(await other.app.rotateRecoveryCode()).toMatchObject({ ok: true });
    await other.addReceipt('Theirs');
    expect(await phone.app.finishRotation()).toEqual({ ok: true });
    expect(await other.app.finishRotation()).toEqual({ ok: true });
    expect(phone.state.cloudBackup.codeChanged).toBeFalsy();
    expect(other.state.cloudBackup.codeChanged).toBe(true);

    if (!('code' in changed)) throw new Error('No code');
    expect(await other.app.adoptRecoveryCode(changed.code)).toEqual({ ok: true });
    expect(await other.app.setAutoSync(true)).toMatchObject({ uploaded: true });
    expect(await isSafe([changed.code], ['Mine'])).toBe(true);
    expect(next.merchants).toEqual(['Mine', 'Theirs']);
  });

  it('is no news to the phone that made it, when an upload was under way', async () => {
    const { phone } = await pair();
    let answer = () => {};
    const answered = new Promise<void>((resolve) => {
      answer = resolve;
    });
    let held = false;
    vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
      if (init.method === 'PUT' && !held) {
        held = true;
        await answered;
      }
      return server.fetch(url, init);
    });
    const upload = phone.app.backUpNow();
    await vi.waitUntil(() => held);
    expect(await phone.app.rotateRecoveryCode()).toMatchObject({ ok: true });
    expect(await phone.app.finishRotation()).toEqual({ ok: true });
    answer();
    expect(await upload).toEqual({ ok: false, error: 'code_changed' });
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
    old.backups = old.backups.map((stored) => ({
      ...stored,
      backup: { ...stored.backup, formatVersion: 2 },
    }));
    expect(await phone.app.finishRotation()).toMatchObject({ ok: false, step: 'retire_old' });
    expect(old).toMatchObject({ isRetired: false, backups: { length: 2 } });
  });

  it('of which nobody has the new code leaves a phone the way to a code of its own', async () => {
    const { phone } = await pair();
    await phone.app.rotateRecoveryCode();
    await phone.app.finishRotation();
    await other.app.backUpNow();
    other.app.disableBackup();
    const setup = await other.app.turnOnBackup();
    if (!setup) throw new Error('No new code');
    expect(other.state.cloudBackup.enabled).toBe(false);
    expect(await other.app.finishBackupSetup(setup.secret)).toMatchObject({ ok: true });
    expect(other.state.cloudBackup).toMatchObject({ enabled: true, codeChanged: false });
    other.app.disableBackup();
    expect(await other.app.turnOnBackup()).toBe(null);
  });
});
