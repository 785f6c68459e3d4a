/*
 * Feeds small sets of calendar events through linking and reconciling, and checks that copies of
 * one event in two sources lead to one candidate or shift. Most cases build stored records and a
 * mirror of what was last seen, run `sync` and look only at the patch it returns. Cases about
 * several syncs use `syncEach`, which applies each patch and starts the next sync from the result.
 * The events and the shift declared at the top are shared by all cases, so a case that needs
 * another state spreads them into a new object.
 */
import { describe, expect, it } from 'vitest';
import type { CalendarEvent } from '../../../records/calendar-event';
import { reconcileSources } from '../../reconcile-calendar';
import { candidateToShift } from '../../review/candidates';
import { applySyncPatch, type SyncedCollections } from '../../sync-patch';
import type { SyncPatch, SyncState } from '../../sync-records';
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
} from '../../test-world/records';
import { linkSources } from './link-sources';

/**
 * The copies need two providers: events that one source shows at the same time are kept apart by
 * `IdentityGroups`.
 */
const WORK = { provider: 'google', calendarId: 'work' } as const;
const FEED = { provider: 'ics', calendarId: 'feed' } as const;
const BOTH = [WORK, FEED];
/**
 * Start and end are kept together, so spreading this last over an event or a shift moves both
 * times.
 */
const LATER = { start: '2025-03-11T07:00:00.000Z', end: '2025-03-11T19:00:00.000Z' };

const atGoogle = eventOf({ iCalUID: 'uid' });
/**
 * The shared iCalUID ties this to the Google event; the identities still differ, `google:g1` and
 * `ics:uid`.
 */
const inFeed = eventOf({ ...FEED, externalId: 'uid', iCalUID: 'uid' });
/**
 * A link names provider, calendar and event, while an identity leaves out the calendar. Two links
 * are needed for `linkedPairs` to use them at all, as it skips shifts with a single one.
 */
const shift = shiftOf(atGoogle, { sourceLinks: ['google:work:g1', 'ics:feed:uid'] });
const IDENTITY = 'google:g1';
const BOTH_SEEN = mirrorOf(BOTH, [atGoogle, inFeed]);

/**
 * `complete` names the calendars that were read to their end. Only in those does a missing event
 * count as vanished; by default there are none, so a copy left out of `events` still counts with
 * what the mirror holds.
 */
function sync(
  events: readonly CalendarEvent[],
  state: Partial<SyncState>,
  complete: readonly (typeof WORK | typeof FEED)[] = [],
  now: string = NOW,
): SyncPatch {
  // The snapshot is spread last, so one given in `state` would be replaced by the one made from
  // `complete`.
  return reconcileSources(
    events,
    stateOf({ ...state, snapshot: snapshotOf(complete) }),
    BOTH,
    contextAt(now),
    EVERY_EVENT_IS_A_SHIFT,
  );
}

