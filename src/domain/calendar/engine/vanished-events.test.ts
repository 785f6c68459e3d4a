import { describe, expect, it } from 'vitest';
import type { CalendarEvent } from '../../records/calendar-event';
import type { SnapshotCalendar } from '../../records/calendar-mirror';
import type { Shift } from '../../records/shift';
import { reconcileCalendar } from '../reconcile-calendar';
import { releaseMirrorHold } from '../review/held-calendars';
import type { SyncPatch, SyncState } from '../sync-records';
import {
  candidateOf,
  contextAt,
  eventOf,
  EVERY_EVENT_IS_A_SHIFT,
  mirrorOf,
  NOW,
  shiftOf,
  snapshotOf,
  stateOf,
} from '../test-world/records';

const WORK: SnapshotCalendar = { provider: 'google', calendarId: 'work' };
const HOME: SnapshotCalendar = { provider: 'google', calendarId: 'home' };

/** A run that read the calendars completely. */
function sync(
  events: readonly CalendarEvent[],
  state: Partial<SyncState>,
  calendars: readonly SnapshotCalendar[] = [WORK],
  now: string = NOW,
): SyncPatch {
  return reconcileCalendar(
    events,
    stateOf({ ...state, snapshot: snapshotOf(calendars) }),
    contextAt(now),
    EVERY_EVENT_IS_A_SHIFT,
  );
}

function daysLater(event: CalendarEvent, days: number, fields: Partial<CalendarEvent> = {}) {
  const later = (text: string) => new Date(Date.parse(text) + days * 86_400_000).toISOString();
  return eventOf({ ...event, start: later(event.start), end: later(event.end), ...fields });
}

const changeOf = (patch: SyncPatch, shift: Shift) =>
  patch.updatedShifts.find(({ id }) => id === shift.id);

describe('a vanished event', () => {
  it('cancels its shift and withdraws its waiting candidate', () => {
    const accepted = eventOf();
    const waiting = daysLater(accepted, 1, { externalId: 'g2' });
    const shift = shiftOf(accepted);
    const patch = sync([], {
      shifts: [shift],
      candidates: [candidateOf(waiting)],
      mirror: mirrorOf([WORK], [accepted, waiting]),
      linkedShiftIds: new Set([shift.id]),
    });
    expect(patch.updatedShifts).toEqual([{ ...shift, sourceState: 'cancelled', updatedAt: NOW }]);
    expect(patch.updatedCandidates).toMatchObject([{ status: 'removed' }]);
    expect(patch.notices).toEqual([
      { shiftId: shift.id, kind: 'cancelled', hasLinkedReceipts: true },
    ]);
    expect(patch.mirror).toEqual([{ ...WORK, seenAt: NOW, events: [] }]);
  });

  it('says nothing when its calendar was not read to its end', () => {
    const event = eventOf();
    const state = { shifts: [shiftOf(event)], mirror: mirrorOf([WORK], [event]) };
    expect(sync([], state, []).updatedShifts).toEqual([]);
  });

  it('hands its shift to the event that replaced it, and withdraws that one from review', () => {
    const old = eventOf({ iCalUID: 'uid' });
    const renewed = daysLater(old, 3, { externalId: 'g2' });
    const shift = shiftOf(old);
    const patch = sync([renewed], {
      shifts: [shift],
      candidates: [candidateOf(old, { status: 'accepted' }), candidateOf(renewed)],
      mirror: mirrorOf([WORK], [old]),
    });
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
    const cancelled = shiftOf(first!, { sourceState: 'cancelled' });
    const shift = shiftOf(second!);
    const patch = sync([{ ...first!, start: third!.start }], {
      shifts: [shift, cancelled],
      mirror: mirrorOf([WORK], [second!]),
    });
    expect(patch.updatedShifts).toMatchObject([{ id: shift.id, externalId: 'g1' }]);
  });

  it('is history when its shift is, whatever its own end says', () => {
    const past = eventOf({ start: '2025-02-27T07:00:00.000Z', end: '2025-02-27T19:00:00.000Z' });
    const longer = shiftOf(past, { end: '2025-03-01T07:00:00.000Z' });
    const state = { mirror: mirrorOf([WORK], [past]) };
    expect(sync([], { ...state, shifts: [longer] }).updatedShifts).toHaveLength(1);

    const future = eventOf({ end: '2025-03-02T19:00:00.000Z' });
    const shorter = shiftOf(future, { end: '2025-02-27T19:00:00.000Z' });
    const patch = sync([], { mirror: mirrorOf([WORK], [future]), shifts: [shorter] });
    expect(patch.updatedShifts).toEqual([]);
    expect(patch.pastNotices).toMatchObject([{ change: 'cancelled', shiftId: shorter.id }]);
  });
});

