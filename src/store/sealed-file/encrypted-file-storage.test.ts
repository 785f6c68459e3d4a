/*
 * Plays the life of the sealed store file against an IndexedDB that is new for each test: saves,
 * failing devices, restarts, lost keys, slow reads and restores. `startApp` loads all modules
 * afresh, so holds, failure counts and waiting texts are gone while files and keys remain, which
 * is what a restart means here. Spies and `delayNext` then act on the device objects of that one
 * start and force a failure or an exact overlap of two operations. The tests check what a later
 * read returns, which files exist and what the user would be told.
 */
import { IDBFactory } from 'fake-indexeddb';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { AppActivityState } from '@/platform/app-activity.types';

const STORE = 'velno-state';
const AT = '2025-03-01T14:22:33.017Z';
const envelope = (content: string) => JSON.stringify({ state: { content }, version: 4 });

/**
 * After `resetModules` each import gives a new instance, so a spy works only on the objects
 * returned by the same start. Two starts within one test share nothing but what was stored. The
 * storage's methods can be spread into the result because none of them uses `this`.
 */
async function startApp() {
  vi.resetModules();
  const { clock } = await import('@/platform/clock');
  const { crypto } = await import('@/platform/crypto');
  const { files } = await import('@/platform/files');
  const { secureItems } = await import('@/platform/secure-items');
  const storage = await import('./encrypted-file-storage');
  const storedFiles = await import('./stored-files');
  const key = await import('./store-key');
  const setAside = await import('./set-aside');
  const { unsavedChanges } = await import('../unsaved-changes');
  // The reporter is module state as well and has to be set again for each start. Reports are kept
  // as text, so an `Error('x')` is compared as "Error: x".
  const { setStoreErrorReporter } = await import('../report-store-error');
  const reports: string[] = [];
  setStoreErrorReporter((error) => reports.push(String(error)));
  const { encryptedFileStorage } = storage;
  return {
    ...storage,
    ...storedFiles,
    ...key,
    ...setAside,
    ...encryptedFileStorage,
    clock,
    crypto,
    files,
    secureItems,
    reports,
    unsavedChanges,
    // Saves without the 400 ms of quiet. `flushWrite` resolves to false when a write fails, and
    // that answer is dropped here, so `save` also resolves when the file is held and nothing was
    // written. Tests that care about the outcome call `flushWrite` themselves.
    async save(text: string, name = STORE) {
      encryptedFileStorage.setItem(name, text);
      await storage.flushWrite(name);
    },
  };
}

// Sealed by another program. Every phone relies on these names and bytes: with any of them changed,
// an update would begin with an empty app.
const FIRST_KEY = '000102030405060708090a0b0c0d0e0f101112131415161718191a1b1c1d1e1f';
const FIRST_FILE = [
  '00112233445566778899aabb',
  'a1a483c72e132e3c521be26e1fefe7544976c077283159f4ebe9d559b3ed63975af68d19ce32ca375a6c',
  'f4f5f8a6545945fbf05df0ec11c01d3d7757',
].join('');

/** Makes the next call wait for `release`, before or after its work, and then go on or fail. */
function delayNext<T extends object, K extends keyof T & string>(
  device: T,
  operation: K,
  when: 'before' | 'after' = 'after',
) {
  // When the method is already spied on, this is the spy, so calls that pass through the delay are
  // still counted.
  const run = device[operation];
  if (typeof run !== 'function') throw new Error(`${operation} is no operation`);
  let release: (error?: Error) => void = () => undefined;
  // Resolves once the call stands still at its waiting point. Tests must await it before
  // `release`: until then `release` is the empty function, and the call would wait forever.
  const reached = new Promise<void>((reach) => {
    Object.assign(device, {
      [operation]: async (...args: unknown[]) => {
        // Put back before any work is done, so only one call is delayed. A second call made
        // meanwhile runs freely, and `delayNext` can be used again on the same operation.
        Object.assign(device, { [operation]: run });
        const result: unknown = when === 'after' && (await run.apply(device, args));
        await new Promise<void>((resolve, reject) => {
          // With an error, an operation delayed "after" has done its work although its caller sees
          // a failure; one delayed "before" never does it.
          release = (error) => (error ? reject(error) : resolve());
          reach();
        });
        return when === 'after' ? result : run.apply(device, args);
      },
    });
  });
  // Wrapped so that the variable is looked up when called. Returning `release` itself would hand
  // out the empty function it holds at this moment.
  return { reached, release: (error?: Error) => release(error) };
}

