/*
 * Plays the phone for the app lock: its activity, its clock and its unlock prompt are replaced,
 * and the tests read the outcome from the lock state. A test starts the watch, moves the app with
 * `go` and answers the prompt with `answer`. Both wait until the promises they set off have run.
 * The time, the activity, the listeners and the prompts are shared by the whole file and set anew
 * before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { appActivity } from '@/platform/app-activity';
import type { AppActivityState } from '@/platform/app-activity.types';
import { clock } from '@/platform/clock';
import { localAuthentication } from '@/platform/local-authentication';
import { isLocked, useLockState } from '@/store/lock-state';
import { useStore } from '@/store/store';
import { unlock, watchAppLock } from './app-lock';
import { authenticate, getUnlockMethod, isAuthenticating } from './unlock-method';

/**
 * `vi.mock` is moved above the imports, so its factory can only use a mock that is hoisted as
 * well.
 */
const clearDecryptedPhotos = vi.hoisted(() => vi.fn(async () => {}));
vi.mock('@/services/photos/read-photo', () => ({ clearDecryptedPhotos }));

const MINUTE = 60_000;

let now = 0;
const listeners = new Set<(state: AppActivityState) => void>();
let state: AppActivityState = 'active';
/** What the phone asked, and the way to answer. */
const prompts: { message: string; answer: (wasOwner: boolean) => void }[] = [];

/**
 * A real timer, not the replaced `clock`: promise callbacks that are already waiting run before it
 * fires.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve, 0));

/**
 * Time and state change before the listeners are told, since they may read both while they handle
 * the news.
 */
async function go(to: AppActivityState, afterMs = 0): Promise<void> {
  now += afterMs;
  state = to;
  for (const tell of listeners) tell(to);
  await settle();
}

async function answer(wasOwner: boolean): Promise<void> {
  prompts.at(-1)?.answer(wasOwner);
  await settle();
}

/** The app as its user has just unlocked it. */
async function unlocked(timeoutMs = MINUTE): Promise<void> {
  watchAppLock(timeoutMs);
  await settle();
  await answer(true);
  expect(isLocked()).toBe(false);
  // Tests that start from here count only the prompts that come later.
  prompts.length = 0;
}

beforeEach(() => {
  now = 1_000_000;
  state = 'active';
  prompts.length = 0;
  // The tests don't stop their watches, so a listener of an earlier test would react to this one's
  // steps too.
  listeners.clear();
  clearDecryptedPhotos.mockReset();
  vi.spyOn(clock, 'now').mockImplementation(() => new Date(now));
  vi.spyOn(appActivity, 'current').mockImplementation(() => state);
  vi.spyOn(appActivity, 'subscribe').mockImplementation((listener) => {
    listeners.add(listener);
    return () => listeners.delete(listener);
  });
  vi.spyOn(localAuthentication, 'enrolledLevel').mockResolvedValue('biometric');
  vi.spyOn(localAuthentication, 'biometricKinds').mockResolvedValue(['fingerprint']);
  // Each prompt stays open until a test calls its `answer`.
  vi.spyOn(localAuthentication, 'prompt').mockImplementation(
    (message) => new Promise((resolve) => void prompts.push({ message, answer: resolve })),
  );
  useStore.getState().setAppLockEnabled(true);
  useLockState.setState({ locked: null, covered: false });
});

afterEach(async () => {
  // An open prompt would leave the next test in the middle of an authentication. Answering one a
  // second time does nothing, as a promise settles once.
  for (const prompt of prompts) prompt.answer(false);
  await settle();
  expect(isAuthenticating()).toBe(false);
});

// The enrolled level goes before the sensors: a phone with a fingerprint reader but only a secret
// enrolled says Screen Lock. Face goes before fingerprint, in whatever order the kinds are listed.
test.each([
  ['none', [], 'Screen Lock', false],
  ['secret', ['fingerprint'], 'Screen Lock', true],
  ['biometric', ['fingerprint', 'face'], 'Face Unlock', true],
  ['biometric', ['other', 'fingerprint'], 'Fingerprint', true],
  ['biometric', ['other'], 'Biometrics', true],
] as const)(
  'a phone with %s enrolled and %j names its lock',
  async (level, kinds, label, available) => {
    vi.mocked(localAuthentication.enrolledLevel).mockResolvedValue(level);
    vi.mocked(localAuthentication.biometricKinds).mockResolvedValue(kinds);
    expect(await getUnlockMethod()).toMatchObject({ label, available });
  },
);

test('opens locked, without plain photos, and for its owner alone', async () => {
  watchAppLock(MINUTE);
  await settle();
  expect(isLocked()).toBe(true);
  expect(clearDecryptedPhotos).toHaveBeenCalledTimes(1);
  expect(prompts.map(({ message }) => message)).toEqual(['Unlock Velno']);

  // A tap on the button while the prompt is open.
  void unlock();
  await settle();
  expect(prompts).toHaveLength(1);
  await answer(false);
  expect(isLocked()).toBe(true);

  void unlock();
  await settle();
  await answer(true);
  expect(isLocked()).toBe(false);
});

