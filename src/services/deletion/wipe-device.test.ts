/*
 * Fills the app with something of each kind that it stores, then cuts the wipe short at one step
 * after another and starts the app again. Each new start has to finish the wipe by itself, through
 * the function handed to the store in `startApp`. The checks then look at the store, the plain
 * values, the files and the keys.
 */
import { expect, it } from 'vitest';
import { interruptEverywhere } from '../../../tests/faulty-device';

async function startApp() {
  const app = {
    ...(await import('@/platform/browser-database')),
    ...(await import('@/platform/files')),
    ...(await import('@/platform/key-value')),
    ...(await import('@/store/sealed-file/set-aside')),
    ...(await import('@/store/store')),
    ...(await import('../backup/recovery-secret')),
    ...(await import('../photos/store-photo')),
    ...(await import('./wipe-device')),
  };
  // Lets the store resume a wipe that was noted but not finished, as part of `ensureHydrated`.
  (await import('@/store/unfinished-wipe')).setWipe(app.wipeDevice);
  return app;
}
type App = Awaited<ReturnType<typeof startApp>>;

async function fill(app: App): Promise<void> {
  const { files, keyValue } = app;
  // Each round begins without the values and the wipe note of the one before.
  localStorage.clear();
  await app.ensureHydrated();
  app.useStore.getState().setHomeCurrency('CAD');
  await app.saveNow();
  await app.setAsideStoreCopy('{"state":{}}', '2026-03-02T16:00:00.000Z');
  await app.saveRecoverySecret(app.newRecoverySecret());
  await app.saveRotationRecord({ phase: 'retired' });
  await app.restorePhoto('img_1.jpg', Uint8Array.of(1));
  await files.writeText(`${files.cacheDirectory}exports/export_1/data.json`, 'all data');
  await keyValue.set('velno.photosSealedUntil', '1');
}

async function leftovers({ files, transact }: App) {
  const inside = async (folder: string) => [
    ...(await files.list(folder)),
    ...(await files.listFolders(folder)),
  ];
  return {
    documents: await inside(files.documentDirectory),
    cache: await inside(files.cacheDirectory),
    keys: await transact('secureItems', 'readonly', (store) => store.getAllKeys()),
  };
}

it('leaves nothing, also when the app ends at any step and is started anew', async () => {
  const steps = await interruptEverywhere(
    'ends',
    startApp,
    fill,
    async (app) => {
      await app.ensureHydrated();
      await app.wipeDevice();
    },
    async (next) => {
      expect(await next.ensureHydrated()).toBe(true);
      expect(next.useStore.getState()).toEqual(next.initialState);
      // If the note outlived the wipe, a later start would delete what was entered since.
      expect(await next.keyValue.get('velno.wiping')).toBe(null);
      expect(await next.keyValue.get('velno.photosSealedUntil')).toBe(null);
      // Should it have been over already, the emptied store may be saved, with a key of its own.
      const { cache, documents, keys } = await leftovers(next);
      expect(documents.filter((name) => !/^velno-state\.enc(\.migrating)?$/.test(name))).toEqual(
        [],
      );
      expect(cache).toEqual([]);
      // Either no key at all, or just the one made for saving the emptied store.
      expect([[], ['velno.store.key.v1']]).toContainEqual(keys);
    },
  );
  // Guards against a run that hardly interrupts anything and so passes without proof. The long
  // time limit is there because the whole sequence is repeated for each step.
  expect(steps).toBeGreaterThan(12);
}, 60_000);
