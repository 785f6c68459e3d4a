/*
 * Checks how starts, ends and stored whole-day dates become the days on which a shift or an event
 * falls. The expected values hold only where the local zone is Chicago's, because the functions
 * read midnights and dates on the local clock. The first tests cover all-day ranges and dates
 * recovered from old midnights. The later ones build on these and compare times, then follow one
 * subject through its calendar, owning and touched days.
 */
import { expect, test } from 'vitest';
import {
  allDayDayCount,
  allDayLastDate,
  allDayLocalInstants,
  allDayRange,
  eventDateRange,
  eventTimeOf,
  sameEventTime,
  shiftCalendarDays,
  shiftEndDayOffset,
  shiftOwningDay,
  shiftTouchedDays,
  withAllDayDates,
  type DaySubject,
} from './shift-days';

/** Local times of Chicago in winter. */
const at = (date: string, time: string) => `${date}T${time}:00-06:00`;
const shift = (from: [string, string], to: [string, string]): DaySubject => ({
  start: at(...from),
  end: at(...to),
});

// An end that is absent, no date, or not after the start falls back to one day; only 8 March,
// three days on, is kept.
test.each([
  ['2025-03-05', undefined, '2025-03-06'],
  ['2025-03-05', '2025-03-05', '2025-03-06'],
  ['2025-03-05', '2025-03-01', '2025-03-06'],
  ['2025-03-05', '2025-03-32', '2025-03-06'],
  ['2025-03-05', '2025-03-08', '2025-03-08'],
])('an all-day event from %s to %s ends before %s', (startDate, end, endDateExclusive) => {
  expect(allDayRange(startDate, end)).toEqual({ startDate, endDateExclusive });
});

test('an all-day range has days, a last date and local midnights', () => {
  const range = { startDate: '2025-03-08', endDateExclusive: '2025-03-11' };
  // The end is exclusive, so 8 to 11 March counts 11 - 8 = 3 days and the last one is the 10th.
  expect(allDayDayCount(range)).toBe(3);
  expect(allDayLastDate(range)).toBe('2025-03-10');
  // The clocks change in between.
  expect(allDayLocalInstants(range)).toEqual({
    start: '2025-03-08T06:00:00.000Z',
    end: '2025-03-11T05:00:00.000Z',
  });
  expect(allDayRange('2025-02-30')).toBeUndefined();
  expect(allDayRange('9999-12-31')).toBeUndefined();
});

test('an old all-day event gets its dates back, also when it was stored in another zone', () => {
  // Midnight in New York is 23:00 of the day before in Chicago. Twelve hours later it is 11:00 on
  // 5 March there, so the date comes out right.
  const inNewYork = {
    allDay: true,
    start: '2025-03-05T05:00:00.000Z',
    end: '2025-03-07T05:00:00.000Z',
  };
  const dates = { startDate: '2025-03-05', endDateExclusive: '2025-03-07' };
  expect(withAllDayDates(inNewYork)).toEqual({ ...inNewYork, dates });
  const unreadable = { ...inNewYork, start: '' };
  // No date comes from a start that can't be parsed, so the very same object must come back, not a
  // copy.
  expect(withAllDayDates(unreadable)).toBe(unreadable);
  // Without a range the event counts as timed, even though it says that it is all-day.
  expect(eventTimeOf(unreadable)).toEqual({ kind: 'timed', start: '', end: inNewYork.end });
});

test('events are at the same time when their instants or their dates are the same', () => {
  const timed = { allDay: false, start: '2025-03-05T06:00:00Z', end: '2025-03-06T06:00:00Z' };
  const elsewhere = {
    allDay: false,
    start: '2025-03-05T07:00:00+01:00',
    end: '2025-03-06T07:00:00+01:00',
  };
  expect(sameEventTime(timed, elsewhere)).toBe(true);
  expect(sameEventTime(timed, { ...timed, allDay: true })).toBe(false);
  // Both starts are noon on 5 March in Chicago after the half-day step, so the recovered dates
  // agree.
  expect(sameEventTime({ ...timed, allDay: true }, { ...elsewhere, allDay: true })).toBe(true);
  // An unreadable time parses to NaN, which equals nothing, so such an event doesn't even match
  // itself.
  expect(sameEventTime({ ...timed, end: '' }, { ...timed, end: '' })).toBe(false);
});

test('dates count only where the event does not say that it is timed', () => {
  const dates = { startDate: '2025-03-01', endDateExclusive: '2025-03-03' };
  // This has no allDay field at all, which lets the dates win over the hours; an explicit false
  // makes the hours count.
  const event = { ...shift(['2025-03-05', '07:00'], ['2025-03-05', '19:00']), dates };
  expect(eventDateRange({ ...event, allDay: false })).toEqual({
    from: '2025-03-05',
    to: '2025-03-05',
  });
  expect(eventDateRange(event)).toEqual({ from: '2025-03-01', to: '2025-03-02' });
  expect(shiftCalendarDays(event)).toEqual({ from: '2025-03-01', to: '2025-03-02' });
});

// Length decides the calendar days: 26 hours still stay on the first day, 28 spread over both. The
// touched days ignore length and follow the clock.
test.each<
  [name: string, subject: DaySubject, lastDay: string, lastTouched: string, offset: number]
>([
  ['a night', shift(['2025-03-05', '19:00'], ['2025-03-06', '07:00']), '05', '06', 1],
  ['a 24-hour call', shift(['2025-03-05', '08:00'], ['2025-03-06', '08:00']), '05', '06', 1],
  ['26 hours', shift(['2025-03-05', '07:00'], ['2025-03-06', '09:00']), '05', '06', 1],
  ['28 hours', shift(['2025-03-05', '07:00'], ['2025-03-06', '11:00']), '06', '06', 1],
  [
    'an evening until midnight',
    shift(['2025-03-05', '15:00'], ['2025-03-06', '00:00']),
    '05',
    '05',
    0,
  ],
  [
    'a shift that ends before it starts',
    shift(['2025-03-05', '07:00'], ['2025-03-03', '07:00']),
    '05',
    '03',
    0,
  ],
])('the days of %s', (_, subject, lastDay, lastTouched, offset) => {
  expect(shiftCalendarDays(subject)).toEqual({ from: '2025-03-05', to: `2025-03-${lastDay}` });
  expect(shiftOwningDay(subject)).toBe('2025-03-05');
  expect(shiftTouchedDays(subject)).toEqual({ from: '2025-03-05', to: `2025-03-${lastTouched}` });
  // The end is taken one millisecond early, so midnight on the 6th still counts as the 5th and
  // gives 0. An end two days before the start gives -2, which is raised to 0.
  expect(shiftEndDayOffset(subject.start, subject.end)).toBe(offset);
});

test('a shift keeps the days of its all-day event until the user sets its times', () => {
  // The source dates differ from the timestamps on purpose, so the result shows which were used.
  // An edited title leaves the source dates in charge.
  const accepted: DaySubject = {
    ...shift(['2025-03-05', '00:00'], ['2025-03-08', '00:00']),
    sourceDates: { startDate: '2025-03-04', endDateExclusive: '2025-03-07' },
    userEditedFields: ['title'],
  };
  const days = { from: '2025-03-04', to: '2025-03-06' };
  expect(shiftCalendarDays(accepted)).toEqual(days);
  expect(shiftTouchedDays(accepted)).toEqual(days);
  // Once the end is edited the timestamps count, and the owning day moves from the 4th to the 5th.
  expect(shiftOwningDay({ ...accepted, userEditedFields: ['end'] })).toBe('2025-03-05');
});
