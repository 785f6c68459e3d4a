import { looseShiftsAt } from '../assignments/assignment-shifts';
import { assignmentTitle } from '../assignments/assignment-title';
import { isOnlyNamed, knownHospital } from '../assignments/known-hospital';
import { shiftsOfOtherStays } from '../assignments/stays';
import { addDays } from '../dates/calendar-days';
import { HOUR_MS } from '../dates/durations';
import { instantInZone } from '../dates/zone-times';
import { formatCents } from '../money/format-cents';
import { hospitalTimeZone } from '../places/hospital-time-zones';
import { storedFacility, withLearnedPlace, type NamedFacility } from '../places/stored-facility';
import type { TimeZone } from '../places/time-zones';
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import { offerDays, offerState, type Offer, type OfferInput } from '../records/offer';
import type { Shift } from '../records/shift';
import type { Timesheet } from '../records/timesheet';
import { shiftDayInZone } from '../shifts/hospital-days';
import { OFFER_DRAFT_SHIFT_NOTE } from '../shifts/one-job';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import { toTimestamp } from '../values/timestamp';

/** What an offer is accepted into. */
export type OfferRecords = {
  hospitals: readonly Hospital[];
  assignments: readonly Assignment[];
  shifts: readonly Shift[];
  timesheets?: readonly Timesheet[];
};

type FacilityFields = Pick<Hospital, 'name' | 'agency' | 'location' | 'state'>;

/** The records that accepting an offer makes. */
export type OfferAcceptance = {
  /** The stored hospital that is the offer's facility. */
  hospitalId?: string;
  /** A new one, or the stored one, which may have learned from the offer where it lies. */
  hospital: FacilityFields | Hospital;
  assignment: Pick<Assignment, 'title' | 'startDate' | 'endDate' | 'status' | 'pay' | 'notes'>;
  /** Drafts of those shifts that aren't among the joining ones. */
  shifts: Pick<Shift, 'title' | 'start' | 'end' | 'source' | 'notes' | 'location'>[];
  /** The stored ones that the assignment takes in when it is saved. */
  joiningShifts: Shift[];
};

export function offerAcceptance(offer: Offer, records: OfferRecords): OfferAcceptance {
  const { agency, startDate, endDate, rateCents, unit, callRateCents } = offer;
  const known = knownHospital(namedFacility(offer), records);
  const facility = facilityFor(offer, known);
  const joiningShifts = shiftsToJoin(offer, records);
  // One that was only named so far is paid by whoever offers the first work there, which the calendar
  // may have told before.
  const otherShifts = records.shifts.filter((shift) => !joiningShifts.includes(shift));
  const isNew = agency && known && isOnlyNamed(known, { ...records, shifts: otherShifts });
  const hospital = isNew ? { ...facility, agency } : facility;
  const name = hospital.name.trim();
  const zone = hospitalTimeZone(hospital);
  const assignmentNotes = notesOf(offer);
  return {
    ...(known && { hospitalId: known.id }),
    hospital,
    assignment: {
      title: assignmentTitle(name, offer),
      startDate,
      endDate,
      status: 'active',
      pay: {
        rateCents,
        unit,
        // A rate of 0 would hide the one that the hospital pays.
        ...(callRateCents && { callRateCents }),
        ...(agency && { payer: agency }),
      },
      ...(assignmentNotes && { notes: assignmentNotes }),
    },
    shifts: draftDates(offer, joiningShifts, zone).map((date) =>
      draftShift(offer, name, date, zone),
    ),
    joiningShifts,
  };
}

/** With the flat sum, which no pay terms hold: its invoice would else be forgotten. */
function notesOf({ notes, stipendCents }: Offer): string {
  const stipends =
    stipendCents &&
    `Stipends and bonuses to invoice: ${formatCents(stipendCents)} (delete this line once invoiced)`;
  return [notes, stipends].filter(Boolean).join('\n');
}

