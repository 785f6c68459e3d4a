/*
 * Builds the text that asks whether to accept an offer: first what will be created, then, after a
 * blank line, the bookings it collides with.
 */
import type { Offer } from '@/domain/records/offer';
import { datedConflictLabel, type BookingConflict } from '@/domain/shifts/booking-conflicts';
import { joinAnd, plural } from '@/domain/text/phrases';

/** How many conflicts the question names. */
const NAMED = 3;

/** Says what comes of accepting an offer, and what that collides with. */
export function acceptQuestion(
  { facility }: Offer,
  { drafts, planned }: { drafts: number; planned: number },
  conflicts: readonly BookingConflict[],
): string {
  // A count of zero leaves its phrase out, so the sentence doesn't speak of 0 shifts.
  const shifts = [
    ...(planned > 0 ? [`the ${plural(planned, 'shift')} already planned there`] : []),
    ...(drafts > 0 ? [`${plural(drafts, 'draft shift')} spread over the dates`] : []),
  ];
  // Starts with a space because it is appended directly to the full stop of the outcome.
  const adjust = drafts > 0 ? ' Adjust them once you have the schedule.' : '';
  const outcome = `Creates an assignment at ${facility} with ${joinAnd(shifts)}.${adjust}`;
  if (conflicts.length === 0) return outcome;
  const named = conflicts.slice(0, NAMED).map(datedConflictLabel).join('; ');
  // Five conflicts give three names "and 2 more". With three or fewer this is zero or negative,
  // and the addition is left out.
  const others = conflicts.length - NAMED;
  return `${outcome}\n\nHeads up: ${named}${others > 0 ? ` and ${others} more` : ''}.`;
}