// Several tests end with fake timers on, which would stall the real waits of the next one.
beforeEach(() => {
  vi.stubGlobal('indexedDB', new IDBFactory());
  vi.useRealTimers();
});

describe('saving', () => {
  it('writes sealed digits only, which the next start opens', async () => {
    const app = await startApp();
    await app.save('Zürich ☀ 🩺');
    const content = await app.files.readText(app.encryptedFileFor(STORE));
    expect(content).toMatch(/^([0-9a-f]{2})+$/);
    // In UTF-8 the "ü" takes two bytes, but "rich" after it stays plain ASCII, so these four bytes
    // would be found if the text had been stored unsealed.
    expect(Buffer.from(content, 'hex').includes('rich')).toBe(false);
    // The second start has no memory of the first: the text has to come from the file, opened with
    // the stored key.
    expect(await (await startApp()).getItem(STORE)).toBe('Zürich ☀ 🩺');
  });

  it('opens the file of the first version', async () => {
    const { files, getItem, secureItems } = await startApp();
    // Key name and file name are written out here instead of being taken from the code, so that a
    // changed name fails the test.
    await secureItems.set('velno.store.key.v1', FIRST_KEY, 'afterFirstUnlock');
    await files.writeText(`${files.documentDirectory}velno-state.enc`, FIRST_FILE);
    expect(await getItem(STORE)).toBe('{"state":{"receipts":["Café"]},"version":1}');
  });

  it('waits for 400 ms of quiet and writes the last text once', async () => {
    const app = await startApp();
    await app.save('before');
    const writes = vi.spyOn(app.files, 'writeBytes');
    // Only the timeouts are faked. Promises and other scheduling stay real, so that awaited file
    // operations can still end.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });

    // A text given as a function is made only when it is written. Replacing or delaying the save
    // must not call it.
    const dear = vi.fn(() => 'third');
    for (const text of ['first', 'second', dear]) {
      app.setItem(STORE, text);
      // Each save cancels the timer of the one before. Three times 399 ms make 1197 ms in all, yet
      // no single pause has reached 400 ms, so nothing is written.
      vi.advanceTimersByTime(399);
    }
    expect(await app.getItem(STORE)).toBe('before');
    expect(dear).not.toHaveBeenCalled();

    vi.advanceTimersByTime(1);
    // The timer has begun the write by now. This call queues behind it, finds nothing waiting and
    // serves only to await the end, hence the single write.
    await app.flushWrite(STORE);
    expect(await app.getItem(STORE)).toBe('third');
    expect(writes).toHaveBeenCalledOnce();
  });

  it('saves without a timer when the app leaves the screen, and while it is away', async () => {
    let leave: (state: AppActivityState) => void = () => undefined;
    const current = vi.fn<() => AppActivityState>(() => 'active');
    // The storage subscribes while its module loads, so the mock must be in place before
    // `startApp`; `leave` is then the storage's own listener.
    vi.doMock('@/platform/app-activity', () => ({
      appActivity: { current, subscribe: (listener: typeof leave) => (leave = listener) },
    }));
    const app = await startApp();
    vi.doUnmock('@/platform/app-activity');
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });

    app.setItem(STORE, 'state');
    app.setItem('velno-import-undo', 'undo');
    expect(vi.getTimerCount()).toBe(2);
    current.mockReturnValue('background');
    leave('background');
    // `flushWrite` cancels the timer at once, before its first wait, so no timer is left even
    // though the writes are still running.
    expect(vi.getTimerCount()).toBe(0);
    // The listener doesn't hand out its promise, and `getItem` waits for moves but not for writes,
    // so the result has to be polled for.
    await vi.waitFor(async () => {
      expect(await app.getItem(STORE)).toBe('state');
      expect(await app.getItem('velno-import-undo')).toBe('undo');
    });

    // In the background each save flushes at once. The loop ends before the first queued turn
    // runs, so that turn already finds "third" and the other two find nothing.
    for (const text of ['first', 'second', 'third']) app.setItem(STORE, text);
    await vi.waitFor(async () => expect(await app.getItem(STORE)).toBe('third'));
  });

  it('tries a failed save again when the app leaves the screen', async () => {
    const app = await startApp();
    await app.save('old');
    vi.spyOn(app.files, 'writeBytes').mockRejectedValueOnce(new Error('No space left'));
    let state = 'new';
    // Only a function is kept after a failed write, since it can give the newest state later. A
    // string would be dropped.
    app.setItem(STORE, () => state);
    await app.flushWrite(STORE);
    expect(app.reports).toEqual(['Error: No space left']);
    expect(await app.getItem(STORE)).toBe('old');

    // No `setItem` follows: the retry calls the kept function again and so picks up the new value.
    state = 'newest';
    await app.flushWrite(STORE);
    expect(await app.getItem(STORE)).toBe('newest');
  });

  it('tries again every 10 s, and tells from the second failure on since when and why', async () => {
    const app = await startApp();
    await app.save('old');
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'], now: new Date(AT) });
    const writing = vi.spyOn(app.files, 'writeBytes').mockRejectedValue(new Error('Busy'));
    const timer = vi.spyOn(app.clock, 'after');
    // Advances the time, then waits until the last timer that was set is the 10 s one. That shows
    // the write has failed and its retry is planned; before it, the same attempt sets the 60 s
    // timer for slow writes.
    const triesAfter = async (ms: number) => {
      timer.mockClear();
      await vi.advanceTimersByTimeAsync(ms);
      await vi.waitFor(() => expect(timer.mock.lastCall?.[0]).toBe(10_000));
    };

    app.setItem(STORE, () => 'new');
    await triesAfter(400);
    expect(app.unsavedChanges()).toBeUndefined();
    await triesAfter(10_000);
    // The retry timer is set before the reason is looked up, so the notice may come a little after
    // `triesAfter` returns.
    await vi.waitFor(() => expect(app.unsavedChanges()).toEqual({ since: AT, reason: 'unknown' }));
    app.setItem(STORE, () => 'newer');
    expect(await app.flushWrite(STORE)).toBe(false);
    // The newer text takes over `since` from the one it replaces: the user is told since when
    // changes are unsaved, not when the last one was made.
    expect(app.unsavedChanges()?.since).toBe(AT);
    // Three writes have failed by now, but only the first after a success is reported.
    expect(app.reports).toHaveLength(1);

    writing.mockRestore();
    await vi.advanceTimersByTimeAsync(10_000);
    expect(await app.flushWrite(STORE)).toBe(true);
    expect(await app.getItem(STORE)).toBe('newer');
    expect(app.unsavedChanges()).toBeUndefined();
  });

  it('tells at the first failure when the disk is full', async () => {
    const app = await startApp();
    await app.save('old');
    vi.spyOn(app.files, 'writeBytes').mockRejectedValue(new Error('No space left'));
    // The reason comes from the free space, not from the error's message: 4,096 bytes are less
    // than the file's size plus the reserve of 10 MiB.
    vi.spyOn(app.files, 'freeSpace').mockResolvedValue(4_096);
    app.setItem(STORE, () => 'new');
    expect(await app.flushWrite(STORE)).toBe(false);
    expect(app.unsavedChanges()).toMatchObject({ reason: 'disk-full' });
  });

  it('tells of a write that takes a minute, and starts no other beside it', async () => {
    const app = await startApp();
    await app.save('old');
    const writes = vi.spyOn(app.files, 'writeBytes');
    // Set after the spy, so that the delayed call runs through it and is counted.
    const slow = delayNext(app.files, 'writeBytes');
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'], now: new Date(AT) });
    app.setItem(STORE, () => 'new');
    const saving = app.flushWrite(STORE);
    await slow.reached;
    await vi.advanceTimersByTimeAsync(59_000);
    expect(app.unsavedChanges()).toBeUndefined();
    // Its quiet time ends at 59.4 s, while the first write still runs. The save then waits for its
    // turn, which is why one write is counted at 60 s.
    app.setItem(STORE, () => 'newer');
    await vi.advanceTimersByTimeAsync(1_000);
    expect(app.unsavedChanges()).toEqual({ since: AT, reason: 'unknown' });
    expect(writes).toHaveBeenCalledOnce();

    slow.release();
    // `flushWrite` goes on until nothing waits, so "newer" is written in this same turn.
    expect(await saving).toBe(true);
    expect(await app.flushWrite(STORE)).toBe(true);
    expect(app.unsavedChanges()).toBeUndefined();
    expect(await app.getItem(STORE)).toBe('newer');
  });

  it('does not bring back a file that was removed while it was written', async () => {
    const app = await startApp();
    const sealing = delayNext(app.files, 'writeBytes');
    const saving = app.save('gone');
    await sealing.reached;
    // The bytes are written but the save hasn't ended. The removal queues behind it; run at once,
    // it would delete first and the save would then put the file in place.
    const removing = app.removeItem(STORE);
    sealing.release();
    await Promise.all([saving, removing]);
    // The whole folder is listed, so a partly written file left behind would fail the test too.
    expect(await app.files.list(app.files.documentDirectory)).toEqual([]);
  });
});

