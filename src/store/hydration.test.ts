/*
 * Follows loading through its attempts, and checks what that means for reads and writes of the
 * storage behind the gate. The hydration module keeps its state in a variable, so each test
 * imports the modules afresh. Attempts are played by hand: onRehydrateStorage starts one, and the
 * function it returns ends it, with a state or with an error.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { hydrationEscapeOffered } from '@/domain/storage/hydration';
import type { TextStorage } from './text-storage';

async function startApp() {
  // Has to come before the imports: they then share one new hydration state, with no failures left
  // from an earlier test.
  vi.resetModules();
  const hydration = await import('./hydration');
  const { gatedStorage } = await import('./write-gate');
  const { setStoreErrorReporter } = await import('./report-store-error');
  const reports: string[] = [];
  // Notes the error first and then throws, so the tests also show that a throwing reporter doesn't
  // break the write that caused the report.
  setStoreErrorReporter((error) => {
    reports.push(String(error));
    throw new Error('A failing reporter must not matter');
  });
  return { ...hydration, gatedStorage, reports };
}

function memoryStorage(read: () => Promise<string | null> = async () => null) {
  const storage = { getItem: read, setItem: vi.fn(), removeItem: async () => undefined };
  return storage satisfies TextStorage;
}

describe('the write gate', () => {
  it('drops writes until stored data was merged, and reports a stall once', async () => {
    const app = await startApp();
    const storage = memoryStorage();
    const gated = app.gatedStorage(storage);

    const completed = app.onRehydrateStorage();
    // A write during the first attempt is dropped silently: nothing has failed yet.
    gated.setItem('velno-state', 'defaults');
    expect(app.reports).toEqual([]);

    completed(undefined, new Error('busy'));
    gated.setItem('velno-state', 'defaults');
    gated.setItem('velno-state', 'defaults');
    expect(app.reports).toEqual(['Error: Writes held after a failed read']);
    expect(storage.setItem).not.toHaveBeenCalled();

    // Opens the gate for later writes only. The dropped 'defaults' aren't made up for, so storage
    // sees a single write, 'entered'.
    app.recordHydration({ type: 'merged' });
    gated.setItem('velno-state', 'entered');
    expect(storage.setItem).toHaveBeenCalledExactlyOnceWith('velno-state', 'entered');
  });
});

describe('the state of loading', () => {
  it('offers the way out from the third failure on, and is final once ready', async () => {
    const app = await startApp();
    const offered: boolean[] = [];
    const unsubscribe = app.subscribeHydration(() =>
      offered.push(hydrationEscapeOffered(app.hydrationState())),
    );
    for (let attempt = 1; attempt <= 3; attempt += 1) {
      app.onRehydrateStorage()(undefined, new Error('busy'));
    }
    // Each attempt notifies twice, at its start and at its failure, so three attempts give six
    // entries. Only the last, the third failure, offers the way out.
    expect(offered).toEqual([false, false, false, false, false, true]);

    // This attempt is still open when the next one finishes. It counts among the five attempts,
    // but not among the three failures.
    const late = app.onRehydrateStorage();
    app.onRehydrateStorage()({});
    const ready = app.hydrationState();
    expect(ready).toEqual({ status: 'ready', writable: false, attempts: 5, failures: 3 });

    unsubscribe();
    late(undefined, new Error('too late'));
    // Compared by identity: the late failure must leave the very same object, since a new one
    // would tell listeners of a change.
    expect(app.hydrationState()).toBe(ready);
  });
});

describe('the read limit', () => {
  beforeEach(() => {
    vi.useFakeTimers();
    // Vitest runs the returned function after each test, which brings back the real timers.
    return () => vi.useRealTimers();
  });

  it('fails a read that takes more than 20 seconds, and ignores what comes of it', async () => {
    const app = await startApp();
    let settle: (text: string) => void = () => undefined;
    const gated = app.gatedStorage(
      memoryStorage(
        () =>
          new Promise((resolve) => {
            settle = resolve;
          }),
      ),
    );
    const completed = app.onRehydrateStorage();
    // The catch is attached before the clock moves, so the rejection is never unhandled, and the
    // error becomes a value to pass on.
    const reading = gated.getItem('velno-state').catch((error: unknown) => error);
    await vi.advanceTimersByTimeAsync(20_000);
    completed(undefined, await reading);
    // The storage answers only now, after the attempt has ended, and the state must still say
    // failed.
    settle('late');
    expect(app.hydrationState()).toMatchObject({
      status: 'failed',
      error: 'read velno-state timed out after 20000 ms',
      errorClass: 'timeout',
    });
  });

  it('names both steps when one inside fails, and leaves no timer behind', async () => {
    const app = await startApp();
    const gated = app.gatedStorage(
      memoryStorage(() => {
        // Thrown at once rather than as a rejected promise: getItem must still return a promise,
        // or the catch below would never be reached.
        throw new Error('read velno-state file timed out after 10000 ms');
      }),
    );
    const error = await gated.getItem('velno-state').catch((caught: unknown) => caught);
    expect(String(error)).toContain(
      'read velno-state failed: read velno-state file timed out after 10000 ms',
    );
    expect(vi.getTimerCount()).toBe(0);
  });
});