describe('a schedule feed that leaves out what is over', () => {
  const FEED: SnapshotCalendar = { provider: 'ics', calendarId: 'feed' };
  const shiftIn = (externalId: string, days: number) =>
    daysLater(eventOf({ ...FEED, externalId }), days);
  const early = shiftIn('early', -19);
  const worked = shiftIn('worked', -10);
  const begun = shiftIn('begun', -9);
  const next = shiftIn('next', -8);
  const later = shiftIn('later', -5);
  const events = [early, worked, begun, next, later];
  const shifts = events.map((event) => shiftOf(event));
  /** The shifts that count as cancelled when the feed lists only these events. */
  const cancelledWhen = (...listed: CalendarEvent[]) => {
    const patch = sync(listed, { shifts, mirror: mirrorOf([FEED], events) }, [FEED]);
    expect(patch.pastNotices ?? []).toEqual([]);
    return patch.updatedShifts.map(({ externalId }) => externalId);
  };

  it('cancels no shift that was worked or has begun', () => {
    expect(cancelledWhen(next, later)).toEqual([]);
    const series = { ...early, externalId: 'weekly', recurringEventId: 'weekly' };
    expect(cancelledWhen(series, next, later)).toEqual([]);
  });

  it('still cancels those ahead, and all where the feed keeps its past', () => {
    expect(cancelledWhen(later)).toEqual(['next']);
    expect(cancelledWhen(early, begun, next, later)).toEqual(['worked']);
  });
});

describe('an event dragged to another calendar', () => {
  const event = eventOf();
  const there = { ...event, calendarId: 'home' };
  const shift = shiftOf(event);

  it('keeps its shift, in whichever order the calendars tell', () => {
    const gone = { ...event, status: 'cancelled' as const, updated: '2025-03-01T11:00:00.000Z' };
    const both = sync([gone, there], { shifts: [shift] }, []);
    expect(changeOf(both, shift)?.sourceState).toBeUndefined();

    const linked = { ...shift, sourceLinks: ['google:home:g1', 'google:work:g1'] };
    const state = { shifts: [linked], mirror: mirrorOf([HOME, WORK], [there, event]) };
    expect(sync([gone], state, []).updatedShifts).toEqual([]);
    expect(sync([], state).updatedShifts).toEqual([]);
  });
});

describe('a calendar that lost most of its events', () => {
  const events = Array.from({ length: 8 }, (_, i) =>
    daysLater(eventOf(), i, { externalId: `g${i}`, iCalUID: `uid${i}` }),
  );
  const shifts = events.map((event) => shiftOf(event));

  it.each([
    [4, 4, 'applied'],
    [8, 4, 'applied'],
    [8, 5, 'held'],
  ])('with %i events, of which %i vanish, is %s', (mirrored, missing, outcome) => {
    const known = events.slice(0, mirrored);
    const patch = sync(known.slice(missing), { shifts, mirror: mirrorOf([WORK], known) });
    expect(patch.updatedShifts).toHaveLength(outcome === 'held' ? 0 : missing);
    expect(patch.mirror?.[0]?.hold).toEqual(
      outcome === 'held' ? { at: NOW, missing, mirrored } : undefined,
    );
  });

  it.each(['apply', 'keep'] as const)('follows the answer "%s"', (answer) => {
    const held = sync([], { shifts, mirror: mirrorOf([WORK], events) }).mirror ?? [];
    const patch = sync([], { shifts, mirror: releaseMirrorHold(held, WORK, answer) });
    expect(patch.updatedShifts).toHaveLength(answer === 'apply' ? shifts.length : 0);
    expect(patch.mirror?.[0]).toEqual({ ...WORK, seenAt: NOW, events: [] });
  });

  it('stays held while its events slide into the past one by one', () => {
    const held = sync([], { shifts, mirror: mirrorOf([WORK], events) }).mirror ?? [];
    const patch = sync([], { shifts, mirror: held }, [WORK], '2025-03-16T12:00:00.000Z');
    expect(patch.updatedShifts).toEqual([]);
    expect(patch.mirror?.[0]?.hold).toEqual({ at: NOW, missing: 8, mirrored: 8 });
  });

  it('hides nothing that was dragged into it and is then removed', () => {
    const event = eventOf({ calendarId: 'home', externalId: 'dragged' });
    const shift = shiftOf(event);
    const state = { shifts: [shift, ...shifts] };
    const mirror = mirrorOf([HOME, WORK], [event, ...events]);
    const first = sync([{ ...event, calendarId: 'work' }], { ...state, mirror }, [HOME, WORK]);
    const second = sync([], { ...state, mirror: first.mirror ?? [] }, [HOME, WORK]);
    expect(changeOf(second, shift)?.sourceState).toBe('cancelled');
  });

  it('delays a move into it until the user has answered', () => {
    const old = eventOf({ calendarId: 'home', externalId: 'old', iCalUID: 'moved' });
    const renewed = { ...old, calendarId: 'work', externalId: 'new' };
    const shift = shiftOf(old);
    const first = sync(
      [renewed],
      { shifts: [shift, ...shifts], mirror: mirrorOf([HOME, WORK], [old, ...events]) },
      [HOME, WORK],
    );
    expect(first.updatedShifts).toEqual([]);
    expect(first.newCandidates).toEqual([]);

    const mirror = releaseMirrorHold(first.mirror ?? [], WORK, 'keep');
    const second = sync([renewed], { shifts: [shift, ...shifts], mirror }, [HOME, WORK]);
    expect(second.updatedShifts).toMatchObject([{ id: shift.id, externalId: 'new' }]);
  });
});