describe('the store key', () => {
  it('is a new one for what is saved while the old one is deleted', async () => {
    const app = await startApp();
    await app.save('old');
    const deleting = delayNext(app.secureItems, 'remove', 'before');
    const deleted = app.destroyEncryptionKey();
    await deleting.reached;
    const saving = app.save('new');
    // Gives the save time to go wrong: if it didn't wait for the deletion, it would seal with the
    // old key now.
    await new Promise((resolve) => setTimeout(resolve, 20));
    deleting.release();
    await Promise.all([deleted, saving]);
    // Only a new start proves it, as it has to read the key from the secure items. A text sealed
    // with the deleted key would not open.
    expect(await (await startApp()).getItem(STORE)).toBe('new');
  });
});

describe('a file that no key opens', () => {
  // The cases fail at different points: no hex digits, an odd number of them, 40 well-formed bytes
  // that no key opens, and an empty file.
  it.each(['no digits', 'abc', '00'.repeat(40), ''])('is kept aside: "%s"', async (content) => {
    const app = await startApp();
    // Takes the first free name, so the file must go to number 2 and leave the older copy alone.
    await app.files.writeText(app.encryptedFileFor(`${STORE}.unreadable-1`), 'older');
    await app.files.writeText(app.encryptedFileFor(STORE), content);

    expect(await app.getItem(STORE)).toBeNull();
    expect(await app.files.readText(app.encryptedFileFor(`${STORE}.unreadable-2`))).toBe(content);
    expect(app.reports).toEqual(['Error: Stored file no key opens was moved aside']);
    // Moving the file aside counts as a successful read of an empty store. Nothing valuable is in
    // its place any more, so writes are allowed.
    expect(app.storeReachable()).toBe(true);
  });
});

