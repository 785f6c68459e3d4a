/*
 * Drives connecting, reconnecting, pausing and leaving calendar sources against the real store,
 * with test providers in place of sign-ins and listings. A flow signs in, stores its source and
 * then waits for the listings it asks for, which a test answers or fails by hand. So a flow that
 * reads is started without await, its listings are answered, and only then is its result awaited.
 * That gap lets a test change the store while a read is still open.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { sourceConnectionsOf } from '@/domain/calendar/connection/source-connections';
import { CalendarScanError } from '@/domain/calendar/providers/source-failures';
import { candidateOf } from '@/domain/calendar/test-world/records';
import type { CalendarEvent } from '@/domain/records/calendar-event';
import type { Session } from '@/domain/records/session';
import { initialState, useStore } from '@/store/store';
import { NOW, startFresh, state } from '@/store/test-store';
import { setCalendarSyncPaused, toggleSourceCalendar } from './calendar-settings';
import {
  addCalendarSource,
  connectCalendar,
  reconnectCalendar,
  reconnectCalendarSource,
} from './connect-calendar';
import { disconnectCalendar, removeCalendarSource } from './leave-calendar';
import { removeSampleCalendar, sampleAmongOwn } from './leave-sample';
import { syncCalendar } from './sync-calendar';
import { TestProvider } from './test-provider';

let providers: TestProvider[] = [];

// The factory is hoisted above the imports, so it may touch `providers` only inside these
// functions. They look it up at each call, which is why a list replaced in `beforeEach`, or a
// provider pushed later, is seen at once.
vi.mock('./calendar-providers', () => ({
  getProvider: (id: string | null) => providers.find((provider) => provider.id === id) ?? null,
  availableProviders: () => providers,
}));

startFresh();

const SESSION: Session = { userId: 'u', email: '', provider: 'local', signedInAt: NOW };

let google: TestProvider;
let device: TestProvider;
let ics: TestProvider;

// New providers for each test, since tests overwrite `calendars`, `onConnect` and `onDisconnect`
// on them.
beforeEach(() => {
  google = new TestProvider('google');
  device = new TestProvider('device');
  ics = new TestProvider('ics');
  providers = [google, device, ics];
  state().setSession(SESSION);
});

const shift: CalendarEvent = {
  provider: 'google',
  calendarId: 'work',
  externalId: 'a',
  title: 'ER shift',
  start: '2026-03-10T13:00:00.000Z',
  end: '2026-03-11T01:00:00.000Z',
  allDay: false,
  status: 'confirmed',
  updated: NOW,
};

/** Lets a flow end whose first sync finds these events. */
async function found(flow: Promise<number>, provider: TestProvider, events: CalendarEvent[] = []) {
  // The flow can't end before this listing is answered, so awaiting the flow first would hang.
  const listing = await provider.asked();
  listing.answer(events);
  return flow;
}

/**
 * The first scan after adding a source reads the sources connected before it too, and their
 * listings must be answered as well: google for device, then google and device for ics.
 */
async function connectAll(): Promise<void> {
  await found(connectCalendar('google'), google);
  for (const provider of [device, ics]) {
    const flow = addCalendarSource(provider.id);
    (await google.asked()).answer();
    if (provider === ics) (await device.asked()).answer();
    await found(flow, provider);
  }
}

// Of the two calendars only `work` is preselected. The choice is stored twice, as `selected` on
// the calendars and as the ids in the filter rules, and both have to agree.
it('a source is connected with what looks like work, and read at once', async () => {
  google.calendars = [
    { id: 'work', name: 'ER schedule' },
    { id: 'family', name: 'Family' },
  ];
  expect(await found(connectCalendar('google'), google, [shift])).toBe(1);
  expect(state().calendar).toMatchObject({
    provider: 'google',
    accountLabel: 'me@velno.example',
    calendars: [{ selected: true }, { selected: false }],
    state: 'connected',
    lastSyncAt: NOW,
  });
  expect(state().filterRules.calendarIds).toEqual(['work']);
});

