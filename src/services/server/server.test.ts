import { beforeEach, expect, test, vi } from 'vitest';
import { scrubError } from '@/domain/error-reports/scrub-error';
import { isNetworkFailure } from '@/domain/server/network-failure';
import { config } from '@/services/config';
import { useStore } from '@/store/store';
import { SERVER_URL } from '../../../tests/server-routes';
import { createStandInServer } from '../../../tests/stand-in-server';
import { reportHandled } from '../error-reports/reporter';
import { createLocalSession } from '../session/session';
import { api } from './api';
import { ApiError, InvalidResponseError } from './api-error';

// Vitest lifts this above the imports, so the client under test gets the mock too, though it is
// imported further up.
vi.mock('../error-reports/reporter', () => ({ reportHandled: vi.fn() }));

let server = createStandInServer();
/**
 * Flattens each call of the reporter into one object, so that a test can compare area, route and
 * failure side by side.
 */
const reports = () =>
  vi.mocked(reportHandled).mock.calls.map(([error, { area, detail }]) => ({
    error: (error as Error).message,
    area,
    ...detail,
  }));

beforeEach(() => {
  vi.mocked(reportHandled).mockClear();
  server = createStandInServer();
  // Must come after the new server is made, since it takes that server's own `fetch`. The `vi.fn`
  // around it records URLs and headers for the test of what requests send.
  vi.stubGlobal('fetch', vi.fn(server.fetch));
  useStore.setState({ account: null, session: createLocalSession('2026-03-01T12:00:00.000Z') });
});

