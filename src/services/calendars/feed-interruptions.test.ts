/*
 * Replaces a feed's link while the device fails at one step after another, and checks that no
 * shift is lost. The helper gets a way to start the app and three stages: one that prepares three
 * accepted shifts, one that is disturbed while the link changes, and one that syncs and checks.
 * Either link may have won by then.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { interruptEverywhere } from '../../../tests/faulty-device';
import { scheduleFeed } from '../../../tests/schedule-feed';

const OLD = 'https://old.example.com/feed.ics';
const NEW = 'https://new.example.com/feed.ics';

/** The app as a new process loads it. */
async function startApp() {
  // Imported here and not at the top, where this file would stay bound to one copy of the store.
  const store = await import('@/store/store');
  const { connectIcsFeed } = await import('./feed-connection');
  const { syncCalendar } = await import('./sync-calendar');
  return { ...store, connectIcsFeed, syncCalendar, state: () => store.useStore.getState() };
}

beforeEach(() => {
  // Only the date is faked; timers run on, so waits in the code still end.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-02T16:00:00Z') });
  vi.stubGlobal('fetch', async (url: string) =>
    url === OLD ? new Response(scheduleFeed('a', 'b', 'c')) : new Response(scheduleFeed('x')),
  );
  // Vitest runs a function returned from beforeEach as the cleanup after the test.
  return () => void vi.useRealTimers();
});

it.each(['ends', 'refuses a change', 'makes a change, and reports an error'] as const)(
  'a new link cancels no shift of the old feed, though the device %s',
  async (fault) => {
    const steps = await interruptEverywhere(
      fault,
      startApp,
      async ({ state, ensureHydrated, connectIcsFeed, saveNow }) => {
        await ensureHydrated();
        state().setSession({ userId: 'u', email: '', provider: 'local', signedInAt: '' });
        await connectIcsFeed(OLD);
        state().acceptCandidates(state().candidates.map(({ id }) => id));
        await saveNow();
      },
      async ({ ensureHydrated, connectIcsFeed, saveNow }) => {
        // A rejection is a fair outcome of a fault. What counts is the state that the next start
        // finds.
        if (await ensureHydrated()) await connectIcsFeed(NEW).catch(() => undefined);
        await saveNow();
      },
      async ({ state, ensureHydrated, syncCalendar }) => {
        await ensureHydrated();
        await syncCalendar();
        expect(state().calendar).toMatchObject({ state: 'connected', lastError: null });
        expect(state().shifts).toHaveLength(3);
        expect(state().shifts.filter(({ sourceState }) => sourceState)).toEqual([]);
      },
    );
    // Guards against a run that passes because hardly a step was there to disturb.
    expect(steps).toBeGreaterThan(1);
  },
  60_000,
);