// After the disconnect there is no stored record to reselect from, so the choice is made afresh
// from the listing and the calendar ids of the shifts still in the store. `me` is chosen as the
// primary calendar, `family` because of the accepted shift, and `club` has neither reason.
it('a source that was removed comes back with the calendars that shifts came from', async () => {
  google.calendars = [
    { id: 'me', name: 'Me', primary: true },
    { id: 'family', name: 'Family' },
    { id: 'club', name: 'Club' },
  ];
  await found(connectCalendar('google'), google);
  useStore.setState({ candidates: [candidateOf({ ...shift, calendarId: 'family' })] });
  state().acceptCandidates(state().candidates.map(({ id }) => id));
  await disconnectCalendar();
  await found(connectCalendar('google'), google);
  expect(state().filterRules.calendarIds).toEqual(['me', 'family']);
});

it('a failed sign-in changes nothing, and a failed first sync leaves it connected', async () => {
  google.onConnect = () => Promise.reject(new Error('Google sign-in was cancelled'));
  const before = state();
  await expect(connectCalendar('google')).rejects.toThrow('Google sign-in was cancelled');
  await expect(reconnectCalendar()).rejects.toThrow('No calendar is connected');
  await expect(connectCalendar('apple')).rejects.toThrow('Unsupported calendar provider: apple');
  // Compares identity, not content: a rejected sign-in must not write to the store at all.
  expect(state()).toBe(before);

  google.onConnect = () => {};
  // The source is stored before its first scan, so a failing scan rejects the flow but leaves the
  // provider in place, with the state `error`. Both expectations below look at the same promise;
  // the flow runs once.
  const flow = connectCalendar('google');
  (await google.asked()).fail(new Error('Out of order'));
  await expect(flow).rejects.toThrow(CalendarScanError);
  await expect(flow).rejects.toThrow('Out of order');
  expect(state().calendar).toMatchObject({ provider: 'google', state: 'error' });
});

it('what the old account answers during a sign-in to another is dropped', async () => {
  await found(connectCalendar('google'), google, [shift]);
  state().acceptCandidates(state().candidates.map(({ id }) => id));
  // This sync stays open across the sign-in. Its late, empty answer would say that the accepted
  // shift is gone from the calendar, but it belongs to the former account, so it counts 0 and the
  // shift keeps an undefined `sourceState`.
  const old = syncCalendar();
  const listing = await google.asked();
  google.calendars = [{ id: 'other', name: 'Other' }];
  const flow = reconnectCalendar();
  // The old listing may be answered only once the new account is stored; before that, its answer
  // would still be current.
  await vi.waitFor(() => expect(state().calendar.calendars).toMatchObject([{ id: 'other' }]));
  listing.answer([]);
  expect(await old).toBe(0);
  expect(await found(flow, google)).toBe(0);
  expect(state().shifts.map(({ sourceState }) => sourceState)).toEqual([undefined]);
  expect(state().filterRules.calendarIds).toEqual(['other']);
});

it('a sign-in that ends after everything was deleted connects nothing', async () => {
  const leave = vi.fn();
  google.onDisconnect = leave;
  // Runs in the middle of the sign-in. `true` replaces the whole state instead of merging into it,
  // so the session goes too, and the check made just before storing fails. As no source is
  // connected by then, the new access is given back with one disconnect.
  google.onConnect = () => useStore.setState(initialState, true);
  await expect(connectCalendar('google')).rejects.toThrow('You signed out');
  expect(state().calendar.provider).toBeNull();
  expect(leave).toHaveBeenCalledOnce();
});

it('a sign-in that ends after its source was removed leaves no access behind', async () => {
  await found(connectCalendar('google'), google);
  const leave = vi.fn();
  google.onDisconnect = leave;
  // The check before the sign-in still finds the source, and this removes it before the second
  // check, which then rejects.
  google.onConnect = disconnectCalendar;
  await expect(reconnectCalendar()).rejects.toThrow('Test google is not connected');
  // Once for the removal, and once for what the sign-in brought after it.
  expect(leave).toHaveBeenCalledTimes(2);
});

