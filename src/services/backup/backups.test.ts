import { beforeEach, describe, expect, it, vi } from 'vitest';
import { BackupPhone, pass } from '../../../tests/phones-with-backup';
import { randomNumbers } from '../../../tests/random-numbers';
import { createStandInServer, emptyDraft } from '../../../tests/stand-in-server';

/**
 * Read anew each time a phone starts, so a test that puts another server here gets its next phones
 * on that one.
 */
let server = createStandInServer();
const startPhone = () => BackupPhone.start(server);

beforeEach(() => {
  server = createStandInServer();
});

/** Two phones with one code, as the user has them who restored the second from the first. */
async function pairOfPhones(options: { photos?: boolean; sync?: boolean } = {}) {
  // The receipt has to exist before the set-up: the first backup is made there, and the tablet
  // gets the receipt from it.
  const phone = await startPhone();
  await phone.addReceipt('Shared');
  const code = await phone.setUp(options);
  const tablet = await startPhone();
  await tablet.restore(code);
  if (options.photos) tablet.app.setBackupPhotos(true);
  if (options.sync === false) await tablet.app.setAutoSync(false);
  return { phone, tablet, code };
}

const backUp = async (phone: BackupPhone) => {
  // Time goes by before the backup, and a refused one fails the test right here, not later at a
  // restore that lacks something.
  pass();
  expect(await phone.app.backUpNow()).toMatchObject({ ok: true });
};
const sync = async (phone: BackupPhone) => {
  // Gives the result unchecked, as the tests expect different things of a sync.
  pass(20);
  return phone.app.syncWithVault();
};
const merchantsAfterRestore = async (code: string) => {
  // Looks into the vault through a phone that had nothing before, so whatever it shows came from
  // there. The phones of the test stay as they are.
  const next = await startPhone();
  await next.restore(code);
  return next.merchants;
};

async function loseKeys(): Promise<void> {
  // With `backup.secret` gone too, the phone can't go on by itself: the code has to be typed
  // again.
  const { secureItems } = await import('@/platform/secure-items');
  for (const name of ['store.key', 'backup.secret']) await secureItems.remove(`velno.${name}.v1`);
}

async function damageFiles({ app: { files, photoKeys } }: BackupPhone): Promise<void> {
  // Both files stay in place but lack their last two bytes. Of the photos just the first is hit,
  // so the others must not be fetched again.
  for (const name of ['velno-state.enc', `receipts/${(await photoKeys())[0]}`]) {
    const uri = files.documentDirectory + name;
    await files.writeBytes(uri, (await files.readBytes(uri)).slice(0, -2));
  }
}

it('brings back records and photos on an empty phone with nothing but the code', async () => {
  const lost = await startPhone();
  await lost.addReceipt('Harbour Inn', [1, 2, 3]);
  await lost.addReceipt('Taxi');
  const code = await lost.setUp({ photos: true });

  const next = await startPhone();
  // `restored` counts photos, not records: two receipts come back, but only one of them has a
  // photo.
  expect(await next.restore(code)).toMatchObject({ restored: 1, failed: 0 });
  expect(next.merchants).toEqual(['Harbour Inn', 'Taxi']);
  expect(await next.photos()).toEqual({ 'Harbour Inn': [1, 2, 3] });
  // It goes on under the same code.
  expect(next.state.cloudBackup.enabled).toBe(true);
  await backUp(next);

  // So it does when the app was ended in an earlier restore that had only stored the code.
  const secret = await next.app.loadRecoverySecret();
  // A wiped phone with nothing but the secret is what remains when the app ends early: taking over
  // a code stores the secret first and the settings after it.
  await next.wipe();
  await next.app.saveRecoverySecret(secret!);
  await next.restore(code);
  const settings = { enabled: true, autoSync: true, includePhotos: true };
  expect(next.state.cloudBackup).toMatchObject(settings);

  // Or in a set-up: the user switches backup on once more.
  await next.wipe();
  // `turnOnBackup` finds the secret and gives null, as there is no new code to write down. No
  // `syncedBackupIds` are noted yet, so it counts as the first time, and `autoSync` goes on along
  // with `enabled`.
  await next.app.saveRecoverySecret(secret!);
  expect(await next.app.turnOnBackup()).toBeNull();
  expect(next.state.cloudBackup).toMatchObject({ enabled: true, autoSync: true });
});