describe('copies in two sources', () => {
  // Each row changes the Google event, then the feed's, and says whether both get one name.
  // Changing the UID on one side is enough to leave only title and time to go by. There the limit
  // lies between the rows: a start at 07:02:00 still matches, one at 07:02:30 doesn't.
  it.each<[string, Partial<CalendarEvent>, Partial<CalendarEvent>, boolean]>([
    ['one UID and start', { title: 'Work' }, { title: 'ER' }, true],
    ['one UID, another start', { title: 'Work' }, { title: 'ER', ...LATER }, false],
    ['like titles, about one time', { iCalUID: 'a' }, { start: '2025-03-10T07:02:00.000Z' }, true],
    ['like titles, other times', { iCalUID: 'a' }, { start: '2025-03-10T07:02:30.000Z' }, false],
    ['titles apart in a word', { iCalUID: 'a' }, { title: 'ER shift North' }, false],
  ])('with %s are told apart or not', (_name, google, feed, same) => {
    const events = [eventOf({ ...atGoogle, ...google }), eventOf({ ...inFeed, ...feed })];
    const port = linkSources(events, stateOf());
    expect(port.identityOf('google', 'g1') === port.identityOf('ics', 'uid')).toBe(same);
  });

  it('make one candidate, then one shift that knows both', () => {
    expect(sync([atGoogle, inFeed], {}).newCandidates).toHaveLength(1);
    // This shift starts out from the Google event alone, so the patch has to add the feed's link.
    const patch = sync([atGoogle, inFeed], { shifts: [shiftOf(atGoogle)] });
    expect(patch.newCandidates).toEqual([]);
    expect(patch.updatedShifts).toMatchObject([{ sourceLinks: shift.sourceLinks }]);
    // Learning of another copy changes nothing for the user, so it must not raise a notice.
    expect(patch.notices).toEqual([]);
  });

  it('are named by the living one of two shifts, and else by the deleted one', () => {
    const deleted = { ...shiftOf(atGoogle), deletedAt: NOW };
    const living = shiftOf(inFeed);
    const nameWith = (shifts: SyncState['shifts']) =>
      linkSources([atGoogle, inFeed], stateOf({ shifts })).identityOf('google', 'g1');
    // `anchorOrder` compares whether a record ended before it compares sources: the living shift
    // has `ended` 0 and the deleted one 2, so the feed's identity wins.
    expect(nameWith([deleted, living])).toBe('ics:uid');
    // Without a living shift, the deleted one (tier 0) still comes before the feed's fetched event
    // (tier 3). The event keeps the deleted shift's name and isn't offered as new.
    expect(nameWith([deleted])).toBe(IDENTITY);
  });
});

describe('an accepted event', () => {
  it('is not taken for a new one at its old time', () => {
    // The shift and the mirror hold the new time, while the accepted candidate below still holds
    // the old one. `looksOf` ignores the candidate's event here, as there is a shift and a last
    // seen event.
    const moved = { ...shift, ...LATER, sourceLinks: ['google:work:g1'] };
    const state = {
      shifts: [moved],
      candidates: [candidateOf(atGoogle, { status: 'accepted' as const })],
      mirror: mirrorOf(BOTH, [eventOf({ ...atGoogle, ...LATER })]),
    };
    // Another job now takes place when the moved one did before.
    const other = eventOf({ ...FEED, externalId: 'other', iCalUID: 'other' });
    expect(sync([other], state).newCandidates).toMatchObject([{ event: { externalId: 'other' } }]);
    const copy = eventOf({ ...inFeed, ...LATER, title: 'Renamed' });
    // The title differs, so the UID and the new start have to show that this is the accepted
    // event.
    expect(sync([copy], state).newCandidates).toEqual([]);
  });

  it('keeps its linked copy, however much that has changed', () => {
    // Title, time and UID are all changed, so no likeness is left. Only the stored links, which
    // `linkedPairs` turns into pairs, still tie this event to the shift.
    const changed = eventOf({ ...inFeed, ...LATER, title: 'Trauma', iCalUID: undefined });
    const patch = sync([changed], { shifts: [shift], mirror: BOTH_SEEN });
    expect(patch.newCandidates).toEqual([]);
    expect(patch.updatedShifts).toMatchObject([{ id: shift.id, title: 'Trauma', ...LATER }]);
  });
});

