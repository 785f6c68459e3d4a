/*
 * Plays saving and restoring on a device that fails, once for each kind of fault, and checks that
 * hospitals entered earlier are still there. Every test hands interruptEverywhere a way to start
 * the app and three steps: one that prepares the data, one that acts on it, and one that checks
 * what is left. Hospitals serve as markers, as their names are easy to find again in the loaded
 * state or in stored text.
 */
import { describe, expect, it } from 'vitest';
import { FAULTS, interruptEverywhere, NO_ANSWER } from '../../tests/faulty-device';

const AT = '2025-03-01T14:22:33.017Z';
const hospital = (name: string) => ({ id: name, createdAt: AT, updatedAt: AT, name });

/** The app's store, as a new process loads it. */
async function startApp() {
  const store = await import('../../tests/app-store');
  const hospitals = () => store.useStore.getState().hospitals.map(({ name }) => name);
  return {
    ...store,
    hospitals,
    async enter(name: string) {
      store.useStore.setState((state) => ({ hospitals: [...state.hospitals, hospital(name)] }));
      await store.flushWrite(store.STORE_NAME);
    },
    async restore() {
      const [copy] = await store.listSetAsideStores();
      const restored = await store.restoreSetAsideStore(copy?.name ?? '', AT);
      // Only a restore that succeeded changes what is in use, so only then is the stored state
      // read again.
      if (restored.ok) await store.rereadStoredState();
    },
    /** Everything that the device still has: in the store file, or in a copy to restore. */
    async everything() {
      const copies = await store.listSetAsideStores();
      const texts = await Promise.all(copies.map(({ name }) => store.readSetAsideStore(name)));
      const inUse = await store.encryptedFileStorage.getItem(store.STORE_NAME);
      // A copy that can't be read adds just "false" to the text, so a name is found only where its
      // data could really be read.
      return [inUse, ...texts.map((text) => text.ok && text.value)].join();
    },
  };
}

describe.each([...FAULTS, NO_ANSWER])('when the device %s', { timeout: 60_000 }, (fault) => {
  it('the app loads what was saved before, and saves again', async () => {
    const steps = await interruptEverywhere(
      fault,
      startApp,
      async (app) => {
        await app.ensureHydrated();
        await app.enter('Old');
      },
      async (app) => {
        // The data may not have loaded, and yet something changes.
        await app.ensureHydrated();
        await app.enter('New');
      },
      async (next) => {
        expect(await next.ensureHydrated()).toBe(true);
        // Only 'Old' is required: the save of 'New' may be the very one that failed.
        expect(next.hospitals()).toContain('Old');
        await next.enter('Later');
      },
    );
    // A lower bound on the count, so that the test can't pass when next to nothing was tried.
    expect(steps).toBeGreaterThanOrEqual(2);
  });

  it('a restore loses neither the data in use nor the restored', async () => {
    const steps = await interruptEverywhere(
      fault,
      startApp,
      async (app) => {
        await app.ensureHydrated();
        await app.enter('Former');
        await app.setAsideSealedStore(AT);
        // Replaces the whole state, so that 'Former' is left only in the copy set aside and 'In
        // use' only in the new store file.
        app.useStore.setState(app.initialState, true);
        await app.enter('In use');
      },
      async (app) => {
        await app.ensureHydrated();
        await app.restore();
        await app.enter('Later');
      },
      async (next) => {
        await next.ensureHydrated();
        // Either set of data may be the loaded one, depending on how far the restore got. It just
        // mustn't be empty, and both names must still be found on the device.
        expect(next.hospitals()).not.toEqual([]);
        const everything = await next.everything();
        expect(everything).toContain('Former');
        expect(everything).toContain('In use');
        await next.enter('Later');
      },
    );
    expect(steps).toBeGreaterThanOrEqual(3);
  });
});
