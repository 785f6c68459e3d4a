import { beforeEach, expect, it, vi } from 'vitest';
import { initialState, useStore } from '@/store/store';
import { NOW, startFresh, state } from '@/store/test-store';
import { createStandInServer, emptyDraft } from '../../tests/stand-in-server';
import { syncEmailDrafts } from './forwarded-drafts';
import { PHOTO_FOLDER } from './photos/photo-files';
import { createLocalSession } from './session/session';
import { syncAll, syncIfChanged } from './sync-all';

const saves = vi.hoisted(() => ({ save: async () => true }));
vi.mock('@/store/store', async (original) => ({
  ...(await original<typeof import('@/store/store')>()),
  saveNow: () => saves.save(),
}));

startFresh();

let server = createStandInServer();
const calls = (name: string) => server.calls.filter((call) => call.startsWith(name)).length;

beforeEach(() => {
  server = createStandInServer();
  vi.stubGlobal('fetch', server.fetch);
  saves.save = async () => true;
  state().setSession(createLocalSession(NOW));
});

it('drafts are taken once, and acknowledged when they are saved', async () => {
  const listed = ['a', 'b', 'c', 'a'].map((id) => emptyDraft(id));
  server.state.drafts.push(...listed, { id: 'odd' });
  saves.save = async () => false;
  const pulls = await Promise.all([syncEmailDrafts(), syncEmailDrafts()]);
  expect(pulls).toEqual([3, 3]);
  expect(calls('GET /v1/drafts')).toBe(1);
  expect(server.state.drafts).toEqual(listed);
  expect(server.state.rejections).toMatchObject([{ id: 'odd' }]);

  state().consumeDraft('b');
  saves.save = async () => true;
  expect(await syncIfChanged()).toEqual({ newCandidates: 0, newDrafts: 0 });
  expect(server.state.drafts).toEqual([]);
  expect(state().drafts.map(({ id }) => id)).toEqual(['a', 'c']);
  await syncIfChanged();
  expect(calls('GET /v1/drafts')).toBe(2);

  // Without any, the app's state needn't be written out of turn.
  saves.save = () => Promise.reject(new Error('A needless save'));
  expect(await syncEmailDrafts()).toBe(0);
});

it('a draft can’t name a photo for the app to send to be read', async () => {
  const named = { imageUri: `${PHOTO_FOLDER}img_1.jpg`, originalImageUri: 'file:///data/key' };
  server.state.drafts.push({ ...emptyDraft('a'), ...named, pendingOcr: true });
  expect(await syncEmailDrafts()).toBe(1);
  expect(state().drafts).toEqual([emptyDraft('a')]);
});

it('what comes after everything was deleted is left with the server', async () => {
  const wipe = () => useStore.setState(initialState, true);
  server.state.drafts.push(emptyDraft('before'));
  expect(await syncEmailDrafts()).toBe(1);
  for (const when of ['fetch', 'save'] as const) {
    server.state.drafts.push(emptyDraft(`during ${when}`));
    if (when === 'fetch') server.breakRoute('GET /v1/drafts', 'waits');
    saves.save = async () => {
      wipe();
      return true;
    };
    const pull = syncEmailDrafts();
    if (when === 'fetch') {
      await vi.waitUntil(() => calls('GET /v1/drafts') === 2);
      wipe();
      server.mendRoutes();
    }
    expect(await pull).toBe(0);
    expect(state().drafts).toEqual([]);
    state().setSession(createLocalSession(NOW));
  }
  expect(server.state.drafts).toHaveLength(2);
});

it('a part that fails is named, and doesn’t hold up the others', async () => {
  server.breakRoute('GET /v1/drafts', 'drops');
  const { errors, ...counts } = await syncAll();
  expect(counts).toEqual({ newCandidates: 0, newDrafts: 0 });
  expect(errors).toHaveLength(1);
  server.breakRoute('GET /v1/sync-status', 'drops');
  await expect(syncIfChanged()).rejects.toThrow();
});
