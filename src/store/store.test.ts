import { expect, test } from 'vitest';
import { ensureHydrated, initialState, useStore } from '@/store';
import { SAVED_KEYS } from './saved-keys';

test('saves every value but the launch intent', async () => {
  expect(await ensureHydrated()).toBe(true);
  const values = Object.entries(initialState)
    .filter(([, value]) => typeof value !== 'function')
    .map(([key]) => key);
  expect(values.filter((key) => key !== 'launchIntent').sort()).toEqual([...SAVED_KEYS].sort());
  expect(useStore.getState().hapticsEnabled).toBe(true);
});
