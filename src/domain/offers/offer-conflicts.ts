import { hospitalPlace } from '../places/city-and-state';
import type { Hospital } from '../records/hospital';
import type { Offer, OfferInput } from '../records/offer';
import {
  bookingConflicts,
  type BookingConflict,
  type BookingContext,
  type BookingSpan,
} from '../shifts/booking-conflicts';
import { compareText } from '../text/compare-text';
import type { DateKey } from '../values/date-key';
import { remembered } from '../values/remembered';
import { offeredShiftTimes, offerShifts, offerTimeZone } from './offer-acceptance';

/**
 * From the first shift that an offer may have to the end of the last: on which of its days they will
 * be is not known yet.
 */
export function offerBookingSpan(offer: OfferInput, hospitals: readonly Hospital[]): BookingSpan {
  const { startDate, endDate, location } = offer;
  const { city, state } = hospitalPlace(offer);
  // The state may stand in a field of its own, without which "Austin" names no place.
  const place = city && state ? `${city}, ${state}` : location;
  const zone = offerTimeZone(offer, hospitals);
  const shiftTimes = (date: DateKey) => offeredShiftTimes(offer, date, zone);
  return {
    start: shiftTimes(startDate).start,
    end: shiftTimes(endDate).end,
    ...(place && { location: place }),
  };
}

/** What the offer collides with, day by day. The shifts that came of it are no conflict. */
export function offerConflicts(
  offer: OfferInput & Pick<Offer, 'assignmentId'>,
  context: BookingContext,
): BookingConflict[] {
  const own = offerShifts(offer, context).map(({ id }) => id);
  const others = own.length > 0 ? contextsWithout(context)(own) : context;
  return bookingConflicts(offerBookingSpan(offer, context.hospitals), others).sort((a, b) =>
    compareText(dayOf(a), dayOf(b)),
  );
}

/** Days off come first: they are few, and may last longer. */
function dayOf(conflict: BookingConflict): string {
  return conflict.kind === 'time_off' ? '' : conflict.day;
}

/** Hands out the same context for the same shifts: what is worked out from it is then kept too. */
const contextsWithout = remembered((context: BookingContext) => {
  const made = new Map<string, BookingContext>();
  return (shiftIds: readonly string[]): BookingContext => {
    const key = shiftIds.join('\n');
    const earlier = made.get(key);
    if (earlier) return earlier;
    const left = new Set(shiftIds);
    const others = { ...context, shifts: context.shifts.filter(({ id }) => !left.has(id)) };
    made.set(key, others);
    return others;
  };
});
