/*
 * Runs sendFeedback against an in-process server that stands in for the global fetch, so each
 * request passes through the form mapping, the API client and the sorting of errors. Only the
 * reporter is mocked: its recorded calls show which failures count as faults. Tests break a route
 * first, then send and compare the returned code with what was reported.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { feedbackRequestFromForm } from '@/domain/feedback';
import { useStore } from '@/store/store';
import { createStandInServer } from '../../tests/stand-in-server';
import { reportHandled } from './error-reports/reporter';
import { sendFeedback } from './feedback';
import { createLocalSession } from './session/session';

vi.mock('./error-reports/reporter', () => ({ reportHandled: vi.fn() }));

const ROUTE = 'POST /v1/feedback';
const session = createLocalSession('2026-03-01T12:00:00.000Z');
const reportedAreas = () =>
  vi.mocked(reportHandled).mock.calls.map(([, options]) => `${options.area} ${options.level}`);

let server = createStandInServer();
beforeEach(() => {
  // A new server forgets the broken routes and the feedback of the test before.
  server = createStandInServer();
  vi.stubGlobal('fetch', server.fetch);
  // The mock lives as long as the module, so its calls would otherwise add up and the exact lists
  // below would fail.
  vi.mocked(reportHandled).mockClear();
  useStore.setState({ session, account: null });
});

test('sends what the user agreed to, in a form that the server takes', async () => {
  const form = { message: 'Fine', includeDeviceInfo: true };
  const device = { appVersion: '1.0.0\t(7)', deviceModel: 'x'.repeat(200) };
  const sent = await sendFeedback(feedbackRequestFromForm(form, device));
  expect(sent).toMatchObject({ ok: true, value: { status: 'received' } });
  await sendFeedback(feedbackRequestFromForm(form, { appVersion: ' ', deviceModel: null }));
  await sendFeedback(feedbackRequestFromForm({ ...form, includeDeviceInfo: false }, device));
  // The tab arrives as a space and the 200 characters as 100. A blank version and a null model are
  // left out, not sent empty.
  expect(server.state.feedback).toEqual([
    { message: 'Fine', appVersion: '1.0.0 (7)', deviceModel: 'x'.repeat(100) },
    { message: 'Fine' },
    { message: 'Fine' },
  ]);
});

// A 401 means signing in again only when its body names the error. A bare one falls through to
// failed, as 418 does.
test.each([
  [{ status: 404 }, 'unavailable'],
  [{ status: 429 }, 'rate_limited'],
  [{ status: 401, body: { error: 'unauthorized' } }, 'sign_in'],
  [{ status: 401 }, 'failed'],
  [{ status: 413 }, 'invalid'],
  [{ status: 418 }, 'failed'],
] as const)('the answer %j means "%s", and is reported', async (answer, error) => {
  server.breakRoute(ROUTE, answer);
  expect(await sendFeedback({ message: 'Fine' })).toEqual({ ok: false, error });
  expect(reportedAreas()).toEqual(['feedback warning']);
});

test('being offline, signed out or in the demo is no fault', async () => {
  server.breakRoute(ROUTE, 'drops');
  expect(await sendFeedback({ message: 'Fine' })).toEqual({ ok: false, error: 'offline' });
  expect(reportedAreas()).not.toContain('feedback warning');

  // The route still drops requests, so any answer but offline shows that this one never got that
  // far.
  useStore.setState({ session: { ...session, provider: 'demo' } });
  expect(await sendFeedback({ message: 'Fine' })).toEqual({ ok: false, error: 'unavailable' });
  useStore.setState({ session: null });
  expect(await sendFeedback({ message: 'Fine' })).toEqual({ ok: false, error: 'sign_in' });
});