describe('a copy that lags behind', () => {
  // The sources already disagreed when last seen: Google had the later time, the feed the earlier
  // one. A feed event equal to this mirror therefore brings no news.
  const mirror = mirrorOf(BOTH, [eventOf({ ...atGoogle, ...LATER }), inFeed]);

  it('does not undo the newer time, nor a cancellation', () => {
    expect(sync([inFeed], { shifts: [{ ...shift, ...LATER }], mirror }).updatedShifts).toEqual([]);
    const cancelled = { ...shift, sourceState: 'cancelled' as const };
    expect(sync([inFeed], { shifts: [cancelled], mirror }).updatedShifts).toEqual([]);
  });

  it('is believed again once it changes', () => {
    const end = '2025-03-10T21:00:00.000Z';
    // Only the end differs from the mirror, yet the whole event is believed again: the shift also
    // goes back to the feed's start, a day earlier.
    const patch = sync([{ ...inFeed, end }], { shifts: [{ ...shift, ...LATER }], mirror });
    expect(patch.updatedShifts).toMatchObject([{ start: inFeed.start, end }]);
  });

  it('is all that is left once the newer one is called off', () => {
    const calledOff = eventOf({ ...atGoogle, ...LATER, status: 'cancelled' });
    // The feed's event is unchanged, but the cancelled Google event no longer counts as present,
    // so the older time is the only one left to follow.
    const patch = sync([calledOff, inFeed], { shifts: [{ ...shift, ...LATER }], mirror }, [FEED]);
    expect(patch.updatedShifts).toMatchObject([{ start: inFeed.start, end: inFeed.end }]);
  });
});