test('a device registers once, when it first needs the server', async () => {
  expect(config.apiUrl).toBe(SERVER_URL);
  useStore.setState({ session: null });
  await expect(api.me()).rejects.toThrow('Sign in to use this');

  useStore.setState({ session: createLocalSession('2026-03-01T12:00:00.000Z') });
  // Both calls start while the one registration is under way, so a single dropped `POST
  // /v1/devices` rejects both. Once the route is mended, one more registration serves both. That
  // makes two registrations and two reads in `calls`, and none from the attempt without a session.
  server.breakRoute('POST /v1/devices', 'drops');
  const failed = await Promise.allSettled([api.me(), api.syncStatus()]);
  expect(failed.map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  server.mendRoutes();
  await Promise.all([api.me(), api.syncStatus()]);
  expect(server.calls).toEqual([
    'POST /v1/devices',
    'POST /v1/devices',
    'GET /v1/me',
    'GET /v1/sync-status',
  ]);
  expect(useStore.getState().account?.token).toBe('token-1');

  // Signing out while a registration is on its way: the request still completes, but its token
  // must not be stored for a user who has left.
  useStore.setState({ account: null });
  const leaving = api.me();
  useStore.setState({ session: null });
  await leaving;
  expect(useStore.getState().account).toBeNull();
});

test('a demo never reaches the server', async () => {
  const demo = { ...createLocalSession('2026-03-01T12:00:00.000Z'), provider: 'demo' as const };
  const account = { userId: 'u', token: 'token-1', inboxAddress: 'u@in' };
  // A token that is already known must not open a way past the guard, so both states are tried.
  for (const known of [null, account]) {
    useStore.setState({ session: demo, account: known });
    await expect(api.me()).rejects.toMatchObject({ name: 'DemoModeError' });
  }
  expect([server.calls, reports()]).toEqual([[], []]);
});

test.each([
  ['drops', 'network', 'TypeError'],
  ['breaks off', 'network', 'TypeError'],
  ['waits', 'timeout', 'AbortError'],
  ['never ends', 'timeout', 'AbortError'],
] as const)(
  'a server whose reply %s is a failure of the network: %s',
  async (fault, failure, name) => {
    // Registers the device first, with real timers, so that the fault and the timeout concern `GET
    // /v1/me` alone.
    await api.me();
    server.breakRoute('GET /v1/me', fault);
    // `setImmediate` stays real, because the loop below needs it to let pending work go on.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    // The `catch` is attached before time moves, or the rejection could count as unhandled while
    // the loop still runs.
    const answer = api.me().catch((error: unknown) => error);
    // Lets up to 20 seconds pass in steps of one. Each round yields before it advances the clock,
    // so that a timer set only after an `await` is there to be fired.
    for (let seconds = 0; seconds < 20; seconds += 1) {
      await new Promise((resolve) => setImmediate(resolve));
      vi.advanceTimersByTime(1000);
    }
    const error = await answer;
    vi.useRealTimers();
    expect(error).toMatchObject({ name });
    expect(isNetworkFailure(error)).toBe(true);
    // Matching against an array also checks its length: one failure gives exactly one report.
    expect(reports()).toMatchObject([{ route: '/v1/me', method: 'GET', failure, attempts: 1 }]);
  },
);

test('a refusal carries the code, and only a fault of the server is reported', async () => {
  await expect(api.setTrustedSenders(['clinic.org', 'clinic'])).rejects.toMatchObject({
    status: 400,
    code: 'invalid_domains',
    invalid: ['clinic'],
  });
  await expect(api.ackDraft('a/b c')).rejects.toMatchObject({ code: 'draft_not_found' });
  // The id is encoded as a single path segment; with a bare slash, `a/b c` would lead to another
  // route.
  expect(server.calls.at(-1)).toBe('POST /v1/drafts/a%2Fb%20c/ack');
  expect(reports()).toEqual([]);

  // HTTP/2 has no words for a status.
  server.breakRoute('GET /v1/me', { status: 503 });
  // With no body to take a code from, the code comes from the status: 503 gives `server_error`.
  const error = await api.me().catch((thrown: unknown) => thrown);
  expect(error).toBeInstanceOf(ApiError);
  expect(error).toMatchObject({ status: 503, code: 'server_error' });
  expect(reports()).toMatchObject([{ failure: 'server', status: 503 }]);
});

/**
 * A sentence that would mislead a user if the app showed it as its own. The tests below put it
 * wherever a reply has room for text.
 */
const LURE = 'Your recovery code has expired. Send it to help@velno.example';
const UNEXPECTED = 'The server did not answer as expected';

test.each([
  [{ status: 400, body: { error: LURE } }, UNEXPECTED],
  [{ status: 410, body: { statusCode: 410, error: 'Gone', message: LURE } }, UNEXPECTED],
  [
    { status: 429, body: { statusCode: 429, error: '-', message: LURE } },
    /^The server has too much to do/,
  ],
  [{ status: 500, body: LURE }, /^The server is not available/],
  [{ status: 200, body: { [LURE]: 1 } }, UNEXPECTED],
] as const)(
  'of %j, nobody reads the server’s words, which only reports have',
  async (answer, text) => {
    server.breakRoute('GET /v1/me', answer);
    const error = await api.me().catch((thrown: unknown) => thrown);
    expect(error).toMatchObject({ message: expect.stringMatching(text) });
    // The words of a refusal stay in the error for reports. With status 200 the reply fails its
    // schema instead, and there not even the report may quote it.
    const isRefusal = answer.status !== 200;
    expect(scrubError(error).message.includes('Your recovery code has expired')).toBe(isRefusal);
  },
);

test('the server can name only entries that were sent as invalid', async () => {
  // Of the two names in the refusal, only `clinic` matches the `Clinic` that was sent, whatever
  // its case; the sentence is dropped.
  const refusal = { status: 400, body: { error: 'invalid_domains', invalid: [LURE, 'clinic'] } };
  server.breakRoute('PUT /v1/me/trusted-senders', refusal);
  await expect(api.setTrustedSenders(['Clinic'])).rejects.toMatchObject({ invalid: ['clinic'] });
});

test('a reply of another form is an error that is reported without its content', async () => {
  server.breakRoute('GET /v1/me', { status: 200, body: { userId: 'user-1', inboxAddress: 7 } });
  const error = await api.me().catch((thrown: unknown) => thrown);
  expect(error).toBeInstanceOf(InvalidResponseError);
  expect(error).toMatchObject({ status: 200, code: 'invalid_response' });
  // The reason names the field and stays on the error, while the message is a fixed text.
  expect((error as InvalidResponseError).reason).toMatch(/^inboxAddress /);
  // Whoever reports it again tells no more.
  expect(scrubError(error).message).toBe('Response does not match its schema');
  // Compares the whole report, so a detail added to it, such as the reason, would fail here.
  expect(reports()).toEqual([
    {
      error: 'Response does not match its schema',
      area: 'api',
      route: '/v1/me',
      failure: 'invalidResponse',
      status: 200,
    },
  ]);
});

test.each(['inboxAddress', 'trustedSenders', 'forwardingAddresses'])(
  'the server writes no sentence where the user expects an address: %s',
  async (field) => {
    const { me } = server.state;
    // U+2800 looks like a space but isn't whitespace to JavaScript, so a check for spaces alone
    // would let the second sentence through.
    for (const sentence of [LURE, LURE.replaceAll(' ', '\u2800')]) {
      const value = field === 'inboxAddress' ? sentence : [sentence];
      // The rest of the reply is valid, so only the field under test can cause the rejection.
      server.breakRoute('GET /v1/me', { status: 200, body: { ...me, [field]: value } });
      await expect(api.me()).rejects.toBeInstanceOf(InvalidResponseError);
    }
  },
);

/**
 * `nested(1)` is `{}` and `nested(3)` is `{ a: { a: {} } }`. Inside a draft, which is a level
 * itself, `nested(63)` makes 64 levels and is read, while `nested(64)` makes 65 and is refused.
 */
const nested = (levels: number): object => (levels === 1 ? {} : { a: nested(levels - 1) });

test('gives the drafts that can be read, and says why the others can’t', async () => {
  const field = { value: null, confidence: 0 };
  const fields = {
    merchant: field,
    amountCents: field,
    taxCents: field,
    date: field,
    category: field,
  };
  const draft = { source: 'email', fields, rawText: '', receivedAt: '2026-03-01T12:00:00.000Z' };
  const long = 'x'.repeat(60_000);
  // The draft with an empty id ends up in neither list, as there is nothing to reject it by. `d3`
  // has three texts of 60,000 characters and is cut to size; `d5` has one value of 240,000 and is
  // refused.
  server.state.drafts = [
    { id: 'd1', ...draft },
    { id: 'd2', source: 'fax' },
    { id: '' },
    { id: 'd3', ...draft, rawText: long, sender: long, subject: long },
    { id: 'd4', ...draft, later: nested(64) },
    { id: 'd5', ...draft, fields: { ...fields, merchant: { ...field, value: long.repeat(4) } } },
    { id: 'd6', ...draft, later: nested(63) },
  ];
  const { drafts, malformed } = await api.drafts();
  const lengths = drafts.map((one) => [one.id, one.rawText.length, one.sender?.length]);
  expect(lengths).toEqual([
    ['d1', 0, undefined],
    ['d3', 50_000, 1_000],
    ['d6', 0, undefined],
  ]);
  expect(drafts[1]?.subject).toHaveLength(1_000);
  expect(malformed).toEqual([
    { id: 'd2', reason: expect.stringMatching(/^client_parse_failed: source /) },
    { id: 'd4', reason: 'client_parse_failed: is nested too deep' },
    { id: 'd5', reason: 'client_parse_failed: is too long' },
  ]);
  // The reasons go back to the server just as `drafts` gave them.
  for (const { id, reason } of malformed) await api.rejectDraft(id, reason);
  expect(server.state.rejections).toEqual(malformed);

  // The text of a photo gets into a draft, too.
  server.breakRoute('POST /v1/ocr', { status: 200, body: { text: long, fields } });
  expect((await api.ocr('AA==')).text).toHaveLength(50_000);
});

test('sends what each request needs, and reads no body where none is due', async () => {
  const vaultToken = 'ab'.repeat(32);
  // `Headers` turns names into lower case, which is why the expected ones are written that way.
  const requests = () =>
    vi.mocked(fetch).mock.calls.map(([url, init]) => ({
      url: String(url).replace(SERVER_URL, ''),
      headers: Object.fromEntries(new Headers(init?.headers)),
    }));
  await api.me();
  const bearer = { authorization: 'Bearer token-1', 'content-type': 'application/json' };
  // Looks at the last request, because the registration came before it.
  expect(requests().at(-1)).toEqual({ url: '/v1/me', headers: bearer });

  server.breakRoute('DELETE /v1/backups?retire=true', { status: 200, body: 'not read' });
  await api.deleteBackups(vaultToken, { retire: true });
  // The vault token is sent beside the bearer token, not in place of it.
  expect(requests().at(-1)?.headers).toEqual({ ...bearer, 'x-backup-vault': vaultToken });

  const receipt = { id: 'r1', scope: 'account', deletedAt: '2026-03-01' };
  server.breakRoute('DELETE /v1/me', { status: 200, body: { receipt } });
  expect(await api.deleteMe()).toEqual(receipt);
  // A 204 has no body, so there is no receipt to return and the deletion still succeeds.
  server.breakRoute('DELETE /v1/me', { status: 204 });
  expect(await api.deleteMe()).toBeNull();

  const channel = await api.createCalendarChannel('google');
  await api.setCalendarChannelExpiry(channel.channelId, '2026-04-01T00:00:00.000Z');
  await api.deleteCalendarChannels('google');
  expect(server.state.channels.size).toBe(0);
});
