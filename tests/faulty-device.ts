import { IDBFactory } from 'fake-indexeddb';
import { onTestFinished, vi } from 'vitest';
import { never, newProcess, type Step } from './new-process';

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

type StepName = Step['name'];
const CHANGES: readonly StepName[] = ['writeText', 'writeBytes', 'copy', 'move', 'remove', 'set'];
const SLOW_READS: readonly StepName[] = ['readText', 'readBytes', 'get'];
const READS: readonly StepName[] = [...SLOW_READS, 'info', 'list'];

function stepsOf(fault: Fault): readonly StepName[] {
  if (fault === NO_ANSWER) return SLOW_READS;
  return fault === 'refuses a read' ? READS : CHANGES;
}

async function writeHalf({ args, device, name }: Step): Promise<void> {
  if (!('copy' in device)) return;
  const [uri, content] = args;
  const isCopy = name === 'copy';
  if (!isCopy && name !== 'writeText' && name !== 'writeBytes') return;
  const whole = isCopy ? await device.readBytes(String(uri)) : content;
  const bytes = whole instanceof Uint8Array ? whole : new TextEncoder().encode(String(whole));
  await device.writeBytes(String(isCopy ? content : uri), bytes.slice(0, bytes.length / 2));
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

  async function take(step: Step): Promise<unknown> {
    if (ended) return never();
    if (!counted.includes(step.name) || (steps += 1) !== at) return step.run();
    if (fault === NO_ANSWER) {
      setImmediate(() => vi.advanceTimersByTime(10_000));
      return never();
    }
    if (fault.startsWith('makes')) await step.run();
    ended = fault.startsWith('ends');
    if (fault.endsWith('half-way')) await writeHalf(step);
    if (!ended) throw new Error('Not now');
    reportEnd?.();
    return never();
  }

  return { take, end, reached: () => steps >= at };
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
    await newProcess(device.take);
    const interrupted = await start();
    await Promise.race([work(interrupted), device.end]);
    if (!device.reached()) return at - 1;

    if (!fault.startsWith('ends')) await check(interrupted);
    await newProcess();
    await check(await start());
  }
}
