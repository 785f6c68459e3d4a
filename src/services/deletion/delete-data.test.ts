import { beforeEach, expect, test, vi } from 'vitest';
import { addDays } from '@/domain/dates/calendar-days';
import { toDateKey } from '@/domain/dates/local-dates';
import type { CalendarSourceConnection } from '@/domain/records/calendar-connection';
import type { Files } from '@/platform/files.types';
import { BackupPhone } from '../../../tests/phones-with-backup';
import { createStandInServer } from '../../../tests/stand-in-server';
import { TestProvider } from '../calendars/test-provider';

/**
 * Hoisted because `vi.mock` is moved above the imports, and its factory refers to this list. The
 * lookup reads `list` at each call, so a test gets the providers that `beforeEach` has put there.
 */
const sources = vi.hoisted(() => ({ list: [] as TestProvider[] }));
vi.mock('../calendars/calendar-providers', () => ({
  getProvider: (id: string | null) => sources.list.find((source) => source.id === id) ?? null,
}));

let server = createStandInServer();
let phone: BackupPhone;
let code: string;

/** The parts of the app that only these tests need, of the phone that was started last. */
async function loadRest() {
  return {
    ...(await import('@/platform/browser-database')),
    ...(await import('@/platform/notifications')),
    ...(await import('@/platform/secure-items')),
    ...(await import('@/store/merges/merge-with-copy')),
    ...(await import('@/store/still-wanted')),
    ...(await import('../calendars/sync-calendar')),
    ...(await import('../notifications/delivery')),
    ...(await import('./delete-data')),
  };
}
let app: Awaited<ReturnType<typeof loadRest>>;

beforeEach(async () => {
  server = createStandInServer();
  sources.list = [new TestProvider('ics'), new TestProvider('google')];
  localStorage.clear();
  phone = await BackupPhone.start(server);
  // After the start of the phone, as `loadRest` takes the modules of the phone started last. A
  // test that starts another phone later still deletes from the first one through `app`.
  app = await loadRest();
  await phone.addReceipt('Mine', [1]);
  code = await phone.setUp({ photos: true });
});

const connection = (provider: 'google' | 'ics'): CalendarSourceConnection => ({
  provider,
  calendars: [{ id: 'work', name: 'Work', selected: true }],
  lastSyncAt: null,
  lastError: null,
  state: 'connected',
});

/**
 * One number for each vault, in the order in which they were made. A vault whose backups were
 * deleted stays in the list as 0, so [0, 2] means an emptied first vault and a second one with two
 * backups.
 */
const vaults = () => [...server.state.vaults.values()].map(({ backups }) => backups.length);

/** All files, folders ending in "/", and the names of all secure items. */
async function leftovers() {
  const { files } = phone.app;
  const inside = async (folder: string) => [
    ...(await files.list(folder)),
    ...(await files.listFolders(folder)).map((name) => `${name}/`),
  ];
  return {
    documents: await inside(files.documentDirectory),
    cache: await inside(files.cacheDirectory),
    keys: await app.transact('secureItems', 'readonly', (store) => store.getAllKeys()),
    values: localStorage.getItem('velno.photosSealedUntil'),
  };
}

/** Lets the phone hear of the server's answers to these requests only when the result is called. */
function delayReplies(paths: readonly string[]): () => void {
  let deliver = () => {};
  // The executor runs at once, so `deliver` is already the real function when it is returned.
  const delivered = new Promise<void>((done) => void (deliver = done));
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
    // The server handles the request before the wait. It has thus done its part, and only the
    // phone doesn't know yet.
    const reply = await server.fetch(url, init);
    if (paths.some((path) => url.endsWith(path))) await delivered;
    return reply;
  });
  return deliver;
}

