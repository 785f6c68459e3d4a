import { IDBFactory } from 'fake-indexeddb';
import { beforeEach, expect, it, vi } from 'vitest';
import type { DialogButton } from '@/ui/feedback/dialog';

// Each test loads the app's modules anew.
vi.setConfig({ testTimeout: 60_000 });

const showDialog = vi.fn<(title: string, body: string, buttons?: DialogButton[]) => void>();
vi.doMock('@/ui/feedback/dialog', () => ({ showDialog }));

const keys = vi.hoisted(() => ({ locked: false }));
vi.mock('@/platform/secure-items', async (original) => {
  const { secureItems } = await original<typeof import('@/platform/secure-items')>();
  return {
    secureItems: {
      ...secureItems,
      async get(name: string) {
        if (keys.locked) throw new Error('Locked');
        return secureItems.get(name);
      },
    },
  };
});

/** A phone with stored data whose key can't be read, after the third failed try. */
async function stuckLaunch() {
  vi.resetModules();
  keys.locked = false;
  const before = await import('../../../tests/app-store');
  await before.ensureHydrated();
  before.useStore.getState().setHomeCurrency('CAD');
  await before.flushWrite(before.STORE_NAME);

  vi.resetModules();
  keys.locked = true;
  const store = await import('../../../tests/app-store');
  const storedData = await import('./stored-data');
  while (store.hydrationState().failures < 3) await store.ensureHydrated();
  return { ...store, ...storedData };
}

const pressStartFresh = () => showDialog.mock.lastCall?.[2]?.[1]?.onPress?.();

beforeEach(() => {
  showDialog.mockClear();
  // What a process has yet to save or to read ends with its test.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  vi.stubGlobal('indexedDB', new IDBFactory());
});

it('puts nothing aside when the data has loaded while the question was open', async () => {
  const app = await stuckLaunch();
  app.confirmStartFresh();
  keys.locked = false;
  await app.retryHydration();
  pressStartFresh();

  expect(await app.startFresh()).toBe(false);
  expect(app.useStore.getState().homeCurrency).toBe('CAD');
  expect(await app.listSetAsideStores()).toEqual([]);
  expect(showDialog).toHaveBeenCalledTimes(1);
});

it('moves nothing and says so when an empty account would have no key either', async () => {
  const app = await stuckLaunch();
  app.confirmStartFresh();
  pressStartFresh();
  await vi.waitFor(() => expect(showDialog).toHaveBeenCalledTimes(2));
  expect(showDialog.mock.lastCall?.[0]).toBe("Couldn't start fresh");

  keys.locked = false;
  expect(await app.retryHydration()).toBe(true);
  expect(app.useStore.getState().homeCurrency).toBe('CAD');
});

it('opens an empty account when the key can be read, and keeps the data', async () => {
  const app = await stuckLaunch();
  keys.locked = false;
  expect(await app.startFresh()).toBe(true);
  expect(app.useStore.getState().homeCurrency).toBe('USD');
  expect(await app.listSetAsideStores()).toHaveLength(1);
});

it('has nothing to export on a new phone', async () => {
  vi.resetModules();
  const { exportEncryptedData } = await import('./stored-data');
  await exportEncryptedData();
  expect(showDialog.mock.lastCall?.[0]).toBe('Nothing to export');
});
