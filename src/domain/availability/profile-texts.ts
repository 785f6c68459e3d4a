/*
 * Turns the public availability profile into the labelled lines that recruiters read. Fixed values
 * are looked up in label tables, while small helpers word the licenses, weeks, rate and travel.
 * Lists keep the order they arrive in, so sorting and removing duplicates must happen before this
 * point.
 */
import { daysBetween } from '../dates/calendar-days';
import { formatDateKey, formatMonthYear } from '../dates/format-dates';
import { formatCents } from '../money/format-cents';
import type {
  BoardStatus,
  ContactPreference,
  MinRate,
  ShiftTime,
  Specialty,
  TravelRange,
} from '../records/availability-profile';
import type { OpenWeeks, PublicAvailabilityProfile, PublicLicense } from './public-profile';

/**
 * Typed as a full record, like the tables below, so a new value without a label fails to compile.
 */
export const SPECIALTY_LABELS: Readonly<Record<Specialty, string>> = {
  emergency_medicine: 'Emergency medicine',
  pediatric_emergency_medicine: 'Pediatric EM',
  urgent_care: 'Urgent care',
};

export const BOARD_STATUS_LABELS: Readonly<Record<BoardStatus, string>> = {
  certified: 'Board certified',
  eligible: 'Board eligible',
  not_boarded: 'Not boarded',
};

export const SHIFT_TIME_LABELS: Readonly<Record<ShiftTime, string>> = {
  days: 'Days',
  swing: 'Swing',
  nights: 'Nights',
};

export const TRAVEL_RANGE_LABELS: Readonly<Record<TravelRange, string>> = {
  within_100: 'Within 100 mi',
  within_250: 'Within 250 mi',
  within_500: 'Within 500 mi',
  anywhere: 'Anywhere in the US',
};

export const CONTACT_PREFERENCE_LABELS: Readonly<Record<ContactPreference, string>> = {
  in_app: 'Messages in Velno',
};

/**
 * The month is stored as YYYY-MM, and a first day is added to make it a full date for the
 * formatter. Without a month the license doesn't expire, so the state stands alone.
 */
const licenseText = ({ state, expiresMonth }: PublicLicense) =>
  expiresMonth ? `${state} (through ${formatMonthYear(`${expiresMonth}-01`)})` : state;

function weeksText({ fromWeek, toWeek }: OpenWeeks): string {
  // Both ends are Mondays and the last week counts: March 2 to March 16 is 14 days, so 14 / 7 + 1
  // = 3 weeks.
  const weeks = daysBetween(fromWeek, toWeek) / 7 + 1;
  const date = formatDateKey(fromWeek);
  return weeks === 1 ? `Week of ${date}` : `${weeks} weeks from ${date}`;
}

/**
 * Only whole amounts lose their cents: 20,000 gives $200, but 18,250 stays $182.50.
 */
const rateText = ({ cents, unit }: MinRate) =>
  `${formatCents(cents).replace(/\.00$/, '')} per ${unit}`;

/**
 * A missing home state or an empty list of states leaves a falsy entry, which is filtered out so
 * that no stray separator remains.
 */
function travelText({ homeState, travelRange, willingStates }: PublicAvailabilityProfile): string {
  return [
    homeState && `Based in ${homeState}`,
    TRAVEL_RANGE_LABELS[travelRange],
    willingStates.length > 0 && `also ${willingStates.join(', ')}`,
  ]
    .filter(Boolean)
    .join(' · ');
}

/** All that recruiters see, line by line. */
export function describePublicProfile(
  profile: PublicAvailabilityProfile,
): { label: string; value: string }[] {
  const { specialty, boardStatus, licenses, minRate, shiftTimes, shiftLengths } = profile;
  // Shift lengths have no label table; their stored values, such as 12h, are shown as they are.
  const shifts = [...shiftTimes.map((time) => SHIFT_TIME_LABELS[time]), ...shiftLengths];
  // An empty list joins to an empty string, which is what brings up the fallback texts. The six
  // months named in one of them correspond to the 26 weeks of the public horizon, so the two have
  // to change together.
  return [
    {
      label: 'Physician',
      value: `${SPECIALTY_LABELS[specialty]} · ${BOARD_STATUS_LABELS[boardStatus]}`,
    },
    {
      label: 'Licensed in',
      value: licenses.map(licenseText).join(', ') || 'No current state licenses added',
    },
    {
      label: 'Open',
      value: profile.openWeeks.map(weeksText).join('; ') || 'No open weeks in the next 6 months',
    },
    { label: 'Shifts', value: shifts.join(', ') || 'Flexible' },
    { label: 'Minimum rate', value: minRate ? rateText(minRate) : 'Open to offers' },
    { label: 'Travel', value: travelText(profile) },
  ];
}