describe('a source that lags behind', () => {
  // Days need two digits and must not go past 28, since the same number is also used for a date in
  // February. An event that moves to a later day thereby gets a later `updated` too.
  const atDay = (day: number, fields: Partial<CalendarEvent>) =>
    eventOf({
      start: `2025-03-${day}T07:00:00.000Z`,
      end: `2025-03-${day}T19:00:00.000Z`,
      updated: `2025-02-${day}T00:00:00.000Z`,
      ...fields,
    });
  // Ids follow the position in the list, not the day. Going from `[10, 11, 12]` to `[11, 12, 13]`
  // means that `f0`, `f1` and `f2` each moved by a day, and `f0` now stands where `f1` stood.
  const feedOf = (days: readonly number[]) =>
    days.map((day, i) => atDay(day, { ...FEED, externalId: `f${i}` }));
  const googleOf = (days: readonly number[]) =>
    days.map((day, i) => atDay(day, { externalId: `g${i}` }));
  const before = [10, 11, 12];

  /** Syncs the days that the feed and Google show, one time after the other. */
  function syncEach(
    records: Pick<SyncedCollections, 'shifts' | 'candidates'>,
    times: readonly (readonly [feed: number[], google: number[]])[],
    calendarMirror = mirrorOf(BOTH, [...feedOf(before), ...googleOf(before)]),
  ): SyncedCollections {
    return times.reduce<SyncedCollections>(
      (state, [feed, google]) => {
        const events = [...feedOf(feed), ...googleOf(google)];
        // The collections call the mirror `calendarMirror`, the sync state calls it `mirror`;
        // without this renaming each sync would forget what the last one saw. Both calendars count
        // as read to their end, so an event left out has vanished.
        const patch = sync(events, { ...state, mirror: state.calendarMirror }, BOTH);
        return applySyncPatch(state, patch);
      },
      { ...records, changedShiftIds: [], calendarMirror },
    );
  }
  // Characters 8 and 9 of an ISO time are its day: `2025-03-11T07:00` gives 11, whatever the time
  // zone of the machine.
  const dayOf = ({ start }: { start: string }) => Number(start.slice(8, 10));

  it('offers no accepted shift again at its old time', () => {
    const accepted = { shifts: [shiftOf(inFeed)], mirror: BOTH_SEEN };
    const moved = { start: '2025-03-10T09:00:00.000Z', end: '2025-03-10T21:00:00.000Z' };
    const patch = sync([{ ...inFeed, ...moved }, atGoogle], accepted, BOTH);
    expect(patch.newCandidates).toEqual([]);
    expect(patch.updatedShifts).toMatchObject([moved]);
  });

  it('and is new to the app moves no accepted shift to another day once it catches up', () => {
    const days = [11, 12, 13];
    // With an empty mirror only looks can pair the events: `f0` meets `g1` on the 11th and `f1`
    // meets `g2` on the 12th, although their positions differ. `g0` on the 10th and `f2` on the
    // 13th stay alone.
    const first = syncEach({ shifts: [], candidates: [] }, [[days, before]], []);
    const ofFeed = first.candidates.filter(({ event }) => dayOf(event) !== 10);
    const shifts = ofFeed.map((candidate) => candidateToShift(candidate, NOW));
    const candidates = first.candidates.map((candidate) =>
      ofFeed.includes(candidate) ? { ...candidate, status: 'accepted' as const } : candidate,
    );
    // Google now shows `g0` on the 11th and `g1` on the 12th. If `g1` stayed tied to `f0`, it
    // could pull the shift of the 11th to the 12th.
    const after = syncEach({ shifts, candidates }, [[days, days]], first.calendarMirror);
    expect(after.shifts.map(dayOf)).toEqual(days);
    expect(after.candidates.filter(({ status }) => status === 'pending')).toEqual([]);

    // What was taken for one shift at first is not mixed up again later.
    const moved = syncEach(after, [[[14, 15, 16], days]], after.calendarMirror);
    expect(moved.shifts.map(dayOf)).toEqual([14, 15, 16]);
  });

  it('offers no shift twice once it catches up and leaves out what has begun', () => {
    const days = [11, 12, 13];
    const first = syncEach({ shifts: [], candidates: [] }, [[days, before]], []);
    // Dropping the first Google event leaves out `g0` on the 11th at 07:00, which has begun by the
    // time of this sync, 08:00.
    const ahead = [...feedOf(days), ...googleOf(days).slice(1)];
    const state = { ...first, mirror: first.calendarMirror };
    const after = applySyncPatch(first, sync(ahead, state, BOTH, '2025-03-11T08:00:00.000Z'));
    const waiting = after.candidates.filter(({ status }) => status === 'pending');
    expect(waiting.map(({ event }) => dayOf(event)).sort()).toEqual([10, ...days]);
  });

  // Each turn lists the feed's days, then Google's; the last list is what must remain, in the
  // order of `f0`, `f1`, `f2`. In the trade both sources show the same set of days, so only the
  // order reveals two shifts that were mixed up.
  it.each<[string, (readonly [number[], number[]])[], number[]]>([
    [
      'for a sync',
      [
        [[11, 12, 13], before],
        [
          [11, 12, 13],
          [11, 12, 13],
        ],
      ],
      [11, 12, 13],
    ],
    [
      'for long',
      [
        [[11, 12, 13], before],
        [[12, 13, 14], before],
      ],
      [12, 13, 14],
    ],
    [
      'behind a trade',
      [
        [[11, 10, 12], before],
        [
          [11, 10, 12],
          [11, 10, 12],
        ],
      ],
      [11, 10, 12],
    ],
  ])('%s leaves like shifts and what waits on their own days', (_case, times, days) => {
    const shifts = feedOf(before).map((event) => shiftOf(event));
    const accepted = syncEach({ shifts, candidates: [] }, times);
    expect(accepted.shifts.map(dayOf)).toEqual(days);
    expect(accepted.candidates).toEqual([]);

    // The same turns run again with candidates that still wait. Comparing the whole list also
    // shows that none was added.
    const candidates = feedOf(before).map((event) => candidateOf(event));
    const waiting = syncEach({ shifts: [], candidates }, times).candidates;
    expect(waiting.map(({ event }) => dayOf(event))).toEqual(days);
  });
});

describe('an event that the user ignored', () => {
  it('does not come back under the name of another source', () => {
    // `isWithdrawn` is false for what the user ignored and true for the removed record, so the
    // Google identity names the group and the event stays ignored.
    const candidates = [
      candidateOf(atGoogle, { status: 'ignored', ignoredBy: 'user' }),
      candidateOf(inFeed, { status: 'removed' }),
    ];
    const patch = sync([atGoogle, inFeed], { candidates, mirror: BOTH_SEEN }, BOTH);
    expect(patch.newCandidates).toEqual([]);
    expect(patch.updatedCandidates).toEqual([]);
  });
});

