import { mirrorKeyOf } from '@/domain/calendar/calendar-mirror';
import { withoutCursors } from '@/domain/calendar/connection/listing-cursors';
import {
  leftCalendars,
  waitingFindings,
  withdrawFindings,
} from '@/domain/calendar/review/left-calendars';
import type { CalendarConnection } from '@/domain/records/calendar-connection';
import type { StoreState } from '../state';

/** A change of the connection: what waits for review of a calendar goes with it. */
export function withConnection(
  state: StoreState,
  calendar: CalendarConnection,
): Partial<StoreState> {
  const left = leftCalendars(state.calendar, calendar);
  if (left.size === 0) return { calendar };
  const waiting = waitingFindings(state, (place) => left.has(mirrorKeyOf(place)));
  return {
    ...withdrawFindings(state, waiting),
    // By its changes alone, no calendar would ever name those events again, nor copies of them.
    calendar: withoutCursors(calendar),
  };
}