it('loses no more than the last session when nobody has touched a switch since the set-up', async () => {
  let phone = await startPhone();
  const code = await phone.setUp();
  phone.app.setBackupPhotos(true);
  // The second phone was restored from the first, and is lost as well.
  for (let turn = 0; turn < 2; turn += 1) {
    // Empty in the first turn. In the second it holds the 29 receipts that survived the first, so
    // that turn has to end with 58.
    const before = phone.merchants;
    const month: string[] = [];
    for (let day = 1; day <= 30; day += 1) {
      // The sync comes before the day's receipt, so each receipt waits for the sync of the next
      // day. That of day 30 never gets one and is the one loss allowed, hence `slice(0, -1)`
      // below.
      expect(await sync(phone)).toMatchObject({ status: 'synced' });
      month.push(`Phone ${turn}, day ${day}`);
      await phone.addReceipt(month.at(-1)!, [turn, day]);
      pass(24 * 60);
    }
    phone = await startPhone();
    await phone.restore(code);
    expect(phone.merchants).toEqual([...before, ...month.slice(0, -1)].sort());
    // A receipt whose photo isn't on the phone shows up with null.
    expect(Object.values(await phone.photos())).not.toContain(null);
  }
}, 60_000);

describe('photos', () => {
  it('of a second phone go along if those of the first do, unless the user wants none there', async () => {
    const isIncluding = (phone: BackupPhone) => phone.state.cloudBackup.includePhotos;
    const first = await startPhone();
    const code = await first.setUp({ photos: true });
    const [second, third] = [await startPhone(), await startPhone()];
    await second.restore(code);
    expect(isIncluding(second)).toBe(true);
    await second.addReceipt('Taxi', [1, 2, 3]);
    await sync(second);
    await third.restore(code);
    expect(await third.photos()).toEqual({ Taxi: [1, 2, 3] });

    // Or switched on only later, on another phone.
    const phones = [first, second, third];
    for (const phone of phones) await phone.wipe();
    const later = await first.setUp();
    for (const phone of [second, third]) {
      await phone.restore(later);
      expect(isIncluding(phone)).toBe(false);
    }
    // The setting is off already. The call matters because it also sets `photosChosen`, which
    // makes this a decision of the user, while on the second phone it is merely how things
    // started.
    third.app.setBackupPhotos(false);
    await second.addReceipt('Hotel', [4]);
    first.app.setBackupPhotos(true);
    // The order counts. The first phone uploads that photos are on, the second learns of it and
    // sends the photo of its hotel, and the third keeps to its own choice. The first needs one
    // more sync to fetch that photo.
    for (const phone of phones) await sync(phone);
    expect(phones.map(isIncluding)).toEqual([true, true, false]);
    await sync(first);
    expect(await first.photos()).toEqual({ Hotel: [4] });

    // Who types the new code of the others has chosen long before.
    const changed = await first.app.rotateRecoveryCode();
    if (!changed.ok) throw new Error(changed.error);
    await first.app.finishRotation();
    // This sync finds the old code replaced and marks it. Entering the new one clears the mark,
    // but must leave the choice about photos alone.
    await sync(third);
    expect(third.state.cloudBackup.codeChanged).toBe(true);
    await third.restore(changed.code);
    expect(third.state.cloudBackup).toMatchObject({ codeChanged: false, includePhotos: false });
  });

  // The vault deletes photos that its backups no longer list. A phone that lacks 150 of 240 must
  // therefore go on listing them, in its own vault and in the one of the new code.
  it('that a broken-off restore has not brought outlast backups and a change of the code', async () => {
    const lost = await startPhone();
    // The number goes into the photo as a byte. It stays below 256, so no two photos are alike.
    for (let i = 0; i < 240; i += 1) await lost.addReceipt(`Receipt ${i}`, [i, 1]);
    const code = await lost.setUp({ photos: true });

    const interrupted = await startPhone();
    let downloads = 0;
    // The pattern wants something after the slash, so it counts the downloads of single photos and
    // lets the listing through. From the 91st on each fails: 90 arrive, 150 don't.
    vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
      if (/backup-blobs\/./.test(url) && (downloads += 1) > 90) throw new TypeError('No network');
      return server.fetch(url, init);
    });
    expect(await interrupted.restore(code)).toMatchObject({ restored: 90, failed: 150 });
    vi.stubGlobal('fetch', server.fetch);

    // Four backups are more than enough to push out the one that listed the photos at first. The
    // same is done again after the change of the code.
    for (const merchant of ['A', 'B', 'C', 'D']) {
      await interrupted.addReceipt(merchant);
      await backUp(interrupted);
    }
    const changed = await interrupted.app.rotateRecoveryCode();
    if (!changed.ok) throw new Error(changed.error);
    expect(await interrupted.app.finishRotation()).toEqual({ ok: true });
    for (const merchant of ['E', 'F', 'G', 'H']) {
      await interrupted.addReceipt(merchant);
      await backUp(interrupted);
    }

    const next = await startPhone();
    expect(await next.restore(changed.code)).toMatchObject({ restored: 240, failed: 0 });
    expect((await next.photos())['Receipt 200']).toEqual([200, 1]);
  }, 60_000);

  // The number says how many of the five photos must be downloaded again: all without the keys,
  // but just the damaged one where the other four can still be read.
  it.each([
    ['the phone has lost its keys', loseKeys, 5],
    ['its store file and a photo were damaged', damageFiles, 1],
  ])('all show again after %s', async (_what, damage, fetched) => {
    const before = await startPhone();
    for (let i = 0; i < 5; i += 1) await before.addReceipt(`Receipt ${i}`, [i, 1]);
    const shown = await before.photos();
    const code = await before.setUp({ photos: true });
    // Writes the store file first, so that the damage hits the state with the receipts in it.
    await before.app.saveNow();
    await damage(before);
    pass();

    const phone = await before.restart(server);
    expect(phone.merchants).toEqual([]);
    expect(await phone.restore(code)).toMatchObject({ restored: fetched, failed: 0 });
    expect(await phone.photos()).toEqual(shown);
    // Counts downloads of single photos, not requests for the list.
    const downloads = () =>
      server.calls.filter((call) => /^GET .*backup-blobs\/./.test(call)).length;
    expect(downloads()).toBe(fetched);
    // A new receipt gives the syncs something to do. They must not fetch again what the restore
    // has brought, nor after a restart.
    await phone.addReceipt('Later', [9]);
    for (const one of [phone, await phone.restart(server)]) await sync(one);
    expect(downloads()).toBe(fetched);
  });

  it('leave a full phone its last room, and come once there is more', async () => {
    const phone = await startPhone();
    for (let i = 0; i < 5; i += 1) await phone.addReceipt(`Receipt ${i}`, [i, 1]);
    const code = await phone.setUp({ photos: true });
    await phone.wipe();
    // The first two questions about free space are answered with plenty, later ones with 9 MiB.
    // Two photos are thus stored and three left out, while the records of all five arrive.
    const space = vi.spyOn(phone.app.files, 'freeSpace').mockResolvedValue(9 * 1024 * 1024);
    space.mockResolvedValueOnce(1e9).mockResolvedValueOnce(1e9);
    expect(await phone.restore(code)).toMatchObject({ restored: 2, failed: 3, isPhoneFull: true });
    expect(phone.merchants).toHaveLength(5);
    // With the real answer back, an ordinary sync fetches the three: the user needn't restore
    // again.
    space.mockRestore();
    await sync(phone);
    expect(Object.values(await phone.photos())).not.toContain(null);
  });

  it.each([
    [
      'everything was',
      async (phone: BackupPhone) => {
        phone.app.callOffWhatWaits();
        await phone.wipe();
      },
    ],
    [
      'they were',
      async ({ app }: BackupPhone) => {
        await app.deleteAllPhotos();
        await app.forgetBackedUpPhotos();
      },
    ],
  ])('come no more once %s deleted', async (_what, deleteThem) => {
    // The deletion strikes in the middle of a restore. What is on its way at that moment must not
    // be stored after it, or photos would reappear that the user has just deleted.
    const phone = await startPhone();
    for (let i = 0; i < 5; i += 1) await phone.addReceipt(`Receipt ${i}`, [i, 1]);
    const code = await phone.setUp({ photos: true });
    await phone.wipe();
    let downloads = 0;
    vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
      // Deletes when the second photo is asked for, before its reply. The first has been restored
      // by then, the second arrives too late to be kept, and a third is never requested: hence 1
      // restored, none left and 2 downloads.
      if (/backup-blobs\/./.test(url) && (downloads += 1) === 2) await deleteThem(phone);
      return server.fetch(url, init);
    });
    expect(await phone.restore(code)).toMatchObject({ restored: 1 });
    expect(await phone.app.photoKeys()).toEqual([]);
    expect(downloads).toBe(2);
  });

  it('that the backup of another phone swept away are uploaded again', async () => {
    // For a moment a freshly uploaded photo is listed by no backup. A backup that another phone
    // makes just then has the vault delete it.
    const { phone, tablet, code } = await pairOfPhones({ photos: true });
    await phone.addReceipt('Harbour Inn', [1]);
    let isSwept = false;
    vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
      const reply = await server.fetch(url, init);
      if (init?.method === 'PUT' && /backup-blobs/.test(url) && !isSwept) {
        // Set before the tablet starts, as its requests come through this same function: an upload
        // of its own would otherwise set off another backup.
        isSwept = true;
        expect(await tablet.app.backUpNow()).toMatchObject({ ok: true });
      }
      return reply;
    });
    // The phone looks once more after its upload and finds the photo gone. The second sync
    // therefore uploads it again, and the third has nothing left to do.
    expect(await sync(phone)).toMatchObject({ uploaded: true });
    expect(isSwept).toBe(true);
    expect(await sync(phone)).toMatchObject({ uploaded: true });
    expect(await sync(phone)).toMatchObject({ uploaded: false });
    const next = await startPhone();
    expect(await next.restore(code)).toMatchObject({ restored: 1, failed: 0 });
  });

  it('outlast a run of backups during which the vault doesn’t say what it holds', async () => {
    const phone = await startPhone();
    await phone.addReceipt('Harbour Inn', [1]);
    const code = await phone.setUp({ photos: true });
    // Only the question what the vault holds is refused; uploads would still work. The phone then
    // has to list the photos it last knew to be there.
    server.breakRoute('GET /v1/backup-blobs', { status: 500 });
    // Three backups replace the one that listed the photo. Had they listed none, the vault would
    // have deleted it.
    for (const merchant of ['A', 'B', 'C']) {
      // Nothing says that the vault has these.
      await phone.addReceipt(merchant, [merchant.charCodeAt(0)]);
      await backUp(phone);
    }
    server.mendRoutes();
    // The photo from before the failure is still there. That of A is null, since no backup could
    // vouch for it.
    const next = await startPhone();
    expect(await next.restore(code)).toMatchObject({ restored: 1, failed: 0 });
    expect(await next.photos()).toMatchObject({ 'Harbour Inn': [1], A: null });
  });

  // The first pattern refuses uploads alone, the second also the list and the downloads.
  it.each([
    ['no photo', /PUT .*backup-blobs/],
    ['nothing about photos', /backup-blobs/],
  ])(
    'are missed, and come by themselves, after days on which the server takes %s',
    async (_what, refused) => {
      const phone = await startPhone();
      for (let day = 1; day <= 8; day += 1) await phone.addReceipt(`Receipt ${day}`, [day]);
      const calls: string[] = [];
      vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
        const call = `${init?.method} ${url}`;
        calls.push(call);
        return refused.test(call) ? new Response(null, { status: 500 }) : server.fetch(url, init);
      });
      // Empties the log as it counts, so each call gives what was sent since the one before.
      const sent = (what: RegExp) => calls.splice(0).filter((call) => what.test(call)).length;
      const code = await phone.setUp({ photos: true });
      expect(phone.state.cloudBackup.failedPhotos).toBe(8);
      // The records of the set-up itself are in its backup.
      await sync(phone);
      // Drops the calls of the set-up and the first sync, so that the loop starts counting at
      // zero.
      calls.length = 0;
      for (let day = 1; day <= 3; day += 1) {
        // Failed photos alone bring no new backup, and a sync tries at most three of the eight,
        // which spares the line while the server refuses them.
        expect(await sync(phone)).toMatchObject({ status: 'synced', uploaded: false });
        expect(sent(/PUT .*backup-blobs/)).toBeLessThanOrEqual(3);
      }
      // The backups themselves went well, so missing photos don't count towards the streak of
      // failures.
      expect(phone.state.cloudBackup).toMatchObject({ failedPhotos: 8, failureStreak: null });

      vi.stubGlobal('fetch', server.fetch);
      // `retryFailedPhotos` now finds fewer than 8 failed and hands over what it uploaded. A
      // backup has to follow even without new records, as photos that none lists would be deleted.
      expect(await sync(phone)).toMatchObject({ uploaded: true });
      expect(phone.state.cloudBackup.failedPhotos).toBeUndefined();
      expect(await sync(phone)).toMatchObject({ uploaded: false });
      const next = await startPhone();
      expect(await next.restore(code)).toMatchObject({ restored: 8, failed: 0 });
    },
  );

  it('that the server never takes hold up no others', async () => {
    const phone = await startPhone();
    for (let day = 1; day <= 8; day += 1) await phone.addReceipt(`Receipt ${day}`, [day]);
    const refused = new Set<string>();
    vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
      const isPhoto = init?.method === 'PUT' && url.includes('backup-blobs');
      // The first four photos tried are remembered by address and refused each time they come
      // again. The others get through.
      if (isPhoto && refused.size < 4) refused.add(url);
      return isPhoto && refused.has(url)
        ? new Response(null, { status: 500 })
        : server.fetch(url, init);
    });
    await phone.setUp({ photos: true });
    // All eight count as failed, though just four are refused for good. Two more syncs must get
    // past those four and bring the number down to 4.
    expect(phone.state.cloudBackup.failedPhotos).toBe(8);
    await sync(phone);
    await sync(phone);
    expect(phone.state.cloudBackup.failedPhotos).toBe(4);
    // Without photos in the backup there are none to miss, so the count is dropped, not kept for
    // later.
    phone.app.setBackupPhotos(false);
    expect(phone.state.cloudBackup.failedPhotos).toBeUndefined();
  });

  it('of the newest receipts find room, and none goes that only the vault has', async () => {
    const ROOM = 10;
    const DAY = 24 * 60 * 60_000;
    for (let seed = 1; seed <= 6; seed += 1) {
      // `beforeEach` runs once for the whole test, so each history needs an empty server of its
      // own.
      server = createStandInServer();
      // Ten photos of 100 bytes fit, and the 50 bytes left over are too few for an eleventh.
      server.state.vaultQuotaBytes = ROOM * 100 + 50;
      const random = randomNumbers(seed);
      let added = 0;
      /** Each on a day of its own, which is also its merchant, with a photo of 100 sealed bytes. */
      const add = async (phone: BackupPhone) => {
        added += 1;
        // Jumbles the dates, so that the newest receipt is often not the one added last. With seed
        // 1 the first lies 38 days after the start and the tenth, by (370 + 1) % 360, only 11. As
        // 37 and 360 share no factor, no date comes twice within 360 receipts.
        const day = Date.parse('2025-01-01') + ((added * 37 + seed) % 360) * DAY;
        const date = new Date(day).toISOString().slice(0, 10);
        await phone.addReceipt(
          date,
          Array.from({ length: 72 }, () => added),
          date,
        );
      };

      const lost = await startPhone();
      for (let i = 0; i < 8; i += 1) await add(lost);
      const code = await lost.setUp({ photos: true });
      const phone = await startPhone();
      // So many photos arrive on the second phone; later downloads fail until the real `fetch` is
      // back. With 5, three of the eight remain in the vault alone, and must survive whatever
      // follows.
      let downloads = random(8);
      vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
        const isDownload = init?.method === 'GET' && /backup-blobs\/./.test(url);
        if (isDownload && (downloads -= 1) < 0) throw new TypeError('No network');
        return server.fetch(url, init);
      });
      await phone.restore(code);
      const photos = Object.entries(await phone.photos());
      const onlyInVault = photos.flatMap(([merchant, photo]) => (photo ? [] : merchant));

      // Adds about two receipts for each sync, in an order that the seed decides, so a history
      // that fails can be played again.
      for (let step = 0; step < 20; step += 1) {
        if (random(3) > 0) await add(phone);
        else await sync(phone);
      }
      // Several syncs give waiting photos time to find room. After that another must upload
      // nothing, or the phone would go on forever.
      for (let i = 0; i < 5; i += 1) expect(await sync(phone)).toMatchObject({ status: 'synced' });
      expect(await sync(phone)).toMatchObject({ uploaded: false });

      vi.stubGlobal('fetch', server.fetch);
      const next = await startPhone();
      await next.restore(code);
      // The merchant is the date, and the list is sorted, so turning it round puts the newest
      // first.
      const others = phone.merchants
        .filter((merchant) => !onlyInVault.includes(merchant))
        .reverse();
      const saved = Object.entries(await next.photos()).filter(([, photo]) => photo !== null);
      // Nine of the ten places are expected to be filled. Photos that only the vault has come
      // first: with three of them, the six newest others go along.
      expect(saved.map(([merchant]) => merchant).sort(), `History ${seed}`).toEqual(
        [...onlyInVault, ...others.slice(0, ROOM * 0.9 - onlyInVault.length)].sort(),
      );
    }
  }, 60_000);

  it('that were just taken are in the very next backup, also once the vault is full', async () => {
    // Room for 30 photos. Half of the 60 days pass before it is full, and from then on old photos
    // must make way for the new one.
    server.state.vaultQuotaBytes = 30 * 100;
    const phone = await startPhone();
    await phone.setUp({ photos: true });
    const sealedTo100 = (day: number) => Array.from({ length: 72 }, () => day);
    for (let day = 1; day <= 60; day += 1) {
      // Days past the end of January run on into the next months, so day 60 is the first of March
      // and the dates keep rising.
      const date = new Date(Date.UTC(2026, 0, day)).toISOString().slice(0, 10);
      await phone.addReceipt(date, sealedTo100(day), date);
      pass();
      const backup = await phone.app.backUpNow();
      if (!backup.ok) throw new Error(backup.error);
      // Nine tenths of the 30 places. Each of the newest 27 has to be in the list of this very
      // backup, not in that of a later one.
      const newest = phone.state.receipts.slice(0, 27).map(({ imageUri }) => imageUri!);
      const isListed = (uri: string) => backup.manifest?.some(({ key }) => uri.endsWith(key));
      expect(
        newest.filter((uri) => !isListed(uri)),
        `Day ${day}`,
      ).toEqual([]);
    }
  });

  it('are read once, also when the app starts anew', async () => {
    const phone = await startPhone();
    for (let i = 0; i < 5; i += 1) await phone.addReceipt(`Receipt ${i}`, [i]);
    await phone.setUp({ photos: true });
    await phone.addReceipt('New', [9]);
    await phone.app.saveNow();
    const restarted = await phone.restart(server);
    const reads = vi.spyOn(restarted.app.files, 'readBytes');
    await backUp(restarted);
    // A set, so a file that is read twice counts once. Six photos are on the phone, and two files
    // are the limit: what was learnt of the others has to outlast the restart.
    const photos = new Set(
      reads.mock.calls.flatMap(([uri]) => (/receipts\//.test(uri) ? uri : [])),
    );
    expect(photos.size).toBe(2);
  });
});

