/*
 * Runs the Google, Outlook and phone calendar sources against a stubbed fetch and mocked sign-ins,
 * to pin down how they share, renew and lose tokens, read pages and report failures. A test sets
 * its answers with answerWith, lets a source ask, and then compares the report with the recorded
 * calls. The sources and the Microsoft session keep state between tests, so beforeEach signs out
 * and restarts the token counter. Races are staged with promises that the test settles by hand,
 * which makes the order of the steps part of what is tested.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { KEY_RENAMES } from '@/domain/storage/storage-names';
import { browserSignIn } from '@/platform/browser-sign-in';
import { googleSignIn } from '@/platform/google-sign-in';
import { secureItems } from '@/platform/secure-items';
import { useStore } from '@/store/store';
import { createLocalSession } from '../session/session';
import { useCalendarDebug } from './calendar-debug';
import { deviceCalendarProvider } from './device-calendar';
import { googleCalendarProvider } from './google-calendar';
import { microsoftAuth } from './microsoft-auth';
import { outlookCalendarProvider } from './outlook-calendar';

// Vitest lifts these mocks above the imports, so a module that reads its settings while it loads
// already finds the client ids.
vi.mock('@/platform/build-settings', () => ({
  buildSettings: {
    release: false,
    platform: 'android',
    version: '1.0.0',
    values: {
      googleWebClientId: '123-abc.apps.googleusercontent.com',
      microsoftClientId: '3f2b8c1a-9d4e-4f6a-8b7c-1d2e3f4a5b6c',
    },
  },
}));
// accessToken has no answer of its own here: a test that reads Google has to give it one first.
vi.mock('@/platform/google-sign-in', () => ({
  googleSignIn: {
    available: true,
    configure: vi.fn(),
    signIn: vi.fn(async () => 'ann@clinic.example'),
    accessToken: vi.fn(),
    forgetAccessToken: vi.fn(async () => undefined),
  },
}));
vi.mock('@/platform/browser-sign-in', () => ({ browserSignIn: { signIn: vi.fn() } }));

const WINDOW = { from: new Date('2026-03-01T00:00:00Z'), to: new Date('2026-06-01T00:00:00Z') };
const { current, legacy } = KEY_RENAMES.outlookSession;

type Call = { readonly url: string; readonly init: RequestInit };
type Answer = { readonly status?: number; readonly headers?: object; readonly body?: unknown };
/** Every request of a test, in order, and the answers that the test has for them. */
let calls: Call[] = [];
/**
 * The call is recorded before its answer is awaited, so a request that never gets one still
 * counts.
 */
const answerWith = (answer: (call: Call) => Answer | Promise<Answer>) =>
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    calls.push({ url, init });
    const { status = 200, headers = {}, body } = await answer({ url, init });
    // A Response with status 204 throws if it is given a body, even an empty text, hence the null.
    // With a text and no content type in the headers, it calls itself text/plain, so the JSON
    // answers here arrive under that type.
    const text = body === undefined ? null : JSON.stringify(body);
    return new Response(text, { status, headers: { ...headers } });
  });
const tokenOf = ({ init }: Call) => new Headers(init.headers).get('authorization');
const isTokenRequest = ({ url }: Call) => url.endsWith('/oauth2/v2.0/token');

let tokens = 0;
/**
 * Both tokens carry the number of the exchange that brought them: a2 and r2 come from the second
 * one. An answer that a test writes itself doesn't move the counter.
 */
const newTokens = (): Answer => {
  tokens += 1;
  return { body: { access_token: `a${tokens}`, refresh_token: `r${tokens}`, expires_in: 3600 } };
};
/**
 * Gives undefined when nothing is stored. A damaged entry makes it throw.
 */
const storedToken = async () => JSON.parse((await secureItems.get(current)) ?? '{}').refreshToken;

/**
 * A promise that the test settles from outside. The Promise constructor runs its callback at once,
 * so resolve is already the real function when it is returned; the empty one only gives the
 * variable a value until then.
 */
