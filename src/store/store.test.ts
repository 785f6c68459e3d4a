/*
 * Tests how the store saves and loads its file over several processes, which are imitated by
 * loading the modules anew while the fake IndexedDB of the test stays. Importing the store already
 * starts a load, so whatever a test wants to replace must be replaced between the reset and that
 * import. Tests about timing hold each read open and end it by its index: `reads[0]` belongs to
 * the load at launch, the next ones to later attempts in their order. Timers are fake and move
 * only when a test or `vi.waitFor` moves them.
 */
import { IDBFactory } from 'fake-indexeddb';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { hydrationEscapeOffered } from '@/domain/storage/hydration';
import { FIRST_VALUES, type StoredState } from '@/domain/storage/stored-data';
import type { Snapshot } from '@/domain/values/snapshot';
import { SAVED_KEYS } from './saved-keys';
import { initialState } from './store';
import { storedText } from './stored-text';

const AT = '2026-03-02T16:00:00.000Z';
const hospital = { id: 'h1', createdAt: AT, updatedAt: AT, name: 'Harbour Hospital' };

type Store = typeof import('../../tests/app-store');

/** The store of a new process over the same files. */
async function start(): Promise<Store> {
  // Without the reset the import would return the same store, with its state and its note that it
  // is loaded.
  vi.resetModules();
  return import('../../tests/app-store');
}

/** A new process whose reads of the store file end when, and as, the test says. */
async function startWithSlowReads() {
  vi.resetModules();
  // Imported after the reset and before the store, so that the store gets this same instance and
  // its first read already meets the replacement.
  const { encryptedFileStorage } = await import('./sealed-file/encrypted-file-storage');
  const reads: { end: (text: string | null) => void; fail: (error: Error) => void }[] = [];
  vi.spyOn(encryptedFileStorage, 'getItem').mockImplementation(
    () => new Promise((end, fail) => void reads.push({ end, fail })),
  );
  const store = await import('../../tests/app-store');
  return { ...store, reads };
}

const storedHospital = (name: string) =>
  JSON.stringify({ state: { hospitals: [{ ...hospital, name }] }, version: 4 });

beforeEach(() => {
  vi.restoreAllMocks();
  // What a process has yet to save or to read ends with its test.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  vi.stubGlobal('indexedDB', new IDBFactory());
});

describe('saving', () => {
  it('brings every change back in the next process, but not the launch intent', async () => {
    const first = await start();
    expect(await first.ensureHydrated()).toBe(true);
    first.useStore.setState({ hospitals: [hospital], launchIntent: 'add-shift' });
    // Writes at once: the quiet moment that a save waits for would not pass by itself under fake
    // timers.
    await first.flushWrite(first.STORE_NAME);

    const second = await start();
    // The load began with the import but has not ended, so the state is still the initial one.
    expect(second.useStore.getState().hospitals).toEqual([]);
    expect(await second.ensureHydrated()).toBe(true);
    expect(second.useStore.getState()).toMatchObject({
      hospitals: [hospital],
      launchIntent: null,
      notificationsSince: first.useStore.getState().notificationsSince,
    });
  });

  it('covers every value but the launch intent', () => {
    const stored: StoredState = initialState;
    const values = Object.entries(stored)
      .filter(([key, value]) => typeof value !== 'function' && key !== 'launchIntent')
      .map(([key]) => key);
    // Sorts a copy, since `sort` would reorder the shared SAVED_KEYS in place, and the order of
    // the keys is what the written text depends on.
    expect(values.sort()).toEqual([...SAVED_KEYS].sort());
  });

  it('starts with settings that merges know as nobody’s choice', () => {
    const state: Snapshot = { ...initialState };
    // Each entry pairs a key with the values that count as untouched; the initial value has to be
    // among them.
    for (const [key, values] of FIRST_VALUES) expect(values).toContainEqual(state[key]);
  });

  it('writes the saved keys in their order, whatever earlier saves left', () => {
    const states = [
      initialState,
      { ...initialState, hospitals: [hospital], trustedSenders: ['a', 'b'] },
      { ...initialState, hospitals: [{ ...hospital, id: 'h0' }, hospital, hospital] },
    ];
    // All three texts come from one instance of the module, so anything it keeps from an earlier
    // text would show here. Comparing text rather than parsed values also catches a wrong order of
    // keys.
    for (const state of states) {
      const saved = Object.fromEntries(SAVED_KEYS.map((key) => [key, state[key]]));
      const text = new TextDecoder().decode(storedText(state));
      expect(text).toBe(JSON.stringify({ state: saved, version: 4 }));
    }
  });

  it('does not write what was only just loaded', async () => {
    const first = await start();
    await first.ensureHydrated();
    first.useStore.setState({ hospitals: [hospital] });
    await first.flushWrite(first.STORE_NAME);

    vi.resetModules();
    const { encryptedFileStorage } = await import('./sealed-file/encrypted-file-storage');
    const save = vi.spyOn(encryptedFileStorage, 'setItem');
    const second = await import('../../tests/app-store');
    await second.ensureHydrated();
    // The state is still the very object that the load laid down, and `save` skips that one.
    expect(save).not.toHaveBeenCalled();
    // `initialState` is a different object from the loaded state, so going back to it has to be
    // written.
    second.useStore.setState(second.initialState, true);
    expect(save).toHaveBeenCalledTimes(1);
  });

  it('writes what changed before a new phone found nothing stored, and no defaults', async () => {
    // The length of the list is also the expected number of saves: none for the untouched state,
    // one for the state with a hospital. That one is asked for by the load itself, as the change
    // came before saves were let through.
    for (const hospitals of [[], [hospital]]) {
      const { useStore, hydrationState, encryptedFileStorage, reads } = await startWithSlowReads();
      const save = vi.spyOn(encryptedFileStorage, 'setItem');
      if (hospitals.length > 0) useStore.setState({ hospitals });
      reads[0]?.end(null);
      await vi.waitFor(() => expect(hydrationState().status).toBe('ready'));
      expect(save).toHaveBeenCalledTimes(hospitals.length);
    }
  });
});