it('tells who would share records of their own, and who has yet to connect a calendar', async () => {
  const lost = await startPhone();
  await lost.addReceipt('Harbour Inn');
  const code = await lost.setUp();
  const restoreOn = async (phone: BackupPhone) => {
    const listed = await phone.app.listBackups(code);
    // Stays false when the listing failed, so the check below covers both steps.
    const prepared = listed.ok && (await phone.app.prepareRestore(listed.backups[0]!.id, code));
    if (!prepared || !prepared.ok) throw new Error('No preview');
    const { needsCalendar } = await prepared.preview.apply();
    return { sharesOwnRecords: prepared.preview.sharesOwnRecords, needsCalendar };
  };
  const connect = ({ state }: BackupPhone, provider: 'demo' | 'device') => {
    state.setCalendarConnection({ provider });
    const hours = { start: '2026-03-20T12:00:00.000Z', end: '2026-03-21T00:00:00.000Z' };
    state.saveShift({ title: 'ED day', source: provider, ...hours });
  };

  const next = await startPhone();
  expect(await restoreOn(next)).toEqual({ sharesOwnRecords: false, needsCalendar: true });
  // A shift from the demo calendar is no record of the user's own, and the demo connection doesn't
  // replace a real one. Both answers are the same as on an empty phone.
  const trying = await startPhone();
  connect(trying, 'demo');
  expect(await restoreOn(trying)).toEqual({ sharesOwnRecords: false, needsCalendar: true });
  const inUse = await startPhone();
  connect(inUse, 'device');
  expect(await restoreOn(inUse)).toEqual({ sharesOwnRecords: true, needsCalendar: false });
  // This phone has a record as well, but already backs up under a code of its own, and that
  // changes the answer from the one before.
  const backedUp = await startPhone();
  await backedUp.addReceipt('Taxi');
  await backedUp.setUp();
  expect(await restoreOn(backedUp)).toEqual({ sharesOwnRecords: false, needsCalendar: false });
});

