import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { CalendarConnection, PushChannel } from '@/domain/records/calendar-connection';
import { startFresh, state } from '@/store/test-store';
import { createStandInServer } from '../../../tests/stand-in-server';
import { createLocalSession } from '../session/session';
import type { CalendarProvider } from './calendar-provider';
import { disconnectCalendar } from './leave-calendar';
import { ensurePushChannels, replacePushChannels } from './push-channels';
import { syncIfCalendarChanged } from './sync-calendar';
import { TestProvider } from './test-provider';

let providers: CalendarProvider[] = [];

// Vitest lifts this above the imports. That works because `providers` is read when `getProvider`
// is called, not when the mock is made, which also lets `beforeEach` swap the list.
vi.mock('./calendar-providers', () => ({
  getProvider: (id: string | null) => providers.find((provider) => provider.id === id) ?? null,
}));

startFresh();

/**
 * The tests need a channel that ends at `SOON` to count as in its last day, and one that ends at
 * `NEXT_WEEK` not to.
 */
const SOON = '2026-03-03T12:00:00.000Z';
const NEXT_WEEK = '2026-03-09T12:00:00.000Z';

class PushProvider extends TestProvider {
  readonly stopped: string[] = [];
  /**
   * Runs after the server has opened a channel but before the watch succeeds, so a test can make
   * the watch fail or leave the source at that moment.
   */
  onWatch: (calendarId: string) => Promise<void> | void = () => {};

  async watchEvents(calendarId: string, { id }: { id: string }) {
    await this.onWatch(calendarId);
    return { resourceId: `watch of ${id}`, expiresAt: NEXT_WEEK };
  }

  async stopWatch({ id }: { id: string }) {
    this.stopped.push(id);
  }
}

let server = createStandInServer();
let google: PushProvider;

beforeEach(async () => {
  // A new server for each test, so that recorded calls and channel numbers start again.
  server = createStandInServer();
  vi.stubGlobal('fetch', server.fetch);
  google = new PushProvider('google');
  providers = [google];
  state().setSession(createLocalSession(SOON));
});
// A server that had no room for more channels is else never asked again.
afterEach(disconnectCalendar);

const calendars = (...ids: string[]) => ids.map((id) => ({ id, name: id, selected: true }));

function connect(connection: Partial<CalendarConnection>): void {
  state().setCalendarConnection({ provider: 'google', state: 'connected', ...connection });
}

const channel = (calendarId: string, channelId: string, expiresAt: string): PushChannel => ({
  calendarId,
  channelId,
  resourceId: `watch of ${channelId}`,
  expiresAt,
});
/**
 * Leaves out the expiry and `resourceId`; undefined when the connection has no list of channels.
 */
const watched = () => state().calendar.pushChannels?.map((one) => [one.calendarId, one.channelId]);

it('every selected calendar has a channel, which is replaced in its last day', async () => {
  connect({ calendars: calendars('work', 'home') });
  await ensurePushChannels();
  expect(watched()).toEqual([
    ['work', 'channel-1'],
    ['home', 'channel-2'],
  ]);
  // The expiry is sent without being awaited, so it may arrive after the pass has ended.
  const told = { provider: 'google', expiresAt: NEXT_WEEK };
  await vi.waitFor(() => expect([...server.state.channels.values()]).toEqual([told, told]));

  // Both channels last beyond the next day, so a second pass has nothing to ask of the server.
  const requests = server.calls.length;
  await ensurePushChannels();
  expect(server.calls).toHaveLength(requests);

  // One channel is about to expire and the other belongs to a calendar that is no longer selected,
  // so a single pass has to deal with both.
  const expiring = channel('work', 'channel-1', SOON);
  connect({
    calendars: calendars('work'),
    pushChannels: [expiring, channel('home', 'channel-2', NEXT_WEEK)],
  });
  await ensurePushChannels();
  expect(watched()).toEqual([['work', 'channel-3']]);
  // Deselected channels are stopped before replaced ones, and both only after the new list is
  // stored.
  expect(google.stopped).toEqual(['channel-2', 'channel-1']);
  expect([...server.state.channels.keys()]).toEqual(['channel-3']);
});