/** The stored shifts that are the offer's own, so that it can't collide with them. */
export function offerShifts(
  offer: OfferInput & Pick<Offer, 'assignmentId'>,
  records: OfferRecords,
): Shift[] {
  const { assignmentId } = offer;
  const assignment = findById(records.assignments, assignmentId);
  if (assignment) return records.shifts.filter((shift) => shift.assignmentId === assignment.id);
  return shiftsToJoin(offer, records);
}

/**
 * The shifts that the assignment of the offer will take in. Of those without one, these are the ones that
 * are known to be there: any other may well be another job, which the user must hear of.
 */
function shiftsToJoin(offer: OfferInput, records: OfferRecords): Shift[] {
  const { hospitals, shifts, timesheets = [] } = records;
  const known = knownHospital(namedFacility(offer), records);
  const hospital = { id: '', ...facilityFor(offer, known) };
  const loose = looseShiftsAt(hospital, shifts, offer, hospitals, hospitalTimeZone(hospital));
  if (!known) return loose;
  const { agency: payer, endDate, rateCents, startDate, unit } = offer;
  const stay: Assignment = {
    id: '',
    createdAt: '',
    updatedAt: '',
    hospitalId: known.id,
    title: '',
    startDate,
    endDate,
    pay: { rateCents, unit, payer },
    status: 'active',
  };
  // A job may have been shortened to its first stay, and this offer is the second.
  const left = shiftsOfOtherStays(stay, undefined, { ...records, timesheets });
  return [...loose, ...(left.get(stay.id) ?? [])];
}

/** The clock by which the shifts of an offer are given. */
export function offerTimeZone(
  offer: OfferInput,
  hospitals: readonly Hospital[],
): TimeZone | undefined {
  return hospitalTimeZone(facilityFor(offer, storedFacility(namedFacility(offer), hospitals)));
}

/** The offer tells where a hospital lies that was stored with its name alone. */
function facilityFor(offer: OfferInput, known: Hospital | undefined): FacilityFields | Hospital {
  return known ? withLearnedPlace(known, namedFacility(offer)) : facilityOf(offer);
}

/** The days that need a draft, so that no work is there twice: together they are what was offered. */
export function draftDates(
  offer: Pick<Offer, 'startDate' | 'endDate' | 'shiftCount'>,
  joining: readonly Shift[],
  zone: TimeZone | undefined,
): DateKey[] {
  const taken = new Set(joining.map((shift) => shiftDayInZone(shift, zone)));
  return offerShiftDates(offer)
    .filter((date) => !taken.has(date))
    .slice(0, Math.max(0, offer.shiftCount - joining.length));
}

/** With the state that the offer itself names: "Kansas City" may sound like another one. */
function namedFacility({ facility: name, location, state }: OfferInput): NamedFacility {
  return { name, location, state };
}

function facilityOf(offer: OfferInput): FacilityFields {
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

/** A shift starts by the hospital's clock, wherever the offer is read or accepted. */
export function offeredShiftTimes(
  { shiftStartTime, shiftHours }: Pick<Offer, 'shiftStartTime' | 'shiftHours'>,
  date: DateKey,
  zone: TimeZone | undefined,
): Pick<Shift, 'start' | 'end'> {
  const [hours = 0, minutes = 0] = shiftStartTime.split(':').map(Number);
  const start = instantInZone({ date, minutes: 60 * hours + minutes }, zone);
  return {
    start: toTimestamp(new Date(start)),
    end: toTimestamp(new Date(start + shiftHours * HOUR_MS)),
  };
}

function draftShift(
  offer: Offer,
  title: string,
  date: DateKey,
  zone: TimeZone | undefined,
): OfferAcceptance['shifts'][number] {
  const { location } = offer;
  return {
    title,
    ...offeredShiftTimes(offer, date, zone),
    source: 'manual',
    notes: OFFER_DRAFT_SHIFT_NOTE,
    ...(location && { location }),
  };
}
