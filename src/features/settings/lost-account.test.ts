import { beforeEach, expect, test, vi } from 'vitest';
import { userFields } from '@/domain/receipts/reading/field-review';
import { retryPendingUnpublish, unpublishProfile } from '@/services/availability/withdraw-profile';
import { continueWithoutAccount } from '@/services/session/session';
import { signOut } from '@/services/session/sign-out';
import { callOffWhatWaits } from '@/store/still-wanted';
import { setClock, startFresh, state } from '@/store/test-store';
import { showDialog, useDialogSlot } from '@/ui/feedback/dialog';
import { BackupPhone } from '../../../tests/phones-with-backup';
import { pageWith, createStandInServer } from '../../../tests/stand-in-server';
import { readForwarding } from './email-forwarding';
import { renewLostAccount } from './lost-account';

// The dialog about the new address appears only where forwarding is enabled.
vi.mock('@/services/config', async (original) => ({
  ...(await original<object>()),
  emailForwardingEnabled: true,
}));

startFresh();

const ME = 'GET /v1/me';
let server = createStandInServer();
const token = () => state().account?.token;
const dialog = () => useDialogSlot.getState().dialog?.message;

/**
 * Makes the account check due again while the phone keeps its account: `token-1` is still there
 * afterwards.
 */
async function signInAnew() {
  await signOut();
  continueWithoutAccount();
}

/** A phone with an account, and a user who has agreed to AI reading. */
beforeEach(async () => {
  server = createStandInServer();
  vi.stubGlobal('fetch', server.fetch);
  // What the last test was about to say opens first.
  await new Promise((resolve) => setTimeout(resolve));
  useDialogSlot.setState({ dialog: null });
  continueWithoutAccount();
  // Uses up the check that is due after `continueWithoutAccount`; otherwise the tests that expect
  // none before a sign-in would fail.
  await renewLostAccount();
  await readForwarding();
  state().setAiConsent(true);
  state().setTrustedSenders(['uber.com']);
  expect(token()).toBe('token-1');
});

test('a phone that the server has lost gets a new account with the next sign-in', async () => {
  server.state.me = { ...server.state.me, inboxAddress: 'new@in.velno.example' };
  // The server now knows no token, but without a sign-in the check isn't due, so the first call
  // returns false.
  server.state.tokens.clear();
  // Whoever hasn't signed in may yet be known again.
  expect(await renewLostAccount()).toBe(false);
  expect(token()).toBe('token-1');

  await signInAnew();
  // Not awaited, so that the read below is asked for while the renewal is under way. The user's
  // consent must survive both.
  const renewed = renewLostAccount();
  // The settings screen asks for them meanwhile.
  const read = readForwarding();
  expect(await renewed).toBe(true);
  await read;
  expect(token()).toBe('token-2');
  await vi.waitUntil(dialog);
  // An ordinary dialog that comes later must not displace the one that names the new address.
  showDialog('Could not sync');
  expect(dialog()).toContain('forward receipts to new@in.velno.example');
  // Consent moves to the new account, on the phone and on the server, while the trusted senders
  // start empty.
  expect([state().aiConsent, server.state.me.aiConsent]).toEqual([true, true]);
  expect(state().trustedSenders).toEqual([]);
});

// None of these answers proves that the account is unknown, so the first call returns false and
// the check stays due. The second then succeeds without another sign-in.
test.each([
  ['a 401 of some proxy', { status: 401 }],
  ['the page of a guest Wi-Fi', pageWith(401)],
  ['a fault', { status: 500 }],
] as const)(
  '%s costs nobody the account, and the check is still to come',
  async (_name, answer) => {
    await signInAnew();
    server.breakRoute(ME, answer);
    expect(await renewLostAccount()).toBe(false);
    server.mendRoutes();
    server.state.tokens.clear();
    expect(await renewLostAccount()).toBe(true);
  },
);