test('an account is gone for good, whatever was still waiting', async () => {
  const tablet = await BackupPhone.start(server);
  await tablet.restore(code);
  tablet.app.setBackupPhotos(true);
  await tablet.addReceipt('Theirs', [2]);
  await tablet.app.backUpNow();

  // The first calendar refuses to be disconnected and the second notes that it was, which shows
  // that one failure doesn't keep the other connected.
  const [ics, google] = sources.list as [TestProvider, TestProvider];
  const left: string[] = [];
  ics.onDisconnect = () => Promise.reject(new Error('No answer'));
  google.onDisconnect = () => void left.push('google');
  phone.state.setCalendarConnection({ ...connection('ics'), connections: [connection('google')] });
  localStorage.setItem('velno.photosSealedUntil', '1');

  vi.stubGlobal('Notification', Object.assign(vi.fn(), { permission: 'granted' }));
  phone.state.saveCredential({ type: 'acls', expiresOn: addDays(toDateKey(new Date()), 20) });

  // A restore waits for a photo, a sync for a backup, an import for its copy, and a calendar.
  const [vault] = server.state.vaults.values();
  // The blob added last belongs to the tablet's receipt, which the phone doesn't have yet, so its
  // restore must fetch it and gets stuck there.
  const photo = `/v1/backup-blobs/${[...vault!.blobs.keys()].at(-1)}`;
  // The set-up made the first backup and the tablet the second. The third is the one with "More",
  // made below, once the restore is already waiting.
  const backup = '/v1/backups/backup-3';
  const deliver = delayReplies([photo, backup]);
  const restoring = phone.restore(code);
  await vi.waitFor(() => expect(server.calls).toContain(`GET ${photo}`));
  await tablet.addReceipt('More');
  await tablet.app.backUpNow();
  const syncing = phone.app.syncWithVault({ force: true });
  await vi.waitFor(() => expect(server.calls).toContain(`GET ${backup}`));
  const reading = app.syncCalendar();
  // Resolves once the sync has asked the calendar, so the sync is certain to be under way when the
  // deletion begins.
  const listing = await ics.asked();
  let finishCopy = () => {};
  const { files } = phone.app as { files: Files };
  const write = files.writeBytes;
  vi.spyOn(files, 'writeBytes').mockImplementation(async (uri, bytes) => {
    // Only the copy made ahead of the import is held up; all other writes go through. `finishCopy`
    // gets its function when that write begins.
    if (uri.includes('before-merge')) await new Promise<void>((done) => void (finishCopy = done));
    await write(uri, bytes);
  });
  const { receipts } = tablet.state;
  const importing = app.mergeWithCopy(() => ({ receipts }), { issues: [] }, app.sessionTest());

  let alerts = 0;
  // Some of them end in the midst of it, and one saves once more, with a new key.
  const removeItem = app.secureItems.remove;
  // The removal of the recovery secret serves as a point in the middle of the wipe: alerts,
  // photos, the store file and its key were deleted in earlier steps, but the store in memory
  // isn't reset yet. What is written here must be removed by what follows.
  vi.spyOn(app.secureItems, 'remove').mockImplementation(async (name) => {
    await removeItem(name);
    if (name !== 'velno.backup.secret.v1') return;
    deliver();
    await Promise.all([restoring, syncing, app.refreshNotifications()]);
    // Counted here because the wipe has cleared the alerts once already. The one found was
    // scheduled again for the credential, and only the second clearing, after the reset, can take
    // it away.
    alerts = (await app.notifications.listScheduled()).length;
    phone.state.setHomeCurrency('CAD');
    await phone.app.saveNow();
  });
  const deleted = await app.deleteData('account');
  expect(deleted).toMatchObject({ ok: true, confirmation: { id: 'deletion-1', logged: true } });
  expect(left).toEqual(['google']);

  // The import and the calendar sync end only after the deletion has reported success. The save
  // after them would write down whatever they had brought back into the store.
  finishCopy();
  listing.answer([]);
  (await google.asked()).answer([]);
  await Promise.allSettled([reading, importing]);
  await phone.app.saveNow();

  expect(phone.state).toEqual(phone.app.initialState);
  // Were it 0, the check of the empty list below would prove nothing about alerts that come back
  // during the wipe.
  expect(alerts).toBe(1);
  expect(await app.notifications.listScheduled()).toEqual([]);
  // The file and its key are those of the emptied store, saved just before.
  expect(await leftovers()).toEqual({
    documents: ['velno-state.enc'],
    cache: [],
    keys: ['velno.store.key.v1'],
    values: null,
  });
  expect(vaults()).toEqual([0]);
  // The phone's account is gone, while the tablet keeps its own.
  expect(server.state.tokens.size).toBe(1);

  // The emptied app must still be usable: a new receipt is saved and read again after a restart.
  await phone.addReceipt('Next');
  await phone.app.saveNow();
  expect((await phone.restart(server)).merchants).toEqual(['Next']);
});

