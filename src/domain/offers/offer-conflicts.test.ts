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
const context: BookingContext = {
  shifts,
  timeOff: [],
  assignments: [assignmentOf('block')],
  hospitals: [],
  travelBufferHours: 12,
};
const labels = (fields: Parameters<typeof offerOf>[0]) =>
  offerConflicts(offerOf(fields), context).map((conflict) =>
    datedConflictLabel(conflict).replaceAll('\u00a0', ' '),
  );

test('an offer collides with what is booked on any of its days, or too near in another city', () => {
  const travel = 'Only 5 h from “ED shift” in another city (buffer 12 h) · Mar 2';
  const overlap = 'Overlaps “ED shift” · Mar 10';
  expect(labels({ location: 'Austin', state: 'TX' })).toEqual([travel, overlap]);
  expect(labels({})).toEqual([overlap]);
});

test('an accepted offer never collides with its own shifts', () => {
  expect(labels({ status: 'accepted', assignmentId: 'block' })).toEqual([]);
});
