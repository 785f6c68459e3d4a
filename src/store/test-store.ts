import { beforeEach, vi } from 'vitest';
import type { StoreState } from './state';
import { ensureHydrated, initialState, useStore } from './store';

/** The time at which each test starts. */
export const NOW = '2026-03-02T16:00:00.000Z';
export const LATER = '2026-03-03T16:00:00.000Z';

export function setClock(now: string): void {
  vi.setSystemTime(new Date(now));
}

const frozen = new WeakSet<object>();

/** A save writes out only new values: what an action changed in its place would never be saved. */
function freeze(value: unknown): void {
  if (typeof value !== 'object' || value === null || frozen.has(value)) return;
  frozen.add(value);
  Object.values(Object.freeze(value)).forEach(freeze);
}

/** Gives every test of the file an empty store at `NOW`. */
export function startFresh(): void {
  beforeEach(async () => {
    await ensureHydrated();
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(NOW) });
    useStore.setState(initialState, true);
    const unsubscribe = useStore.subscribe((changed) => freeze({ ...changed }));
    return () => {
      unsubscribe();
      vi.useRealTimers();
    };
  });
}

/** The state as it is now, with its actions. */
export function state(): StoreState {
  return useStore.getState();
}
