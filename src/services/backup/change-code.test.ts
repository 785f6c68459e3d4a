import { beforeAll, expect, it } from 'vitest';
import { BackupPhone } from '../../../tests/phones-with-backup';
import { createStandInServer } from '../../../tests/stand-in-server';

let server = createStandInServer();
let other: BackupPhone;
let next: BackupPhone;

beforeAll(async () => {
  other = await BackupPhone.start(server);
  next = await BackupPhone.start(server);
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
