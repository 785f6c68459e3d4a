/*
 * Checks how a stored shift follows its calendar event when the two differ. Most cases go through
 * `update`, which hands `reconcileShift` the stored shift, a fetched event and the event as it was
 * last seen. The tables about pay types go through a whole `syncOf` run instead, since
 * `reconcileShift` follows the source fields but sets no type. Several cases feed one result into
 * the next call, and the later ones pass it through `resolveSourceConflicts` too, so that a
 * question is followed from the asking to the answer.
 */
import { describe, expect, it } from 'vitest';
import { eventKey, type CalendarEvent } from '../../records/calendar-event';
import type { Shift } from '../../records/shift';
import { mirroredEventOf } from '../calendar-mirror';
import { DEFAULT_FROZEN_PAST_POLICY } from '../policy';
import { resolveSourceConflicts } from '../review/source-conflicts';
import { eventOf, NOW, shiftOf } from '../test-world/records';
import { syncOf } from '../test-world/sync-of';
import { reconcileShift } from './shift-updates';

const event = eventOf();
const shift = shiftOf(event);

/** The shift's event was last seen as `event` and is now fetched with these changes. */
function update(stored: Shift, changes: Partial<CalendarEvent>, lastSeen: CalendarEvent = event) {
  // The default time of change comes before the spread, so a case can put its own `updated` in its
  // place. That time counts only for shifts with a `userEditedAt` and no list of edited fields.
  const fetched = eventOf({ updated: '2025-02-28T00:00:00.000Z', ...changes });
  return reconcileShift(
    stored,
    { event: fetched, keys: [eventKey(fetched)] },
    NOW,
    DEFAULT_FROZEN_PAST_POLICY,
    mirroredEventOf(lastSeen),
  );
}

