/*
 * Checks how events in review are matched to an assignment, on plain records instead of the store.
 * One test counts the events that are over and not yet among the shifts, just before and just at
 * the end of one of them. The other places the same event twice with different shifts, to show
 * that a hospital guessed earlier is weighed again against the present records.
 */
import { expect, test } from 'vitest';
import type { CandidateShift } from '@/domain/records/candidate-shift';
import type { Shift } from '@/domain/records/shift';
import {
  assignmentOf,
  candidateOf,
  hospitalOf,
  local,
  shiftOf,
} from '@/domain/shifts/test-records';
import { countUnaccepted, placedCandidate } from './placed-candidates';

const hospitals = [hospitalOf('mercy', { name: 'Mercy' }), hospitalOf('cedar', { name: 'Cedar' })];
const job = assignmentOf('job', {
  hospitalId: 'mercy',
  startDate: '2026-03-02',
  endDate: '2026-03-13',
});

/**
 * The empty `inference` leaves the placing to the records. `fields` comes last, so a test can put
 * in a status or a guess.
 */
function eventOn(day: string, title = 'Mercy ED shift', fields: Partial<CandidateShift> = {}) {
  const found = candidateOf(`${title} ${day}`, `${day} 07:00`, `${day} 19:00`, { title });
  return { ...found, inference: {}, ...fields };
}

test('the events in review that look like shifts of an assignment are counted once over', () => {
  const candidates = [
    eventOn('2026-03-03'),
    eventOn('2026-03-04'),
    eventOn('2026-03-05', undefined, { status: 'ignored' }),
    eventOn('2026-03-06', 'Cedar ED shift'),
    eventOn('2026-03-20'),
    // Another calendar tells of a shift that is there.
    eventOn('2026-03-09'),
    eventOn('2026-03-12'),
    // The user entered it before its calendar was connected.
    eventOn('2026-03-10'),
  ];
  const there = shiftOf('there', '2026-03-09 07:00', '2026-03-09 19:00', {
    title: 'Mercy ED shift',
    source: 'google',
    assignmentId: 'job',
    hospitalId: 'mercy',
  });
  const entered = shiftOf('entered', '2026-03-10 07:00', '2026-03-10 19:00', {
    title: 'ED',
    assignmentId: 'job',
    hospitalId: 'mercy',
  });
  const records = { candidates, hospitals, assignments: [job], shifts: [there, entered] };
  // The 3rd and 4th count. The 9th and 10th are among the shifts, and the 20th lies past the 14th,
  // the last day looked at. The 12th joins at 19:00 sharp, as an end equal to `now` is over.
  expect(countUnaccepted(job, records, local('2026-03-12 18:59'))).toBe(2);
  expect(countUnaccepted(job, records, local('2026-03-12 19:00'))).toBe(3);
  // The events are proposed for `job`, so another id gets none of them, even with the same
  // hospital and dates.
  expect(countUnaccepted({ ...job, id: 'other' }, records, local('2026-03-14 08:00'))).toBe(0);
});

test('a guess from when an event was found goes once shifts like it are at another hospital', () => {
  const cedar = { value: 'cedar', confidence: 0.5, reason: '', needsReview: true };
  const event = eventOn('2026-03-20', 'Nights', { inference: { hospitalId: cedar } });
  const only = { ...job, hospitalId: 'cedar', endDate: '2026-03-31' };
  const place = (...shifts: Shift[]) =>
    placedCandidate({ hospitals, assignments: [only], shifts }, event).inference?.hospitalId?.value;
  const worked = (title: string, hospitalId: string) =>
    shiftOf(title, '2026-03-02 07:00', '2026-03-02 19:00', { title, hospitalId });
  expect(place()).toBe('cedar');
  // The guess is dropped, not turned into `mercy`.
  expect(place(worked('Nights', 'mercy'), worked('Clinic', 'cedar'))).toBeUndefined();
});
