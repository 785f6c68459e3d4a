import { beforeEach, expect, vi } from 'vitest';
import { mergePersistedSnapshot } from '@/domain/storage/merge-persisted-snapshot';
import type { StoreState } from './state';
import { ensureHydrated, initialState, useStore } from './store';
import { storedText } from './stored-text';

/** The time at which each test starts. */
export const NOW = '2026-03-02T16:00:00.000Z';
export const LATER = '2026-03-03T16:00:00.000Z';

/** A receipt as the user enters it. */
export const hotel = {
  merchant: 'Harbour Inn',
  amountCents: 18_000,
  date: '2026-03-01',
  category: 'lodging',
  source: 'manual',
} as const;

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

/** What no schema of the stored data takes: however well the app shows it, it ends in quarantine. */
function lostAtNextStart(): readonly unknown[] {
  const { state: stored } = JSON.parse(new TextDecoder().decode(storedText(useStore.getState())));
  return mergePersistedSnapshot(stored, initialState, NOW).issues;
}

/** Gives every test of the file an empty store at `NOW`, and checks that what it leaves would load. */
export function startFresh(): void {
  beforeEach(async () => {
    await ensureHydrated();
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(NOW) });
    useStore.setState(initialState, true);
    const unsubscribe = useStore.subscribe((changed) => freeze({ ...changed }));
    return () => {
      unsubscribe();
      vi.useRealTimers();
      expect(lostAtNextStart(), 'The next start would not take these over.').toEqual([]);
    };
  });
}

/** The state as it is now, with its actions. */
export function state(): StoreState {
  return useStore.getState();
}
