import { beforeEach, expect, it, vi } from 'vitest';
import { network } from '@/platform/network';
import { newRecoverySecret, saveRecoverySecret } from '@/services/backup/recovery-secret';
import { continueWithoutAccount } from '@/services/session/session';
import { applyBackupMerge } from '@/store/merges/apply-merge';
import { useStore } from '@/store/store';
import { NOW, setClock, startFresh, state } from '@/store/test-store';
import { createStandInServer, emptyDraft } from '../../tests/stand-in-server';
import { startAppCycle } from './app-cycle';
import { runBackgroundSync } from './background-sync';
import { defineBackgroundTasks, registerBackgroundSync } from './background-tasks';

/**
 * Hoisted because vitest moves the `vi.mock` calls above the imports, where an ordinary constant
 * wouldn't be set yet.
 */
const phone = vi.hoisted(() => ({
  listeners: new Set<(state: string) => void>(),
  isAvailable: true,
  tasks: new Map<string, () => Promise<boolean>>(),
  registered: new Set<string>(),
}));

vi.mock('@/platform/app-activity', () => ({
  appActivity: {
    current: () => 'background',
    subscribe(listener: (state: string) => void) {
      phone.listeners.add(listener);
      return () => void phone.listeners.delete(listener);
    },
  },
}));
vi.mock('@/platform/background-tasks', () => ({
  backgroundTasks: {
    // Only keeps the function. A test plays the system's part by calling it.
    define: (name: string, run: () => Promise<boolean>) => phone.tasks.set(name, run),
    isAvailable: async () => phone.isAvailable,
    isRegistered: async (name: string) => phone.registered.has(name),
    register: async (name: string) => phone.registered.add(name),
    unregister: async (name: string) => phone.registered.delete(name),
  },
}));

startFresh();

/**
 * Replaced before each test. The helpers read the variable when they are called, and so see the
 * current server.
 */
let server = createStandInServer();

beforeEach(() => {
  server = createStandInServer();
  vi.stubGlobal('fetch', server.fetch);
  state().setSession({ userId: 'u', email: '', provider: 'local', signedInAt: NOW });
});

/** However busy the machine is. */
const waitUntil = (isIt: () => boolean) => vi.waitUntil(isIt, { timeout: 20_000 });

/**
 * Reaches the listeners of cycles that haven't been stopped, so a test that forgets `stop` would
 * add calls to the next one.
 */
const comeBackNow = () => phone.listeners.forEach((listen) => listen('active'));

/** What the app asks of its server when it comes back at this time. */
async function askedAt(time: string, comeBack = comeBackNow): Promise<string[]> {
  // The clock is set first, since the cycle compares it with the last full sync as soon as it
  // comes back.
  setClock(time);
  server.calls.length = 0;
  comeBack();
  await waitUntil(() => server.calls.some((call) => call.startsWith('GET')));
  return server.calls.filter((call) => call.startsWith('GET'));
}

it('reads everything at first and after five minutes, and else what has changed', async () => {
  const everything = ['GET /v1/drafts'];
  const changes = ['GET /v1/sync-status'];
  let stop = () => {};
  const start = () => {
    stop = startAppCycle(() => {});
  };
  // In another month than the other tests, which have read everything by then.
  expect(await askedAt('2026-05-02T16:00:00.000Z', start)).toEqual(everything);
  // Two minutes after the full sync, which is less than five. Asking for changes doesn't move the
  // time of the last full sync.
  expect(await askedAt('2026-05-02T16:02:00.000Z')).toEqual(changes);
  stop();
  // A new start doesn't force a full sync: it is still four minutes since 16:00.
  expect(await askedAt('2026-05-02T16:04:00.000Z', start)).toEqual(changes);
  // This full sync stores a time in 2027. Back in 2026 the difference is negative, and only its
  // absolute value shows that more than five minutes lie between.
  expect(await askedAt('2027-05-02T16:05:00.000Z')).toEqual(everything);
  // The phone's date was wrong then.
  expect(await askedAt('2026-05-02T16:06:00.000Z')).toEqual(everything);
  stop();
  server.calls.length = 0;
  comeBackNow();
  expect(server.calls).toEqual([]);
});

it('syncs with the user’s other phones, in the background once a day where that is free', async () => {
  await saveRecoverySecret(newRecoverySecret());
  state().setCloudBackup({ enabled: true, autoSync: true });
  const backups = () => server.calls.filter((call) => call.endsWith(' /v1/backups'));
  const stop = startAppCycle(() => {});
  // Until then, a sync in the background would be one too many.
  await waitUntil(() => Boolean(state().cloudBackup.lastSyncAt));
  stop();
  expect(backups()).toEqual(['GET /v1/backups', 'GET /v1/backups', 'PUT /v1/backups']);

  // From here on the test decides the kind of network, which the first sync in the foreground did
  // without.
  const current = vi.spyOn(network, 'current');
  // Each row has the time, the network and the expected number of backup calls. Cellular gives
  // none. The sync at 19:00 sets the start of the day: 18:00 on the next day is 23 hours later and
  // too early, 20:00 is 25 hours later and due.
  const runs = [
    ['2026-03-03T16:00:00.000Z', 'cellular', 0],
    ['2026-03-03T19:00:00.000Z', 'wifi', 1],
    ['2026-03-04T18:00:00.000Z', 'wifi', 0],
    ['2026-03-04T20:00:00.000Z', 'wifi', 1],
  ] as const;
  for (const [time, type, syncs] of runs) {
    setClock(time);
    server.calls.length = 0;
    current.mockResolvedValue({ type, connected: true, reachable: true });
    // The run reports success also when no backup was due.
    expect(await runBackgroundSync()).toBe(true);
    expect(backups(), time).toHaveLength(syncs);
  }
});

