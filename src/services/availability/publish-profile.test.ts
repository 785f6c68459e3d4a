import { beforeEach, expect, test, vi } from 'vitest';
import { DAY_MS } from '@/domain/dates/durations';
import { appActivity } from '@/platform/app-activity';
import { clock } from '@/platform/clock';
import { files } from '@/platform/files';
import { callOffWhatWaits } from '@/store/still-wanted';
import { saveNow, useStore } from '@/store/store';
import { NOW, setClock, startFresh, state } from '@/store/test-store';
import { randomNumbers } from '../../../tests/random-numbers';
import { createStandInServer } from '../../../tests/stand-in-server';
import { deleteData } from '../deletion/delete-data';
import { ensureAccount } from '../server/requests';
import { publicProfileOf } from './profile-sources';
import {
  publishProfile,
  refreshPublishedProfile,
  shareProfile,
  watchProfileSources,
} from './publish-profile';
import { retryPendingUnpublish, unpublishProfile } from './withdraw-profile';

// With hiring off, `isShared` is false whatever the profile says, and nothing would be uploaded.
vi.mock('../config', async (original) => ({ ...(await original<object>()), hiringEnabled: true }));
vi.mock('../error-reports/reporter', () => ({ reportHandled: vi.fn(), reportHandledAs: vi.fn() }));

startFresh();

type Way = 'answers' | 'never arrives' | 'loses its reply';

let server = createStandInServer();
/** The requests on their way, the oldest first. */
let waiting: ((way: Way) => void)[] = [];
/**
 * Never set back: `refreshPublishedProfile` holds off for a minute after a failure, and that
 * memory outlives a test.
 */
let minutes = 0;

beforeEach(async () => {
  server = createStandInServer();
  waiting = [];
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
    // The server sees a request only once it is let go, not when it is sent.
    const way = await new Promise<Way>((go) => void waiting.push(go));
    if (way === 'never arrives') throw new TypeError('Failed to fetch');
    const response = await server.fetch(url, init);
    // Thrown after the server has done its work: it has changed, while the phone sees a failure
    // just as if nothing had arrived.
    if (way === 'loses its reply') throw new TypeError('terminated');
    return response;
  });
  state().setSession({ userId: 'u', email: '', provider: 'local', signedInAt: NOW });
  // Each test begins long after what went wrong in the one before.
  minutes += 10_000;
  passMinutes(0);
});

function passMinutes(count: number): void {
  minutes += count;
  setClock(new Date(Date.parse(NOW) + minutes * 60_000).toISOString());
}

const addDaysTo = (at: string, days: number) =>
  new Date(Date.parse(at) + days * DAY_MS).toISOString();

/** What the user wants is saved before anybody hears of it. */
async function settle(): Promise<void> {
  await saveNow();
  // Lets promise callbacks that are already due run, so that the next request gets into `waiting`.
  await new Promise((resolve) => setImmediate(resolve));
}

async function answer(way: Way): Promise<void> {
  await settle();
  // The newest first: on a weak line, requests don't arrive in their order.
  waiting.pop()?.(way);
  await settle();
}

async function answerAll(): Promise<void> {
  await settle();
  // A loop, because an answer may bring on the next request, such as the upload that follows the
  // registration of the device.
  while (waiting.length > 0) await answer('answers');
}

async function finished<Result>(work: Promise<Result>): Promise<Result> {
  await answerAll();
  return work;
}

/**
 * Uploads and withdrawals alike, but only those that reached the server.
 */
const sent = () => server.calls.filter((call) => call.endsWith('/availability-profile'));
const stored = () => state().availabilityProfile;

