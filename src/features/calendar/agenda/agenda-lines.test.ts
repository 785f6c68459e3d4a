/*
 * Checks under which days the agenda lists shifts that run over midnight or several days, in each
 * of its three views. Lines are compared by their keys, which show kind, day and order at once.
 */
import { expect, test } from 'vitest';
import { deriveCalendarEntries } from '@/domain/shifts/calendar-entries';
import { allDayShiftOf, shiftOf } from '@/domain/shifts/test-records';
import { agendaLineKey, agendaLines } from './agenda-lines';

const SUNDAY = 0;

/**
 * The end of an all-day shift is exclusive: the weekend's last day is 1 March, and the call's is
 * the 5th.
 */
const entries = deriveCalendarEntries({
  shifts: [
    allDayShiftOf('weekend', ['2026-02-27', '2026-03-02'], '-06:00'),
    allDayShiftOf('call', ['2026-03-03', '2026-03-06'], '-06:00'),
    shiftOf('night', '2026-03-04 19:00', '2026-03-05 07:00'),
  ],
  candidates: [],
});

const keys = (view: 'day' | 'week' | 'month', day: string) =>
  agendaLines(view, entries, day, SUNDAY).map(agendaLineKey);

test('the days of a longer shift are worked, wherever it is listed', () => {
  expect(keys('week', '2026-03-04')).toEqual([
    'day:2026-03-01',
    'weekend',
    'free:2026-03-02',
    'day:2026-03-03',
    'call',
    'day:2026-03-04',
    'night',
    // Thursday is still on call.
    'free:2026-03-06',
  ]);
  // The night shift ends that morning but belongs to the 4th.
  expect(keys('day', '2026-03-05')).toEqual(['call']);
  expect(keys('day', '2026-03-06')).toEqual([]);
  // The weekend began in February, so the month lists it under its first day.
  expect(keys('month', '2026-03-20')).toEqual([
    'day:2026-03-01',
    'weekend',
    'day:2026-03-03',
    'call',
    'day:2026-03-04',
    'night',
  ]);
});
