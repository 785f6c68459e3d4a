/*
 * Checks how a sync behaves once a source refuses access or asks for a pause, and how it recovers.
 * The feed tests swap the answer that the faked fetch gives and move the clock by hours; the
 * phone's calendar is steered through its permission. Between failure and recovery, a sync should
 * resolve with 0 and leave the state as it was, without reporting the same stop again.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { deviceCalendarPort } from '@/platform/device-calendar';
import { setClock, startFresh, state } from '@/store/test-store';
import { scheduleFeed } from '../../../tests/schedule-feed';
import { reportHandled } from '../error-reports/reporter';
import { createLocalSession } from '../session/session';
import { connectCalendar } from './connect-calendar';
import { connectIcsFeed } from './feed-connection';
import { disconnectCalendar } from './leave-calendar';
import { syncCalendar } from './sync-calendar';

// All but reportHandled stays real; the mock is there to count the reports.
vi.mock('../error-reports/reporter', async (original) => ({
  ...(await original<object>()),
  reportHandled: vi.fn(),
}));

startFresh();

const LINK = 'https://feeds.example.com/x.ics';
/**
 * A function and not a response, since a body can be read only once, and since an answer may also
 * be to throw.
 */
let answer: () => Response;
let asked = 0;

const events =
  (...uids: string[]) =>
  () =>
    new Response(scheduleFeed(...uids));
const refusal =
  (status: number, headers = {}) =>
  () =>
    new Response(null, { status, headers });
/**
 * Fetch rejects with a TypeError when no server can be reached, so there is no status to judge by.
 */
const unreachable = (): Response => {
  throw new TypeError('Failed to fetch');
};
const page = (status: number) => () =>
  new Response('<h1>Welcome</h1>', { status, headers: { 'content-type': 'text/html' } });
const guestWifi = page(200);
/**
 * Hours count from noon UTC and roll over into the next day: 24 is noon a day later.
 */
const at = (hour: number) => setClock(new Date(Date.UTC(2026, 2, 2, 12 + hour)).toISOString());
const reports = () => vi.mocked(reportHandled).mock.calls.length;

beforeEach(async () => {
  at(0);
  state().setSession(createLocalSession('2026-03-01T12:00:00.000Z'));
  answer = events('a');
  vi.stubGlobal('fetch', async () => {
    asked += 1;
    return answer();
  });
  // Each test connects its own source, so one left by the test before has to go first.
  await disconnectCalendar();
});

test('a feed whose link works again is read at the next sync, and its stop told once', async () => {
  await connectIcsFeed(LINK);
  answer = refusal(401);
  await expect(syncCalendar()).rejects.toThrow('needs to be reconnected');
  // Taken after the first refusal, which may be reported. The day that follows must add nothing to
  // it.
  const told = reports();
  const before = state().calendar;
  expect(before.state).toBe('needs_reauth');
  // The hour picks the answer by its remainder: hour 1 gives no network, hour 2 the guest Wi-Fi,
  // and hour 5 starts again with the 401.
  const answers = [refusal(401), unreachable, guestWifi, refusal(401), refusal(403)];
  for (let hour = 1; hour <= 24; hour += 1) {
    at(hour);
    // Without a network, or from a guest Wi-Fi or a web filter, nobody says anything about the link.
    answer = answers[hour % answers.length]!;
    expect(await syncCalendar()).toBe(0);
  }
  // Nor does the form close in which the user may be typing another link.
  expect(state().calendar).toEqual(before);
  expect(reports()).toBe(told);

  // The event a was found when the feed was connected, so only b is new.
  answer = events('a', 'b');
  expect(await syncCalendar()).toBe(1);
  expect(state().calendar).toMatchObject({ state: 'connected', lastError: null });
});

test('the phone’s calendar is read again once the user allows it in the phone’s settings', async () => {
  const permission = vi.spyOn(deviceCalendarPort, 'permission').mockResolvedValue('granted');
  const listing = vi.spyOn(deviceCalendarPort, 'listCalendars');
  await connectCalendar('device');
  permission.mockResolvedValue('denied');
  await expect(syncCalendar()).rejects.toThrow('needs to be reconnected');
  // Counted after the refused sync. The next one must look at the permission alone and not ask for
  // the calendars.
  const before = listing.mock.calls.length;
  expect(await syncCalendar()).toBe(0);
  expect(listing).toHaveBeenCalledTimes(before);
  expect(state().calendar.state).toBe('needs_reauth');
  // No new connect is needed: the source is still in the state, and the sync finds it allowed
  // again.
  permission.mockResolvedValue('granted');
  await syncCalendar();
  expect(state().calendar.state).toBe('connected');
});

test('a feed that names its wait is left alone for so long', async () => {
  await connectIcsFeed(LINK);
  answer = refusal(429, { 'retry-after': '7200' });
  await expect(syncCalendar()).rejects.toThrow('slow down');
  // A sync that asked and found nothing would give 0 as well, so the requests themselves are
  // counted. The header asks for 7200 seconds, which is two hours.
  const before = asked;
  for (const hour of [0.5, 1, 1.9]) {
    at(hour);
    expect(await syncCalendar()).toBe(0);
  }
  expect(asked).toBe(before);
  at(2.1);
  answer = events('a', 'b');
  expect(await syncCalendar()).toBe(1);
});

// Both answer with a web page. The 403 here has to be read as the network's and not as a refusal
// of the link, so the message speaks of the Wi-Fi and not of reconnecting.
test.each([
  ['guest Wi-Fi', guestWifi],
  ['web filter', page(403)],
])('a feed behind a %s says what to do, and is read again', async (_, network) => {
  await connectIcsFeed(LINK);
  answer = network;
  await expect(syncCalendar()).rejects.toThrow('On guest Wi-Fi, sign in there first');
  expect(state().calendar.lastError).toMatch(/^This link gave no calendar\./);
  answer = events('a', 'b');
  expect(await syncCalendar()).toBe(1);
});