const later = () => {
  let resolve: () => void = () => undefined;
  const promise = new Promise<void>((done) => {
    resolve = done;
  });
  return { promise, resolve };
};

/**
 * The code from the browser is exchanged through fetch, so newTokens has to be the current answer
 * when this is called. The first call in a test brings a1 and r1.
 */
async function connectOutlook(): Promise<void> {
  vi.mocked(browserSignIn.signIn).mockResolvedValueOnce({
    type: 'success',
    code: 'code',
    codeVerifier: 'verifier',
    redirectUri: 'velno://auth',
  });
  await microsoftAuth.signIn(['Calendars.Read', 'offline_access']);
}

// mockClear forgets the calls but keeps the implementations, so Google's sign-in still names its
// account. The answers are set before the sign-out, so that no request can meet those of the test
// before.
beforeEach(async () => {
  vi.mocked(browserSignIn.signIn).mockClear();
  vi.mocked(googleSignIn.signIn).mockClear();
  vi.mocked(googleSignIn.forgetAccessToken).mockClear();
  calls = [];
  tokens = 0;
  useStore.setState({ session: createLocalSession('2026-03-01T12:00:00.000Z') });
  answerWith(newTokens);
  await microsoftAuth.signOut();
  useCalendarDebug.getState().clear();
});

test('a demo signs in nowhere', async () => {
  const demo = { ...createLocalSession('2026-03-01T12:00:00.000Z'), provider: 'demo' as const };
  useStore.setState({ session: demo });
  for (const provider of [googleCalendarProvider, outlookCalendarProvider]) {
    // The sources are still offered in a demo. Only connecting is turned down, and that before
    // either sign-in is opened.
    expect(provider.isAvailable()).toBe(true);
    await expect(provider.connect()).rejects.toMatchObject({ name: 'DemoModeError' });
  }
  expect(googleSignIn.signIn).not.toHaveBeenCalled();
  expect(browserSignIn.signIn).not.toHaveBeenCalled();
});

test('Google’s calendars share one token, and renew it once when it was refused', async () => {
  // The slow token is given out once, and whoever asks again gets 'new'. That both calendars send
  // 'old' first therefore shows that they waited for the same request.
  const granted = later();
  vi.mocked(googleSignIn.accessToken).mockImplementationOnce(async () => {
    await granted.promise;
    return 'old';
  });
  vi.mocked(googleSignIn.accessToken).mockResolvedValue('new');
  answerWith((call) =>
    tokenOf(call) === 'Bearer old' ? { status: 401 } : { body: { items: [], nextSyncToken: 't' } },
  );
  const listing = googleCalendarProvider.listEvents(['A', 'B'], WINDOW);
  granted.resolve();
  expect(await listing).toMatchObject({ failed: [], cursors: [{ calendarId: 'A' }, {}] });
  // beforeEach doesn't clear configure, so this also counts what the tests above have called.
  expect(googleSignIn.configure).toHaveBeenCalledOnce();
  expect(calls.map(tokenOf)).toEqual(['Bearer old', 'Bearer old', 'Bearer new', 'Bearer new']);
  // Each calendar reports the refused token by its value. Both name 'old', so the second report
  // can't throw away the 'new' one that the first may already have fetched.
  expect(vi.mocked(googleSignIn.forgetAccessToken).mock.calls).toEqual([['old'], ['old']]);
  // Calendar B sent two requests, but the refused one is left out of the count.
  expect(useCalendarDebug.getState().notes[0]?.message).toBe(
    'google: calendar B: full list, 1 requests, 0 events',
  );

  calls = [];
  // When the renewed token is refused as well, the source gives up: two requests, then
  // auth_expired, and no endless round of renewals.
  answerWith(() => ({ status: 401 }));
  const refused = await googleCalendarProvider.listEvents(['A'], WINDOW);
  expect(refused.failed).toEqual([{ calendarId: 'A', error: { kind: 'auth_expired' } }]);
  expect(calls).toHaveLength(2);
});

