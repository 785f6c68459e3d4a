/*
 * Supplies the first values for time off and the travel buffer; it has no actions of its own.
 */
import { DEFAULT_TRAVEL_BUFFER_HOURS, type TimeOff } from '@/domain';
import type { CreateSlice } from './slice';

export type AvailabilitySlice = {
  timeOff: TimeOff[];
  travelBufferHours: number;
};

export const createAvailabilitySlice: CreateSlice<AvailabilitySlice> = () => ({
  timeOff: [],
  travelBufferHours: DEFAULT_TRAVEL_BUFFER_HOURS,
});
