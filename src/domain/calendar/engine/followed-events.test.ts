/*
 * Runs whole syncs over small made-up calendars and checks that shifts, candidates and refusals go
 * along when an event comes back under another id. Each case builds the old events, gives the
 * records and the mirror that were made of them as state, syncs the new listing, and reads the
 * resulting patch. The mirror matters in all of them: an event can only be found lost, and then
 * followed, if it was last seen there. Cases where nothing may be followed stand beside those that
 * must be, since a wrong match would move a shift to work that isn't its own.
 */
import { describe, expect, it } from 'vitest';
import { eventKey, type CalendarEvent } from '../../records/calendar-event';
import type { SnapshotCalendar } from '../../records/calendar-mirror';
import type { Shift } from '../../records/shift';
import { reconcileSources } from '../reconcile-calendar';
import type { SyncPatch, SyncState } from '../sync-records';
import {
  candidateOf,
  contextAt,
  daysLater,
  eventOf,
  EVERY_EVENT_IS_A_SHIFT,
  mirrorOf,
  NOW,
  shiftOf,
  snapshotOf,
  stateOf,
} from '../test-world/records';
import { syncOf } from '../test-world/sync-of';

/**
 * Events of `eventOf` lie in this calendar under the id `g1` unless told otherwise, which is why
 * links such as `google:work:g1` turn up below.
 */
const WORK: SnapshotCalendar = { provider: 'google', calendarId: 'work' };

/**
 * Passes `WORK` as read in full, so that an old event counts as lost by merely missing from
 * `events`.
 */
const sync = (events: readonly CalendarEvent[], state: Partial<SyncState>) =>
  syncOf(events, state, [WORK]);
/**
 * Gives undefined if the patch leaves the shift as it was.
 */
const changeOf = (patch: SyncPatch, shift: Shift) =>
  patch.updatedShifts.find(({ id }) => id === shift.id);
/**
 * How a listing of changes tells that an event is gone. `lossTest` takes the status as proof even
 * where the calendar wasn't read in full, and `findMoves` keeps such events out of the possible
 * successors.
 */
const calledOff = (event: CalendarEvent) => ({ ...event, status: 'cancelled' as const });

describe('an event that was deleted', () => {
  it('hands its shift to the event that replaced it, and withdraws that one from review', () => {
    const old = eventOf({ iCalUID: 'uid' });
    // Three days apart, the two share no start, so only the UID can join them. That is enough
    // here, as each side has just one event with it.
    const renewed = daysLater(old, 3, { externalId: 'g2' });
    const shift = shiftOf(old);
    const patch = sync([renewed], {
      shifts: [shift],
      candidates: [candidateOf(old, { status: 'accepted' }), candidateOf(renewed)],
      mirror: mirrorOf([WORK], [old]),
    });
    // The link to `g1` stays beside the new one, so the shift is still known by both.
    expect(patch.updatedShifts).toMatchObject([
      {
        id: shift.id,
        externalId: 'g2',
        start: renewed.start,
        sourceLinks: ['google:work:g1', 'google:work:g2'],
      },
    ]);
    expect(patch.notices).toMatchObject([{ kind: 'moved' }]);
    expect(patch.updatedCandidates).toContainEqual(candidateOf(renewed, { status: 'removed' }));
    expect(patch.newCandidates).toEqual([]);
  });

  it('is none of the other occurrences of its series', () => {
    const series = { iCalUID: 'series', recurringEventId: 'series' };
    // The UID is the same for all three weeks, but the nearest occurrences left are 7 days off,
    // far beyond the 12 hours within which two count as the same one.
    const weeks = [0, 7, 14].map((days, i) =>
      daysLater(eventOf(), days, { ...series, externalId: `week${i}` }),
    );
    const [, second] = weeks;
    const shift = shiftOf(second!);
    const patch = sync([weeks[0]!, weeks[2]!], {
      shifts: [shift],
      mirror: mirrorOf([WORK], weeks),
    });
    expect(changeOf(patch, shift)).toEqual({ ...shift, sourceState: 'cancelled', updatedAt: NOW });
  });

  it('is none of them either when one is moved to its place', () => {
    const series = { iCalUID: 'series', recurringEventId: 'series' };
    const first = eventOf({ ...series, externalId: 'week1' });
    const second = daysLater(first, 7, { externalId: 'week2' });
    const shift = shiftOf(second);
    const state = { shifts: [shift], mirror: mirrorOf([WORK], [first, second]) };
    // `week1` now starts exactly where `week2` did, with the same UID. It is passed over only
    // because the mirror already knew it beside `week2` in the same calendar.
    const moved = { ...second, externalId: 'week1', end: '2025-03-17T20:00:00.000Z' };
    expect(changeOf(sync([moved], state), shift)?.sourceState).toBe('cancelled');
    // Written anew, the whole series goes on: each occurrence as the nearest.
    const anew = [
      daysLater(second, 0.25, { externalId: 'new1' }),
      { ...second, externalId: 'new2' },
    ];
    expect(changeOf(sync(anew, state), shift)?.externalId).toBe('new2');
  });

  it('is followed to its new event, not by the cancelled shift of an earlier one', () => {
    const [first, second, third] = ['g1', 'g2', 'g3'].map((externalId) =>
      eventOf({ externalId, iCalUID: 'uid' }),
    );
    // A cancelled holder doesn't keep its event from being claimed, so `g1` is free for the shift
    // of `g2`. The cancelled shift itself must not show up among the updated ones.
    const cancelled = shiftOf(first!, { sourceState: 'cancelled' });
    const shift = shiftOf(second!);
    const patch = sync([{ ...first!, start: third!.start }], {
      shifts: [shift, cancelled],
      mirror: mirrorOf([WORK], [second!]),
    });
    expect(patch.updatedShifts).toMatchObject([{ id: shift.id, externalId: 'g1' }]);
  });
});

