import { admitsMore, withoutCursors } from '@/domain/calendar/connection/listing-cursors';
import type { StoreState } from '../state';

/** A change of what the user wants as shifts: events turned down before are asked for again. */
export function withFullListing(
  state: StoreState,
  change: Partial<StoreState>,
): Partial<StoreState> {
  if (!admitsMore(state, { ...state, ...change })) return change;
  return { ...change, calendar: withoutCursors(state.calendar) };
}
