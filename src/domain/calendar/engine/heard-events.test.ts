/*
 * Runs whole syncs against small made-up calendars to pin down when an event that is missing or
 * called off cancels its shift, and how shifts find their events again on another phone. In the
 * first group, a stored mirror says what was known, a list of events says what is told now, and
 * the calendars passed as read decide whether silence about an event means anything. The resulting
 * patch is then reduced to the ids of the cancelled shifts. The second group applies the patch to
 * the stored records, as its subject is what they look like afterwards.
 */
import { describe, expect, it } from 'vitest';
import type { CalendarEvent } from '../../records/calendar-event';
import type { CalendarMirror, SnapshotCalendar } from '../../records/calendar-mirror';
import { reconcileSources } from '../reconcile-calendar';
import { applySyncPatch } from '../sync-patch';
import type { SyncPatch } from '../sync-records';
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

const WORK: SnapshotCalendar = { provider: 'google', calendarId: 'work' };
const FEED: SnapshotCalendar = { provider: 'ics', calendarId: 'feed' };

/**
 * Also checks on each use that the patch holds no past notices, so a test that expects no
 * cancellation fails too if the user would be told of one.
 */
const cancelledBy = ({ pastNotices = [], updatedShifts }: SyncPatch) => {
  expect(pastNotices).toEqual([]);
  return updatedShifts
    .filter(({ sourceState }) => sourceState === 'cancelled')
    .map(({ externalId }) => externalId);
};

describe('a schedule that leaves out what is over', () => {
  // Offsets count from the default day of `eventOf`: at `NOW`, the event at -9 has begun and the
  // one at -8 is still ahead. The order matters, since the test takes the events apart by
  // position.
  const eventsOf = (calendar: SnapshotCalendar) =>
    Object.entries({ early: -19, worked: -10, begun: -9, next: -8, later: -5 }).map(
      ([externalId, days]) => daysLater(eventOf({ ...calendar, externalId }), days),
    );
  // `updated` decides the outcome where a calendar says when it changed: only a change before the
  // event's start counts as calling it off. With `NOW`, that holds for events ahead but not for
  // those that have begun.
  const calledOff = (event: CalendarEvent, updated = NOW) => ({
    ...event,
    status: 'cancelled' as const,
    updated,
  });

  it.each<[string, SnapshotCalendar, boolean]>([
    ['itself', FEED, true],
    ['through a calendar that shows it', WORK, true],
    ['through one that tells only changes', WORK, false],
  ])('cancels no shift that was worked or has begun, read %s', (_case, calendar, isRead) => {
    const events = eventsOf(calendar);
    const [early, worked, begun, next, later] = events as [CalendarEvent, ...CalendarEvent[]];
    const state = {
      shifts: events.map((event) => shiftOf(event)),
      mirror: mirrorOf([calendar], events),
    };
    // Takes the events still listed. A calendar that was read simply lacks the others, while one
    // that tells only changes must name them as cancelled. The series is added separately there,
    // as it is not among the stored events.
    const cancelledWhen = (...listed: (CalendarEvent | undefined)[]) => {
      const told = events.map((event) => (listed.includes(event) ? event : calledOff(event)));
      const series = listed.filter((event) => event && !events.includes(event));
      const heard = isRead ? listed : [...told, ...series];
      return cancelledBy(syncOf(heard as CalendarEvent[], state, isRead ? [calendar] : []));
    };
    expect(cancelledWhen(next, later)).toEqual([]);
    // An occurrence from long ago must not pass for the calendar's first event. If it did,
    // `worked` and `begun` would start after its end and be cancelled.
    const series = { ...early, externalId: 'weekly', recurringEventId: 'weekly' };
    expect(cancelledWhen(series, next, later)).toEqual([]);
    // Those ahead, and all where the past is kept, are really off.
    expect(cancelledWhen(later)).toEqual(['next']);
    // Here `early` is a single event, so the calendar evidently keeps its past: `worked` starts
    // after `early` has ended, and its absence is a removal.
    expect(cancelledWhen(early, begun, next, later)).toEqual(['worked']);
    void worked;
  });

  it('does not cancel the shift of today through a second calendar that shows it', () => {
    const today = { start: '2025-03-01T07:00:00.000Z', end: '2025-03-01T19:00:00.000Z' };
    const [feed, google] = [FEED, WORK].map((calendar) => eventOf({ ...calendar, ...today }));
    const state = stateOf({
      shifts: [shiftOf(feed!, { sourceLinks: ['google:work:g1', 'ics:feed:g1'] })],
      mirror: mirrorOf([FEED, WORK], [feed!, google!]),
      snapshot: snapshotOf([FEED]),
    });
    // The cancellation dates from after the 07:00 start, and the feed was read but lists nothing.
    // So neither copy counts as called off.
    const told = [calledOff(google!)];
    const patch = reconcileSources(told, state, [FEED, WORK], contextAt(), EVERY_EVENT_IS_A_SHIFT);
    expect(cancelledBy(patch)).toEqual([]);
  });

  it('cancels it once a feed that lagged behind has dropped what was called off in time', () => {
    const today = { start: '2025-03-01T17:00:00.000Z', end: '2025-03-02T05:00:00.000Z' };
    const [feed, google] = [FEED, WORK].map((calendar) => eventOf({ ...calendar, ...today }));
    const shift = shiftOf(feed!, { sourceLinks: ['google:work:g1', 'ics:feed:g1'] });
    // Both runs get the same stored shift, so only the mirror can carry what the first one learned
    // into the second.
    const sync = (mirror: CalendarMirror[], events: CalendarEvent[], now: string) =>
      reconcileSources(
        events,
        stateOf({ shifts: [shift], mirror, snapshot: snapshotOf([FEED]) }),
        [FEED, WORK],
        contextAt(now),
        EVERY_EVENT_IS_A_SHIFT,
      );
    const mirror = mirrorOf([FEED, WORK], [feed!, google!]);
    const first = sync(mirror, [feed!, calledOff(google!)], '2025-03-01T15:00:00.000Z');
    expect(cancelledBy(first)).toEqual([]);
    // By 20:00 the shift has begun, and an empty feed alone would pass for one that leaves out its
    // past. The mirror of the first run still knows that the other copy was removed at 15:00,
    // before the 17:00 start.
    expect(cancelledBy(sync(first.mirror!, [], '2025-03-01T20:00:00.000Z'))).toEqual(['g1']);
  });

  const nights = [-9, -8, -7].map((days) =>
    daysLater(eventOf({ externalId: `${days}`, iCalUID: 'nights' }), days, {
      recurringEventId: 'nights',
    }),
  ) as [CalendarEvent, CalendarEvent, CalendarEvent];

  // In the last two rows a night is missing from a calendar that was read. Without -9, the series
  // starts at -8, so -9 may just be left out. Without -8, the earlier -9 is still there, so -8 was
  // removed.
  it.each<[string, CalendarEvent[], boolean, string[]]>([
    ['after it began', [calledOff(nights[0])], false, []],
    ['before it began', [calledOff(nights[0], '2025-03-01T05:00:00.000Z')], false, ['-9']],
    ['as the first of its series', nights.slice(1), true, []],
    ['as a later one of its series', [nights[0], nights[2]], true, ['-8']],
  ])('cancels the night that was called off %s', (_case, heard, isRead, expected) => {
    const state = {
      shifts: nights.map((night) => shiftOf(night)),
      mirror: mirrorOf([WORK], nights),
    };
    // Late enough for the second night to have begun as well; while still ahead, it would be
    // cancelled for any absence.
    const now = '2025-03-02T18:00:00.000Z';
    const patch = syncOf(heard, state, isRead ? [WORK] : [], now);
    expect(cancelledBy(patch)).toEqual(expected);
  });
});

