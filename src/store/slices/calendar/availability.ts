/*
 * Keeps the user's days off and the travel buffer in the store. Days off go through the shared
 * record helpers, while the buffer is a plain number that changes only when its schema accepts the
 * new one.
 */
import {
  DEFAULT_TRAVEL_BUFFER_HOURS,
  TravelBufferHoursSchema,
  type TimeOff,
} from '@/domain/records/time-off';
import type { Id } from '@/domain/values/id';
import { stamp, upsert, without, type RecordInput } from '../../edits/records';
import type { CreateSlice } from '../../slice';

export type AvailabilitySlice = {
  /** Days on which the user can't work. */
  timeOff: TimeOff[];
  travelBufferHours: number;
  saveTimeOff(input: RecordInput<TimeOff>): Id;
  deleteTimeOff(timeOffId: Id): void;
  /** Ignores a number that can't be a buffer. */
  setTravelBufferHours(hours: number): void;
};

export const createAvailabilitySlice: CreateSlice<AvailabilitySlice> = (set, get) => ({
  timeOff: [],
  travelBufferHours: DEFAULT_TRAVEL_BUFFER_HOURS,

  saveTimeOff(input) {
    const { timeOff } = get();
    // Stamped against the stored block of the same id, so that saving again keeps its `createdAt`.
    const block = stamp(
      input,
      timeOff.find(({ id }) => id === input.id),
      'off',
    );
    set({ timeOff: upsert(timeOff, block) });
    return block.id;
  },

  deleteTimeOff: (timeOffId) => set(({ timeOff }) => ({ timeOff: without(timeOff, timeOffId) })),

  setTravelBufferHours(hours) {
    const travelBufferHours = TravelBufferHoursSchema.safeParse(hours).data;
    // Compared with `undefined`, since 0 is a valid buffer and falsy.
    if (travelBufferHours !== undefined) set({ travelBufferHours });
  },
});