describe('loading', () => {
  it('lays late data of an overlapping attempt over nothing the user entered', async () => {
    const { useStore, ensureHydrated, hydrationState, reads } = await startWithSlowReads();
    // The load at launch is still open, so this starts a second one, which reads through
    // `reads[1]`.
    const retry = ensureHydrated();
    reads[1]?.end(storedHospital('Stored'));
    expect(await retry).toBe(true);

    useStore.setState({ hospitals: [{ ...hospital, name: 'Entered since' }] });
    // The first read ends last. By then the store is loaded, so its text must be dropped, or it
    // would replace what was entered since.
    reads[0]?.end(storedHospital('Stored'));
    await vi.waitFor(() => expect(hydrationState().attempts).toBe(2));
    await Promise.resolve();
    expect(useStore.getState().hospitals).toMatchObject([{ name: 'Entered since' }]);
  });

  it('takes the data of the first attempt when only the second one fails', async () => {
    const { useStore, ensureHydrated, hydrationState, reads } = await startWithSlowReads();
    const retry = ensureHydrated();
    reads[1]?.fail(new Error('No memory'));
    expect(await retry).toBe(false);
    // The failure loaded nothing, so the data of the older attempt is still wanted and turns the
    // status from failed to ready.
    reads[0]?.end(storedHospital('Stored'));
    await vi.waitFor(() => expect(hydrationState().status).toBe('ready'));
    expect(useStore.getState().hospitals).toMatchObject([{ name: 'Stored' }]);
  });

  it('tries again by itself, with more time each try, until the user has a way out', async () => {
    const slow = await startWithSlowReads();
    await vi.advanceTimersByTimeAsync(20_000);
    expect(slow.hydrationState().status).toBe('failed');
    // The retry starts 5_000 after the failure and is still loading 30_000 later, while the first
    // attempt had failed within 20_000.
    await vi.advanceTimersByTimeAsync(5_000 + 30_000);
    expect(slow.hydrationState().status).toBe('loading');
    slow.reads[1]?.end(storedHospital('Stored'));
    await vi.advanceTimersByTimeAsync(0);
    expect(slow.useStore.getState().hospitals).toMatchObject([{ name: 'Stored' }]);

    const broken = await startWithSlowReads();
    // Each failure leads to a new read after 5_000, up to the third. The second 3 shows that no
    // fourth read follows; failing the settled third read again has no effect.
    for (const tries of [1, 2, 3, 3]) {
      expect(broken.reads).toHaveLength(tries);
      broken.reads[tries - 1]?.fail(new Error('Not now'));
      await vi.advanceTimersByTimeAsync(5_000);
    }
    expect(hydrationEscapeOffered(broken.hydrationState())).toBe(true);
  });

  it('reads again when asked, after another file took the place of the store file', async () => {
    const { useStore, ensureHydrated, rereadStoredState, reads } = await startWithSlowReads();
    reads[0]?.end(JSON.stringify({ state: { homeCurrency: 'EUR' }, version: 4 }));
    await vi.waitFor(() => expect(useStore.getState().homeCurrency).toBe('EUR'));
    expect(await ensureHydrated()).toBe(true);
    // Once the data is loaded, asking for it must not read the file again.
    expect(reads).toHaveLength(1);

    const reread = rereadStoredState();
    reads[1]?.end(storedHospital('Restored'));
    await reread;
    // An older version stored less, and nothing of the former data may stand in for the rest.
    expect(useStore.getState()).toMatchObject({
      hospitals: [{ name: 'Restored' }],
      homeCurrency: 'USD',
    });

    const failing = rereadStoredState();
    reads[2]?.fail(new Error('Not now'));
    await failing;
    // A fourth read would stay open and this would never end, so the answer also shows that a
    // failed reread leaves the status ready.
    expect(await ensureHydrated()).toBe(true);
    expect(useStore.getState().hospitals).toMatchObject([{ name: 'Restored' }]);
  });

  // The first text can't be parsed; the others are valid JSON without a state, on which
  // `storedStateOf` throws.
  it.each(['not JSON', '[]', 'null', '{"version":4}'])(
    'fails on the text %s and leaves the file alone',
    async (text) => {
      const { useStore, hydrationState, encryptedFileStorage, reads } = await startWithSlowReads();
      const save = vi.spyOn(encryptedFileStorage, 'setItem');
      reads[0]?.end(text);
      await vi.waitFor(() => expect(hydrationState().status).toBe('failed'));
      // After a failed load, changes must not reach the file, or they would replace data that may
      // still be readable later.
      useStore.setState({ hospitals: [hospital] });
      expect(save).not.toHaveBeenCalled();
    },
  );

  it('keeps a copy of the file when the quarantine can’t hold all of its faults', async () => {
    const first = await start();
    await first.ensureHydrated();
    // One record more than the 200 that the quarantine holds. The report below still counts all
    // 201.
    const odd = Array.from({ length: 201 }, (_, i) => ({ id: `r${i}` }));
    const text = JSON.stringify({ state: { receipts: odd }, version: 4 });
    // Written past the state of the store, so that the file holds exactly this text.
    first.encryptedFileStorage.setItem(first.STORE_NAME, text);
    await first.flushWrite(first.STORE_NAME);

    const second = await start();
    const report = vi.fn();
    second.setStoreErrorReporter(report);
    await vi.waitFor(() => expect(second.hydrationState().status).toBe('ready'));
    expect(second.useStore.getState().quarantinedRecords).toHaveLength(200);
    expect(report.mock.calls).toMatchObject([
      [
        { message: 'Stored values were quarantined' },
        { area: 'hydration', level: 'warning', detail: { event: 'quarantined', count: 201 } },
      ],
    ]);
    // The copy must hold the complete text, with the record that found no room.
    const [copy] = await second.listSetAsideStores();
    const kept = copy && (await second.readSetAsideStore(copy.name));
    expect(kept?.ok && kept.value === text).toBe(true);
  });

  it('saves nothing over unreadable records that the quarantine has no room for', async () => {
    const first = await start();
    await first.ensureHydrated();
    const issue = (index: number) => ({ key: 'receipts', index, message: '', value: {} });
    // Neither number is too high alone, but 199 stored issues and 2 new ones make 201, over the
    // limit of 200.
    const quarantinedRecords = Array.from({ length: 199 }, (_, index) => issue(index));
    const state = { quarantinedRecords, receipts: [{ id: 'odd' }, { id: 'odder' }] };
    const text = JSON.stringify({ state, version: 4 });
    first.encryptedFileStorage.setItem(first.STORE_NAME, text);
    await first.flushWrite(first.STORE_NAME);

    vi.resetModules();
    const { files } = await import('@/platform/files');
    // Makes the copy fail. The first save depends on that copy, so the flush below gives false and
    // the file keeps its text, although loading succeeded.
    const writing = vi.spyOn(files, 'writeBytes').mockRejectedValue(new Error('No space left'));
    const second = await import('../../tests/app-store');
    expect(await second.ensureHydrated()).toBe(true);
    second.useStore.setState({ hospitals: [hospital] });
    expect(await second.flushWrite(second.STORE_NAME)).toBe(false);
    expect(await second.encryptedFileStorage.getItem(second.STORE_NAME)).toBe(text);

    writing.mockRestore();
    // The change was not lost: with writing possible again, the copy is made first and then the
    // state is saved.
    expect(await second.flushWrite(second.STORE_NAME)).toBe(true);
    // The saved file no longer exceeds the limit, so further starts must find the hospital and
    // make no second copy.
    for (let starts = 0; starts < 3; starts += 1) {
      const next = await start();
      await next.ensureHydrated();
      expect(next.useStore.getState().hospitals).toEqual([hospital]);
      const copies = await next.listSetAsideStores();
      expect(copies).toHaveLength(1);
      const kept = await next.readSetAsideStore(copies[0]?.name ?? '');
      expect(kept.ok && kept.value === text).toBe(true);
    }
  });
});