test('an account that is known, or that can’t be replaced now, stays', async () => {
  await signInAnew();
  // The server knows the account, which ends the check. That is why the next call returns false
  // although the tokens are gone by then.
  expect(await renewLostAccount()).toBe(false);
  server.state.tokens.clear();
  expect(await renewLostAccount()).toBe(false);

  await signInAnew();
  // Consent is sent after the new account is created but before the phone takes it over. A drop in
  // between must leave `token-1` in place and the check due for the retry.
  server.breakRoute('PUT /v1/me/ai-consent', 'drops');
  expect(await renewLostAccount()).toBe(false);
  expect([token(), state().aiConsent]).toEqual(['token-1', true]);
  server.mendRoutes();
  expect(await renewLostAccount()).toBe(true);
  expect(server.state.me.aiConsent).toBe(true);
});

test('a check that the app didn’t outlive is made up for, and photos wait for the new account', async () => {
  const OCR = 'POST /v1/ocr';
  // Imports at each call, after the phone has started, instead of using the modules imported at
  // the top.
  const load = async () => ({
    ...(await import('@/platform/text-recognition')),
    ...(await import('@/services/receipts/waiting-photos')),
    ...(await import('@/services/session/session')),
    ...(await import('./lost-account')),
  });
  const before = await BackupPhone.start(server);
  const { files, saveNow } = before.app;
  before.state.setAccount({ userId: 'u', token: 'lost', inboxAddress: 'old@in.velno.example' });
  before.state.setAiConsent(true);
  const first = await load();
  first.continueWithoutAccount();
  const picked = `${files.cacheDirectory}picked.jpg`;
  await files.writeBytes(picked, Uint8Array.of(1));
  await first.keepPhoto(picked);
  // Saves the account, the consent and the waiting photo before the restart; no renewal was tried
  // in this run.
  await saveNow();

  const phone = await before.restart(server);
  const app = await load();
  vi.spyOn(app.textRecognition, 'read').mockResolvedValue([]);
  expect(await app.processOcrQueue()).toBe(0);
  // Holds the photo's request until the account has been replaced. It was sent for the lost
  // account, so it yields 0, and the photo waits for the next run, where "TOTAL 44.02" becomes a
  // draft of 4402 cents.
  server.breakRoute(OCR, 'waits');
  server.calls.length = 0;
  const refused = app.processOcrQueue();
  await vi.waitUntil(() => server.calls.includes(OCR));
  expect(await app.renewLostAccount()).toBe(true);
  server.mendRoutes();
  expect(await refused).toBe(0);
  server.state.reading = { text: 'SHELL OIL\nTOTAL 44.02', fields: userFields() };
  expect(await app.processOcrQueue()).toBe(1);
  expect(phone.state.drafts).toMatchObject([{ fields: { amountCents: { value: 4402 } } }]);
});

test('who deletes everything meanwhile gets no new account', async () => {
  await signInAnew();
  server.calls.length = 0;
  // Holds the check at its question, so that the deletion falls between question and answer.
  server.breakRoute(ME, 'waits');
  const renewed = renewLostAccount();
  await vi.waitUntil(() => server.calls.includes(ME));
  callOffWhatWaits();
  server.state.tokens.clear();
  server.mendRoutes();
  expect(await renewed).toBe(false);
  // Still the one device from the setup: no second account was created.
  expect(server.state.devices).toBe(1);
});

test('the demo asks the server nothing, also after its sign-in', async () => {
  await signInAnew();
  const { session } = state();
  // Only the provider changes, so the check is still due from the sign-in and the demo alone
  // prevents it.
  state().setSession({ ...session!, provider: 'demo' });
  server.calls.length = 0;
  expect(await renewLostAccount()).toBe(false);
  expect(server.calls).toEqual([]);
});

test('a copy of the profile that nobody can withdraw keeps the withdrawal open', async () => {
  const publishedAt = '2026-03-01T12:00:00.000Z';
  setClock(publishedAt);
  state().setAvailabilityProfile({ visibility: 'anonymous', publishedAt });
  server.state.tokens.clear();
  await signInAnew();
  await renewLostAccount();
  // The withdrawal reports success to the user, yet stays pending because the new account can't
  // reach the old copy.
  expect(await unpublishProfile()).toEqual({ ok: true });
  expect(state().availabilityProfile).toMatchObject({ visibility: 'off', deletePending: true });
  // Fourteen days after the publication, a retry gives up the pending mark.
  setClock('2026-03-15T12:00:00.000Z');
  await retryPendingUnpublish();
  expect(state().availabilityProfile).not.toHaveProperty('deletePending');
});