it('takes no bank account from behind the code of somebody else', async () => {
  const account = (paymentInstructions: string) => ({ name: 'Dr. Roe', paymentInstructions });
  const phone = await startPhone();
  phone.state.setBillingIdentity(account('To account 1'));
  const code = await phone.setUp();
  const stranger = await startPhone();
  await stranger.addReceipt('Theirs');
  // Makes the stranger's account the newer one. Were it older, the phone could keep its own merely
  // because of the time, and the test would prove nothing.
  pass();
  stranger.state.setBillingIdentity(account('To account 2'));
  // Two keys travel in the passthrough. After the restore only `later` is there:
  // `reminderTemplate` is held back, as the bank account is.
  const later = { keys: { reminderTemplate: 5, later: 5 }, stamps: {}, records: {} };
  stranger.state.setCloudBackup({ passthrough: later });
  const strangeCode = await stranger.setUp();

  await phone.restore(strangeCode);
  expect(phone.merchants).toEqual(['Theirs']);
  expect(phone.state.billingIdentity).toMatchObject(account('To account 1'));
  expect(phone.state.cloudBackup.passthrough?.keys).toEqual({ later: 5 });

  // A phone of the user’s own takes it over, as does one without a code.
  const tablet = await startPhone();
  await tablet.restore(code);
  // Newer again, but this time behind the user's own code, so now the later account has to win.
  pass();
  tablet.state.setBillingIdentity(account('To account 3'));
  await backUp(tablet);
  await phone.restore(code);
  expect(phone.state.billingIdentity).toMatchObject(account('To account 3'));
});

