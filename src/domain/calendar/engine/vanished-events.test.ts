/*
 * Checks what a sync makes of events that were in the mirror but are missing from a calendar read
 * to its end: whether a shift is called off, goes on with a copy elsewhere, or waits for the user
 * because too much is gone at once. A run gets the events just fetched, the stored state and the
 * calendars that were read completely. Where several runs follow each other, the mirror of one
 * patch is handed to the next, since it holds both the known events and any hold.
 */
import { describe, expect, it } from 'vitest';
import { eventKey, type CalendarEvent } from '../../records/calendar-event';
import type { SnapshotCalendar } from '../../records/calendar-mirror';
import type { Shift } from '../../records/shift';
import { releaseMirrorHold } from '../review/held-calendars';
import type { SyncPatch, SyncState } from '../sync-records';
import { candidateOf, daysLater, eventOf, mirrorOf, NOW, shiftOf } from '../test-world/records';
import { syncOf } from '../test-world/sync-of';

const WORK: SnapshotCalendar = { provider: 'google', calendarId: 'work' };
const HOME: SnapshotCalendar = { provider: 'google', calendarId: 'home' };

/**
 * The calendars are those read to their end. By default that is WORK; an empty list means that no
 * missing event may be taken for a vanished one.
 */
const sync = (
  events: readonly CalendarEvent[],
  state: Partial<SyncState>,
  calendars: readonly SnapshotCalendar[] = [WORK],
  now: string = NOW,
) => syncOf(events, state, calendars, now);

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
    // Both mirrored events are gone, yet nothing is held back: a calendar this small may lose
    // everything without a question.
    expect(patch.updatedShifts).toEqual([{ ...shift, sourceState: 'cancelled', updatedAt: NOW }]);
    expect(patch.updatedCandidates).toMatchObject([{ status: 'removed' }]);
    expect(patch.notices).toEqual([
      { shiftId: shift.id, kind: 'cancelled', hasLinkedReceipts: true },
    ]);
    // The mirror no longer lists the two events, so the next run can't find them missing a second
    // time.
    expect(patch.mirror).toEqual([{ ...WORK, seenAt: NOW, events: [] }]);
  });

  it('says nothing when its calendar was not read to its end', () => {
    const event = eventOf();
    const state = { shifts: [shiftOf(event)], mirror: mirrorOf([WORK], [event]) };
    expect(sync([], state, []).updatedShifts).toEqual([]);
  });

  it('is history when its shift is, whatever its own end says', () => {
    const past = eventOf({ start: '2025-02-27T07:00:00.000Z', end: '2025-02-27T19:00:00.000Z' });
    const earlier = daysLater(past, -1, { externalId: 'earlier' });
    const longer = shiftOf(past, { end: '2025-03-01T07:00:00.000Z' });
    const state = { mirror: mirrorOf([WORK], [earlier, past]) };
    // The event is over but its shift was made to end later. planRemovals asks the shift first and
    // the event only if there is none, so the removal still counts.
    expect(sync([earlier], { ...state, shifts: [longer] }).updatedShifts).toHaveLength(1);

    const future = eventOf({ end: '2025-03-02T19:00:00.000Z' });
    const shorter = shiftOf(future, { end: '2025-02-27T19:00:00.000Z' });
    // The other way round, the shift is over while its event still lies ahead. The shift stays
    // untouched, and only a past notice tells of the removal.
    const patch = sync([], { mirror: mirrorOf([WORK], [future]), shifts: [shorter] });
    expect(patch.updatedShifts).toEqual([]);
    expect(patch.pastNotices).toMatchObject([{ change: 'cancelled', shiftId: shorter.id }]);
  });
});

describe('an event dragged to another calendar', () => {
  const event = eventOf();
  const there = { ...event, calendarId: 'home' };
  const shift = shiftOf(event);

  it('keeps its shift, in whichever order the calendars tell', () => {
    // The old calendar reports a cancellation under the same provider and external id as the
    // living copy, so both share one identity.
    const gone = { ...event, status: 'cancelled' as const, updated: '2025-03-01T11:00:00.000Z' };
    const both = sync([gone, there], { shifts: [shift] }, []);
    expect(changeOf(both, shift)?.sourceState).toBeUndefined();

    const linked = { ...shift, sourceLinks: ['google:home:g1', 'google:work:g1'] };
    // Home is mirrored but not read in either run below. The copy it was last known to hold is
    // enough to keep the shift, whether Work reports a cancellation or simply no longer lists the
    // event.
    const state = { shifts: [linked], mirror: mirrorOf([HOME, WORK], [there, event]) };
    expect(sync([gone], state, []).updatedShifts).toEqual([]);
    expect(sync([], state).updatedShifts).toEqual([]);
  });

  it('stays ignored, also while the calendar that it left can’t be read', () => {
    const [home, work] = [HOME, WORK].map((calendar) => ({
      ...calendar,
      provider: 'device' as const,
    }));
    const ignored = eventOf({ ...home, externalId: '1' });
    // A phone gives it another number.
    const moved = { ...ignored, ...work, externalId: '2' };
    const candidates = [candidateOf(ignored, { status: 'ignored' })];
    const before = { candidates, mirror: mirrorOf([home!, work!], [ignored]) };
    // The first run reads only the new calendar, so the ignored event is still taken to be in the
    // old one. The second reads both and finds it gone. Neither may offer the moved event as
    // something new.
    const { mirror = [], ...first } = sync([moved], before, [work!]);
    const second = sync([moved], { candidates, mirror }, [home!, work!]);
    for (const patch of [first, second]) expect(patch.newCandidates).toEqual([]);
  });
});

