import { beforeEach, vi } from 'vitest';
import { ensureHydrated, initialState, useStore, type StoreState } from '@/store';

/** The time at which each test starts. */
export const NOW = '2026-03-02T16:00:00.000Z';
export const LATER = '2026-03-03T16:00:00.000Z';

export function setClock(now: string): void {
  vi.setSystemTime(new Date(now));
}

/** Gives every test of the file an empty store at `NOW`. */
export function startFresh(): void {
  beforeEach(async () => {
    await ensureHydrated();
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(NOW) });
    useStore.setState(initialState, true);
    return () => vi.useRealTimers();
  });
}

/** The state as it is now, with its actions. */
export function state(): StoreState {
  return useStore.getState();
}