test('a new Google account is not read with the token of the former one', async () => {
  const granted = later();
  // The listing takes this one answer. If listCalendars joined the request that is still open, it
  // would send 'former' too.
  vi.mocked(googleSignIn.accessToken).mockImplementationOnce(async () => {
    await granted.promise;
    return 'former';
  });
  vi.mocked(googleSignIn.accessToken).mockResolvedValue('new');
  answerWith(() => ({ body: { items: [] } }));
  const listing = googleCalendarProvider.listEvents(['A'], WINDOW);
  // then calls listCalendars without its object, which works only as long as the method doesn't
  // use this.
  const connecting = googleCalendarProvider.connect().then(googleCalendarProvider.listCalendars);
  // setImmediate waits until the promise callbacks that are ready have run, so the new account is
  // being connected while the former token is still on its way.
  setImmediate(granted.resolve);
  await Promise.all([listing, connecting]);
  expect(calls.map(tokenOf)).toEqual(['Bearer former', 'Bearer new']);
});

test('a request without an answer ends as a failure of the network', async () => {
  vi.mocked(googleSignIn.accessToken).mockResolvedValue('token');
  // The stub pays no heed to an abort signal, so the source has to end the wait itself and can't
  // count on fetch to reject.
  answerWith(() => new Promise(() => undefined));
  // Faked before the listing starts, or its timeout would run on the real clock. setImmediate
  // stays real, because the loop below needs it.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const listing = googleCalendarProvider.listEvents(['A'], WINDOW);
  // Time moves only once the request is out. Advanced sooner, it could pass before there is a
  // timeout to fire.
  while (calls.length === 0) await new Promise((resolve) => setImmediate(resolve));
  vi.advanceTimersByTime(30_000);
  expect((await listing).failed).toEqual([{ calendarId: 'A', error: { kind: 'network' } }]);
  vi.useRealTimers();
});

/**
 * The times have seven decimals and no offset, and the zone stands beside them. Read without it,
 * JavaScript would take them for local time. The first one has to come out as
 * 2026-03-04T00:00:00.000Z.
 */
const EVENT = {
  id: 'AAMk',
  subject: 'Nights @ Brindle Point',
  location: { displayName: 'Tampa, FL' },
  bodyPreview: '',
  start: { dateTime: '2026-03-04T00:00:00.0000000', timeZone: 'UTC' },
  end: { dateTime: '2026-03-04T12:00:00.0000000', timeZone: 'UTC' },
  isAllDay: false,
  isCancelled: false,
  showAs: 'busy',
  seriesMasterId: null,
  lastModifiedDateTime: '2026-02-20T10:00:00Z',
  iCalUId: '0400',
  categories: [],
  type: 'singleInstance',
  responseStatus: { response: 'notResponded', time: '0001-01-01T00:00:00Z' },
};