test('sharing that is turned off during an upload ends, also when the reply gets lost', async () => {
  await finished(shareProfile());
  expect(server.state.publicProfile).toMatchObject({ specialty: 'emergency_medicine' });
  const upload = publishProfile();
  await settle();
  const withdrawal = unpublishProfile();
  // The wish is noted at once, while the upload is still under way and the server knows nothing of
  // it.
  expect(stored()).toMatchObject({ visibility: 'off', deletePending: true });
  await answer('loses its reply');
  expect(await finished(withdrawal)).toEqual({ ok: true });
  expect(await upload).toMatchObject({ ok: false });
  expect(server.state.publicProfile).toBeNull();
  expect(stored()).not.toHaveProperty('deletePending');
  expect(stored()).not.toHaveProperty('publishedAt');
});

test('a phone that can’t save that it is shared shares nothing', async () => {
  vi.spyOn(files, 'writeBytes').mockRejectedValueOnce(new Error('No space left on device'));
  expect(await finished(shareProfile())).toMatchObject({ ok: false });
  expect(stored()).toMatchObject({ visibility: 'off' });
  // Only uploads are ruled out, since `shareProfile` goes on to `unpublishProfile` when it
  // couldn't save.
  expect(sent()).not.toContainEqual(expect.stringMatching(/^PUT/));
});

test.each([
  ['hidden', unpublishProfile],
  ['deleted', () => deleteData('recruiter_profile')],
])('a profile that is %s is so on the phone without waiting for a quiet moment', async (_, end) => {
  await finished(shareProfile());
  await saveNow();
  // Callbacks handed to `clock.after` never run from here on, so a save that was put off that way
  // wouldn't come and `waitFor` would fail.
  const after = vi.spyOn(clock, 'after').mockReturnValue(() => {});
  const write = vi.spyOn(files, 'writeBytes').mockClear();
  const ending = end();
  await vi.waitFor(() => expect(write).toHaveBeenCalled());
  after.mockRestore();
  expect(await finished(ending)).toMatchObject({ ok: true });
});

test('a first upload that fails leaves the profile hidden, and a withdrawal is tried again', async () => {
  const sharing = shareProfile();
  // The device gets its account first.
  await answer('answers');
  await answer('loses its reply');
  await answer('never arrives');
  expect(await sharing).toMatchObject({ ok: false });
  expect(stored()).toMatchObject({ visibility: 'off', deletePending: true });
  expect(server.state.publicProfile).not.toBeNull();
  const retry = retryPendingUnpublish();
  await answer('loses its reply');
  await retry;
  // The server says now that it has none.
  await finished(retryPendingUnpublish());
  expect(stored()).not.toHaveProperty('deletePending');
  await finished(retryPendingUnpublish());
  // The upload, the withdrawal whose reply got lost and the one after it. The withdrawal that
  // never arrived doesn't count, and the last retry had nothing left to send.
  expect(sent()).toHaveLength(3);
});

test('a first upload that fails after the user has hidden again tells of no failure', async () => {
  await finished(shareProfile());
  await finished(unpublishProfile());
  const sharing = shareProfile();
  await settle();
  const hiding = unpublishProfile();
  await answer('loses its reply');
  expect(await finished(hiding)).toEqual({ ok: true });
  // The upload did fail, but by then the profile is no longer shared, and `shareProfile` reports a
  // failure only while it is.
  expect(await sharing).toEqual({ ok: true });
  expect(server.state.publicProfile).toBeNull();
  expect(stored()).toMatchObject({ visibility: 'off' });
});

test('who shares again after a withdrawal whose reply got lost is soon seen again', async () => {
  await finished(shareProfile());
  const withdrawal = unpublishProfile();
  await answer('loses its reply');
  await withdrawal;
  expect(server.state.publicProfile).toBeNull();
  const { session } = state();
  const sharing = shareProfile();
  // The upload is called off.
  state().setSession(null);
  await finished(sharing);
  state().setSession(session);
  expect(server.state.publicProfile).toBeNull();
  // `shareProfile` has forgotten what was last published. Otherwise the unchanged profile would
  // pass for one that the server still holds, and nothing would be sent.
  await finished(refreshPublishedProfile());
  expect(server.state.publicProfile).not.toBeNull();
});