describe('a changed event', () => {
  // A type that the old title told goes with that title: "ER call" to "ER shift" turns 'call' into
  // undefined. A type that the old title did not tell outlives the renaming.
  it.each<[from: string, type: Shift['type'], to: string, Shift['type']]>([
    ['ER shift', 'day', 'ER call', 'call'],
    ['ER call', 'call', 'ER shift', undefined],
    ['ER call', 'call', 'ER backup', 'call'],
    // So the user has said.
    ['ER', 'call', 'ER, bay 2', 'call'],
    ['ER call', 'day', 'ER call, bay 2', 'day'],
    ['ER call', 'day', 'ER', 'day'],
  ])('pays %s, a %s shift, as is told by %s', (from, type, to, expected) => {
    const seen = eventOf({ title: from });
    const renamed = eventOf({ title: to, updated: '2025-02-28T00:00:00.000Z' });
    const { updatedShifts } = syncOf([renamed], { shifts: [shiftOf(seen, { type })] }, [seen]);
    // Comparing the whole list also proves that exactly one shift was updated.
    expect(updatedShifts.map((one) => [one.title, one.type])).toEqual([[to, expected]]);
  });

  it.each<[title: string, type: Shift['type'], to: string, Shift['type']]>([
    ['ER shift', 'day', 'ER shift', undefined],
    ['ER day', 'day', 'ER night', 'night'],
    ['ER day', 'day', 'ER day', 'day'],
    // So the user has said.
    ['ER call', 'day', 'ER call', 'day'],
    ['ER', 'call', 'ER', 'call'],
  ])('takes %s, a %s shift, for what %s says in the evening', (title, type, to, expected) => {
    const seen = eventOf({ title });
    // The new hours run from 19:00 to 07:00 on the next day. Because they differ from the stored
    // ones, even the rows that keep their title give an updated shift.
    const times = { start: '2025-03-10T19:00:00.000Z', end: '2025-03-11T07:00:00.000Z' };
    const moved = eventOf({ title: to, ...times, updated: '2025-02-28T00:00:00.000Z' });
    const { updatedShifts } = syncOf([moved], { shifts: [shiftOf(seen, { type })] }, [seen]);
    expect(updatedShifts.map((one) => one.type)).toEqual([expected]);
  });

  it('changes what the user did not edit', () => {
    const edited = { ...shift, location: 'Old wing', userEditedFields: ['title' as const] };
    const result = update(edited, { start: '2025-03-10T08:00:00.000Z' });
    expect(result).toEqual({
      notice: 'moved',
      shift: {
        ...shift,
        userEditedFields: ['title'],
        start: '2025-03-10T08:00:00.000Z',
        updatedAt: NOW,
      },
    });
    // `toEqual` would also accept a location that is present but undefined. The key itself must be
    // gone, which is why `follow` deletes it.
    expect(result?.shift).not.toHaveProperty('location');
  });

  it('leaves the edited title and asks once for each new one of the calendar', () => {
    const edited: Shift = { ...shift, title: 'Mine', userEditedFields: ['title'] };
    const renamed = { title: 'ER shift, bay 2' };
    const first = update(edited, renamed);
    expect(first).toMatchObject({
      notice: 'changed',
      shift: {
        title: 'Mine',
        sourceState: 'changed',
        sourceConflicts: [{ field: 'title', calendar: 'ER shift, bay 2' }],
      },
    });
    const asked = first!.shift;
    // The renamed event now counts as last seen, so the calendar has said nothing new. The open
    // question equals the stored one and the shift stays as it is.
    expect(update(asked, renamed, eventOf(renamed))).toBeUndefined();
    expect(update(asked, { title: 'Bay 3' }, eventOf(renamed))?.notice).toBe('changed');
    // Once the calendar says "Mine" too, no field differs. The question is dropped and the state
    // becomes active, but nothing was taken from the calendar, so there is no notice.
    const agreed = update(asked, { title: 'Mine' }, eventOf(renamed));
    expect(agreed).toMatchObject({ shift: { sourceState: 'active' } });
    expect(agreed).not.toHaveProperty('notice');
    expect(agreed?.shift).not.toHaveProperty('sourceConflicts');
  });

  it('keeps an open question up to date, also through a copy that is new to the shift', () => {
    const asked: Shift = {
      ...shift,
      title: 'Mine',
      userEditedFields: ['title'],
      sourceState: 'changed',
      sourceConflicts: [{ field: 'title', calendar: 'Bay 2' }],
    };
    const copy = { event: eventOf({ title: 'Bay 3' }), keys: ['ics:feed:uid'] };
    // Without a last-seen event there is nothing to compare the copy with, so the stored question
    // is the measure: it says "Bay 2", the copy says "Bay 3", and the question is rewritten.
    const result = reconcileShift(asked, copy, NOW, DEFAULT_FROZEN_PAST_POLICY, undefined);
    expect(result?.shift.sourceConflicts).toEqual([{ field: 'title', calendar: 'Bay 3' }]);
  });

  it('changes nothing that an edit without named fields came after', () => {
    // With no fields named, the times decide for all of them together. An edit at 10:00 outlives a
    // change at 00:00 but gives way to one at 11:00.
    const edited = { ...shift, title: 'Mine', userEditedAt: '2025-02-28T10:00:00.000Z' };
    expect(update(edited, {})).toBeUndefined();
    expect(update(edited, { updated: '2025-02-28T11:00:00.000Z' })?.shift.title).toBe('ER shift');
    // An empty list is still a list: it names no field as edited, so `userEditedAt` is not looked
    // at and the calendar's title is taken.
    expect(update({ ...edited, userEditedFields: [] }, {})?.shift.title).toBe('ER shift');
  });

  it('reaches the shift from the phone calendar, whose time of change is made up', () => {
    // Compared by time, the edit in 2025 would beat a change in 1999 and the new start would be
    // lost. For this provider the last-seen event is compared with the fetched one instead.
    const phone = { provider: 'device' as const, updated: '1999-01-01T00:00:00.000Z' };
    const edited = { ...shiftOf(eventOf(phone)), userEditedAt: '2025-02-10T00:00:00.000Z' };
    const moved = { ...phone, start: '2025-03-10T09:00:00.000Z' };
    expect(update(edited, moved)?.shift.start).toBe(moved.start);
  });

  it('says of a shift that was called off that it is back, until it moves', () => {
    const back = update({ ...shift, sourceState: 'cancelled' }, {});
    expect(back).toMatchObject({ notice: 'moved', shift: { relisted: true } });
    const later = { start: '2025-03-10T08:00:00.000Z' };
    // The mark must go in both orders: when a shift already marked as back moves afterwards, and
    // when a cancelled one comes back at other times straight away.
    for (const stored of [back!.shift, { ...shift, sourceState: 'cancelled' as const }]) {
      expect(update(stored, later)?.shift).not.toHaveProperty('relisted');
    }
  });

  it('gives an all-day shift the dates it lacks, without a notice', () => {
    const dates = { startDate: '2025-03-10', endDateExclusive: '2025-03-11' };
    const allDay = { allDay: true, dates };
    // Taking `sourceDates` out gives a shift stored without its dates. All else agrees with the
    // event, so the missing dates are the sole reason for an update.
    const { sourceDates: _lacking, ...old } = shiftOf(eventOf(allDay));
    const result = update(old, allDay, eventOf(allDay));
    expect(result?.shift.sourceDates).toEqual(dates);
    expect(result).not.toHaveProperty('notice');
  });

  it('tells the shift of further copies, and nothing of what it knows', () => {
    const { sourceLinks: _none, ...unlinked } = shift;
    // The key of the shift's own event is no news, even when the shift has no list of links.
    expect(update(unlinked, {})).toBeUndefined();
    const copy = { event: eventOf(), keys: ['google:work:g1', 'ics:feed:uid'] };
    const result = reconcileShift(shift, copy, NOW, DEFAULT_FROZEN_PAST_POLICY, undefined);
    expect(result).toEqual({ shift: { ...shift, sourceLinks: copy.keys, updatedAt: NOW } });
  });
});