describe('"this and all following" of a series, put an hour later', () => {
  const seriesOf = (provider: 'device' | 'google', name: string, hours = 0) =>
    [0, 7, 14].map((days, week) =>
      daysLater(eventOf({ provider }), days + hours / 24, {
        externalId: `${name}@${week}`,
        recurringEventId: name,
      }),
    );

  it.each([
    ['device', [undefined, 'new@1', 'new@2']],
    // There, the ids tell what the new series was.
    ['google', [undefined, undefined, undefined]],
  ] as const)('takes the shifts of %s along', (provider, ids) => {
    const before = seriesOf(provider, 'old');
    const [first] = before;
    // Only weeks 1 and 2 are renamed: the sync lists `old@0`, `new@1` and `new@2`. Since they
    // start an hour later, the search for equal title and start can't pair them, which leaves the
    // one for corrections.
    const [, ...later] = seriesOf(provider, 'new', 1);
    const shifts = before.map((event) => shiftOf(event));
    const calendar = { provider, calendarId: 'work' };
    const patch = syncOf([first!, ...later], { shifts, mirror: mirrorOf([calendar], before) }, [
      calendar,
    ]);
    // Shifts that were cancelled and shifts that didn't change both become undefined, as neither
    // went on as a new event.
    const moved = shifts.map((shift) => {
      const change = changeOf(patch, shift);
      return change?.sourceState === 'cancelled' ? undefined : change?.externalId;
    });
    expect(moved).toEqual(ids);
  });
});

describe('a schedule that was published anew', () => {
  const before = Array.from({ length: 8 }, (_, day) =>
    daysLater(eventOf(), day, { externalId: `old${day}`, iCalUID: `old${day}` }),
  );
  const shifts = before.map((event) => shiftOf(event));
  // Ids and UIDs all change, so days 0 to 6 are known again only by saying the same in the same
  // calendar. Day 7 moves to day 8, where nothing matches: `old7` is cancelled and `new7` is
  // offered as new.
  const after = before.map((event, day) => {
    const ids = { externalId: `new${day}`, iCalUID: `new${day}` };
    return daysLater(event, day === 7 ? 1 : 0, ids);
  });
  const mirror = mirrorOf([WORK], before);

  it.each([
    ['in full', after, [WORK]],
    ['by its changes', [...before.map(calledOff), ...after], []],
  ])('keeps all shifts that it still has, listed %s', (_case, events, calendars) => {
    const patch = syncOf(events, { shifts, mirror }, calendars);
    expect(patch.updatedShifts.map(({ externalId }) => externalId)).toEqual([
      ...after.slice(0, 7).map(({ externalId }) => externalId),
      'old7',
    ]);
    // Only what really changed is told.
    expect(patch.notices).toMatchObject([{ shiftId: shifts[7]!.id, kind: 'cancelled' }]);
    expect(patch.newCandidates).toMatchObject([{ event: { externalId: 'new7' } }]);
  });

  it('offers nothing again that the user refused', () => {
    // Day 0 was refused by deleting its shift and day 1 by ignoring its candidate. Either refusal
    // has to hold for the new id as well.
    const patch = sync(after.slice(0, 2), {
      shifts: [{ ...shifts[0]!, deletedAt: NOW }],
      candidates: [candidateOf(before[1]!, { status: 'ignored', ignoredBy: 'user' })],
      mirror: mirrorOf([WORK], before.slice(0, 2)),
    });
    expect(patch.newCandidates).toEqual([]);
  });
});

describe('a series', () => {
  const weekly = (series: string, week: number, hours = 0) =>
    daysLater(eventOf(), week * 7 + hours / 24, {
      externalId: `${series}_${week}_${hours}`,
      iCalUID: `${series}@google.com`,
      recurringEventId: series,
    });
  const before = [0, 1, 2, 3].map((week) => weekly('er', week));
  const state = { shifts: before.map((event) => shiftOf(event)), mirror: mirrorOf([WORK], before) };

  it.each([
    ['as a whole', 'er', 0],
    ['from one week on', 'er_R20250324T070000', 2],
  ])('takes its shifts along when it is put off %s', (_case, series, from) => {
    const put = [0, 1, 2, 3].slice(from).map((week) => weekly(series, week, 1));
    const patch = syncOf([...before.slice(from).map(calledOff), ...put], state, []);
    expect(patch.updatedShifts.map(({ start }) => start)).toEqual(put.map(({ start }) => start));
    expect(patch.notices.every(({ kind }) => kind === 'moved')).toBe(true);
    expect(patch.newCandidates).toEqual([]);
  });
});

