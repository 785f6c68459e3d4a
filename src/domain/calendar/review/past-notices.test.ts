/*
 * Checks what a past shift's user is told when its calendar event changes, vanishes or returns.
 * Most cases run whole syncs through syncEach, which carries shifts, mirror and notices from one
 * sync to the next, and then read the notices that are left. The functions of past-notices are
 * applied to those notices to pick the open one, take over its times or dismiss it. The shift is
 * made from the event, so both agree until a change is synced.
 */
import { describe, expect, it } from 'vitest';
import type { CalendarEvent } from '../../records/calendar-event';
import type { Shift } from '../../records/shift';
import { isCalendarOwnedAllDay, shiftCalendarDays } from '../../shifts/shift-days';
import { mirroredEventOf } from '../calendar-mirror';
import { reconcileCalendar } from '../reconcile-calendar';
import { applySyncPatch, type SyncedCollections } from '../sync-patch';
import {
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
import {
  activePastNotices,
  dismissPastNotices,
  movedAhead,
  offersCalendarTimes,
  pastChangeNotice,
  takePastCalendarTimes,
} from './past-notices';

const event = eventOf({ start: '2025-02-20T07:00:00.000Z', end: '2025-02-20T19:00:00.000Z' });
const shift = shiftOf(event);
const WORK = { provider: 'google', calendarId: 'work' } as const;

/** Without one before it, the event would only be left out, as what is over often is. */
const earlier = daysLater(event, -5, { externalId: 'earlier' });

/** Syncs the event again and again, each time as changed or gone; the last state of everything. */
function syncEach(changes: readonly (Partial<CalendarEvent> | 'gone')[]): SyncedCollections {
  // The mirror already holds both events. A change is only found against what was last seen, so an
  // event missing here would raise no notice of changed times.
  const stored: SyncedCollections = {
    shifts: [shift],
    candidates: [],
    changedShiftIds: [],
    calendarMirror: mirrorOf([WORK], [earlier, event]),
  };
  return changes.reduce((state, change, minute) => {
    // A change is laid over the original event, not over the one before, so {} means that the
    // event is back as it was. The index is one digit of the minute: an eleventh change would give
    // 12:010, which is no valid time.
    const patch = reconcileCalendar(
      [earlier, ...(change === 'gone' ? [] : [eventOf({ ...event, ...change })])],
      stateOf({
        shifts: state.shifts,
        candidates: state.candidates,
        mirror: state.calendarMirror,
        snapshot: snapshotOf([WORK]),
      }),
      contextAt(`2025-03-01T12:0${minute}:00.000Z`),
      EVERY_EVENT_IS_A_SHIFT,
    );
    // The patched state feeds the next round, so the next change is compared with this one and not
    // with the original.
    return applySyncPatch(state, patch);
  }, stored);
}

const LATE = { end: '2025-02-20T21:00:00.000Z' };
const LATER = { end: '2025-02-20T22:00:00.000Z' };

describe('a changed event of a past shift', () => {
  it('leaves the shift alone and is told once', () => {
    // The second sync finds the same end in the mirror, so nothing counts as changed.
    const { shifts, pastShiftNotices = [], changedShiftIds } = syncEach([LATE, LATE]);
    expect(shifts).toEqual([shift]);
    expect(changedShiftIds).toEqual([]);
    const startMs = Date.parse(event.start);
    const endMs = Date.parse(LATE.end);
    // The id names both start and end although only the end moved: the same pair of times gives
    // the same id, by which a repeat is recognised.
    expect(pastShiftNotices).toMatchObject([
      { id: `past_${shift.id}_changed_start=${startMs}_end=${endMs}`, fields: ['end'] },
    ]);
  });

  it('offers its newest times, until the user has chosen', () => {
    const { pastShiftNotices = [] } = syncEach([LATE, LATER]);
    const [active] = activePastNotices(pastShiftNotices);
    expect(pastShiftNotices).toHaveLength(2);
    const taken = takePastCalendarTimes({ ...shift, type: 'day' }, active!, NOW);
    expect(taken).toMatchObject({ ...LATER, userEditedFields: ['start', 'end'] });
    // By its new hours, it may be a night.
    expect(taken).not.toHaveProperty('type');
    // The shift now has the calendar's times, so there is nothing left to take.
    expect(offersCalendarTimes(active!, taken)).toBe(false);
    // Dismissing closes both notices of the shift. Were only the newest closed, the one for 21:00
    // would become active again.
    expect(activePastNotices(dismissPastNotices(pastShiftNotices, shift.id, NOW))).toEqual([]);
  });

  it('presses while its event lies ahead, until the shift has its times', () => {
    const ahead = { start: '2025-03-03T07:00:00.000Z', end: '2025-03-03T19:00:00.000Z' };
    const { pastShiftNotices = [] } = syncEach([ahead]);
    const [notice] = pastShiftNotices;
    const isAhead = (at: string, own = shift) => movedAhead(notice!, own, new Date(at));
    // The event's end decides, not its start: at 12:00 it is under way until 19:00 and still
    // counts as ahead.
    expect(isAhead('2025-03-03T12:00:00.000Z')).toBe(true);
    expect(isAhead('2025-03-03T20:00:00.000Z')).toBe(false);
    expect(isAhead(NOW, takePastCalendarTimes(shift, notice!, NOW))).toBe(false);
  });

  it('makes whole days of a shift whose event now covers them', () => {
    const dates = { startDate: '2025-02-20', endDateExclusive: '2025-02-21' };
    const midnights = { start: '2025-02-20T00:00:00.000Z', end: '2025-02-21T00:00:00.000Z' };
    const { pastShiftNotices = [] } = syncEach([{ ...midnights, allDay: true, dates }]);
    const edited: Shift = { ...shift, userEditedFields: ['title', 'start'] };
    const taken = takePastCalendarTimes(edited, pastShiftNotices[0]!, NOW);
    // Taking whole days removes start and end from the edited fields, so the user's start goes and
    // title stays.
    expect(taken).toMatchObject({ sourceDates: dates, userEditedFields: ['title'] });
    expect(shiftCalendarDays(taken)).toEqual({ from: '2025-02-20', to: '2025-02-20' });
    expect(isCalendarOwnedAllDay(taken)).toBe(true);
  });

  it('offers nothing that the calendar has taken back', () => {
    expect(activePastNotices(syncEach([LATE, {}]).pastShiftNotices ?? [])).toEqual([]);
    // The third sync yields the id of the first notice, which is still stored. The one for 22:00
    // is dropped, and the first is offered again.
    const back = activePastNotices(syncEach([LATE, LATER, LATE]).pastShiftNotices ?? []);
    expect(back).toMatchObject([{ calendar: LATE }]);
    const early = { start: '2025-02-20T05:00:00.000Z' };
    // Only the start went back. The end still differs from the shift's, so a new notice with the
    // original start and the late end is raised.
    const half = activePastNotices(syncEach([{ ...early, ...LATE }, LATE]).pastShiftNotices ?? []);
    expect(half).toMatchObject([{ calendar: { start: event.start, ...LATE } }]);
  });

  // A notice that was settled leaves the list, which lets the same id be raised again.
  it.each<[string, (Partial<CalendarEvent> | 'gone')[], unknown[]]>([
    ['changed, back and changed again', [LATE, {}, LATE], [{ change: 'changed', calendar: LATE }]],
    ['gone', ['gone'], [{ change: 'cancelled' }]],
    ['gone and back', ['gone', {}], []],
    ['gone, back and gone again', ['gone', {}, 'gone'], [{ change: 'cancelled' }]],
    ['changed, gone and back', [LATE, 'gone', LATE], [{ change: 'changed', calendar: LATE }]],
    ['changed, gone and back as it was', [LATE, 'gone', {}], []],
  ])('tells what is true of an event that is %s', (_case, changes, expected) => {
    expect(activePastNotices(syncEach(changes).pastShiftNotices ?? [])).toMatchObject(expected);
  });

  it('says nothing of a title, nor of a shift that still waits for confirmation', () => {
    expect(syncEach([{ title: 'Renamed' }]).pastShiftNotices).toBeUndefined();
    const { confirmedAt: _unconfirmed, ...added } = shiftOf(event, { origin: 'calendar_auto' });
    const seen = mirroredEventOf(event);
    // The end differs from the one last seen, so only the missing confirmation keeps this from
    // being told.
    expect(pastChangeNotice(added, eventOf({ ...event, ...LATE }), seen, NOW)).toBeUndefined();
  });
});
