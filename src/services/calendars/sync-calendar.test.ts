/*
 * Runs real syncs against the real store while `TestProvider` stands in for the calendar sources.
 * A run asks the provider for events and then hangs until the test answers or fails that request,
 * so a test can edit the store in between and see how the answer is merged. `connect` puts a
 * source in the store, `sync` does one whole round, and `work` also accepts the candidates as
 * shifts. Assertions then read the store through `state()`. A test has to start the run before it
 * awaits `asked()`, which otherwise polls without end.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { CalendarFetchReport } from '@/domain/calendar/providers/calendar-fetch';
import type { CalendarConnection } from '@/domain/records/calendar-connection';
import type { CalendarEvent } from '@/domain/records/calendar-event';
import { isCalledOff } from '@/domain/shifts/confirmation';
import { clock } from '@/platform/clock';
import { selectCalendarEntries } from '@/store/selectors';
import { initialState, useStore } from '@/store/store';
import { LATER, NOW, setClock, startFresh, state } from '@/store/test-store';
import { networkState } from '../network-kind';
import { notifyCalendarSync } from '../notifications/delivery';
import { useCalendarDebug } from './calendar-debug';
import { syncWithoutWaiting } from './calendar-settings';
import { noteDataReplaced, noteSourceChange } from './source-versions';
import { syncCalendar } from './sync-calendar';
import { TestProvider } from './test-provider';

/**
 * The mocked `getProvider` looks in this list at each call, so a test may assign its own list
 * after the imports and the next run sees it.
 */
let providers: TestProvider[] = [];

vi.mock('./calendar-providers', () => ({
  // An id that is not in the list, and null, both give null, since `find` alone would give
  // undefined.
  getProvider: (id: string | null) => providers.find((provider) => provider.id === id) ?? null,
}));

// Without this `recordTrace` returns at once, and the test of the traces would find none.
vi.mock('../ui-review', () => ({ uiReviewEnabled: true }));

vi.mock('../notifications/delivery');

startFresh();

let google: TestProvider;
let outlook: TestProvider;

beforeEach(() => {
  google = new TestProvider('google');
  outlook = new TestProvider('outlook');
  providers = [google, outlook];
  // The traces live in a store of their own, and the test that counts them expects only those of
  // its own two runs.
  useCalendarDebug.getState().clear();
  // Drops the recorded calls, so that the test that compares the whole list of calls sees just its
  // own.
  vi.mocked(notifyCalendarSync).mockReset();
});

const HOUR = 3_600_000;

/** The event of a shift on 10 March, or so many hours later. */
function event(id: string, hours = 0, fields: Partial<CalendarEvent> = {}): CalendarEvent {
  // Hours count from 13:00 UTC on 10 March: `event('b', 24)` starts at 13:00 on 11 March and ends
  // twelve hours later, at 01:00 on the 12th.
  const at = (hour: number) => new Date(Date.parse('2026-03-10T13:00:00Z') + hour * HOUR);
  return {
    provider: 'google',
    calendarId: 'work',
    externalId: id,
    title: 'ER shift',
    start: at(hours).toISOString(),
    end: at(hours + 12).toISOString(),
    allDay: false,
    status: 'confirmed',
    updated: NOW,
    ...fields,
  };
}

const calendar = (id: string) => ({ id, name: id, selected: true });

/**
 * Events fall into `work` by default, and `home` is there to show what happens to a second
 * calendar. Given fields win over the defaults, and an explicit `backoff: undefined` is passed on
 * as a key, which the tests use to let a source be read again after a failure.
 */
function connect(connection: Partial<CalendarConnection> = {}): void {
  const calendars = [calendar('work'), calendar('home')];
  const connected = { provider: 'google', state: 'connected', calendars } as const;
  state().setCalendarConnection({ ...connected, ...connection });
}

/** A whole sync in which the calendars hold these events. */
async function sync(events: CalendarEvent[], report?: Partial<CalendarFetchReport>) {
  // The run is started but not awaited yet: it can't end before the next line answers it.
  // Returning it hands its count, or its error, to the caller.
  const run = syncCalendar();
  (await google.asked()).answer(events, report);
  return run;
}