describe("another phone, where the phone's events have other numbers", () => {
  const former = { provider: 'device', calendarId: '3' } as const;
  // Equal to the former calendar on purpose: neither provider nor calendar id tells the phones
  // apart, so number 2 means one event there and another here.
  const current = { provider: 'device', calendarId: '3' } as const;
  const onFormer = (externalId: string, days: number) =>
    daysLater(eventOf({ ...former, externalId }), days);
  const here = (externalId: string, days: number, title = 'ER shift') =>
    daysLater(eventOf({ ...current, externalId, title }), days);

  it('keeps each shift at its own event', () => {
    const edited = {
      title: 'Mine',
      userEditedFields: ['title' as const],
      userEditedAt: NOW,
    };
    const waiting = onFormer('4', 3);
    // The accepted candidate keeps the title that the event itself had, while its shift is now
    // called "Mine". The match must work despite that edit.
    const stored = {
      shifts: [
        shiftOf(onFormer('1', 0)),
        shiftOf(onFormer('2', 1), edited),
        shiftOf(onFormer('3', -60)),
      ],
      candidates: [candidateOf(onFormer('2', 1), { status: 'accepted' }), candidateOf(waiting)],
      changedShiftIds: [],
      calendarMirror: [],
    };
    const events = [here('2', 0), here('3', 1), here('1', 9, 'Dentist'), here('7', 3)];
    const rules = { ...stateOf().rules, calendarIds: ['3'] };
    // The mirror is empty rather than undefined: records are parted from the former phone only if
    // a mirror exists that holds no calendar of this phone yet.
    const patch = syncOf(events, { ...stored, mirror: [], rules }, [current]);
    const { candidates, shifts } = applySyncPatch(stored, patch);
    // Former 1 is found as 2 and former 2 as 3, by title and time. The shift from 60 days ago has
    // no event here, and its prefixed id keeps it from claiming the new number 3.
    expect(shifts.map(({ externalId, start, title }) => [externalId, start, title])).toEqual([
      ['2', here('2', 0).start, 'ER shift'],
      ['3', here('3', 1).start, 'Mine'],
      ['former 3', onFormer('3', -60).start, 'ER shift'],
    ]);
    const pending = candidates.filter(({ status }) => status === 'pending');
    // The waiting candidate 4 goes on as 7, and the dentist's appointment is asked about as new,
    // though its number 1 once belonged to a shift.
    expect(pending.map(({ event }) => event.externalId)).toEqual(['7', '1']);
    expect(patch.notices).toEqual([]);
  });
});
