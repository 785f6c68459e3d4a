import { IDBFactory } from 'fake-indexeddb';
import { vi } from 'vitest';

import type { Files } from '@/platform/files.types';
import type { SecureItems } from '@/platform/secure-items.types';

/**
 * How a device lets the app down. After "ends" and "ends half-way" the process does nothing more;
 * "fails" is one refused change, as on a full disk, after which the app goes on.
 */
export const FAULTS = ['ends', 'ends half-way', 'fails'] as const;
export type Fault = (typeof FAULTS)[number];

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

/** Lets the app's modules load anew, as in a new process, on a sound device or a faulty one. */
async function newProcess(device?: ReturnType<typeof faultyDevice>): Promise<void> {
  vi.resetModules();
  vi.doUnmock('@/platform/files');
  vi.doUnmock('@/platform/secure-items');
  if (!device) return;
  const { files } = await vi.importActual<{ files: Files }>('@/platform/files');
  const { secureItems } = await vi.importActual<{ secureItems: SecureItems }>(
    '@/platform/secure-items',
  );
  vi.doMock('@/platform/files', () => ({ files: device.wrap(files) }));
  vi.doMock('@/platform/secure-items', () => ({ secureItems: device.wrap(secureItems) }));
}

/**
 * Runs the work again and again, with every change that it makes going wrong once. `start` loads
 * the modules of a new process. Gives the number of changes.
 */
export async function interruptEverywhere<Process>(
  fault: Fault,
  start: () => Promise<Process>,
  prepare: (process: Process) => Promise<unknown>,
  work: (process: Process) => Promise<unknown>,
  check: (next: Process) => Promise<unknown>,
): Promise<number> {
  for (let at = 1; ; at += 1) {
    vi.stubGlobal('indexedDB', new IDBFactory());
    await newProcess();
    await prepare(await start());

    const device = faultyDevice(fault, at);
    await newProcess(device);
    const interrupted = await start();
    await Promise.race([work(interrupted), device.end]);
    if (!device.reached()) return at - 1;

    if (fault === 'fails') await check(interrupted);
    await newProcess();
    await check(await start());
  }
}