/** The user has taken these events as shifts. */
async function work(...events: CalendarEvent[]): Promise<void> {
  connect();
  await sync(events);
  // Accepts whatever candidates the store holds, so afterwards each event that was detected has a
  // shift, in the order of the events.
  state().acceptCandidates(state().candidates.map(({ id }) => id));
}

describe('while a sync waits for the calendar', () => {
  it('who asks again shares one run after it', async () => {
    connect();
    const first = syncCalendar();
    const listing = await google.asked();
    // Both calls come while the first run is under way, so they get the same promise for one run
    // that is queued behind it.
    const later = [syncCalendar(), syncCalendar()];
    // The first request was taken by `asked()`, so zero means that the second run has not asked
    // for anything yet.
    expect(google.waiting).toBe(0);
    listing.answer([event('a')]);
    expect(await first).toBe(1);
    // `a` is known from the first run, so only `b` counts as new, and both callers get 1.
    (await google.asked()).answer([event('a'), event('b', 24)]);
    expect(await Promise.all(later)).toEqual([1, 1]);
    // A third run, one for each caller, would have left a request here.
    expect(google.waiting).toBe(0);
  });

  it('the user’s note stays, and the shift still takes the new times', async () => {
    await work(event('a'));
    const run = syncCalendar();
    const listing = await google.asked();
    // The shift is read and saved after the request went out, so the run has to merge its answer
    // into the store as it is now, not as it was at the start.
    const [shift] = state().shifts;
    state().saveShift({ ...shift!, notes: 'Gate 4' });
    listing.answer([event('a', 2, { updated: LATER })]);
    await run;
    expect(state().shifts).toMatchObject([{ notes: 'Gate 4', start: event('a', 2).start }]);
    // The user changed the notes and the calendar changed the times, so there is no field on which
    // the two disagree.
    expect(state().shifts[0]?.sourceConflicts).toBeUndefined();
  });

  it('what the user deletes stays deleted, and what they move stays theirs', async () => {
    await work(event('a'), event('b', 24));
    const run = syncCalendar();
    const listing = await google.asked();
    const [a, b] = state().shifts;
    // The shift began at hour 24, the user moves it to 25 and the calendar answers 26. Three
    // different values show whose change has won.
    const mine = event('b', 25).start;
    state().deleteShift(a!.id);
    state().saveShift({ ...b!, start: mine });
    listing.answer([event('a', 2), event('b', 26)]);
    await run;
    expect(state().shifts).toMatchObject([{ deletedAt: NOW }, { start: mine }]);
    // The deleted event is still in the list, and must not come back as something to accept.
    expect(state().candidates.filter(({ status }) => status === 'pending')).toEqual([]);
  });

  it('the answer of a source that was left, or got another link, changes nothing', async () => {
    // Each change makes the pending answer outdated in another way: the source is gone, the source
    // was noted as changed, or all data was replaced.
    const changes: (() => void)[] = [
      () => state().setCalendarConnection({ provider: null, calendars: [] }),
      () => noteSourceChange('google'),
      () => {
        useStore.setState(initialState, true);
        // The connection made next has the same provider and calendars as before, so only this
        // note tells the run that its answer belongs to the old data.
        noteDataReplaced();
        connect();
      },
    ];
    for (const change of changes) {
      await work(event('a'), event('b', 24));
      const run = syncCalendar();
      const listing = await google.asked();
      change();
      // Taken after the change, so that only what the answer does can make a difference.
      const before = state();
      // An empty list would otherwise count against both accepted shifts, so an answer that is
      // wrongly applied can't go unnoticed.
      listing.answer([]);
      expect(await run).toBe(0);
      // `toBe` compares identity: even a write of equal values would put a new state object in the
      // store and fail here.
      expect(state()).toBe(before);
      // `beforeEach` doesn't run between the rounds of this loop, so the next change needs an
      // empty store from here.
      useStore.setState(initialState, true);
    }
  });

  it('the events of a calendar that the user deselects are dropped', async () => {
    connect();
    const run = syncCalendar();
    const listing = await google.asked();
    // The request already went out for both calendars, so the answer still holds events and a
    // cursor for `home`.
    state().toggleCalendar('home');
    // The tokens differ for each calendar, so a cursor stored with the wrong one would show.
    const cursorOf = (syncToken: string) =>
      ({ kind: 'google', syncToken, window: { from: NOW, to: LATER } }) as const;
    listing.answer([event('a'), event('b', 24, { calendarId: 'home' })], {
      cursors: [
        { calendarId: 'work', cursor: cursorOf('w') },
        { calendarId: 'home', cursor: cursorOf('h') },
      ],
    });
    await run;
    expect(state().candidates).toMatchObject([{ event: { externalId: 'a' } }]);
    expect(state().calendarMirror).toMatchObject([{ calendarId: 'work' }]);
    const [one, other] = state().calendar.calendars;
    expect(one).toMatchObject({ id: 'work', selected: true, cursor: cursorOf('w') });
    // No cursor may stay behind: with one, a later selection of `home` could go on from a point
    // whose events were dropped.
    expect(other).toEqual({ id: 'home', name: 'home', selected: false });
  });
});