it('backs up again once a phone that the server had lost has signed in anew', async () => {
  await saveRecoverySecret(newRecoverySecret());
  state().setCloudBackup({ enabled: true, autoSync: true });
  const account = { userId: 'u', token: 'lost', inboxAddress: 'old@in' };
  state().setAccount(account);
  setClock('2028-03-02T16:00:00.000Z');
  let stop = startAppCycle(() => {});
  // The failed sync has to be recorded before the cycle stops, or the next check would look at an
  // account that nothing has tried yet.
  await waitUntil(() => Boolean(state().cloudBackup.failureStreak));
  stop();
  // The refusal alone doesn't replace the account; that takes the new sign-in below.
  expect(state().account).toEqual(account);

  state().setSession(null);
  continueWithoutAccount();
  stop = startAppCycle(() => {});
  // The new start has to get an account and back up with it, without a further return to the
  // front.
  await waitUntil(() => Boolean(state().cloudBackup.lastBackupAt));
  stop();
  expect(state().account?.token).toBe('token-1');
});

it('withdraws what recruiters see as soon as another phone’s profile takes its place', async () => {
  const withdrawals = () =>
    server.calls.filter((call) => call === 'DELETE /v1/availability-profile');
  state().setAvailabilityProfile({ visibility: 'anonymous', willingStates: ['TX'] });
  const stop = startAppCycle(() => {});
  const { availabilityProfile } = state();
  const editedAt = '2027-01-01T00:00:00.000Z';
  // Still has the visibility "anonymous" from the own profile, so the "off" expected below comes
  // from the merge and not from the arriving data.
  const arriving = { ...availabilityProfile, willingStates: [], editedAt };
  applyBackupMerge((own) => ({ ...own, availabilityProfile: arriving }));
  expect(state().availabilityProfile).toMatchObject({ visibility: 'off', deletePending: true });
  // Nothing brings the app to the front after the merge, so the running cycle has to notice the
  // change by itself.
  await waitUntil(() => state().availabilityProfile.deletePending === undefined);
  expect(withdrawals()).toHaveLength(1);
  stop();
});

it('ends the sharing once there is a network, also for who has signed out', async () => {
  const hide = () => state().setAvailabilityProfile({ visibility: 'off', deletePending: true });
  const isHidden = () => state().availabilityProfile.deletePending === undefined;
  // Set before the start, to catch the listeners that the cycle hands to the network.
  const watching = vi.spyOn(network, 'subscribe');
  hide();
  server.breakRoute('DELETE /v1/availability-profile', 'drops');
  const stop = startAppCycle(() => {});
  // The first attempt must have met the broken route. Mended earlier, the server would accept it,
  // and the test would say nothing about the return of the network.
  await waitUntil(() => server.calls.includes('DELETE /v1/availability-profile'));
  server.mendRoutes();
  for (const [tell] of watching.mock.calls) {
    tell({ type: 'wifi', connected: true, reachable: true });
  }
  await waitUntil(isHidden);
  stop();

  hide();
  state().setSession(null);
  // No cycle runs now and nobody is signed in. The next line doesn't wait, so the withdrawal must
  // be complete when the run ends.
  expect(await runBackgroundSync()).toBe(true);
  expect(isHidden()).toBe(true);
});

it('in the background, ends once all is saved, though no timer fires there', async () => {
  // The faked timers are never moved on, so a task that waited for one would hang until the test
  // times out.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'setInterval'], now: new Date(NOW) });
  server.state.drafts.push(emptyDraft('a'));
  defineBackgroundTasks();
  // If no task had that name, the call would give undefined and fail here.
  expect(await phone.tasks.get('velno-background-sync')?.()).toBe(true);
  expect(state().drafts).toEqual([emptyDraft('a')]);
  // The server forgets only what the phone has saved.
  expect(server.state.drafts).toEqual([]);

  server.calls.length = 0;
  // Changes the session alone, with no action of the store in between. The run then succeeds
  // without asking the server for anything.
  useStore.setState({ session: null });
  expect(await runBackgroundSync()).toBe(true);
  expect(server.calls).toEqual([]);
});

it('takes the place of the former version’s task, where the phone allows any', async () => {
  // The mock looks up `phone.registered` at each call, so a new set can take the place of the old
  // one.
  phone.registered = new Set(['pellorn-background-sync']);
  phone.isAvailable = false;
  await registerBackgroundSync();
  // While tasks aren't available, the old registration has to stay. It goes only when the new one
  // can replace it.
  expect([...phone.registered]).toEqual(['pellorn-background-sync']);
  phone.isAvailable = true;
  await registerBackgroundSync();
  expect([...phone.registered]).toEqual(['velno-background-sync']);
});