it('leaving the first source lets the next take its place, until none is left', async () => {
  await connectAll();
  // The primary source lies on the connection itself and further ones in `connections`, which may
  // be absent.
  const providersNow = () => [
    state().calendar.provider,
    ...(state().calendar.connections ?? []).map(({ provider }) => provider),
  ];
  expect(providersNow()).toEqual(['google', 'device', 'ics']);

  // A provider that fails to disconnect keeps its source: all three stay stored, and the second
  // try below can succeed.
  google.onDisconnect = () => Promise.reject(new Error('Not now'));
  await expect(disconnectCalendar()).rejects.toThrow('Not now');
  expect(providersNow()).toEqual(['google', 'device', 'ics']);

  google.onDisconnect = () => {};
  await disconnectCalendar();
  // The place of google goes to ics, although device was added earlier, and the filter rules now
  // hold the selection of the new primary source.
  expect(providersNow()).toEqual(['ics', 'device']);
  expect(state().filterRules.calendarIds).toEqual(['work']);
  await removeCalendarSource('ics');
  expect(providersNow()).toEqual(['device']);
  await expect(removeCalendarSource('google')).rejects.toThrow('This calendar is not connected');
  // The last source can't go this way; only `disconnectCalendar` empties the connection, after
  // which a sync gives 0 without asking a provider.
  await expect(removeCalendarSource('device')).rejects.toThrow('Disconnect the last calendar');
  await disconnectCalendar();
  expect(state().calendar).toMatchObject({ provider: null, state: 'disconnected', calendars: [] });
  expect(await syncCalendar()).toBe(0);
});

it('a further source is added once, and stays paused while the others are', async () => {
  await found(connectCalendar('google'), google);
  // Set after the first connect, so a call would mean that one of the refused flows had reached
  // the sign-in. Both checks have to come before it.
  const signIn = vi.fn();
  google.onConnect = signIn;
  await expect(addCalendarSource('google')).rejects.toThrow('Test google is already connected');
  await expect(reconnectCalendarSource('ics')).rejects.toThrow('Test ics is not connected');
  expect(signIn).not.toHaveBeenCalled();

  setCalendarSyncPaused(true);
  // No listing is answered here: while paused, the new source takes over the paused state and the
  // flow ends with 0 unread.
  expect(await addCalendarSource('device')).toBe(0);
  const connections = [{ provider: 'device', state: 'paused' }];
  expect(state().calendar).toMatchObject({ state: 'paused', connections });
  // Resuming starts a sync of both sources by itself. There is no promise for it to await, hence
  // the `waitFor`; `lastSyncAt` was null when device was added, so a string proves that it was
  // read.
  setCalendarSyncPaused(false);
  (await google.asked()).answer();
  (await device.asked()).answer();
  const read = [{ state: 'connected', lastSyncAt: expect.any(String) }];
  await vi.waitFor(() => expect(state().calendar.connections).toMatchObject(read));
});