test('a refresh uploads what has changed, and everything once a day', async () => {
  await finished(shareProfile());
  await finished(refreshPublishedProfile());
  passMinutes(23 * 60);
  await finished(refreshPublishedProfile());
  expect(sent()).toHaveLength(1);
  // Now 24 hours have passed since the upload. `isWithin` compares with `<`, so a full day is no
  // longer recent.
  passMinutes(60);
  const refresh = refreshPublishedProfile();
  await settle();
  expect(refreshPublishedProfile()).toBe(refresh);
  state().setAvailabilityProfile({ willingStates: ['TX'] });
  await finished(refresh);
  // The first upload, the daily one that left with the old states, and another that the loop in
  // `refresh` adds because the profile changed on the way.
  expect(sent()).toHaveLength(3);
  expect(server.state.publicProfile).toMatchObject({ willingStates: ['TX'] });

  state().setAvailabilityProfile({ willingStates: [] });
  const failing = refreshPublishedProfile();
  await answer('loses its reply');
  await failing;
  state().setAvailabilityProfile({ willingStates: ['TX'] });
  await finished(refreshPublishedProfile());
  // The failed upload did reach the server, hence the empty list. The new change waits, as less
  // than a minute has passed since the failure.
  expect(server.state.publicProfile).toMatchObject({ willingStates: [] });
  passMinutes(1);
  await finished(refreshPublishedProfile());
  expect(server.state.publicProfile).toMatchObject({ willingStates: ['TX'] });
});

test('a phone that the server had lost is seen again as soon as it has a new account', async () => {
  await finished(shareProfile());
  server.state.tokens.clear();
  server.state.publicProfile = null;
  state().setAvailabilityProfile({ willingStates: ['TX'] });
  await finished(refreshPublishedProfile());
  await finished(refreshPublishedProfile());
  // The second refresh sends nothing: the same account was refused less than a minute ago.
  expect(sent()).toHaveLength(2);
  const remedy = expect.stringMatching(/^Sign out/);
  expect(await finished(publishProfile())).toEqual({ ok: false, remedy });
  // A new account ends that pause at once, so the refresh below uploads without the clock moving
  // on.
  useStore.setState({ account: null });
  await finished(ensureAccount());
  await finished(refreshPublishedProfile());
  expect(server.state.publicProfile).toMatchObject({ willingStates: ['TX'] });
});

test('records that change are uploaded once they have been quiet', async () => {
  await finished(shareProfile());
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], now: Date.now() });
  const stop = watchProfileSources();
  state().saveTimeOff({ kind: 'vacation', from: '2026-03-02', to: '2026-03-08' });
  vi.advanceTimersByTime(29_000);
  state().saveTimeOff({ kind: 'vacation', from: '2026-03-09', to: '2026-03-10' });
  vi.advanceTimersByTime(29_000);
  state().setAvailabilityProfile({ travelRange: 'anywhere' });
  expect(waiting).toHaveLength(0);
  // The second time off, at 29 seconds, began the 30 quiet seconds anew, so they end at 59. The
  // travel range set at 58 doesn't prolong them, because the watcher compares only `SOURCE_KEYS`,
  // yet the upload includes it.
  vi.advanceTimersByTime(1_000);
  vi.useRealTimers();
  await answerAll();
  expect(server.state.publicProfile).toMatchObject({ travelRange: 'anywhere' });
  stop();
});

test('records that changed just before the app is put away are uploaded at once', async () => {
  await finished(shareProfile());
  const subscribe = vi.spyOn(appActivity, 'subscribe');
  const stop = watchProfileSources();
  // Calls the listener that was subscribed last, as if the app had gone to the background.
  const putAway = () => subscribe.mock.lastCall?.[0]('background');
  putAway();
  await settle();
  expect(waiting).toHaveLength(0);
  state().saveTimeOff({ kind: 'vacation', from: '2026-03-02', to: '2026-03-08' });
  state().setAvailabilityProfile({ travelRange: 'within_100' });
  putAway();
  await answerAll();
  expect(server.state.publicProfile).toMatchObject({ travelRange: 'within_100' });
  stop();
});