describe('a file that can not be read now', () => {
  it('fails the load, is not overwritten, and takes writes again after a good read', async () => {
    await (await startApp()).save('kept');
    const app = await startApp();
    vi.spyOn(app.files, 'readBytes').mockRejectedValueOnce(new Error('busy'));
    await expect(app.getItem(STORE)).rejects.toThrow('read velno-state file failed: busy');
    expect(app.storeReachable()).toBe(false);

    // The failed read has put a hold on the file, so this write is refused. Otherwise an app that
    // started empty would overwrite good data with its defaults. The next good read lifts the
    // hold.
    await app.save('defaults');
    expect(await app.getItem(STORE)).toBe('kept');
    await app.save('new');
    expect(await app.getItem(STORE)).toBe('new');
  });

  it.each([
    ['the key can not be read', 'velno.store.key.v1'],
    ['the other key can not be read', 'pellorn.store.key.v1'],
  ])('stays in its place when %s', async (_, broken) => {
    const first = await startApp();
    await first.save('kept');
    const key = await first.secureItems.get('velno.store.key.v1');
    // Sealed under the former key, while another one has taken the current name.
    await first.secureItems.set('pellorn.store.key.v1', key ?? '', 'afterFirstUnlock');
    await first.secureItems.set('velno.store.key.v1', 'ab'.repeat(32), 'afterFirstUnlock');
    expect(await (await startApp()).getItem(STORE)).toBe('kept');

    const app = await startApp();
    await app.ensureEncryptionKey();
    // The spy below fails every read of a secure item. The two cases differ only in whether the
    // key was destroyed after `ensureEncryptionKey`, which decides what the load still has to
    // read.
    if (broken === 'velno.store.key.v1') await app.destroyEncryptionKey();
    const get = vi.spyOn(app.secureItems, 'get').mockRejectedValue(new Error('locked'));
    await expect(app.getItem(STORE)).rejects.toThrow('locked');
    // A key that can't be read says nothing about the file, so no "unreadable" copy may appear.
    expect(await app.encryptedFileNames()).toEqual([STORE]);
    get.mockRestore();
  });

  it('stays in its place when the device has no memory to open it', async () => {
    await (await startApp()).save('kept');
    const app = await startApp();
    const open = vi.spyOn(app.crypto, 'open').mockRejectedValue(new Error('Failed to allocate'));
    await expect(app.getItem(STORE)).rejects.toThrow('Failed to allocate');
    open.mockRestore();
    expect(await app.getItem(STORE)).toBe('kept');

    // Here the lack lasts for one call only, and the same `getItem` has to return the text instead
    // of moving a good file aside.
    vi.spyOn(app.crypto, 'open').mockRejectedValueOnce(new Error('Failed to allocate'));
    expect(await app.getItem(STORE)).toBe('kept');
  });

  it('survives a damaged key text, which is neither used nor replaced', async () => {
    await (await startApp()).save('kept');
    // 31 and 33 bytes instead of the 32 of a key, 64 characters that are no hex digits, and a
    // short odd text.
    for (const damaged of ['ab'.repeat(31), 'ab'.repeat(33), 'xy'.repeat(32), 'abc']) {
      const app = await startApp();
      const key = await app.secureItems.get('velno.store.key.v1');
      await app.secureItems.set('velno.store.key.v1', damaged, 'afterFirstUnlock');
      await expect(app.getItem(STORE)).rejects.toThrow();
      // Writing a new key over the damaged text would remove what may be the last trace of the key
      // that opens the file.
      expect(await app.secureItems.get('velno.store.key.v1')).toBe(damaged);
      await app.secureItems.set('velno.store.key.v1', key ?? '', 'afterFirstUnlock');
      // The same start succeeds once the text is good again, so the failure must not be
      // remembered.
      expect(await app.getItem(STORE)).toBe('kept');
    }
  });
});

