import { IDBFactory } from 'fake-indexeddb';
import { onTestFinished, vi } from 'vitest';
import type { Files } from '@/platform/files.types';
import type { SecureItems } from '@/platform/secure-items.types';

/**
 * How a device lets the app down. When it "ends", the process does nothing more. The others refuse
 * one step, after which the app goes on. "Half-way" leaves half of the file that was being written.
 */
export const FAULTS = [
  'ends',
  'ends half-way',
  'refuses a change',
  'refuses a change half-way',
  'makes a change, and reports an error',
  'refuses a read',
] as const;

/** For work that gives up a read after ten seconds; on this device, they pass at once. */
export const NO_ANSWER = 'never answers a read' as const;
export type Fault = (typeof FAULTS)[number] | typeof NO_ANSWER;

type Step = string | symbol;
const CHANGES: readonly Step[] = ['writeText', 'writeBytes', 'copy', 'move', 'remove', 'set'];
const SLOW_READS: readonly Step[] = ['readText', 'readBytes', 'get'];
const READS: readonly Step[] = [...SLOW_READS, 'info', 'list'];

function stepsOf(fault: Fault): readonly Step[] {
  if (fault === NO_ANSWER) return SLOW_READS;
  return fault === 'refuses a read' ? READS : CHANGES;
}

async function writeHalf(files: Files, step: Step, args: readonly unknown[]): Promise<void> {
  const [uri, content] = args;
  const isCopy = step === 'copy';
  if (!isCopy && step !== 'writeText' && step !== 'writeBytes') return;
  const whole = isCopy ? await files.readBytes(String(uri)) : content;
  const bytes = whole instanceof Uint8Array ? whole : new TextEncoder().encode(String(whole));
  await files.writeBytes(String(isCopy ? content : uri), bytes.slice(0, bytes.length / 2));
}

/** A device whose step number `at` goes wrong. */
function faultyDevice(fault: Fault, at: number) {
  const counted = stepsOf(fault);
  let steps = 0;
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
          if (!counted.includes(name) || (steps += 1) !== at) return run.apply(target, args);
          if (fault === NO_ANSWER) {
            setImmediate(() => vi.advanceTimersByTime(10_000));
            return never();
          }
          if (fault.startsWith('makes')) await run.apply(target, args);
          ended = fault.startsWith('ends');
          if (fault.endsWith('half-way') && 'copy' in target) await writeHalf(target, name, args);
          if (!ended) throw new Error('Not now');
          reportEnd?.();
          return never();
        };
      },
    });
  }

  return { wrap, end, reached: () => steps >= at };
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
 * Runs the work again and again, with every step that it takes on the device going wrong once.
 * `start` loads the modules of a new process. Gives the number of steps.
 */
export async function interruptEverywhere<Process>(
  fault: Fault,
  start: () => Promise<Process>,
  prepare: (process: Process) => Promise<unknown>,
  work: (process: Process) => Promise<unknown>,
  check: (next: Process) => Promise<unknown>,
): Promise<number> {
  if (fault === NO_ANSWER) {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    onTestFinished(() => void vi.useRealTimers());
  }
  for (let at = 1; ; at += 1) {
    vi.stubGlobal('indexedDB', new IDBFactory());
    await newProcess();
    await prepare(await start());

    const device = faultyDevice(fault, at);
    await newProcess(device);
    const interrupted = await start();
    await Promise.race([work(interrupted), device.end]);
    if (!device.reached()) return at - 1;

    if (!fault.startsWith('ends')) await check(interrupted);
    await newProcess();
    await check(await start());
  }
}