describe('a schedule that calls a hospital by another name', () => {
  const PINE = 'Pine Ridge Hospital, Duluth, MN';
  const LAKEVIEW = 'Lakeview Clinic, Duluth, MN';
  const CEDAR = 'Cedar Clinic, Duluth, MN';

  // Each place in `to` is the location of one day's event after the change. The assignment stays
  // when at least two shifts move to what counts as one place, with or without "ED", and a missing
  // event doesn't speak against it. It doesn't stay for a single moved shift, when one shift keeps
  // the old name, when the new names differ, when the town is another, or when the times change
  // too.
  it.each<[from: string, to: string[], stay: boolean, changes?: Partial<CalendarEvent>]>([
    [PINE, [LAKEVIEW, 'Lakeview Clinic ED, Duluth, MN'], true],
    ['Pine Ridge ED', ['Stonebrook ED', 'Stonebrook'], true],
    [PINE, [LAKEVIEW], false],
    [PINE, [LAKEVIEW, LAKEVIEW, PINE], false],
    [PINE, [LAKEVIEW, 'Harrow Hill Hospital, Duluth, MN'], false],
    [PINE, [LAKEVIEW, LAKEVIEW, CEDAR], false],
    [PINE, ['Lakeview Clinic, Fargo, ND', 'Lakeview Clinic, Fargo, ND'], false],
    [PINE, [LAKEVIEW, LAKEVIEW], false, { end: event('', 10).end }],
    [PINE, [LAKEVIEW, LAKEVIEW, 'gone'], true],
  ])('from %j to %j: its shifts keep their assignment: %s', async (from, to, stay, changes) => {
    const stored = { title: 'March', startDate: '2026-03-01', endDate: '2026-03-31' };
    const hospitalId = state().saveHospital({
      name: 'Pine Ridge Hospital',
      location: 'Duluth, MN',
    });
    // Makes the clinic of the sixth row a hospital that the store already knows.
    state().saveHospital({ name: 'Cedar Clinic', location: 'Duluth, MN' });
    const id = state().saveAssignment({ ...stored, hospitalId, status: 'active' });
    // The position gives both the id and the day, so the second list has the same events under new
    // locations. A place that is `gone` leaves out its event without shifting the ids of the
    // others.
    const listed = (places: readonly string[], fields?: Partial<CalendarEvent>) =>
      places.flatMap((location, day) =>
        location === 'gone' ? [] : event(`${day}`, day * 24, { location, ...fields }),
      );
    connect();
    await sync(listed(to.map(() => from)));
    state().acceptCandidates(
      state().candidates.map((candidate) => candidate.id),
      id,
    );
    const [first] = state().shifts;
    // One of the shifts carries an edit by the user, so the rows also cover shifts that are no
    // longer just as the calendar gave them.
    state().saveShift({ ...first!, notes: 'Gate 4', assignmentId: id });
    const { start, end } = event('', 96);
    // A shift by hand in the same assignment has no location, so the filter for moved shifts below
    // passes over it, and it must not be listed as changed either.
    state().saveShift({ title: 'By hand', start, end, assignmentId: id, source: 'manual' });

    await sync(listed(to, changes));
    const moved = state().shifts.filter(({ location }) => location && location !== from);
    // A set folds equal answers into one, so all moved shifts have to agree. A mix would give both
    // values, and no moved shift at all an empty set, and either fails.
    expect(new Set(moved.map((shift) => shift.assignmentId === id))).toEqual(new Set([stay]));
    expect(new Set(moved.map((shift) => shift.hospitalId === hospitalId))).toEqual(new Set([stay]));
    const asked = state().shifts.filter((shift) => moved.includes(shift) || isCalledOff(shift));
    // The list must match exactly: the moved shifts and the ones called off, in the order of the
    // shifts, and nothing for a shift that kept its location.
    expect(state().changedShiftIds).toEqual(asked.map((shift) => shift.id));
  });
});