describe('a read that was given up', () => {
  it('changes nothing when it fails after a later one has succeeded', async () => {
    await (await startApp()).save('kept');
    const app = await startApp();
    const slow = delayNext(app.files, 'readBytes');
    const givenUp = app.getItem(STORE);
    await slow.reached;
    // The delay was used up by the first read, so this one runs through and counts as a success.
    // The first sees that count changed when it fails and puts no hold on the file.
    expect(await app.getItem(STORE)).toBe('kept');

    slow.release(new Error('gone'));
    await expect(givenUp).rejects.toThrow();
    expect(app.storeReachable()).toBe(true);
  });

  it('does not move aside the file that has replaced the one it read', async () => {
    const first = await startApp();
    await first.files.writeText(first.encryptedFileFor(STORE), 'damaged');
    const app = await startApp();
    const firstTry = delayNext(app.files, 'readBytes');
    const givenUp = app.getItem(STORE);
    await firstTry.reached;
    // `read` tries a file twice before it moves it aside. This catches the second try and must be
    // set before the first is released, or that try would slip through.
    const slow = delayNext(app.files, 'readBytes');
    firstTry.release();
    await slow.reached;
    // Overtakes the read that stands still with the damaged bytes in hand: it moves the file aside
    // itself, and the save below puts a good one in its place.
    expect(await app.getItem(STORE)).toBeNull();
    await app.save('entered since');

    slow.release();
    await expect(givenUp).rejects.toThrow();
    expect(await app.getItem(STORE)).toBe('entered since');
  });
});

