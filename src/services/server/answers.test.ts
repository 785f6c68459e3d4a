import { beforeEach, expect, test, vi } from 'vitest';
import { NETWORK_PAGE_MESSAGE } from '@/domain/server/network-failure';
import { BackupPhone } from '../../../tests/phones-with-backup';
import { done, refuse } from '../../../tests/server-routes';
import { ANY_ROUTE, createStandInServer, pageWith } from '../../../tests/stand-in-server';

let server = createStandInServer();
let phone: BackupPhone;

/**
 * Puts the exports of five modules into one object, where a later module would win if two shared a
 * name. Imported here and not at the top, so that they load after the phone has started.
 */
async function loadRest() {
  return {
    ...(await import('@/platform/text-recognition')),
    ...(await import('../availability/withdraw-profile')),
    ...(await import('../deletion/delete-data')),
    ...(await import('../receipts/waiting-photos')),
    ...(await import('../share-links/share-links')),
  };
}
let app: Awaited<ReturnType<typeof loadRest>>;

beforeEach(async () => {
  server = createStandInServer();
  localStorage.clear();
  phone = await BackupPhone.start(server);
  app = await loadRest();
  // The phone's own recognition finds no text, so what becomes of a photo hangs on the server's
  // answer.
  vi.spyOn(app.textRecognition, 'read').mockResolvedValue([]);
  await phone.addReceipt('Mine');
  await phone.setUp();
  phone.state.setAiConsent(true);
  const publishedAt = new Date().toISOString();
  phone.state.setAvailabilityProfile({ visibility: 'anonymous', publishedAt });
});

/**
 * Takes a one-byte file the way of a picked photo and judges by the first draft alone. A rejection
 * is swallowed because the draft shows the outcome; no draft at all counts as left to the user.
 */
async function photograph(): Promise<'waits' | 'left to the user'> {
  const { files } = phone.app;
  const picked = `${files.cacheDirectory}picked.jpg`;
  await files.writeBytes(picked, Uint8Array.of(1));
  const draft = await app.keepPhoto(picked);
  await app.draftFromPhotoOrQueue(draft).catch(() => undefined);
  return phone.state.drafts[0]?.pendingOcr ? 'waits' : 'left to the user';
}

async function deletion(scope: 'cloud_backups' | 'account'): Promise<string> {
  const result = await app.deleteData(scope);
  return result.ok ? 'gone' : result.message;
}

const BY_NETWORK = {
  link: { ok: false, error: 'network_page' },
  isProfileWithdrawn: false,
  photo: 'waits',
  backups: NETWORK_PAGE_MESSAGE,
  account: NETWORK_PAGE_MESSAGE,
};
/**
 * Written out here, not imported, so a change to what the user reads has to be made in both
 * places.
 */
const UNEXPECTED = 'The server did not answer as expected';
const UNAVAILABLE = 'The server is not available; try again later';
const LOST = 'Sign out and in again to reconnect this phone.';

// Without an account, the app has to register the phone first, and that request gets the page too.
// Its status of 200 must not pass for a registration.
test('the page of a guest Wi-Fi becomes no account', async () => {
  phone.state.setAccount(null);
  server.breakRoute(ANY_ROUTE, pageWith(200));
  expect(await app.listShareLinks()).toEqual({ ok: false, error: 'network_page' });
  expect(phone.state.account).toBeNull();
});

// With 200, 401, 403 and 511 a page stands for the network, but with 413 and 502 the status
// decides. A 401 means a lost account only with the code `unauthorized`: deleting the account then
// counts as done, while deleting the backups does not.
test.each([
  ['a page with 200', pageWith(200), BY_NETWORK],
  ['a page with 401', pageWith(401), BY_NETWORK],
  ['a page with 403', pageWith(403), BY_NETWORK],
  ['a page with 511', pageWith(511), BY_NETWORK],
  [
    'a page with 413',
    pageWith(413),
    {
      link: { ok: false, error: 'too_large' },
      isProfileWithdrawn: false,
      photo: 'left to the user',
      backups: UNEXPECTED,
      account: UNEXPECTED,
    },
  ],
  [
    'a page with 502',
    pageWith(502),
    {
      link: { ok: false, error: 'failed' },
      isProfileWithdrawn: false,
      photo: 'waits',
      backups: UNAVAILABLE,
      account: UNAVAILABLE,
    },
  ],
  [
    'that it doesn’t know the account',
    refuse(401, 'unauthorized'),
    {
      link: { ok: false, error: 'sign_in' },
      isProfileWithdrawn: false,
      photo: 'left to the user',
      backups: LOST,
      account: 'gone',
    },
  ],
  [
    'a 401 without a word',
    { status: 401 },
    {
      link: { ok: false, error: 'failed' },
      isProfileWithdrawn: false,
      photo: 'left to the user',
      backups: UNEXPECTED,
      account: UNEXPECTED,
    },
  ],
  [
    'that it is done',
    done,
    {
      link: { ok: true },
      isProfileWithdrawn: true,
      photo: 'left to the user',
      // Of these, it gives a receipt.
      backups: UNEXPECTED,
      account: 'gone',
    },
  ],
] as const)('where every request is answered with %s', async (_name, answer, expected) => {
  server.breakRoute(ANY_ROUTE, answer);
  const link = await app.revokeShareLink('a');
  await app.unpublishProfile();
  // `deletePending` marks a withdrawal that the server hasn't confirmed yet.
  const isProfileWithdrawn = !phone.state.availabilityProfile.deletePending;
  const photo = await photograph();
  const backups = await deletion('cloud_backups');
  // Comes last, since its success empties the phone that the steps before it need.
  const account = await deletion('account');
  expect({ link, isProfileWithdrawn, photo, backups, account }).toEqual(expected);
  // The receipts on the phone go only together with the account; a failed deletion leaves them as
  // they were.
  expect(phone.merchants).toEqual(account === 'gone' ? [] : ['Mine']);
  if (account === 'gone') return;

  // What was not done is done once the server answers.
  server.mendRoutes();
  // Borrows the fields of the draft that `photograph` left, so it needs that draft to be there
  // still.
  server.state.reading = { text: 'SHELL OIL\nTOTAL 44.02', fields: phone.state.drafts[0]!.fields };
  await app.retryPendingUnpublish();
  expect(phone.state.availabilityProfile).not.toHaveProperty('deletePending');
  // After a 502 the photo is in the queue and 1 is read; after a 413 it was left to the user, so
  // 0.
  expect(await app.processOcrQueue()).toBe(photo === 'waits' ? 1 : 0);
  expect(await deletion('account')).toBe('gone');
});