describe('a sync', () => {
  it.each([
    ['cut short', { truncated: ['work'] }],
    ['whole', {}],
  ])(
    'fills no phone with a list that is %s and names its events anew each time',
    async (_what, report) => {
      connect();
      for (let reading = 0; reading < 4; reading += 1) {
        // The reading is part of the name, so no id returns: four readings of 2,000 make 8,000
        // different events, more than the 5,000 that may be kept.
        const names = Array.from({ length: 2_000 }, (_, i) => `${reading}-${i}`);
        await sync(
          names.map((name, i) => event(name, i)),
          report,
        );
      }
      const { candidates, deletedRecords } = state();
      expect(candidates.length).toBeLessThanOrEqual(5_000);
      // The last event of the last reading is still there, so it is older candidates that make
      // room.
      expect(candidates.at(-1)?.event.externalId).toBe('3-1999');
      // Dropped candidates leave records of their deletion, which would grow in their place
      // without a limit of their own.
      expect(deletedRecords.candidates?.length).toBeLessThanOrEqual(5_000);
    },
    30_000,
  );

  it('stores its news, the cursors and its outcome in one step', async () => {
    connect();
    const run = syncCalendar();
    const listing = await google.asked();
    const changes: unknown[] = [];
    // Subscribed only once the request is out, so that writes at the start of the run, if there
    // are any, don't count. From here on there may be just one.
    const unsubscribe = useStore.subscribe((after) => changes.push(after));
    listing.answer([event('a')]);
    await run;
    unsubscribe();
    // Should the app end after any change, all of it is saved or nothing.
    expect(changes).toEqual([state()]);
    expect(state().calendar).toMatchObject({ state: 'connected', lastSyncAt: NOW });
  });

  it('offers a shift again that was called off, removed for that, and is on after all', async () => {
    const [a, b] = [event('a'), event('b', 48)];
    await work(a, b);
    // Lists what the user would see as still to be accepted, with the start, so that an old offer
    // and a new one can be told apart.
    const waiting = () =>
      selectCalendarEntries(state()).flatMap(({ title, start, verification }) =>
        verification === 'detected' ? `${title} ${start}` : [],
      );
    await sync([a]);
    expect(state().shifts[1]).toMatchObject({ sourceState: 'cancelled' });
    setClock(LATER);
    // The user removes the shift after the calendar called it off, which is not the same as
    // deleting one that is still on.
    state().deleteShift(state().shifts[1]!.id);
    await sync([a]);
    expect(waiting()).toEqual([]);

    const back = event('b', 49);
    await sync([a, back]);
    // The same list twice: the second reading must not add a second offer.
    await sync([a, back]);
    expect(waiting()).toEqual([`ER shift ${back.start}`]);
    // When the event goes away again, its open offer goes with it.
    await sync([a]);
    expect(waiting()).toEqual([]);
    await sync([a, back]);
    state().acceptCandidates(state().candidates.map(({ id }) => id));
    // Accepting brings back the same shift at its old place in the list, now at hour 49 instead of
    // 48, and no longer deleted.
    expect(state().shifts[1]).toMatchObject({ start: back.start });
    expect(state().shifts[1]?.deletedAt).toBeUndefined();
  });

  it.each(['google', 'outlook'] as const)(
    'asks about shifts that were called off by their title or declined, at %s',
    async (provider) => {
      const source = provider === 'google' ? google : outlook;
      const read = async (...fields: Partial<CalendarEvent>[]) => {
        const run = syncCalendar();
        // The position is the id, so the same place in two calls of `read` means the same event.
        // The provider is set because `event` would say google.
        const events = fields.map((own, at) => event(`${at}`, 24 * at, { provider, ...own }));
        (await source.asked()).answer(events);
        await run;
      };
      const states = () => state().shifts.map(({ sourceState }) => sourceState);
      connect({ provider });
      await read({}, { raw: { responseStatus: 'accepted' } }, {});
      state().acceptCandidates(state().candidates.map(({ id }) => id));

      const declined = { raw: { responseStatus: 'declined' }, updated: LATER };
      // The fourth event is new and already declined, so it must become neither a shift nor an
      // offer, while the first two shifts are called off in two different ways.
      await read({ title: 'CANCELLED - ER shift', updated: LATER }, declined, {}, declined);
      expect(states()).toEqual(['cancelled', 'cancelled', undefined]);
      expect(state().changedShiftIds).toHaveLength(2);
      expect(state().candidates.filter(({ status }) => status === 'pending')).toEqual([]);

      await read({}, { raw: { responseStatus: 'accepted' } }, {});
      // Shifts that were called off become `active` again, while the third, which never was, keeps
      // no state at all.
      expect(states()).toEqual(['active', 'active', undefined]);
    },
  );

  it('asks about a shift that a phone’s calendar called off right before it began', async () => {
    const phone = new TestProvider('device');
    providers = [phone];
    const read = async (title: string) => {
      const run = syncCalendar();
      (await phone.asked()).answer([event('a', 0, { provider: 'device', title })]);
      await run;
    };
    connect({ provider: 'device', calendars: [calendar('work')] });
    await read('ER shift');
    state().acceptCandidates(state().candidates.map(({ id }) => id));
    // The shift runs from 13:00 to 01:00, so the phone is read one hour after it began. The change
    // must still be reported then, though only the title tells of it.
    setClock('2026-03-10T14:00:00.000Z');
    await read('CANCELLED - ER shift');
    expect(state().shifts).toMatchObject([{ sourceState: 'cancelled' }]);
    expect(state().changedShiftIds).toHaveLength(1);
  });

  it('holds what a schedule lists, under new ids each time, when it answers empty once', async () => {
    const schedule = new TestProvider('ics');
    providers = [schedule];
    const read = async (download: string, ...days: number[]) => {
      const run = syncCalendar();
      // The prefix changes the ids with each download while the times stay, so events can only be
      // matched by what they hold: `a0` and `c0` are the same shift.
      const events = days.map((day) => event(`${download}${day}`, 24 * day, { provider: 'ics' }));
      (await schedule.asked()).answer(events);
      await run;
    };
    connect({ provider: 'ics', calendars: [calendar('work')] });
    await read('a', 0, 1, 2);
    state().acceptCandidates(state().candidates.map(({ id }) => id));
    const shifts = () => state().shifts.map(({ id, sourceState }) => [id, sourceState]);
    const accepted = shifts();

    await read('b');
    // All three mirrored events are missing at once, so the calendar is put on hold instead of
    // calling off its shifts.
    expect(state().calendarMirror?.[0]?.hold).toMatchObject({ missing: 3, mirrored: 3 });
    await read('c', 0, 1, 2);
    // The ids of the shifts are compared too, so shifts that were replaced by equal new ones would
    // fail.
    expect(shifts()).toEqual(accepted);
    expect(state().calendarMirror?.[0]?.hold).toBeUndefined();
    expect(state().candidates.filter(({ status }) => status === 'pending')).toEqual([]);

    // The last one is asked about as any other.
    await read('d', 2);
    // Only one event is left to miss here, and an empty answer then calls off its shift without a
    // hold.
    await read('e');
    expect(shifts().map(([, sourceState]) => sourceState)).toEqual(Array(3).fill('cancelled'));
  });

  it('keeps no cursor while a calendar waits for an answer, or under older rules', async () => {
    const window = { from: NOW, to: LATER };
    const cursor = { kind: 'google', syncToken: 'new', window } as const;
    const cursors = ['work', 'home'].map((calendarId) => ({ calendarId, cursor }));
    const stored = () => state().calendar.calendars.map((one) => one.cursor);
    const shifts = [0, 24, 48, 72, 96, 120].map((hours) => event(`e${hours}`, hours));
    await work(...shifts);
    await sync(shifts, { cursors });
    expect(stored()).toEqual([cursor, cursor]);

    const run = syncCalendar();
    const listing = await google.asked();
    // The request went out under the old rules, so its events were judged by them. A stored cursor
    // would later bring only changes, and the unchanged events would not be judged by the new
    // rules.
    state().setFilterRules({ includeKeywords: ['Tallowmere'] });
    listing.answer(shifts, { cursors });
    await run;
    expect(stored()).toEqual([undefined, undefined]);

    await sync([], { cursors });
    // All six events belong to `work`, so the second entry is its mirror, and the hold waits there
    // for the user.
    expect(state().calendarMirror).toMatchObject([{}, { hold: { missing: 6 } }]);
    // The hold of one calendar keeps back the cursors of both, though nothing is missing from
    // `home`.
    expect(stored()).toEqual([undefined, undefined]);

    // Nobody will answer for a calendar that is no longer read.
    state().toggleCalendar('work');
    await sync([], { cursors });
    expect(stored()).toEqual([undefined, cursor]);
    state().toggleCalendar('work');
    await sync([], { cursors });
    // Selected again, `work` brings its open question with it, and neither cursor is kept.
    expect(stored()).toEqual([undefined, undefined]);

    // The user answers while the next one is on its way.
    const last = syncCalendar();
    const answer = await google.asked();
    // The answer comes after the request went out, and the run has to heed it: the six shifts stay
    // and both cursors can be stored.
    state().releaseCalendarHold(state().calendarMirror[1]!, 'keep');
    answer.answer([], { cursors });
    await last;
    expect(state().shifts.map(({ sourceState }) => sourceState)).toEqual(Array(6).fill(undefined));
    expect(stored()).toEqual([cursor, cursor]);
  });

  it('tells the news of what it stored before it fails, and fails for no lost alert', async () => {
    connect();
    const error = { kind: 'rate_limited' } as const;
    const failed = [{ calendarId: 'home', error }];
    // `work` was read and `home` failed, so the run rejects although it has stored something.
    await expect(sync([event('a')], { failed })).rejects.toThrow('asked us to slow down');
    expect(vi.mocked(notifyCalendarSync).mock.calls).toMatchObject([
      [[{ event: { externalId: 'a' } }], [], []],
    ]);
    expect(state().calendar).toMatchObject({ state: 'degraded', backoff: { failures: 1 } });

    // Clears the wait that the failure left behind, since the next sync would otherwise return 0
    // without asking.
    connect({ backoff: undefined });
    vi.mocked(notifyCalendarSync).mockRejectedValueOnce(new Error('No alerts today'));
    // `a` is known from the failed run, so only `b` is new, and the rejected alert doesn't make
    // the run fail.
    expect(await sync([event('a'), event('b', 24)])).toBe(1);
  });

  it('records why a source could not be read, and tries no more than it should', async () => {
    connect();
    const run = syncCalendar();
    (await google.asked()).fail(new Error('Out of order'));
    await expect(run).rejects.toThrow('Out of order');
    const { calendar } = state();
    expect(calendar).toMatchObject({ state: 'error', lastError: 'Out of order', lastSyncAt: null });

    connect({ state: 'connected', backoff: undefined });
    const applySyncResult = () => {
      throw new Error('A fault of the app');
    };
    // Makes the store itself fail when the result is applied, so the fault has to be recorded in
    // another way than through that call.
    useStore.setState({ applySyncResult });
    await expect(sync([event('a')])).rejects.toThrow('A fault of the app');
    expect(state().calendar).toMatchObject({ state: 'error', lastError: 'A fault of the app' });
    for (const paused of ['paused', 'needs_reauth', 'disconnected'] as const) {
      connect({ state: paused });
      // A run that asked the provider would hang here, as nobody answers it.
      expect(await syncCalendar()).toBe(0);
    }
    expect(google.waiting).toBe(0);
  });

  it('waits after failures, but not for a user who asks', async () => {
    connect({ state: 'degraded', backoff: { failures: 9, retryAt: LATER } });
    // `retryAt` still lies ahead, so the run ends with 0 and asks for nothing.
    expect(await syncCalendar()).toBe(0);
    const run = syncWithoutWaiting();
    (await google.asked()).answer([event('a')]);
    expect(await run).toBe(1);
  });

  it('reads the calendars at once after a flight, however often it tried without a network', async () => {
    connect();
    const kind = vi.spyOn(networkState, 'kind').mockResolvedValue('offline');
    const tryInVain = async () => {
      const run = syncCalendar();
      (await google.asked()).fail(new TypeError('Network request failed'));
      await expect(run).rejects.toThrow('Network');
    };
    // Each try waits for a request, so all five go through only if failures without a network
    // cause no wait.
    for (let opened = 0; opened < 5; opened += 1) await tryInVain();
    expect(state().calendar.state).toBe('error');

    // With a network, it is the source that fails.
    kind.mockResolvedValue('unmetered');
    await tryInVain();
    // This second try still reaches the source, so one failure with a network doesn't hold back
    // the next run. After two the source is `degraded` and the run that follows returns 0.
    await tryInVain();
    expect(state().calendar.state).toBe('degraded');
    expect(await syncCalendar()).toBe(0);
  });

  it('brings sources back into view that a former version left without a first one', async () => {
    const source = { provider: 'outlook', lastSyncAt: null, lastError: null } as const;
    const connections = [{ ...source, calendars: [calendar('clinic')] }];
    // There is no first provider, only an entry in `connections`. The run has to read that one and
    // move it to the front.
    connect({ provider: null, calendars: [], state: 'disconnected', connections });
    const run = syncCalendar();
    (await outlook.asked()).answer();
    await run;
    expect(state().calendar).toMatchObject({ provider: 'outlook', state: 'connected' });
  });

  it('gives up a source that never answers, so that the next can begin', async () => {
    connect();
    // Must be in place before the run starts, so that the callback of its time limit is caught and
    // can be called by hand instead of waited for.
    const after = vi.spyOn(clock, 'after');
    const run = syncCalendar();
    // Takes the first request out of the list and leaves it open, so the later `asked()` can only
    // give the request of the next run.
    await google.asked();
    const next = syncCalendar();
    after.mock.calls.forEach(([, giveUp]) => giveUp());
    await expect(run).rejects.toThrow('Could not reach Test google');
    (await google.asked()).answer([event('a')]);
    expect(await next).toBe(1);
  });

  it('in builds that are looked at by hand, tells what it made of each event', async () => {
    await work(event('a'));
    const odd = event('b', 24, { title: 'Dentist' });
    await sync([event('a'), odd, event('c', 48)]);
    const [trace, ...earlier] = useCalendarDebug.getState().traces;
    // The newest trace comes first, and the one earlier trace is from the sync inside `work`.
    expect(earlier).toHaveLength(1);
    expect(trace).toMatchObject({ provider: 'google', fetched: 3, newCandidates: 1 });
    // In the order of the events: `a` has a shift, "Dentist" isn't taken for one, and `c` is new.
    const verdicts = ['existing-shift', 'rejected', 'candidate'];
    expect(trace?.events.map(({ verdict }) => verdict)).toEqual(verdicts);
  });

  it('of several sources leaves one as it was that it did not read', async () => {
    const lastSyncAt = '2026-03-01T16:00:00.000Z';
    const retryAt = '2026-03-02T17:00:00.000Z';
    const source = { provider: 'outlook', lastSyncAt: null, lastError: null } as const;
    // Google has to wait until `retryAt`, so only Outlook is read, and what is recorded for Google
    // must stay as it was.
    connect({
      lastSyncAt,
      lastError: 'Slow down',
      state: 'degraded',
      backoff: { failures: 1, retryAt },
      connections: [{ ...source, calendars: [calendar('clinic')] }],
    });
    const run = syncCalendar();
    const shift = event('a', 0, { provider: 'outlook', calendarId: 'clinic' });
    (await outlook.asked()).answer([shift]);
    expect(await run).toBe(1);
    expect(state().calendar).toMatchObject({
      lastSyncAt,
      lastError: 'Slow down',
      connections: [{ state: 'connected', lastSyncAt: NOW }],
    });

    // Both are read, and one of them fails.
    connect({ state: 'connected', backoff: undefined });
    const both = syncCalendar();
    (await google.asked()).fail(new Error('Out of order'));
    (await outlook.asked()).answer([shift]);
    // One source fails and the other is read, so the run doesn't reject. It gives 0 because the
    // Outlook shift was already found above, and Google's error is found in the store.
    expect(await both).toBe(0);
    expect(state().calendar).toMatchObject({ state: 'error', lastError: 'Out of order' });
  });
});