it('who asks during a pass shares the next, also after a failure', async () => {
  connect({ calendars: calendars('work') });
  google.onWatch = () => Promise.reject(new Error('Not now'));
  const { calendar } = state();
  const first = ensurePushChannels();
  // Both calls come while the first pass runs, so they get the same queued promise.
  const later = [ensurePushChannels(), ensurePushChannels()];
  expect(later[0]).toBe(later[1]);
  // Doesn't reject: a watch that fails is noted and left for a later pass.
  await first;
  // Nothing has changed, so nothing is to be saved.
  expect(state().calendar).toBe(calendar);
  google.onWatch = () => {};
  await Promise.all(later);
  expect(watched()).toHaveLength(1);
  // Three callers but two passes, hence two requests and not three.
  expect(server.calls.filter((call) => call === 'POST /v1/calendar/channels')).toHaveLength(2);
  // The channel of the failed watch is deleted without being awaited, so for a moment the server
  // may still hold two.
  await vi.waitFor(() => expect(server.state.channels.size).toBe(1));
});

it('a source that is left meanwhile keeps no channel, at the server neither', async () => {
  connect({ calendars: calendars('work') });
  let leaving = Promise.resolve();
  // Disconnects while the watch is being set up. The pass then holds a new channel for a source
  // that is gone, and has to stop it instead of storing it.
  google.onWatch = async () => {
    leaving = disconnectCalendar();
    await leaving;
  };
  await ensurePushChannels();
  await ensurePushChannels();
  expect(state().calendar).toMatchObject({ provider: null, pushChannels: [] });
  expect(google.stopped).toEqual(['channel-1']);
  expect(server.state.channels.size).toBe(0);
});

it('a new account has channels of its own', async () => {
  connect({
    calendars: calendars('work'),
    pushChannels: [channel('work', 'of-lost-account', NEXT_WEEK)],
  });
  await replacePushChannels();
  // `replacePushChannels` starts a pass without waiting for it; this call queues behind that pass,
  // so the new channel is there once it resolves.
  await ensurePushChannels();
  expect(watched()).toEqual([['work', 'channel-1']]);
  expect(google.stopped).toEqual(['of-lost-account']);
});

it('a server without room for more channels is asked again only after a reconnect', async () => {
  connect({ calendars: calendars('work') });
  const body = { error: 'channel_limit' };
  // The status 409 is what marks the source as full; the second pass then skips the request.
  server.breakRoute('POST /v1/calendar/channels', { status: 409, body });
  await ensurePushChannels();
  await ensurePushChannels();
  const asked = () => server.calls.filter((call) => call === 'POST /v1/calendar/channels').length;
  expect(asked()).toBe(1);
  await disconnectCalendar();
  connect({ calendars: calendars('work') });
  // The route still fails, so the count of 2 shows that the server was asked again, not that it
  // had room.
  await ensurePushChannels();
  expect(asked()).toBe(2);
});

it('a change that the server hears of is read once', async () => {
  connect({ calendars: calendars('work') });
  server.state.calendarChangedAt = '2026-03-02T15:00:00.000Z';
  const sync = syncIfCalendarChanged();
  // Waits until the sync has asked the provider, then answers with no events; an empty answer
  // still counts as read.
  (await google.asked()).answer();
  await sync;
  await vi.waitFor(() =>
    expect(state().calendar.changesSyncedThrough).toBe('2026-03-02T15:00:00.000Z'),
  );
  // The store has caught up with the server's 15:00, so nothing is fetched.
  expect(await syncIfCalendarChanged()).toBe(0);

  // What it hears of during a sync that read a part only is still to be read.
  server.state.calendarChangedAt = '2026-03-02T15:30:00.000Z';
  const failed = [{ calendarId: 'work', error: { kind: 'network' } as const }];
  const again = syncIfCalendarChanged();
  (await google.asked()).answer([], { failed });
  await expect(again).rejects.toThrow('Could not reach');
  // Stays at 15:00 although the server reports 15:30: the mark must not move past a failed read,
  // or the change would be missed.
  expect(state().calendar.changesSyncedThrough).toBe('2026-03-02T15:00:00.000Z');
});