test('while the server can’t be reached, the phone keeps all it has', async () => {
  const [ics] = sources.list as [TestProvider];
  // Calendars are left only after the server has agreed, so a failure there must not get this far.
  ics.onDisconnect = () => expect.unreachable();
  phone.state.setCalendarConnection(connection('ics'));
  server.breakRoute('DELETE /v1/backups', 'drops');
  expect(await app.deleteData('account')).toMatchObject({ ok: false, isPartial: false });
  server.mendRoutes();
  // Now the vault is deleted before the account fails. `noteVault` has run by then, which makes
  // the result partial and forgets the backups.
  server.breakRoute('DELETE /v1/me', { status: 500 });
  expect(await app.deleteData('account')).toMatchObject({ ok: false, isPartial: true });
  expect(phone.merchants).toEqual(['Mine']);
  expect(phone.state.calendar.provider).toBe('ics');
  // The settings would show a backup that is gone, and the next one wait for an edit.
  expect(phone.state.cloudBackup).toMatchObject({ lastBackupAt: null, lastBackupSizeBytes: null });
  expect(await phone.app.syncWithVault({ force: true })).toMatchObject({ uploaded: true });
});

test('an account that the server doesn’t know is as good as deleted', async () => {
  server.state.tokens.clear();
  const deleted = await app.deleteData('account');
  // The server's refusal counts as success, but without a receipt from it the confirmation is made
  // on the phone, hence `logged: false`.
  expect(deleted).toMatchObject({ ok: true, confirmation: { logged: false } });
  expect(phone.merchants).toEqual([]);
});

test('backups go although another phone has changed the code', async () => {
  const other = await BackupPhone.start(server);
  await other.restore(code);
  await other.app.rotateRecoveryCode();
  await other.app.finishRotation();
  // The token of the phone's vault is retired by now, so the request is refused and sent once more
  // without it.
  expect(await app.deleteData('cloud_backups')).toMatchObject({ ok: true });
  expect(await app.deleteData('account')).toMatchObject({ ok: true });
  expect(phone.merchants).toEqual([]);
  // The second vault belongs to the new code, which this phone never had, and keeps its backups.
  expect(vaults()).toEqual([0, 2]);
});

test('after a fresh start, the backups still go with the code that the phone has kept', async () => {
  phone.app.useStore.setState({ account: null });
  expect(await app.deleteData('cloud_backups')).toMatchObject({
    ok: true,
    confirmation: { scope: 'cloud_backups', removed: 1, logged: true },
  });
  expect(vaults()).toEqual([0]);

  // Who wants to back up by hand alone still does.
  await phone.app.setAutoSync(false);
  phone.app.disableBackup();
  // Null means that there is no new code to show: the phone goes on with the one it has kept.
  expect(await phone.app.turnOnBackup()).toBeNull();
  expect(phone.state.cloudBackup).toMatchObject({ enabled: true, autoSync: false });
});

test('a new code that the user may have written down outlives its backups', async () => {
  const changed = await phone.app.rotateRecoveryCode();
  // Until the change is finished, the old and the new vault each hold a backup, and the deletion
  // has to empty both.
  expect(vaults()).toEqual([1, 1]);
  expect(await app.deleteData('cloud_backups')).toMatchObject({ ok: true });
  expect(vaults()).toEqual([0, 0]);
  expect(await phone.app.pendingNewCode()).toBe(null);
  // The same result as before the deletion, so a code already written down stays valid.
  expect(await phone.app.rotateRecoveryCode()).toEqual(changed);
  expect(await phone.app.finishRotation()).toEqual({ ok: true });
});

test('nothing is deleted in the midst of a change of the code', async () => {
  // The upload to the new vault hangs, which keeps the change of the code open while both
  // deletions are tried.
  server.breakRoute('PUT /v1/backups', 'waits');
  const changing = phone.app.rotateRecoveryCode();
  for (const scope of ['cloud_backups', 'account'] as const) {
    expect(await app.deleteData(scope)).toMatchObject({ ok: false, isPartial: false });
  }
  server.mendRoutes();
  expect(await changing).toMatchObject({ ok: true });
  expect(phone.merchants).toEqual(['Mine']);
});

