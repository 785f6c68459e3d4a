import { beforeEach, expect, test, vi } from 'vitest';
import { NOW, startFresh, state } from '@/store/test-store';
import { useDialogSlot } from '@/ui/feedback/dialog';
import { createStandInServer } from '../../../tests/stand-in-server';
import { saveAiConsent } from './ai-consent';
import { readForwarding } from './email-forwarding';

startFresh();

const ROUTE = 'PUT /v1/me/ai-consent';
let server = createStandInServer();
/**
 * Reads `server` when called, so it counts the requests of the server that `beforeEach` has just
 * made.
 */
const asked = () => server.calls.filter((call) => call === ROUTE).length;
const dialog = () => useDialogSlot.getState().dialog?.title;

beforeEach(() => {
  server = createStandInServer();
  vi.stubGlobal('fetch', server.fetch);
  useDialogSlot.setState({ dialog: null });
  state().setSession({ userId: 'u', email: '', provider: 'local', signedInAt: NOW });
});

test('the last wish is what phone and server end with, however quickly it follows', async () => {
  server.breakRoute(ROUTE, 'waits');
  saveAiConsent(true);
  expect(state().aiConsent).toBe(true);
  // The first request must be under way before the next wishes are made, or they would not overlap
  // with it.
  await vi.waitUntil(() => asked() === 1);
  saveAiConsent(false);
  saveAiConsent(true);
  saveAiConsent(false);
  server.mendRoutes();
  // Four wishes make only two requests: true, which was waiting, and then false, the newest when
  // that answer came. The two in between are never sent.
  await vi.waitUntil(() => asked() === 2 && !server.state.me.aiConsent);
  expect(state().aiConsent).toBe(false);
  expect(dialog()).toBeUndefined();
});

test('a wish that can’t be saved gives way to what the server has', async () => {
  server.breakRoute(ROUTE, 'drops');
  saveAiConsent(true);
  saveAiConsent(false);
  saveAiConsent(true);
  // The last wish equals the one already asked, so the loop ends with that failure. The store goes
  // back to false, the value from before the first wish.
  await vi.waitUntil(() => dialog() === 'Could not save');
  expect(state().aiConsent).toBe(false);

  server.mendRoutes();
  saveAiConsent(true);
  await vi.waitUntil(() => server.state.me.aiConsent);
  expect(state().aiConsent).toBe(true);
});

test('an answer for a user who has left is for nobody', async () => {
  server.breakRoute(ROUTE, 'waits');
  saveAiConsent(true);
  await vi.waitUntil(() => asked() === 1);
  state().setSession(null);
  state().setAiConsent(false);
  server.mendRoutes();
  await vi.waitUntil(() => server.state.me.aiConsent);
  // That nothing happens can't be waited for, so a late answer gets a moment to do its harm before
  // the check.
  await new Promise((resolve) => setTimeout(resolve, 5));
  expect(state().aiConsent).toBe(false);
});

test('a reply can take the consent away, and never give it', async () => {
  const answer = { status: 200, body: { ...server.state.me, aiConsent: true } };
  server.breakRoute('GET /v1/me', answer);
  await readForwarding();
  expect(state().aiConsent).toBe(false);

  saveAiConsent(true);
  await vi.waitUntil(() => server.state.me.aiConsent);
  // The server now answers true to a request for false. The store must stay false, as an answer
  // counts as consent only if the wish was true as well.
  server.breakRoute(ROUTE, answer);
  saveAiConsent(false);
  await vi.waitUntil(() => asked() === 2);
  await new Promise((resolve) => setTimeout(resolve, 5));
  expect(state().aiConsent).toBe(false);
});