describe('without syncs', () => {
  it('three backups of one phone don’t push out the only one of another', async () => {
    const { phone, tablet, code } = await pairOfPhones({ sync: false });
    await phone.addReceipt('From the phone');
    await backUp(phone);
    // One backup more than the three that would push out the phone's. It survives because each
    // backup of the tablet also takes in what others have put into the vault.
    for (const merchant of ['A', 'B', 'C', 'D']) {
      await tablet.addReceipt(merchant);
      await backUp(tablet);
    }
    // `backUpNow` merges for the upload alone and leaves the store as it is. Nor does it note the
    // phone's backup as seen, which is why the sync below can still take it over.
    expect(tablet.merchants).not.toContain('From the phone');
    expect(await merchantsAfterRestore(code)).toContain('From the phone');
    // A sync takes it over all the same.
    tablet.state.setCloudBackup({ autoSync: true });
    expect(await sync(tablet)).toMatchObject({ status: 'synced' });
    expect(tablet.merchants).toContain('From the phone');
  });
});

describe('a sync', () => {
  it('leaves two phones that were used offline with the same, photos included', async () => {
    const { phone, tablet } = await pairOfPhones({ photos: true });
    await phone.addReceipt('From the phone', [1]);
    await tablet.addReceipt('From the tablet', [2]);
    const [shared] = phone.state.receipts.filter(({ merchant }) => merchant === 'Shared');
    phone.state.deleteReceipt(shared?.id ?? '');
    // The phone comes twice: its first sync is too early for what the tablet has, which is
    // uploaded only afterwards.
    for (const one of [phone, tablet, phone]) {
      expect(await sync(one)).toMatchObject({ status: 'synced' });
    }
    expect(phone.merchants).toEqual(['From the phone', 'From the tablet']);
    expect(tablet.state.receipts).toEqual(expect.arrayContaining(phone.state.receipts));
    expect(await tablet.photos()).toEqual(await phone.photos());

    // What came from elsewhere is no news of this phone, and a restart brings none.
    expect(await sync(tablet)).toMatchObject({ pulled: 1, uploaded: false });
    await tablet.app.saveNow();
    for (const one of [phone, await tablet.restart(server)]) {
      expect(await sync(one)).toMatchObject({ pulled: 0, uploaded: false });
    }
  });
});

