/*
 * Checks which sign-in a build offers and what each kind of session may do. The choice of provider
 * and the demo's credentials are settled when their modules load, so `startBuild` loads the
 * modules anew for each build, with other build settings. `selectAuthProvider` and the texts
 * depend on their arguments alone and are tested directly.
 */
import { expect, test, vi } from 'vitest';
import { selectAuthProvider } from './select-auth-provider';
import { reauthenticateMessage } from './session-texts';

// Each build imports the store and the session modules again, which can take long on a slow
// machine.
vi.setConfig({ testTimeout: 60_000 });

const DEMO = { reviewDemoEmail: 'review@velno.example', reviewDemoPassword: 'Open up' };

/**
 * The order matters: the reset drops modules that were loaded with earlier settings, and
 * `vi.doMock` isn't lifted, so it only affects the imports after it. The store must be imported
 * after the reset as well, or the test would watch another store than the one the session code
 * writes to.
 */
async function startBuild(build: { readonly release: boolean; readonly values?: object }) {
  vi.resetModules();
  vi.doMock('@/platform/build-settings', () => ({
    buildSettings: { platform: 'android', version: '1.0.0', values: {}, ...build },
  }));
  const { useStore } = await import('@/store/store');
  useStore.setState({ session: null });
  return {
    ...(await import('./build-provider')),
    ...(await import('./demo-guard')),
    ...(await import('./review-demo')),
    ...(await import('./session')),
    ...(await import('./session-texts')),
    ...(await import('./sign-out')),
    // Reads the store at each call, so a test sees the session as it is by then.
    session: () => useStore.getState().session,
  };
}

test.each([
  [false, ' WorkOS ', { kind: 'provider', id: 'workos' }],
  [false, 'other', { kind: 'provider', id: 'dev' }],
  [true, undefined, { kind: 'unavailable', reason: 'not-configured' }],
  [true, 'other', { kind: 'unavailable', reason: 'unknown-provider' }],
  [true, 'dev', { kind: 'unavailable', reason: 'dev-only-provider' }],
  [true, 'workos', { kind: 'provider', id: 'workos' }],
])('in a release (%s) that asks for %j, accounts are: %j', (isRelease, requested, selection) => {
  expect(selectAuthProvider({ isRelease, requested })).toEqual(selection);
});

test('a release is used without an account', async () => {
  const app = await startBuild({ release: true });
  expect([app.accountSignInAvailable, app.signInFormEnabled]).toEqual([false, false]);
  await expect(app.signIn('ann@clinic', '')).rejects.toThrow('Enter a valid email');
  await expect(app.signIn('a nn@clinic.org', 'x')).rejects.toThrow('Enter a valid email');
  await expect(app.signIn(' ann@clinic.org ', '')).rejects.toThrow('Enter your password');
  // Address and password pass the check of the form here, so what stops the sign-in is the lack of
  // a provider.
  await expect(app.signIn('ann@clinic.org', 'x')).rejects.toThrow(app.AUTH_UNAVAILABLE_MESSAGE);
  // Empty input must not count as a match for a demo that isn't set up.
  expect(app.isReviewDemoSignIn('', '')).toBe(false);
  expect(app.session()).toBeNull();

  app.continueWithoutAccount();
  expect(app.session()).toMatchObject({ userId: 'local-user', email: '', provider: 'local' });
  expect(app.assertNetworkAllowed).not.toThrow();
  await app.signOut();
  expect(app.session()).toBeNull();
});

test('a build to develop with takes any password', async () => {
  const app = await startBuild({ release: false });
  await app.signIn(' Ann@Clinic.org ', 'x');
  expect(app.session()).toMatchObject({ email: 'ann@clinic.org', provider: 'dev' });
});

test('a failed sign-in leaves the session as it was', async () => {
  const app = await startBuild({ release: true, values: { signInProvider: 'workos' } });
  app.continueWithoutAccount();
  const before = app.session();
  await expect(app.signIn('ann@clinic.org', 'x')).rejects.toThrow('WorkOS sign-in is not');
  // `toBe` asks for the very same object, so even an equal copy written to the store would fail.
  expect(app.session()).toBe(before);
});

test('the store-review demo never reaches the network', async () => {
  const app = await startBuild({ release: true, values: DEMO });
  // The form is shown for the demo's sake, though the build has no accounts.
  expect([app.accountSignInAvailable, app.signInFormEnabled]).toEqual([false, true]);
  // With a wrong password this is an ordinary sign-in, and the build has no provider for one.
  await expect(app.signIn(DEMO.reviewDemoEmail, 'Guess')).rejects.toThrow();
  await app.signIn(` ${DEMO.reviewDemoEmail.toUpperCase()}`, DEMO.reviewDemoPassword);
  expect(app.session()).toMatchObject({ userId: 'review-demo', provider: 'demo' });
  // The class has to come from the same `app`: each build loads its own `DemoModeError`, and
  // `instanceof` tells them apart.
  expect(app.assertNetworkAllowed).toThrow(app.DemoModeError);
  expect(app.assertNetworkAllowed).toThrow('choose Continue without an account.');

  // An empty password turns the demo off, so an address alone never lets anyone in.
  const halfSet = await startBuild({ release: true, values: { ...DEMO, reviewDemoPassword: '' } });
  expect(halfSet.reviewDemoEnabled).toBe(false);
});

test('says what can’t be done without the server', () => {
  expect(reauthenticateMessage(false, 'send feedback')).toBe(
    'Sign out in Settings, then continue without an account. Your data stays on this phone.',
  );
  expect(reauthenticateMessage(true, 'send feedback')).toBe(
    'Sign out and in again to send feedback.',
  );
});