test('lists Outlook’s calendars page by page, four requests at a time', async () => {
  await connectOutlook();
  const next = 'https://graph.microsoft.com/v1.0/me/calendars/A/calendarView?$skip=250';
  let underWay = 0;
  let most = 0;
  answerWith(async ({ url }) => {
    underWay += 1;
    most = Math.max(most, underWay);
    // Holds each request open for a turn of the event loop, so that those which overlap are
    // counted together.
    await new Promise((resolve) => setImmediate(resolve));
    underWay -= 1;
    if (url.includes('/B/')) return { status: 429, headers: { 'retry-after': '7' } };
    // This next page lies on another host, and a request there would carry the account's token.
    // The calendar fails as a whole: its first page isn't reported either.
    if (url.includes('/C/')) return { body: { value: [], '@odata.nextLink': 'https://evil/' } };
    const more = url.includes('/A/') && url !== next ? { '@odata.nextLink': next } : {};
    return { body: { value: [{ ...EVENT, id: url === next ? 'second' : 'first' }], ...more } };
  });
  const ids = ['A', 'B', 'C', 'D', 'E', 'F'];
  const report = await outlookCalendarProvider.listEvents(ids, WINDOW);
  // An exact number checks both sides: never more than four at once, and not fewer than could run.
  expect(most).toBe(4);
  // The events stand in the order in which the calendars were asked for. A's second page is
  // requested only after its first has come, yet it stands before D.
  expect(report.events.map((event) => `${event.calendarId} ${event.externalId}`)).toEqual([
    'A first',
    'A second',
    'D first',
    'E first',
    'F first',
  ]);
  expect(report.events[0]).toEqual({
    provider: 'outlook',
    externalId: 'first',
    calendarId: 'A',
    title: 'Nights @ Brindle Point',
    start: '2026-03-04T00:00:00.000Z',
    end: '2026-03-04T12:00:00.000Z',
    allDay: false,
    location: 'Tampa, FL',
    iCalUID: '0400',
    status: 'confirmed',
    availability: 'busy',
    updated: '2026-02-20T10:00:00Z',
    raw: { responseStatus: 'notResponded', eventType: 'singleInstance' },
  });
  // A failing calendar leaves the others alone. Retry-After is in seconds, so 7 becomes 7000 ms.
  expect(report.failed).toEqual([
    { calendarId: 'B', error: { kind: 'rate_limited', retryAfterMs: 7000 } },
    {
      calendarId: 'C',
      error: { kind: 'bad_response', detail: 'Microsoft Graph returned an untrusted next link' },
    },
  ]);
  expect(calls.map(({ url }) => url)).not.toContain('https://evil/');
  expect(new Headers(calls.at(-1)?.init.headers).get('prefer')).toBe(
    'outlook.timezone="UTC", odata.maxpagesize=250',
  );
});

test('an occurrence of Outlook that was moved or called off says so', async () => {
  await connectOutlook();
  const occurrence = { ...EVENT, type: 'exception', seriesMasterId: 'AAMkSeries' };
  // The start in the result is the new one, March 4, and not the original March 3.
  const moved = { ...occurrence, id: 'moved', originalStart: '2026-03-03T00:00:00Z' };
  // A cancelled occurrence stays in the list with its status instead of being left out.
  const calledOff = { ...occurrence, id: 'off', isCancelled: true, showAs: 'free' };
  answerWith(() => ({ body: { '@odata.context': '$metadata#events', value: [moved, calledOff] } }));
  const { events } = await outlookCalendarProvider.listEvents(['A'], WINDOW);
  const common = { recurringEventId: 'AAMkSeries', start: '2026-03-04T00:00:00.000Z' };
  expect(events).toMatchObject([
    { ...common, externalId: 'moved', status: 'confirmed' },
    { ...common, externalId: 'off', status: 'cancelled', availability: 'free' },
  ]);
});

test('access that the user took back is told from a service out of reach', async () => {
  const signedOut = new Error('getTokens requires a user to be signed in');
  vi.mocked(googleSignIn.accessToken).mockRejectedValueOnce(
    Object.assign(signedOut, { code: 'getTokens' }),
  );
  // Connects while newTokens still answers. Dropping a1 then forces a refresh, which is what the
  // refusal below meets.
  await connectOutlook();
  microsoftAuth.invalidateAccessToken('a1');
  answerWith(() => ({
    status: 400,
    body: {
      error: 'invalid_grant',
      error_description: 'AADSTS50173: The provided grant has expired due to it being revoked.',
      error_codes: [50173],
      trace_id: 'd1b2',
    },
  }));
  for (const provider of [googleCalendarProvider, outlookCalendarProvider]) {
    const { failed } = await provider.listEvents(['A'], WINDOW);
    expect(failed).toEqual([{ calendarId: 'A', error: { kind: 'auth_revoked' } }]);
  }
  // No calendar is asked for without a token: the only requests are the exchange at sign-in and
  // the refused refresh.
  expect(calls.every(isTokenRequest)).toBe(true);
});

