import { IDBFactory } from 'fake-indexeddb';
import { beforeEach, describe, expect, it, vi } from 'vitest';

import * as domain from '@/domain';
import type { Files } from '@/platform/files.types';
import type { SecureItems } from '@/platform/secure-items.types';

// The rules keep no state: a new process need not load them again.
vi.doMock('@/domain', () => domain);

const STORE = 'velno-state';
const AT = '2025-03-01T14:22:33.017Z';

/**
 * How a device lets the app down. After "ends" and "ends half-way" the process does nothing more;
 * "fails" is one refused change, as on a full disk, after which the app goes on.
 */
const FAULTS = ['ends', 'ends half-way', 'fails'] as const;
type Fault = (typeof FAULTS)[number];

const CHANGES = new Set<string | symbol>([
  'writeText', 'writeBytes', 'copy', 'move', 'remove', 'set',
]);

/** A device whose change number `at` goes wrong. */
function faultyDevice(fault: Fault, at: number) {
  let changes = 0;
  let ended = false;
  let reportEnd: (() => void) | undefined;
  const end = new Promise<void>((resolve) => {
    reportEnd = resolve;
  });
  const never = () => new Promise<never>(() => undefined);

  function wrap<T extends Files | SecureItems>(device: T): T {
    return new Proxy(device, {
      get(target, name, receiver) {
        const run: unknown = Reflect.get(target, name, receiver);
        if (typeof run !== 'function') return run;
        return async (...args: readonly unknown[]) => {
          if (ended) return never();
          if (!CHANGES.has(name) || (changes += 1) !== at) return run.apply(target, args);
          if (fault === 'fails') throw new Error('No space left on device');
          ended = true;
          const [uri, bytes] = args;
          if (fault === 'ends half-way' && bytes instanceof Uint8Array) {
            await run.call(target, uri, bytes.slice(0, bytes.length / 2));
          }
          reportEnd?.();
          return never();
        };
      },
    });
  }

  return { wrap, end, reached: () => changes >= at };
}

/** The app's storage in a new process, on a sound device or a faulty one. */
async function startProcess(device?: ReturnType<typeof faultyDevice>) {
  vi.resetModules();
  vi.doUnmock('@/platform/files');
  vi.doUnmock('@/platform/secure-items');
  if (device) {
    const { files } = await vi.importActual<{ files: Files }>('@/platform/files');
    const { secureItems } = await vi.importActual<{ secureItems: SecureItems }>(
      '@/platform/secure-items',
    );
    vi.doMock('@/platform/files', () => ({ files: device.wrap(files) }));
    vi.doMock('@/platform/secure-items', () => ({ secureItems: device.wrap(secureItems) }));
  }
  const storage = await import('./encrypted-file-storage');
  const setAside = await import('./set-aside');
  const names = await import('./stored-names');
  return {
    ...setAside,
    ...names,
    load: () => storage.encryptedFileStorage.getItem(STORE),
    async save(text: string) {
      storage.encryptedFileStorage.setItem(STORE, text);
      await storage.flushWrite(STORE);
    },
  };
}

type Process = Awaited<ReturnType<typeof startProcess>>;

const envelope = (content: string) => JSON.stringify({ state: { content }, version: 4 });

/** Runs the work again and again, with every change that it makes going wrong once. */
async function interruptEverywhere(
  fault: Fault,
  prepare: (process: Process) => Promise<void>,
  work: (process: Process) => Promise<unknown>,
  check: (next: Process) => Promise<void>,
): Promise<number> {
  for (let at = 1; ; at += 1) {
    vi.stubGlobal('indexedDB', new IDBFactory());
    await prepare(await startProcess());

    const device = faultyDevice(fault, at);
    const interrupted = await startProcess(device);
    await Promise.race([work(interrupted), device.end]);
    if (!device.reached()) return at - 1;

    if (fault === 'fails') await check(interrupted);
    await check(await startProcess());
  }
}

describe.each(FAULTS)('when the device %s', (fault) => {
  beforeEach(() => {
    vi.stubGlobal('indexedDB', new IDBFactory());
  });

  it('a save leaves the old data or the new', async () => {
    const [before, after] = [envelope('old'), envelope('new')];
    const steps = await interruptEverywhere(
      fault,
      (process) => process.save(before),
      async (process) => {
        await process.load();
        await process.save(after);
      },
      async (next) => expect([before, after]).toContain(await next.load()),
    );
    expect(steps).toBeGreaterThanOrEqual(2);
  });

  it('a first save with a new key leaves a store that works', async () => {
    const [first, later] = [envelope('first'), envelope('later')];
    const steps = await interruptEverywhere(
      fault,
      async () => undefined,
      (process) => process.save(first),
      async (next) => {
        expect([null, first, later]).toContain(await next.load());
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
        const all = [loaded, ...kept.map((copy) => copy.ok && copy.value)];
        expect(all).toContain(inUse);
        expect(all).toContain(former);
      },
    );
    expect(steps).toBeGreaterThanOrEqual(3);
  });

  it('carrying the data over from its former names loses nothing', async () => {
    const data = envelope('old phone');
    const steps = await interruptEverywhere(
      fault,
      async (process) => {
        await process.save(data);
        const { files } = await import('@/platform/files');
        const { secureItems } = await import('@/platform/secure-items');
        const key = await secureItems.get('velno.store.key.v1');
        await secureItems.set('pellorn.store.key.v1', key ?? '', 'afterFirstUnlock');
        await secureItems.remove('velno.store.key.v1');
        await files.move(process.encryptedFileFor(STORE), process.encryptedFileFor('pellorn-state'));
      },
      (process) => process.load(),
      async (next) => expect(await next.load()).toBe(data),
    );
    expect(steps).toBeGreaterThanOrEqual(5);
  });
});