// The limit itself locks: 59,999 ms of a minute don't, 60,000 do, and with a limit of 0 even a
// return at once does.
test.each([
  [MINUTE, 59_999, false],
  [MINUTE, 60_000, true],
  [0, 0, true],
  // The phone's clock was set back meanwhile.
  [MINUTE, -60_000, true],
])('with %i ms to return, being away for %i ms locks: %s', async (timeout, away, locks) => {
  await unlocked(timeout);
  await go('background');
  expect(useLockState.getState().covered).toBe(true);
  // A phone may tell it twice.
  await go('background', away / 2);
  // The absence counts from the first "background". Counted from the second, the row with 60,000
  // ms would see only 30,000 and stay open.
  await go('active', away / 2);
  expect(isLocked()).toBe(locks);
  expect(useLockState.getState().covered).toBe(false);
  expect(prompts).toHaveLength(locks ? 1 : 0);
});

test('a phone without a lock lets everybody in, one that can’t tell nobody', async () => {
  // Only the first question about the enrolled level fails; the app stays locked until a later one
  // is answered.
  vi.mocked(localAuthentication.enrolledLevel).mockRejectedValueOnce(new Error('No answer'));
  watchAppLock(MINUTE);
  await settle();
  expect(isLocked()).toBe(true);

  vi.mocked(localAuthentication.enrolledLevel).mockResolvedValue('none');
  await unlock();
  expect(isLocked()).toBe(false);
  expect(prompts).toEqual([]);
});

test('an unlock that was asked for while the user was away waits for them', async () => {
  state = 'background';
  watchAppLock(MINUTE);
  await settle();
  expect(prompts).toEqual([]);
  await go('active');
  expect(prompts).toHaveLength(1);
  await answer(true);
});

test('a locked app that is left during its prompt asks again only when told to', async () => {
  // With a limit of 0 every return would count as too late, yet the one prompt stays the only one.
  watchAppLock(0);
  await settle();
  await go('background');
  await answer(false);
  await go('active', 180 * MINUTE);
  expect(isLocked()).toBe(true);
  expect(prompts).toHaveLength(1);
});

// Only "return" moves the clock. Three hours lock whether the prompt ends before or after the
// return; 10 seconds stay within the minute that `unlocked` sets.
test.each([
  ['after its end', ['leave', 'end', 'return'], 180 * MINUTE, true],
  ['before its end', ['leave', 'return', 'end'], 180 * MINUTE, true],
  ['soon', ['leave', 'return', 'end'], 10_000, false],
])(
  'whoever leaves while the switch of the lock asks for the owner, and returns %s',
  async (_when, steps, away, locks) => {
    await unlocked();
    void authenticate('Turn off Fingerprint for Velno');
    for (const step of steps) {
      if (step === 'leave') await go('background');
      if (step === 'return') await go('active', away);
      if (step === 'end') await answer(false);
    }
    expect(isLocked()).toBe(locks);
    expect(useLockState.getState().covered).toBe(false);
  },
);

test('a prompt that the phone has forgotten with its window keeps nobody out', async () => {
  watchAppLock(MINUTE);
  await settle();
  // Cancelling answers the first prompt with a no, and the delay before it passes at once. Without
  // that, the forgotten prompt would stay open and the second `unlock` would ask nothing.
  vi.spyOn(localAuthentication, 'cancelPrompt').mockImplementation(() => prompts[0]?.answer(false));
  vi.spyOn(clock, 'after').mockImplementationOnce((_delay, run) => {
    run();
    return () => {};
  });
  await go('background');
  await go('active');
  void unlock();
  await settle();
  expect(prompts).toHaveLength(2);
});

test('a prompt that not even its end is told of leaves the lock working', async () => {
  await unlocked();
  // Here cancelling has no effect, so the prompt's promise is still pending when the app must
  // lock.
  vi.spyOn(localAuthentication, 'cancelPrompt').mockImplementation(() => {});
  vi.spyOn(clock, 'after').mockImplementationOnce((_delay, run) => {
    run();
    return () => {};
  });
  void authenticate('Turn off Fingerprint for Velno');
  await go('background');
  await go('active', 180 * MINUTE);
  expect(isLocked()).toBe(true);
});

test('whoever goes elsewhere from the phone’s own screen for the code has left', async () => {
  watchAppLock(MINUTE);
  await settle();
  await go('background');
  // The answer comes while the app is still in the background. The three hours after it count as
  // an absence, although it began with a prompt.
  await answer(true);
  expect(isLocked()).toBe(false);
  await go('active', 180 * MINUTE);
  expect(isLocked()).toBe(true);
});

test('a return that locks never looks like an open app in between', async () => {
  await unlocked();
  await go('background');
  const seen: boolean[] = [];
  // Looks at the state after every change. A single `false` would mean that the cover was gone
  // before the lock was set.
  const stop = useLockState.subscribe(({ covered }) => seen.push(covered || isLocked()));
  await go('active', 180 * MINUTE);
  stop();
  expect(seen).not.toContain(false);
});

test('a phone that asks for its code on a screen of its own has not been left', async () => {
  await unlocked(0);
  void authenticate('Turn off Screen Lock for Velno');
  await go('background');
  expect(useLockState.getState().covered).toBe(false);
  // Time passes without `go`, since the app stays in the background while the code is typed. With
  // a limit of 0 any absence would lock, so the final check shows that none was counted.
  now += 5 * MINUTE;
  await answer(true);
  await go('active');
  expect(isLocked()).toBe(false);
});