describe("a series in the phone's own calendar", () => {
  const phone = { provider: 'device', calendarId: '3' } as const;
  const weekly = (week: number, hours = 0): CalendarEvent => {
    const event = daysLater(eventOf({ ...phone, recurringEventId: '12' }), week * 7 + hours / 24);
    // The id contains the start, so `12@…` becomes another id as soon as the occurrence is put an
    // hour later.
    return { ...event, externalId: `12@${event.start}` };
  };
  const weeks = [0, 1, 2, 3, 4, 5];
  const before = weeks.map((week) => weekly(week));
  const state = {
    shifts: before.map((event) => shiftOf(event)),
    mirror: mirrorOf([phone], before),
  };

  // The id `15` has no `@`, which marks an occurrence that differs from its series. Being the only
  // new one for the only lost one, it may be up to 7 days off, so 48 hours still match despite the
  // usual limit of 12. When all six move, each is paired by its nearest start instead.
  it.each<[string, CalendarEvent[]]>([
    ['one occurrence is put an hour later', [{ ...weekly(2, 1), externalId: '15' }]],
    ['one occurrence is put off by two days', [{ ...weekly(2, 48), externalId: '15' }]],
    ['all of them are put an hour later', weeks.map((week) => weekly(week, 1))],
  ])('takes its shifts along when %s', (_case, put) => {
    // A single occurrence that was put off replaces its old self, so week 2 is taken out of the
    // listing and the other five stay.
    const stayed = put.length === 1 ? before.toSpliced(2, 1) : [];
    const patch = syncOf([...stayed, ...put], state, [phone]);
    expect(patch.updatedShifts.map(({ start }) => start)).toEqual(put.map(({ start }) => start));
    expect(patch.notices.every(({ kind }) => kind === 'moved')).toBe(true);
    expect(patch.newCandidates).toEqual([]);
  });
});

describe('an account that is connected to the phone once more', () => {
  const former = { provider: 'device', calendarId: '3' } as const;
  const current = { provider: 'device', calendarId: '7' } as const;

  it('brings no shift a second time', () => {
    const event = eventOf({ ...former, externalId: '12' });
    const refused = daysLater(event, 1, { externalId: '13' });
    const shift = shiftOf(event);
    // The ids become `912` and `913` in calendar 7, the only one still selected. The refused event
    // may go on there because the mirror has never held calendar 7; otherwise a calendar that was
    // left would say nothing of its events.
    const patch = syncOf(
      [event, refused].map((one) => ({ ...one, ...current, externalId: `9${one.externalId}` })),
      {
        shifts: [shift],
        candidates: [candidateOf(refused, { status: 'ignored', ignoredBy: 'user' })],
        mirror: mirrorOf([former], [event, refused]),
        rules: { ...stateOf().rules, calendarIds: ['7'] },
      },
      [current],
    );
    expect(patch.updatedShifts).toMatchObject([{ id: shift.id, externalId: '912' }]);
    expect(patch.newCandidates).toEqual([]);
    // Times and title are the same, so the user has nothing to be told.
    expect(patch.notices).toEqual([]);
  });
});

describe('a hostile calendar', () => {
  const many = Array.from({ length: 8_000 }, (_, i) => i);

  // The hourly series meets the search by UID: three half days hold at most 36 of its starts,
  // under `MOST_ALIKE`, so each event is compared with few. The like events put 8,000 under one
  // key, far above it, and are not compared at all.
  it.each<[string, (i: number, minutes: number) => Partial<CalendarEvent>]>([
    [
      'an hourly series whose times and ids change at each download',
      (i, minutes) => {
        const start = new Date(Date.parse(NOW) + (i * 60 + minutes) * 60_000).toISOString();
        const series = { iCalUID: 'series', recurringEventId: 'series' };
        return { ...series, externalId: `series#${start}`, start, end: start };
      },
    ],
    ['like events at one time', (i, minutes) => ({ externalId: `${i} ${minutes}` })],
  ])('with %s holds nobody up', (_case, fields) => {
    // Two calendars of 8,000 events make 16,000 on each side, or 256 million pairs if all were
    // compared.
    const calendars: SnapshotCalendar[] = [WORK, { provider: 'ics', calendarId: 'feed' }];
    const listed = (minutes: number) =>
      calendars.flatMap((calendar) =>
        many.map((i) => eventOf({ ...fields(i, minutes), ...calendar })),
      );
    const before = listed(0);
    // The snapshot is needed, as `findMoves` returns at once without one and none of the searches
    // would run.
    const state = stateOf({
      candidates: before.map((event) => candidateOf(event, { id: eventKey(event) })),
      mirror: mirrorOf(calendars, before),
      snapshot: snapshotOf(calendars),
    });
    // To compare each event with each other one would take minutes.
    const after = listed(1);
    const patch = reconcileSources(after, state, calendars, contextAt(), EVERY_EVENT_IS_A_SHIFT);
    expect(patch.updatedShifts).toEqual([]);
  });
});
