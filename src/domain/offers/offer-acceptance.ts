import { shiftsToAutoAttach } from '../assignments/assignment-shifts';
import { addDays } from '../dates/calendar-days';
import { HOUR_MS } from '../dates/durations';
import { instantInZone } from '../dates/zone-times';
import { differentPlaces, hospitalPlace } from '../places/city-and-state';
import { hospitalTimeZone } from '../places/hospital-time-zones';
import type { TimeZone } from '../places/time-zones';
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import { offerDays, offerState, type Offer, type OfferInput } from '../records/offer';
import type { Shift } from '../records/shift';
import { foldText } from '../text/fold-text';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import { toTimestamp } from '../values/timestamp';

export const OFFER_DRAFT_SHIFT_NOTE =
  'Draft from an accepted offer: confirm the date and time.';

/** What an offer is accepted into. */
export type OfferRecords = {
  hospitals: readonly Hospital[];
  assignments: readonly Assignment[];
  shifts: readonly Shift[];
};

/** The records that accepting an offer makes. */
export type OfferAcceptance = {
  /** The stored hospital that is the offer's facility; without one, `hospital` is new. */
  hospitalId?: string;
  hospital: Pick<Hospital, 'name' | 'agency' | 'location' | 'state'>;
  assignment: Pick<Assignment, 'title' | 'startDate' | 'endDate' | 'status' | 'pay' | 'notes'>;
  /** None when the assignment takes in what is left of an earlier one. */
  shifts: Pick<Shift, 'title' | 'start' | 'end' | 'source' | 'notes' | 'location'>[];
  leftShifts: Shift[];
};

export function offerAcceptance(offer: Offer, records: OfferRecords): OfferAcceptance {
  const { facility, agency, notes, startDate, endDate, rateCents, unit, callRateCents } = offer;
  const known = storedFacility(offer, records.hospitals);
  const hospital = facilityOf(offer);
  const zone = (known && hospitalTimeZone(known)) ?? hospitalTimeZone(hospital);
  const leftShifts = shiftsLeftOf(offer, records);
  return {
    ...(known && { hospitalId: known.id }),
    hospital,
    assignment: {
      title: `${facility} · ${monthAndDay(startDate)}–${monthAndDay(endDate)}`,
      startDate,
      endDate,
      status: 'active',
      pay: {
        rateCents,
        unit,
        ...(callRateCents !== undefined && { callRateCents }),
        ...(agency && { payer: agency }),
      },
      ...(notes && { notes }),
    },
    shifts:
      leftShifts.length > 0
        ? []
        : offerShiftDates(offer).map((date) => draftShift(offer, date, zone)),
    leftShifts,
  };
}

/** The shifts that came of an offer when it was accepted. */
export function offerShifts(
  offer: OfferInput & Pick<Offer, 'assignmentId'>,
  records: OfferRecords,
): Shift[] {
  const assignment = findById(records.assignments, offer.assignmentId);
  return assignment
    ? records.shifts.filter(({ assignmentId }) => assignmentId === assignment.id)
    : shiftsLeftOf(offer, records);
}

/** Who deletes the assignment of an offer keeps its shifts, and may accept the offer once more. */
function shiftsLeftOf(
  offer: OfferInput & Pick<Offer, 'assignmentId'>,
  { assignments, hospitals, shifts }: OfferRecords,
): Shift[] {
  const { assignmentId, startDate, endDate } = offer;
  if (!assignmentId || findById(assignments, assignmentId)) return [];
  const hospital = storedFacility(offer, hospitals);
  const block = { startDate, endDate, hospitalId: hospital?.id ?? '' };
  return shiftsToAutoAttach(shifts, block, hospital ?? facilityOf(offer));
}

/** The stored hospital of that name, unless it is known to lie somewhere else. */
function storedFacility(offer: OfferInput, hospitals: readonly Hospital[]): Hospital | undefined {
  const name = comparableName(offer.facility);
  const place = hospitalPlace(offer);
  return hospitals.find(
    (hospital) =>
      comparableName(hospital.name) === name && !differentPlaces(hospitalPlace(hospital), place),
  );
}

function facilityOf(offer: OfferInput): OfferAcceptance['hospital'] {
  const { facility: name, agency, location } = offer;
  const state = offerState(offer);
  return {
    name,
    ...(agency && { agency }),
    ...(location && { location }),
    ...(state && { state }),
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

/** It starts by the hospital's clock, wherever the offer is accepted. */
function draftShift(
  { facility, location, shiftStartTime, shiftHours }: Offer,
  date: DateKey,
  zone: TimeZone | undefined,
): OfferAcceptance['shifts'][number] {
  const [hours = 0, minutes = 0] = shiftStartTime.split(':').map(Number);
  const start = instantInZone({ date, minutes: 60 * hours + minutes }, zone);
  return {
    title: facility,
    start: toTimestamp(new Date(start)),
    end: toTimestamp(new Date(start + shiftHours * HOUR_MS)),
    source: 'manual',
    notes: OFFER_DRAFT_SHIFT_NOTE,
    ...(location && { location }),
  };
}

function comparableName(name: string): string {
  return foldText(name.trim());
}

function monthAndDay(date: DateKey): string {
  return date.slice('YYYY-'.length);
}
