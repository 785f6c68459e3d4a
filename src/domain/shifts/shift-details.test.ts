/*
 * Checks what is said about a single shift: the calendar it came from, the lines of text that name
 * it, and the drives logged for it. The texts take their day from the owning day of the shift, so
 * a night is named by the date on which it starts.
 */
import { expect, test } from 'vitest';
import type { Trip } from '../records/trip';
import { shiftMileage, shiftProvenance } from './shift-details';
import { shiftLabelText, shiftTargetText } from './shift-labels';
import { allDayShiftOf, shiftOf } from './test-records';

const shift = shiftOf('s', '2026-03-02 07:00', '2026-03-02 19:30');

test('a shift says which calendar it came from', () => {
  const calendars = [
    { id: 'work', name: ' Work ' },
    { id: 'blank', name: ' ' },
  ];
  const fromCalendar = (calendarId?: string) =>
    shiftProvenance({ source: 'google', calendarId }, calendars);
  const calendar = { kind: 'calendar', provider: 'google' };
  // Only a name with text in it is passed on, trimmed. A blank name, an unknown id and no id leave
  // the field out, but the provider stays.
  expect(['work', 'blank', 'gone', undefined].map(fromCalendar)).toEqual([
    { ...calendar, calendarName: 'Work' },
    calendar,
    calendar,
    calendar,
  ]);
  // A manual source decides first, even if a calendar id is present.
  expect(shiftProvenance({ source: 'manual', calendarId: 'work' }, calendars).kind).toBe('manual');
});

test('a shift is named by its title, its hospital and its day', () => {
  const night = shiftOf('s', '2026-03-05 19:00', '2026-03-06 07:00', { title: 'ED night' });
  expect(shiftLabelText(night)).toBe('ED night · Mar 5');
  expect(shiftLabelText(night, 'Mercy')).toBe('ED night · Mercy · Mar 5');
  // The title equals the hospital's name, and the parts pass through a Set, so it appears once.
  expect(shiftLabelText({ ...night, title: 'Mercy' }, 'Mercy')).toBe('Mercy · Mar 5');
  expect(shiftTargetText(night, ' Mercy ')).toBe('For\u00a0Mar\u00a05 · Mercy');
  // A blank place counts as none, and the title stands in for it.
  expect(shiftTargetText(night, ' ')).toBe('For\u00a0Mar\u00a05 · ED night');
  // Midnight in New York is still the day before in Chicago.
  const allDay = allDayShiftOf('s', ['2026-03-05', '2026-03-06'], '-05:00');
  expect(shiftLabelText(allDay)).toBe('ED shift · Mar 5');
});

test('the drives of a shift are listed in order, without deleted ones', () => {
  const trip = (id: string, fields: Partial<Trip> = {}): Trip => ({
    id,
    createdAt: shift.createdAt,
    updatedAt: shift.updatedAt,
    date: '2026-03-02',
    from: 'Home',
    to: 'Alder',
    miles: 10,
    roundTrip: false,
    purpose: 'Shift',
    shiftId: 's',
    ...fields,
  });
  // The order is mixed so that sorting shows: the date comes first, which puts 'before' ahead,
  // then the id, which puts 'a' before 'b'.
  const trips = [
    trip('b'),
    trip('gone', { deletedAt: shift.createdAt }),
    trip('other', { shiftId: 'other' }),
    trip('a'),
    trip('before', { date: '2026-03-01' }),
  ];
  const mileage = shiftMileage(trips, 's');
  expect(mileage.trips.map(({ id }) => id)).toEqual(['before', 'a', 'b']);
  // Three drives of 10 miles make 30. The deleted drive and that of another shift would have made
  // it 50.
  expect(mileage.totals).toMatchObject({ trips: 3, miles: 30, deductionCents: 2175 });
});
