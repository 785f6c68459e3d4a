/*
 * Keeps the mileage log, where a trip is saved or deleted by its id.
 */
import type { Trip } from '@/domain/records/trip';
import type { Id } from '@/domain/values/id';
import { stamp, upsert, without, type RecordInput } from '../edits/records';
import type { CreateSlice } from '../slice';

export type MileageSlice = {
  trips: Trip[];
  saveTrip(input: RecordInput<Trip>): Id;
  deleteTrip(tripId: Id): void;
};

export const createMileageSlice: CreateSlice<MileageSlice> = (set, get) => ({
  trips: [],

  saveTrip(input) {
    const { trips } = get();
    // A match makes this an edit of that trip; otherwise stamp gets undefined. The id returned is
    // read from the stamped trip.
    const trip = stamp(
      input,
      trips.find(({ id }) => id === input.id),
      'trip',
    );
    set({ trips: upsert(trips, trip) });
    return trip.id;
  },

  deleteTrip: (tripId) => set(({ trips }) => ({ trips: without(trips, tripId) })),
});
