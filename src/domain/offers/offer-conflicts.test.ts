/*
 * Books three day shifts around and inside an offer that runs from March 3 to 16, and reads the
 * conflicts back as the dated labels that a user sees. What varies is the place, the starting hour
 * and whether the offer was accepted.
 */
import { expect, test } from 'vitest';
import { datedConflictLabel, type BookingContext } from '../shifts/booking-conflicts';
import { assignmentOf, shiftOf } from '../shifts/test-records';
import { offerConflicts } from './offer-conflicts';
import { offerOf } from './test-records';

const shifts = [
  shiftOf('within', '2025-03-10 07:00', '2025-03-10 19:00', { assignmentId: 'block' }),
  shiftOf('before', '2025-03-02 07:00', '2025-03-02 19:00', { location: 'Dallas, TX' }),
  shiftOf('after', '2025-03-17 07:00', '2025-03-17 19:00', { location: 'Austin, TX' }),
];
/** More than the 12 hours between two day shifts. */
const context: BookingContext = {
  shifts,
  timeOff: [],
  assignments: [assignmentOf('block')],
  hospitals: [],
  travelBufferHours: 13,
};
const labels = (fields: Parameters<typeof offerOf>[0], booked = context) =>
  offerConflicts(offerOf(fields), booked).map((conflict) =>
    datedConflictLabel(conflict).replaceAll('\u00a0', ' '),
  );

test('an offer collides with what is booked on any of its days, or too near in another city', () => {
  const travel = 'Only 12 h from “ED shift” in another city (buffer 13 h) · Mar 2';
  const overlap = 'Overlaps “ED shift” · Mar 10';
  // The shift before ends at 19:00 on March 2, 12 hours ahead of the offer's first start at 07:00.
  // The one after is as near, but also in Austin, so it needs no travel.
  expect(labels({ location: 'Austin', state: 'TX' })).toEqual([travel, overlap]);
  expect(labels({})).toEqual([overlap]);
});

test('the offer lasts from its first shift to the end of its last, by the hospital’s clock', () => {
  const nights = { location: 'Boston, MA', shiftStartTime: '19:00' };
  // 19:00 in Boston is 18:00 in Chicago, hence 23 hours after the shift of March 2, not 24.
  const before = 'Only 23 h from “ED shift” in another city (buffer 24 h) · Mar 2';
  const overlap = 'Overlaps “ED shift” · Mar 10';
  // The last night ends at 6 AM in Chicago.
  const after = 'Only 1 h from “ED shift” in another city (buffer 24 h) · Mar 17';
  expect(labels(nights, { ...context, travelBufferHours: 24 })).toEqual([before, overlap, after]);
});

test('an accepted offer never collides with its own shifts', () => {
  // The shift of March 10 belongs to this assignment, so it is left out before conflicts are
  // sought.
  expect(labels({ status: 'accepted', assignmentId: 'block' })).toEqual([]);
});