describe('a calendar that nobody reads any more', () => {
  it('does not keep a shift whose event is called off elsewhere', () => {
    const phone = { provider: 'device', calendarId: 'phone' } as const;
    const onPhone = eventOf({ ...phone, externalId: 'p1' });
    // The phone isn't among the calendars passed below, so its old event counts neither as present
    // nor as vanished and can't outvote Google's cancellation.
    const accepted = shiftOf(onPhone, { sourceLinks: ['device:phone:p1', 'google:work:g1'] });
    const patch = reconcileSources(
      [{ ...atGoogle, status: 'cancelled' }],
      stateOf({
        shifts: [accepted],
        mirror: mirrorOf([phone, WORK], [onPhone, atGoogle]),
        snapshot: snapshotOf([]),
      }),
      [WORK],
      contextAt(),
      EVERY_EVENT_IS_A_SHIFT,
    );
    expect(patch.updatedShifts).toMatchObject([{ id: accepted.id, sourceState: 'cancelled' }]);
  });
});

describe('copies that disagree', () => {
  const moved = eventOf({ ...atGoogle, ...LATER });
  const start = '2025-03-10T06:00:00.000Z';
  // Only the start is marked as the user's own; the end still follows the calendar.
  const edited = { ...shift, start, userEditedFields: ['start' as const] };

  it('are asked about once, with times that fit together', () => {
    const first = sync([moved, inFeed], { shifts: [edited], mirror: BOTH_SEEN }, BOTH);
    const [asked] = first.updatedShifts;
    // The end is asked about as well, though the user never edited it. Taking it alone would
    // stretch the shift from the 10th at 06:00 to the 11th at 19:00, which is 37 hours.
    expect(asked?.sourceConflicts).toMatchObject([
      { field: 'start', calendar: LATER.start },
      { field: 'end', calendar: LATER.end },
    ]);
    // The second sync starts from the shift with its open questions and the new mirror; the same
    // events must then change nothing.
    const next = { shifts: [asked!], mirror: first.mirror ?? [] };
    expect(sync([moved, inFeed], next, BOTH).updatedShifts).toEqual([]);
  });
});

describe('two shifts of one event', () => {
  it('both follow it, also when only one source was read', () => {
    // This shift has the feed's identity but links to both events, so it must follow Google's
    // change even though the feed brought nothing.
    const linked = shiftOf(inFeed, { sourceLinks: shift.sourceLinks });
    const state = { shifts: [linked, shiftOf(atGoogle)], mirror: BOTH_SEEN };
    const patch = sync([eventOf({ ...atGoogle, ...LATER })], state);
    expect(patch.updatedShifts).toMatchObject([
      { id: linked.id, ...LATER },
      { id: shift.id, ...LATER },
    ]);
  });

  it('become one once the event of one was replaced', () => {
    const old = shiftOf(eventOf({ ...atGoogle, externalId: 'old' }), {
      sourceLinks: ['google:work:old', 'ics:feed:uid'],
    });
    const state = { shifts: [old, shiftOf(atGoogle)], mirror: BOTH_SEEN };
    const patch = sync([atGoogle, inFeed], state, BOTH);
    // Only cancellations are compared, so other updates to the remaining shift don't matter here.
    const cancelled = patch.updatedShifts.filter(({ sourceState }) => sourceState === 'cancelled');
    expect(cancelled).toMatchObject([{ id: old.id }]);
  });
});

