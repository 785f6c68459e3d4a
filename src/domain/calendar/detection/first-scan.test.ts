/*
 * Pins down which events `classifyEvent` offers as shifts, going by `isCandidate`. `isOffered`
 * turns a title or partial event into a timed or whole-day one and classifies it under the default
 * `detectionContext()`. The tables feed it titles that must pass and titles that must not, many of
 * them near twins. The later tests build contexts of their own, with hospitals or added keywords,
 * to show how these change the verdict.
 */
import { describe, expect, it } from 'vitest';
import type { CalendarEvent } from '../../records/calendar-event';
import { local } from '../../shifts/test-records';
import { classifyEvent } from './classify-event';
import { allDayEvent, calendarEvent, detectionContext } from './test-fixtures';

// What the calendars of a new user hold, who has told the app of no hospital yet.

type Times = [start: string, hours: number];

/** An event on a day in March, or for all of it. */
function isOffered(event: Partial<CalendarEvent>, times?: Times): boolean {
  // Without `times`, both `start` and `timed` stay undefined, which selects the whole-day event
  // below.
  const start = times && local(`2026-03-04 ${times[0]}`);
  // The end is counted in elapsed hours, so a shift may run over midnight or hold half hours:
  // 17:00 on 4 March plus 63 hours ends at 08:00 on 7 March.
  const timed = times && {
    start,
    end: new Date(Date.parse(start ?? '') + times[1] * 3_600_000).toISOString(),
  };
  const made = timed
    ? calendarEvent({ ...event, ...timed })
    : allDayEvent('2026-03-04', '2026-03-05', event);
  return classifyEvent(made, detectionContext()).isCandidate;
}

// A row without times is tried as a whole day. "Sick call" and "Leave coverage" hold words of
// absence and still count as work, while plain "Sick" and "Annual Leave" from a feed are turned
// down further on.
it.each<[string, Times?]>([
  ['D2'],
  ['Night'],
  ['Consults'],
  ['Med Team B', ['07:00', 12]],
  ['OR 7', ['06:30', 9]],
  ['Cards call', ['17:00', 63]],
  // Work without patients stands in a schedule as well, until it is ignored once.
  ['Admin Day'],
  ['Sick call'],
  ['Leave coverage'],
])('a schedule feed offers "%s" %j', (title, times) => {
  expect(isOffered({ title, provider: 'ics' }, times)).toBe(true);
});

// A chore beside a shift must not hide it: "Night shift, rent due" is offered, but "Shift requests
// due" in the next table is not, as there the shift is only what the chore is about.
it.each<[string, Times?]>([
  ['Work', ['07:00', 12]],
  ['noc', ['19:00', 12]],
  ['Peds clinic', ['08:00', 8.5]],
  ['Moonlighting at the VA', ['17:00', 6]],
  ['OB/GYN weekend call', ['17:00', 62]],
  ['Road trip', ['08:00', 12]],
  ['Call'],
  ['OB call'],
  ['Call day'],
  ['Call night'],
  ['Call week'],
  ['Call Fri–Sun'],
  ['ED'],
  ['ed'],
  ['Ed night'],
  ['Holiday shift'],
  ['Working Tulsa'],
  ['✅ WORKING'],
  ['Working call Tulsa'],
  ['Tulsa shifts'],
  ['Night shift, rent due'],
  ['Shift - rent due'],
  ['Night shift rent due'],
  ['Extra shift due to absence'],
  ['Submit timesheet, night shift'],
  ['Submit notes before night shift'],
  ['Requests due after night shift'],
  ['Night shift -requests due'],
  ['Night shift charts due'],
  ['Pay rent night shift'],
])('one’s own calendar offers "%s" %j', (title, times) => {
  expect(isOffered({ title }, times)).toBe(true);
});

// A plain string stands for a title alone; an object is needed where the provider, location or
// description matters. Rows are close to offered ones on purpose: "Ed night" is work and "Ed
// Sheeran concert" is not, "Working Tulsa" is and "Working from home" is not.
it.each<[string | Partial<CalendarEvent>, Times?]>([
  ['Call plumber'],
  ['Mow, laundry, call bank'],
  ['Submit June shifts'],
  ['Last day to submit shifts'],
  ['Send invoice for ER shift'],
  ['Shift requests due'],
  ['Laundry, ER schedule due Friday'],
  ['Uncle Ed visiting'],
  ['Ed’s birthday trip'],
  ['Pay hospital bill'],
  ['Timesheet due - Fernhollow Regional Hospital'],
  ['Ed & Linda visiting'],
  ['Dan working'],
  ['Working from home'],
  ['Working From Home'],
  ['Plumber working on roof', ['08:00', 8]],
  ['Ed Sheeran concert', ['18:00', 5]],
  ['Sleep after nights', ['08:00', 7]],
  ['Open shift: ED 7p-7a', ['19:00', 12]],
  [{ title: 'Swim meet', location: 'Regional Aquatic Center' }, ['07:00', 8]],
  [{ title: 'Cabin', description: 'In an emergency call 911' }],
  [{ title: 'Cabin', description: 'Home between shifts' }],
  [{ title: 'Off', provider: 'ics' }],
  [{ title: 'Not working', provider: 'ics' }],
  [{ title: 'Sick', provider: 'ics' }],
  [{ title: 'Annual Leave', provider: 'ics' }],
  [{ title: 'Personal day', provider: 'ics' }],
  [{ title: 'Unassigned', provider: 'ics' }],
])('%j %j is no shift', (event, times) => {
  expect(isOffered(typeof event === 'string' ? { title: event } : event, times)).toBe(false);
});