test('a damaged recovery secret keeps nobody from deleting, or from a new code', async () => {
  // One that can't be read may yet open backups.
  const read = vi.spyOn(app.secureItems, 'get').mockRejectedValue(new Error('Not now'));
  expect(await app.deleteData('account')).toMatchObject({ ok: false });
  await expect(phone.app.turnOnBackup()).rejects.toThrow();
  read.mockRestore();
  expect(phone.merchants).toEqual(['Mine']);

  // Unlike the failed read above, this one succeeds and yields a value that is no secret. It can't
  // open any backup, so a new code may replace it.
  await app.secureItems.set('velno.backup.secret.v1', 'damaged', 'afterFirstUnlockThisDeviceOnly');
  phone.app.disableBackup();
  expect(await phone.app.turnOnBackup()).toMatchObject({ code: expect.any(String) });
  expect(await app.deleteData('account')).toMatchObject({ ok: true });
  expect(phone.merchants).toEqual([]);
});

test('without an account or a code, there is nothing on the server', async () => {
  phone.app.useStore.setState({ account: null });
  // With neither an account nor a code, `isKnownToServer` returns false before it would create an
  // account. That is why the number of calls stays the same.
  await phone.app.destroyRecoverySecret();
  const { length } = server.calls;
  for (const scope of ['cloud_backups', 'waitlist', 'email_drafts'] as const) {
    expect(await app.deleteData(scope)).toMatchObject({
      ok: true,
      confirmation: { id: expect.stringMatching(/^del_/), scope, removed: 0, logged: false },
    });
  }
  expect(server.calls).toHaveLength(length);
});

test('photos that were deleted don’t come back with the next sync', async () => {
  const other = await BackupPhone.start(server);
  // Loaded anew, since `app` belongs to the first phone and the photos are to be deleted on the
  // other one.
  const rest = await loadRest();
  await other.restore(code);
  expect(await other.photos()).toEqual({ Mine: [1] });
  const { length } = server.calls;
  expect(await rest.deleteData('device_photos')).toMatchObject({
    ok: true,
    confirmation: { removed: 2, logged: false },
  });
  expect(server.calls).toHaveLength(length);
  // Not even from a backup that another phone has made since.
  await phone.addReceipt('Since', [2]);
  expect(await phone.app.backUpNow()).toMatchObject({ ok: true });
  expect(await other.app.setAutoSync(true)).toMatchObject({ status: 'synced' });
  await other.app.syncWithVault({ force: true });
  expect(await other.photos()).toEqual({ Mine: null, Since: [2] });
  // A restore that the user asks for does bring the photo back, unlike a sync.
  await other.restore(code);
  expect(await other.photos()).toEqual({ Mine: [1], Since: [2] });
});

test('a recruiter profile is withdrawn later when the server can’t be reached', async () => {
  const publishedAt = '2026-03-01T12:00:00.000Z';
  phone.state.setAvailabilityProfile({ visibility: 'anonymous', publishedAt });
  server.breakRoute('DELETE /v1/me/data/recruiter_profile', 'drops');
  expect(await app.deleteData('recruiter_profile')).toMatchObject({ ok: false });
  // Sharing was switched off before the request, so its failure leaves only the deletion on the
  // server pending.
  expect(phone.state.availabilityProfile).toMatchObject({ visibility: 'off', deletePending: true });
  server.mendRoutes();
  expect(await app.deleteData('recruiter_profile')).toMatchObject({ ok: true });
  expect(phone.state.availabilityProfile).not.toHaveProperty('deletePending');
  // The date of publication goes only once the server has confirmed the withdrawal.
  expect(phone.state.availabilityProfile).not.toHaveProperty('publishedAt');
});

test('a file that can’t be deleted keeps nothing else', async () => {
  const { files } = phone.app as { files: Files };
  const remove = files.remove;
  await files.writeText(`${files.cacheDirectory}locked`, 'x');
  vi.spyOn(files, 'remove').mockImplementation(async (uri) => {
    if (uri.endsWith('locked')) throw new Error('In use');
    await remove(uri);
  });
  expect(await app.deleteData('account')).toMatchObject({ ok: true });
  // The locked file alone stays in the cache. The steps after that one ran as well, as the keys
  // show.
  expect(await leftovers()).toMatchObject({ cache: ['locked'], keys: ['velno.store.key.v1'] });
  expect(phone.merchants).toEqual([]);
});
