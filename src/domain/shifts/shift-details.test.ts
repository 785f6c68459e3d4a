import { expect, test } from 'vitest';
import type { Trip } from '../records/trip';
import { shiftMileage, shiftPayEstimate, shiftProvenance } from './shift-details';
import { shiftLabelText, shiftTargetText } from './shift-labels';
import { allDayShiftOf, assignmentOf, hospitalOf, shiftOf } from './test-records';

const shift = shiftOf('s', '2026-03-02 07:00', '2026-03-02 19:30');

test('a shift says which calendar it came from', () => {
  const calendars = [
    { id: 'work', name: ' Work ' },
    { id: 'blank', name: ' ' },
  ];
  const fromCalendar = (calendarId?: string) =>
    shiftProvenance({ source: 'google', calendarId }, calendars);
  const calendar = { kind: 'calendar', provider: 'google' };
  expect(['work', 'blank', 'gone', undefined].map(fromCalendar)).toEqual([
    { ...calendar, calendarName: 'Work' },
    calendar,
    calendar,
    calendar,
  ]);
  expect(shiftProvenance({ source: 'manual', calendarId: 'work' }, calendars).kind).toBe('manual');
});

test('a shift is named by its title, its hospital and its day', () => {
  const night = shiftOf('s', '2026-03-05 19:00', '2026-03-06 07:00', { title: 'ED night' });
  expect(shiftLabelText(night)).toBe('ED night · Mar 5');
  expect(shiftLabelText(night, 'Mercy')).toBe('ED night · Mercy · Mar 5');
  expect(shiftLabelText({ ...night, title: 'Mercy' }, 'Mercy')).toBe('Mercy · Mar 5');
  expect(shiftTargetText(night, ' Mercy ')).toBe('For\u00a0Mar\u00a05 · Mercy');
  expect(shiftTargetText(night, ' ')).toBe('For\u00a0Mar\u00a05 · ED night');
  // Midnight in New York is still the day before in Chicago.
  const allDay = allDayShiftOf('s', ['2026-03-05', '2026-03-06'], '-05:00');
  expect(shiftLabelText(allDay)).toBe('ED shift · Mar 5');
});

test('an estimate says what it is made of, or what it lacks', () => {
  const hospitals = [hospitalOf('alder', { pay: { rateCents: 15_000, unit: 'hour' } })];
  const free = { rateCents: 0, unit: 'hour' } as const;
  const assignments = [
    assignmentOf('rated', { pay: free }),
    assignmentOf('unrated', { pay: free, hospitalId: 'birch' }),
  ];
  const estimate = (assignmentId?: string) =>
    shiftPayEstimate({ ...shift, assignmentId }, assignments, hospitals);
  expect(['rated', 'unrated', 'gone', undefined].map(estimate)).toEqual([
    { kind: 'priced', cents: 187_500, basis: '12.5 h × $150.00/hr' },
    { kind: 'unpriced', assignmentId: 'unrated' },
    { kind: 'unassigned' },
    { kind: 'unassigned' },
  ]);
  const allDay = allDayShiftOf('s', ['2026-03-02', '2026-03-03'], '-06:00');
  const hourly = { ...allDay, assignmentId: 'rated' };
  expect(shiftPayEstimate(hourly, assignments, hospitals)).toEqual({ kind: 'no_hours' });
  const weekend = {
    ...allDayShiftOf('s', ['2026-03-06', '2026-03-09'], '-06:00'),
    assignmentId: 'rated',
  };
  expect(shiftPayEstimate(weekend, assignments, hospitals)).toEqual({ kind: 'no_hours', days: 3 });
});

test('a shift on call that is paid as work says so', () => {
  const perHour = { rateCents: 15_000, unit: 'hour' } as const;
  const assignments = [
    assignmentOf('work', { pay: perHour }),
    assignmentOf('call', { pay: { ...perHour, callRateCents: 5_000 } }),
    assignmentOf('unrated', { pay: { ...perHour, rateCents: 0 } }),
  ];
  const call = { ...shiftOf('s', '2026-03-02 07:00', '2026-03-02 19:00'), type: 'call' } as const;
  const saysSo = (assignmentId: string, type?: 'call') => {
    const estimate = shiftPayEstimate({ ...call, type, assignmentId }, assignments, []);
    return 'callAsWork' in estimate;
  };
  expect(saysSo('work', 'call')).toBe(true);
  expect([saysSo('work'), saysSo('call', 'call'), saysSo('unrated', 'call')]).not.toContain(true);
});

test('a day is paid as one by the hospital’s clock, also where the phone’s changes otherwise', () => {
  // In Chicago it lasts from 8 AM to 9 AM.
  const hospitals = [hospitalOf('alder', { location: 'Phoenix, AZ' })];
  const pay = { rateCents: 240_000, unit: 'day' } as const;
  const assignments = [assignmentOf('daily', { pay })];
  const [start, end] = ['2026-03-07T14:00:00.000Z', '2026-03-08T14:00:00.000Z'];
  const day = { start, end, assignmentId: 'daily' };
  const estimate = shiftPayEstimate(day, assignments, hospitals);
  expect(estimate).toMatchObject({ cents: 240_000, basis: '1 day × $2,400.00/day' });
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
  const trips = [
    trip('b'),
    trip('gone', { deletedAt: shift.createdAt }),
    trip('other', { shiftId: 'other' }),
    trip('a'),
    trip('before', { date: '2026-03-01' }),
  ];
  const mileage = shiftMileage(trips, 's');
  expect(mileage.trips.map(({ id }) => id)).toEqual(['before', 'a', 'b']);
  expect(mileage.totals).toMatchObject({ trips: 3, miles: 30, deductionCents: 2175 });
});
