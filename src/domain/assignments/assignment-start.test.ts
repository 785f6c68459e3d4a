/*
 * Checks what a new assignment starts with when it is made for one shift: its first day, the last
 * day it should reach, and a stored or a new hospital. The days follow the hospital's clock and
 * the later shifts of the same work. The hospital comes from the shift itself, from an earlier
 * shift like it, or from its texts.
 */
import { expect, test } from 'vitest';
import type { Shift } from '../records/shift';
import { assignmentOf, hospitalOf, shiftOf } from '../shifts/test-records';
import { startForShift } from './assignment-start';

const location = 'Mercy General, Duluth, MN';
const night = (date: string, fields: Partial<Shift> = {}) =>
  shiftOf(date, `${date} 19:00`, `${date} 23:00`, { title: 'ED night', location, ...fields });
const first = night('2026-03-07');

const mercy = hospitalOf('mercy', { name: 'Mercy General' });
const pine = hospitalOf('pine', { name: 'Pine Ridge Hospital', timeZone: 'America/Los_Angeles' });
const march = assignmentOf('march', { hospitalId: 'mercy' });
const hospitals = [mercy, pine];

test('an assignment reaches to the last shift like its own in that month that has none', () => {
  // 03-01 lies before the start and 04-04 beyond the reach, so the shift's own day is left as the
  // last.
  const lastDay = (shift: Shift, ...others: Shift[]) =>
    startForShift(shift, { assignments: [], hospitals, shifts: [shift, ...others] }).lastShiftDay;
  expect(lastDay(first, night('2026-03-01'), night('2026-04-04'))).toBe('2026-03-07');
  // Case and double spaces don't make it other work. The later day comes first in the array, so
  // the result can't rest on the order.
  const like = night('2026-03-21', { title: 'ED  Night' });
  expect(lastDay(first, like, night('2026-03-14'))).toBe('2026-03-21');
  // Each differs in one respect that rules it out: title, place, an assignment of its own,
  // deletion, or cancellation.
  const others: Partial<Shift>[] = [
    { title: 'Clinic' },
    { location: 'St. Luke’s, Duluth, MN' },
    { assignmentId: 'march' },
    { deletedAt: first.createdAt },
    { sourceState: 'cancelled' },
  ];
  expect(lastDay(first, ...others.map((fields) => night('2026-03-28', fields)))).toBe('2026-03-07');
  const elsewhere = night('2026-03-28', { hospitalId: 'pine' });
  // Title and place are the same here; two known hospitals set them apart, which takes an id on
  // both shifts.
  expect(lastDay({ ...first, hospitalId: 'mercy' }, elsewhere)).toBe('2026-03-07');
});

test('its days are those of the hospital, wherever the phone is', () => {
  // 06:30 UTC on 03-08 is 22:30 on 03-07 in Los Angeles, the zone of this hospital.
  const late = { ...first, start: '2026-03-08T06:30:00Z', end: '2026-03-08T14:00:00Z' };
  const shift = { ...late, hospitalId: 'pine' };
  const start = (asked?: string) =>
    startForShift(shift, { assignments: [], hospitals, shifts: [shift] }, asked);
  // The phone's day is that of a caller who knows no hospital.
  for (const asked of [undefined, '2026-03-08', '2026-03-07']) {
    expect(start(asked).startDate).toBe('2026-03-07');
  }
  // In its editor, a shift may be about to move.
  expect(start('2026-03-20')).toMatchObject({
    startDate: '2026-03-20',
    lastShiftDay: '2026-03-20',
  });
});

/**
 * Neither has a location, so title and hospital id are all that later shifts can be matched by.
 */
const there = night('2026-02-07', { title: 'MG 7p-7a', location: undefined, hospitalId: 'mercy' });
const eve = night('2026-02-08', { title: 'UC eve', location: undefined, hospitalId: 'pine' });

// In an assignment, a shift's texts go before its stored hospital: "St. Luke" overrules "mercy".
// "Night shift" names no house, so its own hospital is tried first and "pine" stays.
test.each<[string, Partial<Shift>, string | undefined]>([
  ['that says nothing starts at the first hospital', { title: 'Night shift' }, 'mercy'],
  ['that is known to be somewhere starts there', { title: 'MG 7p-7a', hospitalId: 'pine' }, 'pine'],
  ['like an earlier one starts where that was', { title: 'UC eve' }, 'pine'],
  ['that names another house starts a new hospital', { title: 'St. Luke 7a-7p' }, undefined],
  [
    'that another assignment has taken in by mistake starts a new hospital',
    { title: 'St. Luke 7a-7p', hospitalId: 'mercy', assignmentId: 'march' },
    undefined,
  ],
  [
    'that leaves an assignment stays at its hospital',
    { title: 'Night shift', hospitalId: 'pine', assignmentId: 'march' },
    'pine',
  ],
])('a new assignment for a shift %s', (_what, fields, hospitalId) => {
  const shift = { ...first, location: undefined, ...fields };
  const records = { assignments: [march], hospitals, shifts: [there, eve, shift] };
  const start = startForShift(shift, records);
  expect([start.hospitalId, start.newHospital]).toEqual([hospitalId, hospitalId ? undefined : {}]);
});

test('the name of a hospital is open to be typed over only before its first assignment', () => {
  const shift = { ...first, hospitalId: 'mercy' };
  // The stored hospital has no town of its own, so the shift's location gives it, without the name
  // in front. One assignment there is enough to hold it back.
  const placeWith = (assignments = [march]) =>
    startForShift(shift, { assignments, hospitals, shifts: [shift] }).hospitalPlace;
  expect(placeWith([])).toEqual({ location: 'Duluth, MN' });
  expect(placeWith()).toBeUndefined();
});
