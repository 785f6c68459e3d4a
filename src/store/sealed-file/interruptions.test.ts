/*
 * Drives the sealed storage through a save, a first save, a restore and a carry-over of former
 * names while the device fails, and checks what the next process finds. Each case hands
 * `interruptEverywhere` the fault, a way to start a process, a preparation, the action under test
 * and a check. The checks accept more than one outcome where either the old or the new state is
 * sound, but not a lost text.
 */
import { describe, expect, it } from 'vitest';
import { FAULTS, interruptEverywhere, NO_ANSWER } from '../../../tests/faulty-device';

const STORE = 'velno-state';
const AT = '2025-03-01T14:22:33.017Z';

/** The app's storage, as a new process loads it. */
async function startProcess() {
  // Imported in here and not at the top, because store-key.ts keeps its pending key in a module
  // variable: a static import would bind one instance for all processes.
  const storage = await import('./encrypted-file-storage');
  const setAside = await import('./set-aside');
  const storedFiles = await import('./stored-files');
  return {
    ...setAside,
    ...storedFiles,
    load: () => storage.encryptedFileStorage.getItem(STORE),
    /** As the app does when it starts: it goes on whether the data loads or not. */
    tryToLoad: () => storage.encryptedFileStorage.getItem(STORE).catch(() => undefined),
    async save(text: string) {
      // The result of `setItem` isn't awaited; the save counts as done when the flush settles.
      storage.encryptedFileStorage.setItem(STORE, text);
      await storage.flushWrite(STORE);
    },
  };
}

/**
 * A restore accepts a copy only if its text parses to a record with a `state`, so a bare string
 * would not do here.
 */
const envelope = (content: string) => JSON.stringify({ state: { content }, version: 4 });

describe.each([...FAULTS, NO_ANSWER])('when the device %s', { timeout: 60_000 }, (fault) => {
  it('a save leaves the old data or the new', async () => {
    const [before, after] = [envelope('old'), envelope('new')];
    const steps = await interruptEverywhere(
      fault,
      startProcess,
      (process) => process.save(before),
      async (process) => {
        await process.tryToLoad();
        await process.save(after);
      },
      async (next) => expect([before, after]).toContain(await next.load()),
    );
    // The lower bound keeps the case from passing when hardly anything was interrupted.
    expect(steps).toBeGreaterThanOrEqual(2);
  });

  it('a first save with a new key leaves a store that works', async () => {
    const [first, later] = [envelope('first'), envelope('later')];
    const steps = await interruptEverywhere(
      fault,
      startProcess,
      async () => undefined,
      (process) => process.save(first),
      async (next) => {
        // Nothing was stored before, so null is a fair outcome. `later` is what this very check
        // saves, and a repeated check may find it.
        expect([null, first, later]).toContain(await next.load());
        // Saving and loading again shows that the key left behind still works, not just that the
        // first text survived.
        await next.save(later);
        expect(await next.load()).toBe(later);
      },
    );
    expect(steps).toBeGreaterThanOrEqual(3);
  });

  it('a restore leaves the data in use or the restored data, and never loses either', async () => {
    const [inUse, former] = [envelope('in use'), envelope('former')];
    const steps = await interruptEverywhere(
      fault,
      startProcess,
      async (process) => {
        await process.save(former);
        await process.setAsideSealedStore(AT);
        await process.save(inUse);
      },
      async (process) => {
        const [copy] = await process.listSetAsideStores();
        await process.restoreSetAsideStore(copy?.name ?? '', AT);
      },
      async (next) => {
        const loaded = await next.load();
        const copies = await next.listSetAsideStores();
        const kept = await Promise.all(copies.map(({ name }) => next.readSetAsideStore(name)));
        expect([inUse, former]).toContain(loaded);
        // A copy that doesn't open adds false, which matches neither text, so only readable copies
        // count. A text may also appear twice, since the file in use is copied before it is
        // replaced.
        const all = [loaded, ...kept.map((copy) => copy.ok && copy.value)];
        expect(all).toContain(inUse);
        expect(all).toContain(former);
      },
    );
    // The file in use is copied beside its new place and moved there, then the chosen copy is
    // moved over it: three steps.
    expect(steps).toBeGreaterThanOrEqual(3);
  });

  it('carrying the data over from its former names loses nothing', async () => {
    const data = envelope('old phone');
    const steps = await interruptEverywhere(
      fault,
      startProcess,
      async (process) => {
        await process.save(data);
        const { files } = await import('@/platform/files');
        const { secureItems } = await import('@/platform/secure-items');
        // The same key text goes under the former name, so that the file moved below can still be
        // opened.
        const key = await secureItems.get('velno.store.key.v1');
        await secureItems.set('pellorn.store.key.v1', key ?? '', 'afterFirstUnlock');
        await secureItems.remove('velno.store.key.v1');
        await files.move(
          process.encryptedFileFor(STORE),
          process.encryptedFileFor('pellorn-state'),
        );
      },
      (process) => process.tryToLoad(),
      async (next) => expect(await next.load()).toBe(data),
    );
    expect(steps).toBeGreaterThanOrEqual(5);
  });
});