describe('an event that one source lost', () => {
  it('keeps its shift while another source has it', () => {
    const state = { shifts: [shift], mirror: BOTH_SEEN };
    expect(sync([inFeed], state, BOTH).updatedShifts).toEqual([]);
    // The feed was not read, so it still counts with what it held.
    expect(sync([], state, [WORK]).updatedShifts).toEqual([]);
    // Now both calendars were read and neither has the event, so no copy is left to hold the
    // shift.
    expect(sync([], state, BOTH).updatedShifts).toMatchObject([
      { id: shift.id, sourceState: 'cancelled' },
    ]);
  });

  it('stays in review while another source that was not read has it', () => {
    const state = { candidates: [candidateOf(atGoogle)], mirror: BOTH_SEEN };
    const [candidate] = sync([], state, [WORK]).updatedCandidates;
    expect(candidate).toMatchObject({ status: 'pending', event: { provider: 'ics' } });
    // The candidate now rests on the feed's event, so it must go once the feed, too, is read
    // without it.
    const after = { candidates: [candidate!], mirror: mirrorOf(BOTH, [inFeed]) };
    expect(sync([], after, BOTH).updatedCandidates).toMatchObject([{ status: 'removed' }]);
  });

  it('is followed to its new event although the other source still lists the old one', () => {
    // The new event has another id and time but the same UID, and `g1` is gone from the calendar
    // that was read. The feed's copy, still present at the old time, must not hold the shift back.
    const renewed = eventOf({ ...atGoogle, ...LATER, externalId: 'g2' });
    const state = { shifts: [shift], mirror: BOTH_SEEN };
    const patch = sync([renewed], state, [WORK]);
    expect(patch.newCandidates).toEqual([]);
    expect(patch.updatedShifts).toMatchObject([{ id: shift.id, externalId: 'g2', ...LATER }]);
  });

  it('is followed when the only copy is dragged to another calendar and moved', () => {
    const home = { provider: 'google', calendarId: 'home' } as const;
    // The shift's link names the event in its old calendar. `identitiesByKey` finds that key in
    // the mirror and yields `google:g1`, which is also the identity of the dragged event, as
    // identities leave out the calendar.
    const own = shiftOf(inFeed, { sourceLinks: shift.sourceLinks });
    const patch = reconcileSources(
      [eventOf({ ...atGoogle, ...home, ...LATER })],
      stateOf({
        shifts: [own],
        mirror: mirrorOf([...BOTH, home], [atGoogle]),
        snapshot: snapshotOf([...BOTH, home]),
      }),
      [...BOTH, home],
      contextAt(),
      EVERY_EVENT_IS_A_SHIFT,
    );
    expect(patch.newCandidates).toEqual([]);
    expect(patch.updatedShifts).toMatchObject([{ id: own.id, ...LATER }]);
  });

  it('cancels its shift once the rest of its series is gone everywhere', () => {
    const series = { iCalUID: 'series', recurringEventId: 'series' };
    const first = eventOf({ ...FEED, ...series, externalId: 'first' });
    const third = daysLater(first, 14, { externalId: 'third' });
    const lost = daysLater(first, 7, { externalId: 'second' });
    const copy = eventOf({ ...lost, ...WORK, externalId: 'g2' });
    const shifts = [
      shiftOf(first),
      shiftOf(lost, { sourceLinks: ['google:work:g2', 'ics:feed:second'] }),
    ];
    const other = daysLater(first, 3, { externalId: 'other', iCalUID: 'other' });
    // The outcome must be the same whether or not the mirror still knew a later event of the
    // series.
    for (const rest of [[first], [first, third]]) {
      const mirror = mirrorOf(BOTH, [copy, other, ...rest]);
      const cancelled = sync([other], { shifts, mirror }, BOTH).updatedShifts;
      // Only the cancelled ids are sorted, so `shifts` has to list its own in ascending order.
      expect(cancelled.map(({ id }) => id).sort()).toEqual(shifts.map(({ id }) => id));
    }
  });

  it('cancels its own shift and not the like one of another source', () => {
    const own = shiftOf(inFeed);
    // The mirror knows only the feed's event, so only that one can vanish. `namesOf` gives it no
    // group name, as it has a standing shift of its own; otherwise its loss could be put down to
    // the Google shift.
    const state = { shifts: [shiftOf(atGoogle), own], mirror: mirrorOf(BOTH, [inFeed]) };
    expect(sync([], state, BOTH).updatedShifts).toMatchObject([
      { id: own.id, sourceState: 'cancelled' },
    ]);
  });
});