test('a second subscription takes the place of the first', async () => {
  await connectOutlook();
  const resource = 'me/calendars/A=/events';
  const notificationUrl = 'https://api.velno.example/hooks';
  const expirationDateTime = '2026-03-08T10:00:00.1234567Z';
  const subscription = { id: 's/1', resource, notificationUrl, expirationDateTime };
  const others = [{ ...subscription, id: 'other', notificationUrl: 'https://else' }];
  // The same resource with a slash in front and in capitals, so it is found only if the comparison
  // ignores both. The other subscription differs in its address and must be left standing.
  const mine = { ...subscription, resource: `/${resource.toUpperCase()}` };
  let posts = 0;
  // The first POST meets a conflict. The source then lists the subscriptions, deletes its own and
  // posts again, which succeeds.
  answerWith(({ init: { method } }) => {
    if (method === 'DELETE') return { status: 204 };
    if (method === 'GET') return { body: { value: [...others, mine] } };
    posts += 1;
    return posts === 1 ? { status: 409 } : { status: 201, body: subscription };
  });
  const request = { id: 'channel', token: 'secret', address: notificationUrl };
  expect(await outlookCalendarProvider.watchEvents?.('A=', request)).toEqual({
    resourceId: 's/1',
    expiresAt: '2026-03-08T10:00:00.000Z',
  });
  // The id holds a slash, which has to be escaped, or it would split the path.
  const deleted = calls.filter(({ init }) => init.method === 'DELETE').map(({ url }) => url);
  expect(deleted).toEqual(['https://graph.microsoft.com/v1.0/subscriptions/s%2F1']);
});

test('one refresh serves all who ask, and the next one uses what it brought', async () => {
  await connectOutlook();
  expect(await microsoftAuth.getAccessToken()).toBe('a1');
  // Only the token in use can be invalidated. A late complaint about an older one must not cost a
  // refresh.
  microsoftAuth.invalidateAccessToken('an older one');
  expect(await microsoftAuth.getAccessToken()).toBe('a1');

  microsoftAuth.invalidateAccessToken('a1');
  const five = Array.from({ length: 5 }, () => microsoftAuth.getAccessToken());
  expect(await Promise.all(five)).toEqual(['a2', 'a2', 'a2', 'a2', 'a2']);
  // One request is the sign-in and the other the refresh that all five callers shared.
  expect(calls.filter(isTokenRequest)).toHaveLength(2);

  microsoftAuth.invalidateAccessToken('a2');
  answerWith(() => ({ status: 400, body: { error: 'invalid_grant' } }));
  await expect(microsoftAuth.getAccessToken()).rejects.toMatchObject({ code: 'invalid_grant' });
  // The refresh sends r2, which the last one brought, and no longer r1. A refusal leaves it
  // stored, so the next attempt can still succeed.
  expect(String(calls.at(-1)?.init.body)).toMatch('refresh_token=r2');
  expect(await storedToken()).toBe('r2');
  answerWith(newTokens);
  expect(await microsoftAuth.getAccessToken()).toBe('a3');
});

test('a refresh under way undoes neither a sign-out nor a new sign-in', async () => {
  await connectOutlook();
  // Starts a refresh and comes back while its answer is held up. The token is wrapped in an object
  // because an async function that returned the promise itself would wait for it, and the answer
  // could then never be released.
  const startRefresh = async () => {
    microsoftAuth.invalidateAccessToken(await microsoftAuth.getAccessToken());
    const answered = later();
    const asked = later();
    answerWith(async () => {
      asked.resolve();
      await answered.promise;
      return { body: { access_token: 'late', refresh_token: 'late' } };
    });
    const token = microsoftAuth.getAccessToken();
    // Keeps a rejection from counting as unhandled before the test looks at it. The promise itself
    // still rejects.
    token.catch(() => undefined);
    await asked.promise;
    // The open request keeps its own answer, so this one serves only the requests that follow.
    answerWith(newTokens);
    return { token, answer: answered.resolve };
  };

  // The sign-in during the refresh brings a2 and r2. The late answer is dropped, and whoever
  // waited for it gets a2.
  const first = await startRefresh();
  await connectOutlook();
  first.answer();
  expect([await first.token, await storedToken()]).toEqual(['a2', 'r2']);

  // After a sign-out there is no newer token to give, so the waiting caller is rejected and
  // nothing is written back to the store.
  const second = await startRefresh();
  await microsoftAuth.signOut();
  second.answer();
  await expect(second.token).rejects.toThrow('Outlook is not connected');
  expect(await secureItems.get(current)).toBeNull();
});