describe('an edited start and a moved end', () => {
  const edited: Shift = {
    ...shift,
    start: '2025-03-10T06:00:00.000Z',
    userEditedFields: ['start'],
  };
  const nextWeek = { start: '2025-03-17T07:00:00.000Z', end: '2025-03-17T19:00:00.000Z' };
  const lastWeek = { start: '2025-03-03T07:00:00.000Z', end: '2025-03-03T19:00:00.000Z' };

  // Next week's end lies 181 hours after the edited start, while the limit is the event's 12 hours
  // plus 12 more. Last week's end lies before that start. Either way both times count as the
  // user's.
  it.each([nextWeek, lastWeek])('are both left to the user when they do not fit', (times) => {
    const asked = update(edited, times)!.shift;
    expect(asked).toMatchObject({
      start: edited.start,
      end: edited.end,
      sourceConflicts: [
        { field: 'start', calendar: times.start },
        { field: 'end', calendar: times.end },
      ],
    });
    expect(resolveSourceConflicts(asked, 'calendar', NOW)).toMatchObject(times);
    // The end was never edited; now that the user wants to keep it, it stays.
    const kept = resolveSourceConflicts(asked, 'mine', NOW);
    expect(kept.userEditedFields).toEqual(['start', 'end']);
    // Both times are now named as edited and the calendar repeats what was last seen, so the same
    // question does not come up again.
    expect(update(kept, times, eventOf(times))).toBeUndefined();
  });

  it('never offer one time that would end the shift before it starts', () => {
    const kept: Shift = { ...shift, userEditedFields: ['start', 'end'] };
    const later = { ...nextWeek, start: '2025-03-17T08:00:00.000Z' };
    // Only the calendar's start is new here. Offered alone, it would stand beside the shift's own
    // end, a week earlier, so the end is asked about as well.
    const asked = update(kept, later, eventOf(nextWeek))!.shift;
    expect(resolveSourceConflicts(asked, 'calendar', NOW)).toMatchObject(later);
  });

  it('offer no midnight of whole days beside an hour of the user', () => {
    const nights = (endDateExclusive: string) => ({
      start: '2025-03-10T00:00:00.000Z',
      end: `${endDateExclusive}T00:00:00.000Z`,
      allDay: true,
      dates: { startDate: '2025-03-10', endDateExclusive },
    });
    const three = eventOf(nights('2025-03-13'));
    const first = { start: '2025-03-10T19:00:00.000Z', end: '2025-03-11T07:00:00.000Z' };
    const kept = shiftOf(three, { ...first, userEditedFields: ['start', 'end'] });
    // Only the last day changes. The user's 19:00 start and the new midnight end are 77 hours
    // apart, within the limit of 96 plus 12, so length alone would let the end be offered by
    // itself. That the event is all-day is what brings the start into the question.
    const asked = update(kept, nights('2025-03-14'), three)!.shift;
    const { start, end, dates } = nights('2025-03-14');
    const taken = resolveSourceConflicts(asked, 'calendar', NOW);
    expect(taken).toMatchObject({ start, end });
    // After the calendar's times are taken, the next fetch must still bring the dates of the whole
    // days to the shift.
    expect(update(taken, nights('2025-03-14'))?.shift.sourceDates).toEqual(dates);
  });
});
