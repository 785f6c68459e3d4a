import { addDays } from '../dates/calendar-days';
import { HOUR_MS } from '../dates/durations';
import { dateKeyToDate } from '../dates/local-dates';
import { stateFromLocation } from '../places/locations';
import type { UsState } from '../places/us-states';
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import { offerDays, type Offer } from '../records/offer';
import type { Shift } from '../records/shift';
import { foldText } from '../text/fold-text';
import type { DateKey } from '../values/date-key';
import { toTimestamp } from '../values/timestamp';

export const OFFER_DRAFT_SHIFT_NOTE =
  'Draft from an accepted offer: confirm the date and time.';

/** The records that accepting an offer makes. */
export type OfferAcceptance = {
  /** The stored hospital that is the offer's facility; without one, `hospital` is new. */
  hospitalId?: string;
  hospital: Pick<Hospital, 'name' | 'agency' | 'location' | 'state'>;
  assignment: Pick<Assignment, 'title' | 'startDate' | 'endDate' | 'status' | 'pay' | 'notes'>;
  shifts: Pick<Shift, 'title' | 'start' | 'end' | 'source' | 'notes' | 'location'>[];
};

export function offerAcceptance(offer: Offer, hospitals: readonly Hospital[]): OfferAcceptance {
  const { facility, agency, location, notes, startDate, endDate, rateCents, unit } = offer;
  const state = offerState(offer);
  const name = comparableName(facility);
  const known = hospitals.find((hospital) => comparableName(hospital.name) === name);
  return {
    ...(known && { hospitalId: known.id }),
    hospital: {
      name: facility,
      ...(agency && { agency }),
      ...(location && { location }),
      ...(state && { state }),
    },
    assignment: {
      title: `${facility} · ${monthAndDay(startDate)}–${monthAndDay(endDate)}`,
      startDate,
      endDate,
      status: 'active',
      pay: { rateCents, unit, ...(agency && { payer: agency }) },
      ...(notes && { notes }),
    },
    shifts: offerShiftDates(offer).map((date) => draftShift(offer, date)),
  };
}

/** Spreads the offer's shifts evenly over its days. */
export function offerShiftDates(
  offer: Pick<Offer, 'startDate' | 'endDate' | 'shiftCount'>,
): DateKey[] {
  const days = offerDays(offer);
  const count = Math.min(offer.shiftCount, days);
  return Array.from({ length: count }, (_, i) =>
    addDays(offer.startDate, Math.floor((i * days) / count)),
  );
}

function draftShift(offer: Offer, date: DateKey): OfferAcceptance['shifts'][number] {
  const start = dateKeyToDate(date);
  start.setHours(Number(offer.shiftStartTime.slice(0, 2)), Number(offer.shiftStartTime.slice(3)));
  return {
    title: offer.facility,
    start: toTimestamp(start),
    end: toTimestamp(new Date(start.getTime() + offer.shiftHours * HOUR_MS)),
    source: 'manual',
    notes: OFFER_DRAFT_SHIFT_NOTE,
    ...(offer.location && { location: offer.location }),
  };
}

function comparableName(name: string): string {
  return foldText(name.trim());
}

function monthAndDay(date: DateKey): string {
  return date.slice('YYYY-'.length);
}

export function offerState({
  state,
  location,
}: Pick<Offer, 'state' | 'location'>): UsState | undefined {
  return state ?? stateFromLocation(location);
}
