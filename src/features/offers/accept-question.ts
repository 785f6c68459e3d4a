import type { Offer } from '@/domain/records/offer';
import { bookingConflictLabel, type BookingConflict } from '@/domain/shifts/booking-conflicts';
import { plural } from '@/domain/text/phrases';

/** How many conflicts the question names. */
const NAMED = 3;

/** Says what comes of accepting an offer, and what that collides with. */
export function acceptQuestion(
  { facility }: Offer,
  shifts: number,
  conflicts: readonly BookingConflict[],
): string {
  const outcome = `Creates an assignment at ${facility} with ${plural(shifts, 'draft shift')} spread over the dates. Adjust them once you have the schedule.`;
  if (conflicts.length === 0) return outcome;
  const named = conflicts.slice(0, NAMED).map(bookingConflictLabel).join('; ');
  const others = conflicts.length - NAMED;
  return `${outcome}\n\nHeads up: ${named}${others > 0 ? ` and ${others} more` : ''}.`;
}