test('a sign-in that the user comes back to after a sign-out connects nothing', async () => {
  const returned = later();
  vi.mocked(browserSignIn.signIn).mockImplementationOnce(async () => {
    await returned.promise;
    return { type: 'success', code: 'c', codeVerifier: 'v', redirectUri: 'velno://auth' };
  });
  const signingIn = microsoftAuth.signIn(['Calendars.Read', 'offline_access']);
  // Signs out while the browser is still open. The code that comes back afterwards must not become
  // a session.
  await microsoftAuth.signOut();
  returned.resolve();
  await expect(signingIn).rejects.toThrow('Microsoft sign-in was cancelled');
  expect(await secureItems.get(current)).toBeNull();
});

test('the page of a guest Wi-Fi costs no token', async () => {
  vi.mocked(googleSignIn.accessToken).mockResolvedValue('valid');
  const headers = { 'content-type': 'text/html' };
  // A 401 from the service would make the source forget its token and ask again. With an HTML page
  // it counts as a network failure, after one request and with the token kept.
  answerWith(() => ({ status: 401, headers, body: 'Welcome' }));
  const { failed } = await googleCalendarProvider.listEvents(['A'], WINDOW);
  expect(failed).toEqual([{ calendarId: 'A', error: { kind: 'network' } }]);
  expect(googleSignIn.forgetAccessToken).not.toHaveBeenCalled();
  expect(calls).toHaveLength(1);
});

test('finds a session under its former name, and takes a damaged one for none', async () => {
  const session = JSON.stringify({ refreshToken: 'r0', scopes: ['Calendars.Read'] });
  // After the sign-out in beforeEach only the former name holds a session. Refreshing r0 brings
  // r1, which is stored under the current name while the former entry goes.
  await secureItems.set(legacy, session, 'afterFirstUnlock');
  expect(await microsoftAuth.getAccessToken()).toBe('a1');
  expect([await storedToken(), await secureItems.get(legacy)]).toEqual(['r1', null]);

  // Without this, a1 would still serve from memory and the damaged entry would not be read.
  microsoftAuth.invalidateAccessToken('a1');
  await secureItems.set(current, '{"refreshTok', 'afterFirstUnlock');
  const { failed } = await outlookCalendarProvider.listEvents(['A'], WINDOW);
  expect(failed).toEqual([{ calendarId: 'A', error: { kind: 'auth_revoked' } }]);
});

test('the phone’s calendar is read with permission, and a missing one is not an empty one', async () => {
  expect(deviceCalendarProvider.isAvailable()).toBe(false);
  const startDate = '2026-03-04T13:00:00Z';
  const shift = { id: '1', title: 'ER shift', startDate, endDate: '2026-03-05T01:00:00Z' };
  localStorage.setItem('velno.device-calendar', JSON.stringify({ events: { phone: [shift] } }));
  expect(deviceCalendarProvider.isAvailable()).toBe(true);

  // Without permission nothing can be read at all, so the whole listing rejects. Once connected, a
  // single missing calendar is only a part of the report.
  const listing = deviceCalendarProvider.listEvents(['phone'], WINDOW);
  await expect(listing).rejects.toThrow('Phone calendar needs to be reconnected.');
  expect(await deviceCalendarProvider.connect()).toEqual({ accountLabel: 'This phone' });
  expect(await deviceCalendarProvider.listCalendars()).toEqual([
    { id: 'phone', name: 'My calendar', primary: true },
  ]);
  const report = await deviceCalendarProvider.listEvents(['phone', 'gone'], WINDOW);
  expect(report.events.map(({ title }) => title)).toEqual(['ER shift']);
  // An empty answer for it would look like a calendar whose events had all been removed.
  expect(report.failed).toEqual([{ calendarId: 'gone', error: { kind: 'calendar_gone' } }]);
});