/**
 * A fixed seed, so the texts are the same in each run.
 */
const random = randomNumbers(5);
/** A text that hardly gets smaller when it is compressed. */
const noise = (length = 200_000) => Array.from({ length }, () => random(64).toString(36)).join('');

it('goes on with backups under e-mails of megabytes, kept or discarded', async () => {
  const { phone, tablet, code } = await pairOfPhones();
  const texts = () => phone.state.drafts.map(({ rawText }) => rawText.length);
  // At 13 times 200,000 draws or more, each text has over 2.6 million characters.
  const draft = (id: string) => ({ ...emptyDraft(id), rawText: ` ${noise().repeat(13)}` });
  phone.app.useStore.setState({ drafts: [draft('kept'), draft('discarded')] });
  const lengths = texts();
  // A sync and a backup in turn on both phones, twice, so that each also has to merge the large
  // texts from the other.
  for (const one of [phone, tablet, phone, tablet]) {
    expect(await sync(one)).toMatchObject({ status: 'synced' });
    await backUp(one);
  }
  expect(texts()).toEqual(lengths);
  expect(tablet.state.drafts).toHaveLength(2);

  // Discarding is a deletion that has to reach the tablet. The large text must not come back from
  // an older backup, and the draft that was kept must stay whole.
  phone.state.consumeDraft('discarded');
  await phone.addReceipt('Later');
  for (const one of [phone, tablet, phone]) {
    expect(await sync(one)).toMatchObject({ status: 'synced' });
    await backUp(one);
  }
  expect(texts()).toEqual(lengths.slice(0, 1));
  expect(tablet.state.drafts.map(({ id }) => id)).toEqual(['kept']);
  expect(await merchantsAfterRestore(code)).toEqual(['Later', 'Shared']);
}, 120_000);