describe('set-aside copies', () => {
  // Leaves two files: a set-aside copy holding "former" and the store's file holding "in use". The
  // copy's name is the time without its punctuation.
  async function appWithCopy() {
    const app = await startApp();
    await app.save(envelope('former'));
    const moved = await app.setAsideSealedStore(AT);
    expect(moved).toEqual({ ok: true, value: [`${STORE}.set-aside-20250301T142233017Z`] });
    expect(await app.getItem(STORE)).toBeNull();
    await app.save(envelope('in use'));
    return { app, copy: `${STORE}.set-aside-20250301T142233017Z` };
  }

  it('restores a copy, and saves nothing until it was read', async () => {
    const { app, copy } = await appWithCopy();
    app.setItem(STORE, envelope('last change'));
    const restored = await app.restoreSetAsideStore(copy, AT);
    // The file in use is set aside at the same `AT`, so its plain name is still taken by the copy
    // being restored and it gets "-2". The copy itself then becomes the store's file.
    expect(restored).toEqual({ ok: true, value: [`${copy}-2`, STORE] });
    expect(app.storeReachable()).toBe(false);

    await app.save(envelope('old state'));
    app.setItem(STORE, envelope('old state'));
    expect(await app.getItem(STORE)).toBe(envelope('former'));
    // The text was read, but perhaps too late for the app to take it over.
    await app.save(envelope('old state'));
    expect(app.storeReachable()).toBe(false);
    // A good read lifts an "unreadable" hold but not a "restored" one; only `endRestore` does
    // that.
    expect(await app.getItem(STORE)).toBe(envelope('former'));
    app.endRestore();
    await app.save(envelope('former, changed'));
    expect(await app.getItem(STORE)).toBe(envelope('former, changed'));

    expect((await app.listSetAsideStores()).map(({ name }) => name)).toEqual([`${copy}-2`]);
    // "last change" was still waiting when the restore began. It was saved before the files moved
    // and so is kept in the copy.
    expect(await app.readSetAsideStore(`${copy}-2`)).toEqual({
      ok: true,
      value: envelope('last change'),
    });
  });

  it('does not restore while the last changes can not be saved, but does when nothing can', async () => {
    const { app, copy } = await appWithCopy();
    const writing = vi.spyOn(app.files, 'writeBytes').mockRejectedValue(new Error('No space left'));
    app.setItem(STORE, () => envelope('last change'));
    // The waiting change could be saved later, so a restore now would lose it. It is refused, and
    // the text stays waiting for the next flush.
    expect(await app.restoreSetAsideStore(copy, AT)).toEqual({ ok: false, error: 'failed' });
    writing.mockRestore();
    expect(await app.flushWrite(STORE)).toBe(true);
    expect(await app.getItem(STORE)).toBe(envelope('last change'));

    // This read puts a hold on the file. Nothing can be saved over it then, so `moveStoreFiles`
    // has nothing to save first and the restore may go on.
    vi.spyOn(app.files, 'readBytes').mockRejectedValueOnce(new Error('busy'));
    await expect(app.getItem(STORE)).rejects.toThrow();
    app.setItem(STORE, () => envelope('can not be saved'));
    expect(await app.flushWrite(STORE)).toBe(false);
    expect((await app.restoreSetAsideStore(copy, AT)).ok).toBe(true);
    expect(await app.getItem(STORE)).toBe(envelope('former'));
  });

  it.each([
    ['the copy is read', 'readBytes'],
    ['the last changes are saved', 'writeBytes'],
  ] as const)('restores with what changes while %s', async (_, operation) => {
    const { app, copy } = await appWithCopy();
    app.setItem(STORE, () => envelope('last change'));
    const working = delayNext(app.files, operation);
    const restoring = app.restoreSetAsideStore(copy, AT);
    await working.reached;
    // Comes in after the restore has begun. The saving and the moves share one turn, and saving
    // repeats until nothing waits, so this text too must reach the copy.
    app.setItem(STORE, () => envelope('meanwhile'));
    working.release();
    await restoring;
    expect(await app.readSetAsideStore(`${copy}-2`)).toEqual({
      ok: true,
      value: envelope('meanwhile'),
    });
  });

  it('tells a slow phone from a copy that does not open', async () => {
    const { app, copy } = await appWithCopy();
    const readBytes = vi.spyOn(app.files, 'readBytes').mockRejectedValueOnce(new Error('busy'));
    expect(await app.restoreSetAsideStore(copy, AT)).toEqual({ ok: false, error: 'failed' });
    readBytes.mockRestore();

    // Valid digits of 60 bytes, so the refusal comes from opening them and not from their form.
    // Unlike "failed", trying again would not help.
    await app.files.writeText(app.encryptedFileFor(copy), 'ff'.repeat(60));
    expect(await app.restoreSetAsideStore(copy, AT)).toEqual({ ok: false, error: 'unreadable' });
    expect(await app.restoreSetAsideStore(`${copy}-9`, AT)).toEqual({
      ok: false,
      error: 'missing',
    });
    expect(await app.restoreSetAsideStore(STORE, AT)).toEqual({
      ok: false,
      error: 'not-set-aside',
    });
    // After four refused restores the store must still take writes: none of them may leave a hold
    // behind.
    await app.save(envelope('goes on'));
    expect(await app.getItem(STORE)).toBe(envelope('goes on'));
  });

  it('puts the hold back as it was when a restore fails', async () => {
    const { app, copy } = await appWithCopy();
    vi.spyOn(app.files, 'move').mockRejectedValueOnce(new Error('no space'));
    expect(await app.restoreSetAsideStore(copy, AT)).toEqual({ ok: false, error: 'failed' });
    // The hold is changed only when the move succeeds, so a failed restore leaves a writable store
    // writable, and below a held one held.
    expect(app.storeReachable()).toBe(true);
    expect(await app.getItem(STORE)).toBe(envelope('in use'));

    vi.spyOn(app.files, 'readBytes').mockRejectedValueOnce(new Error('busy'));
    await expect(app.getItem(STORE)).rejects.toThrow();
    vi.spyOn(app.files, 'move').mockRejectedValueOnce(new Error('no space'));
    expect(await app.restoreSetAsideStore(copy, AT)).toEqual({ ok: false, error: 'failed' });
    expect(app.storeReachable()).toBe(false);
  });

  it('keeps a copy from before a merge, and opens picked texts with spaces around', async () => {
    const { app } = await appWithCopy();
    const copy = await app.setAsideStoreCopy(envelope('in use'), AT);
    expect(copy).toEqual({ ok: true, value: `${STORE}.before-merge-20250301T142233017Z` });
    const uri = (await app.sealedStoreFile()) ?? '';
    const text = await app.files.readText(uri);
    // Adds a space and a line break around the digits, as a text passed on by hand may have; they
    // must not make it unreadable.
    const padded = new TextEncoder().encode(` ${text}\n`);
    expect(await app.openSealedText(padded)).toEqual({ ok: true, value: envelope('in use') });
  });
});