it('takes no day at one of the user’s hospitals for a reminder', () => {
  const hospitals = [{ id: 'mercy', name: 'Mercy Hospital' }];
  const isShift = (title: string) => {
    const event = allDayEvent('2026-03-04', '2026-03-05', { title });
    return classifyEvent(event, detectionContext({ hospitals })).isCandidate;
  };
  expect(['Mercy Hospital', 'Call Mercy'].map(isShift)).toEqual([true, true]);
  // The same verbs before the same hospital: "Call Mercy" reads as being on call there, but with
  // "about the badge" after it, as a phone call to make.
  expect(['Pay Mercy Hospital', 'Call Mercy about the badge'].map(isShift)).toEqual([false, false]);
});

describe('a whole day titled with one of the user’s hospitals', () => {
  // Every hospital lies in Tulsa, so that "Mercy Tulsa" is a name with its own town.
  const contextOf = (names: readonly string[]) =>
    detectionContext({
      hospitals: names.map((name) => ({ id: name, name, location: 'Tulsa, OK' })),
    });
  const context = contextOf(['Mercy', 'Hillcrest', 'Larkspur Regional Medical Center']);
  // `title` is spread last, so an `event` passed in can add a location but can't replace the title
  // under test.
  const verdict = (title: string, event: Partial<CalendarEvent> = {}) =>
    classifyEvent(allDayEvent('2026-11-11', '2026-11-12', { ...event, title }), context);

  it.each([
    'Mercy',
    'hillcrest',
    'Hillcrest days',
    'Mercy (day 2)',
    'Mercy Tulsa',
    'Hillcrest weekend',
    'Working at Mercy',
    'LRMC',
    'Larkspur',
  ])('is work: %s', (title) => {
    expect(verdict(title).isCandidate).toBe(true);
  });

  it.each(['Mercy’s recital', 'Pay Hillcrest', 'Mercy off', 'Mercy – no call'])(
    'is none with other words: %s',
    (title) => {
      expect(verdict(title).isCandidate).toBe(false);
    },
  );

  // Each row gives a hospital's name, a title that means work there, and one that shares a word or
  // its beginning but means something else. The hospital is the only one in its context, so no
  // other can explain the result.
  it.each([
    ['Veterans Hospital', 'Veterans', 'Veterans Day'],
    ['Columbus Regional Hospital', 'Columbus', 'Columbus Day'],
    ['Holy Family Hospital', 'Holy Family', 'Family week'],
    ['Lakeside Hospital', 'Lakeside', 'Lake'],
    ['Lake Hospital', 'Lake', 'Lake house'],
    ['Homestead Hospital', 'Homestead', 'Working from home'],
    ['Good Samaritan Hospital', 'Good Sam', 'Good Friday'],
  ])('at %s, is work as “%s”, and none as “%s”', (name, work, other) => {
    const isShift = (title: string) =>
      classifyEvent(allDayEvent('2026-11-11', '2026-11-12', { title }), contextOf([name]))
        .isCandidate;
    expect([work, other].map(isShift)).toEqual([true, false]);
  });

  it('says so, beside what the location tells', () => {
    expect(verdict('Mercy').reasons).toEqual(['Title mentions Mercy']);
    // The location names another hospital, and still adds its reason after the title's instead of
    // replacing it.
    expect(verdict('Mercy', { location: 'Hillcrest' }).reasons).toEqual([
      'Title mentions Mercy',
      'Location matches Hillcrest',
    ]);
  });
});

it('hears the user’s own words, and in notes beside them only those of shifts', () => {
  const notes = (description: string) => isOffered({ title: 'Lakeview', description });
  // "ED" is enough as a title, but not within a description.
  expect(['Shift with Lee', 'locum', 'see the ED'].map(notes)).toEqual([true, true, false]);
  const { rules } = detectionContext();
  // The words are added to the default ones. The second is a name with "working", a pattern that
  // the table above rejects when the user hasn't entered it.
  const includeKeywords = [...rules.includeKeywords, 'anesthesia', 'Jamie working'];
  const own = detectionContext({ rules: { ...rules, includeKeywords } });
  for (const texts of [{ description: 'Anesthesia' }, { title: 'Jamie working' }]) {
    const event = allDayEvent('2026-03-04', '2026-03-05', texts);
    expect(classifyEvent(event, own).isCandidate).toBe(true);
  }
});