it('leaves out the text of the oldest receipts when a backup grows too large', async () => {
  const phone = await startPhone();
  for (let i = 0; i < 40; i += 1) {
    const id = await phone.addReceipt(`Receipt ${i}`);
    // Puts the text straight into the store, one receipt at a time. The receipts differ in their
    // noise, so compression can't shrink them together.
    phone.app.useStore.setState(({ receipts }) => ({
      receipts: receipts.map((one) => (one.id === id ? { ...one, rawText: noise() } : one)),
    }));
  }
  const code = await phone.setUp();
  const next = await startPhone();
  await next.restore(code);
  const withText = next.state.receipts.flatMap(({ merchant, rawText }) =>
    rawText ? merchant : [],
  );
  // Guards against leaving out too much. `sealState` starts with two characters for each byte over
  // the limit, so an excess of 1,000,000 bytes first takes about 2,000,000 characters, and more
  // only if that isn't enough.
  expect(withText.length).toBeGreaterThan(20);
  // The text goes from the oldest receipts first, so the last one added keeps it and the first one
  // loses it.
  expect(withText).toContain('Receipt 39');
  expect(withText).not.toContain('Receipt 0');

  // What the user has typed is never left out.
  phone.app.useStore.setState(({ receipts }) => ({
    receipts: receipts.map(({ rawText: notes, ...receipt }) => ({ ...receipt, notes })),
  }));
  // The same texts now stand in the notes, where `withoutOldTexts` finds nothing to take. The
  // attempt ends above the limit, and `backUpTo` gives up before it uploads, so the server's count
  // must not move.
  const made = server.state.backupsMade;
  expect(await phone.app.backUpNow()).toMatchObject({ ok: false, error: 'too_large' });
  expect(server.state.backupsMade).toBe(made);
}, 60_000);