describe('a calendar that lost most of its events', () => {
  // Eight events on successive days, each with ids of its own, so that none passes for a copy of
  // another.
  const events = Array.from({ length: 8 }, (_, i) =>
    daysLater(eventOf(), i, { externalId: `g${i}`, iCalUID: `uid${i}` }),
  );
  const shifts = events.map((event) => shiftOf(event));

  // Losing half of eight events goes through, losing five of them is held. Losing all of four goes
  // through as well, so the share alone doesn't decide.
  it.each([
    [4, 4, 'applied'],
    [8, 4, 'applied'],
    [8, 5, 'held'],
  ])('with %i events, of which %i vanish, is %s', (mirrored, missing, outcome) => {
    const known = events.slice(0, mirrored);
    // All eight shifts are stored even when only four events are mirrored. The other four shifts
    // stay as they are, because an event that the mirror never held can't vanish from it.
    const patch = sync(known.slice(missing), { shifts, mirror: mirrorOf([WORK], known) });
    expect(patch.updatedShifts).toHaveLength(outcome === 'held' ? 0 : missing);
    expect(patch.mirror?.[0]?.hold).toEqual(
      outcome === 'held'
        ? { at: NOW, missing, mirrored, events: known.slice(0, missing).map(eventKey) }
        : undefined,
    );
  });

  it.each(['apply', 'keep'] as const)('follows the answer "%s"', (answer) => {
    const held = sync([], { shifts, mirror: mirrorOf([WORK], events) }).mirror ?? [];
    // Either answer empties the mirror and ends the hold, so the same question doesn't come back.
    // Only "apply" calls off the eight shifts.
    const patch = sync([], { shifts, mirror: releaseMirrorHold(held, WORK, answer) });
    expect(patch.updatedShifts).toHaveLength(answer === 'apply' ? shifts.length : 0);
    expect(patch.mirror?.[0]).toEqual({ ...WORK, seenAt: NOW, events: [] });
  });

  it('stays held while its events slide into the past one by one', () => {
    const held = sync([], { shifts, mirror: mirrorOf([WORK], events) }).mirror ?? [];
    // By this later time five of the eight events are over. The hold keeps its first time and its
    // counts of 8, and only its list shrinks to the three still ahead, so it isn't weighed anew by
    // what remains.
    const patch = sync([], { shifts, mirror: held }, [WORK], '2025-03-16T12:00:00.000Z');
    expect(patch.updatedShifts).toEqual([]);
    const ahead = events.slice(5).map(eventKey);
    expect(patch.mirror?.[0]?.hold).toEqual({ at: NOW, missing: 8, mirrored: 8, events: ahead });
  });

  it('hides nothing that was dragged into it and is then removed', () => {
    const event = eventOf({ calendarId: 'home', externalId: 'dragged' });
    const shift = shiftOf(event);
    const state = { shifts: [shift, ...shifts] };
    const mirror = mirrorOf([HOME, WORK], [event, ...events]);
    // This run brings the dragged event into Work while the eight others are missing there, so it
    // joins a calendar whose removals are on hold.
    const first = sync([{ ...event, calendarId: 'work' }], { ...state, mirror }, [HOME, WORK]);
    const second = sync([], { ...state, mirror: first.mirror ?? [] }, [HOME, WORK]);
    // The dragged event is now missing too and raises the counts from 8 to 9. Left out of the
    // hold, its shift would stay active after the answer "apply".
    expect(second.mirror?.[1]?.hold).toMatchObject({ missing: 9, mirrored: 9 });
    const answered = releaseMirrorHold(second.mirror ?? [], WORK, 'apply');
    const third = sync([], { ...state, mirror: answered }, [HOME, WORK]);
    expect(changeOf(third, shift)?.sourceState).toBe('cancelled');
  });

  it('delays what a move into it brings until the user has answered', () => {
    const old = eventOf({ calendarId: 'home', externalId: 'old', iCalUID: 'moved' });
    // The new event shares only the iCalUID with the old one; its calendar, external id and time
    // differ.
    const renewed = daysLater(old, 2, { calendarId: 'work', externalId: 'new' });
    const shift = shiftOf(old);
    const first = sync(
      [renewed],
      { shifts: [shift, ...shifts], mirror: mirrorOf([HOME, WORK], [old, ...events]) },
      [HOME, WORK],
    );
    // The shift is updated but keeps its old start, and the move isn't offered as a new candidate
    // either.
    expect(first.updatedShifts).toMatchObject([{ id: shift.id, start: old.start }]);
    expect(first.newCandidates).toEqual([]);

    const mirror = releaseMirrorHold(first.mirror ?? [], WORK, 'keep');
    // The next run must start from the shift as the first one left it, together with the answered
    // mirror; only then does the new time arrive.
    const followed = { shifts: [...first.updatedShifts, ...shifts], mirror };
    const second = sync([renewed], followed, [HOME, WORK]);
    expect(second.updatedShifts).toMatchObject([{ id: shift.id, start: renewed.start }]);
  });
});