describe('the sample calendar', () => {
  const invented: CalendarEvent = { ...shift, provider: 'demo' };

  /** Connects the sample, accepts its shift, and then connects a calendar of the user's own. */
  async function connectOwn(makeUse: (shiftId: string) => void): Promise<string[]> {
    const demo = new TestProvider('demo');
    providers.push(demo);
    await found(connectCalendar('demo'), demo, [invented]);
    const [candidate] = state().candidates;
    state().acceptCandidates([candidate!.id], null);
    makeUse(state().shifts[0]!.id);
    const flow = connectCalendar('google');
    const listing = await google.asked();
    // Taken while google's first listing is still open, so it shows whether the sample had left
    // before that read, not merely by the end.
    const sources = sourceConnectionsOf(state().calendar).map(({ provider }) => provider);
    listing.answer();
    // The sample is asked again only where it was kept, and then the flow waits for this answer
    // too.
    if (demo.waiting > 0) (await demo.asked()).answer([invented]);
    await flow;
    return sources;
  }

  // Google is first stored beside the sample, and the sample leaves before the scan. Google then
  // becomes the primary source, so the filter rules end up with its `work`.
  it('is left before a calendar of the user’s own is first read', async () => {
    expect(await connectOwn(() => {})).toEqual(['google']);
    expect(state()).toMatchObject({
      shifts: [],
      candidates: [],
      filterRules: { calendarIds: ['work'] },
    });
  });

  it.each<[string, (shiftId: string) => void]>([
    [
      'was edited',
      () => {
        const [sample] = state().shifts;
        state().saveShift({ ...sample!, notes: 'Gate 4' });
      },
    ],
    [
      'has an assignment',
      (id) => {
        const block = { startDate: '2026-03-01', endDate: '2026-03-31' };
        state().saveAssignment({ ...block, hospitalId: 'h', title: 'A', status: 'active' }, [id]);
      },
    ],
  ])('stays until the user has answered where a shift of it %s', async (_what, makeUse) => {
    // A shift in use keeps the sample as the primary source, with google beside it. Removing it
    // explicitly takes the shift along, edited or assigned, and moves google up.
    expect(await connectOwn(makeUse)).toEqual(['demo', 'google']);
    expect(sampleAmongOwn()).toMatchObject({ provider: 'demo' });
    await removeSampleCalendar();
    expect(state()).toMatchObject({ shifts: [], calendar: { provider: 'google' } });
  });
});

describe('what waits for review', () => {
  const statuses = () => state().candidates.map(({ status }) => status);
  const past: CalendarEvent = {
    ...shift,
    externalId: 'past',
    start: '2026-02-20T13:00:00.000Z',
    end: '2026-02-21T01:00:00.000Z',
  };
  const window = { from: NOW, to: NOW };
  const cursor = { kind: 'google', syncToken: 't', window } as const;
  // Handed over with a listing, so that a later sync without cursors shows that they were dropped
  // and not that there were none.
  const cursors = [{ calendarId: 'work', cursor }];

  it('goes with a calendar that is switched off, and comes back with it', async () => {
    const flow = connectCalendar('google');
    (await google.asked()).answer([shift, past], { cursors });
    expect(await flow).toBe(2);
    toggleSourceCalendar('google', 'work');
    expect(statuses()).toEqual(['removed', 'removed']);

    toggleSourceCalendar('google', 'work');
    const sync = syncCalendar();
    const listing = await google.asked();
    // A kept cursor would bring only what changed since, and these two unchanged events would stay
    // `removed`. Without it the calendar is read in full.
    expect(listing.options.cursors?.size).toBe(0);
    listing.answer([shift, past]);
    await sync;
    expect(statuses()).toEqual(['pending', 'pending']);
  });

  it('goes with a source that is left, but for what another one shows too', async () => {
    const inFeed = { provider: 'ics', calendarId: 'feed' } as const;
    ics.calendars = [{ id: 'feed', name: 'Feed' }];
    await found(connectCalendar('google'), google, [shift]);
    const flow = addCalendarSource('ics');
    (await google.asked()).answer([shift], { cursors });
    const events = [shift, past].map((event) => ({ ...event, ...inFeed }));
    // Only `past` is new. The shift is already a candidate from google, and the feed's copy joins
    // it instead of adding a second one, so both candidates now carry the feed's event.
    expect(await found(flow, ics, events)).toBe(1);
    expect(state().candidates).toMatchObject([{ event: inFeed }, { event: inFeed }]);

    await removeCalendarSource('ics');
    expect(statuses()).toEqual(['removed', 'removed']);
    const sync = syncCalendar();
    const listing = await google.asked();
    // Google still shows the shift, but its candidate went with the feed. Google's cursor has to
    // go too, or the unchanged shift would not be listed again; `past` was only in the feed and
    // stays away.
    expect(listing.options.cursors?.size).toBe(0);
    listing.answer([shift]);
    await sync;
    const waiting = state().candidates.filter(({ status }) => status === 'pending');
    expect(waiting.map(({ event }) => event)).toEqual([shift]);
  });
});