test('who turns sharing off and signs out is withdrawn all the same', async () => {
  await finished(shareProfile());
  const upload = publishProfile();
  await settle();
  // Waits its turn behind the upload, and has to go out even though the session ends before that.
  const withdrawal = unpublishProfile();
  state().setSession(null);
  await finished(Promise.all([upload, withdrawal]));
  expect(server.state.publicProfile).toBeNull();
  expect(stored()).not.toHaveProperty('deletePending');
});

test('once everything was deleted, no request registers the phone anew', async () => {
  await finished(shareProfile());
  const upload = publishProfile();
  await settle();
  const withdrawal = unpublishProfile();
  callOffWhatWaits();
  useStore.setState({ account: null });
  await finished(Promise.all([upload, withdrawal]));
  expect(server.state.devices).toBe(1);
  // The first upload and the one already under way. The withdrawal isn't sent, as without an
  // account it would have to register the phone again.
  expect(sent()).toHaveLength(2);
});

test('a copy of an account that the server has lost is gone once nobody has uploaded it for 14 days', async () => {
  await finished(shareProfile());
  const { publishedAt = '' } = stored();
  const later = (days: number) => setClock(addDaysTo(publishedAt, days));
  // The server no longer knows the phone, so it can't confirm a withdrawal. Only the age of
  // `publishedAt` can end the pending one.
  server.state.tokens.clear();
  await finished(unpublishProfile());
  later(13.9);
  await finished(retryPendingUnpublish());
  expect(stored()).toMatchObject({ visibility: 'off', deletePending: true });
  later(14);
  await finished(retryPendingUnpublish());
  expect(stored()).not.toHaveProperty('deletePending');
});

test('whatever the order and the line, the server ends up with what the screen says', async () => {
  const below = randomNumbers(36);
  const pick = <Item>(items: readonly Item[]) => items[below(items.length)]!;
  const ways: readonly Way[] = ['answers', 'answers', 'never arrives', 'loses its reply'];
  // Most acts are started without being awaited, so that they overlap. The ways are listed twice
  // to make up 8 of the 16 acts; otherwise requests would mostly pile up.
  const acts: readonly (() => unknown)[] = [
    () => void shareProfile(),
    () => void unpublishProfile(),
    () => void deleteData('recruiter_profile'),
    () => state().setAvailabilityProfile({ willingStates: [pick(['TX', 'AZ', 'NM'] as const)] }),
    () => void publishProfile(),
    () => void refreshPublishedProfile(),
    () => void retryPendingUnpublish(),
    () => passMinutes(pick([1, 30, 1_500])),
    ...ways.map((way) => () => answer(way)),
    ...ways.map((way) => () => answer(way)),
  ];
  const ends = new Set<string>();
  for (let round = 0; round < 60; round += 1) {
    const told: string[] = [];
    for (let step = 0; step < 14; step += 1) {
      const act = pick(acts);
      // The source text of each act, shown when a round fails, so that its order can be followed.
      told.push(String(act));
      await act();
    }
    await answerAll();
    // The app comes to the front again.
    passMinutes(2);
    // The two minutes outlast the pause after a failure, so neither an old failure nor a lost
    // reply excuses a difference below.
    await finished(retryPendingUnpublish());
    await finished(refreshPublishedProfile());
    const { visibility } = stored();
    ends.add(visibility);
    const expected = visibility === 'off' ? null : publicProfileOf(stored(), state());
    expect(server.state.publicProfile, told.join('\n')).toEqual(expected);
    expect(stored().deletePending ?? false).toBe(false);
  }
  // Both hidden and shared must have come up at the end of some round, or half of the check would
  // have proved nothing.
  expect(ends.size).toBe(2);
});
