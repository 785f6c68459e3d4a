/*
 * Pins down how a physician's calendar, credentials and past jobs become suggested answers, and
 * what recruiters then see of them. Plain fixtures are passed to the domain functions, and the
 * summary is checked both against its schema and as the text it is shown as. Nearly every date is
 * counted from one fixed Monday, so moving that day shifts the week boundaries and the expected
 * values with it.
 */
import { expect, test } from 'vitest';
import { credentialOf } from '../credentials/test-records';
import { addDays } from '../dates/calendar-days';
import { offerShiftDates } from '../offers/offer-acceptance';
import {
  DEFAULT_AVAILABILITY_PROFILE,
  type AvailabilityProfile,
} from '../records/availability-profile';
import type { PayTerms } from '../records/pay-terms';
import type { Shift } from '../records/shift';
import type { BookingContext } from '../shifts/booking-conflicts';
import { OFFER_DRAFT_SHIFT_NOTE } from '../shifts/one-job';
import { assignmentOf, hospitalOf, shiftOf } from '../shifts/test-records';
import { openWeeks, suggestOpenRanges } from './open-days';
import {
  prefillAvailabilityProfile,
  profileEdit,
  usualRate,
  withSuggestions,
} from './prefill-profile';
import { describePublicProfile } from './profile-texts';
import { publicAvailabilityProfile, publicLicenses } from './project-profile';
import { PublicAvailabilityProfileSchema } from './public-profile';

/** A Monday. */
const TODAY = '2026-03-02';

/**
 * The travel buffer of 24 hours is left on deliberately: open days are judged without it, so the
 * free days next to a shift must still count as free in the tests below.
 */
const bookingOf = (fields: Partial<BookingContext> = {}): BookingContext => ({
  shifts: [],
  timeOff: [],
  assignments: [],
  hospitals: [],
  travelBufferHours: 24,
  ...fields,
});

/**
 * Both ends are days off. The id is the first day, so entries in one booking need different start
 * days.
 */
const offFrom = (from: string, to: string) => {
  const at = `${TODAY}T12:00:00.000Z`;
  return { id: from, createdAt: at, updatedAt: at, kind: 'vacation' as const, from, to };
};

/**
 * The two shifts differ in the days they take: the night runs into March 5 and blocks it, while
 * the evening ends at midnight as March 5 begins and leaves that day free.
 */
const night = shiftOf('night', '2026-03-04 19:00', '2026-03-05 07:00');
const evening = shiftOf('evening', '2026-03-04 12:00', '2026-03-05 00:00');

test('a week is open with three free days in it, from today on', () => {
  const all = [{ from: '2026-01-01', to: '2026-12-31' }];
  const week = (monday: string, last = monday) => ({ fromWeek: monday, toWeek: last });
  // The horizon is 26 weeks with the current one included, so the last Monday is 25 weeks on,
  // August 24, although the range runs to December.
  expect(openWeeks(all, bookingOf(), TODAY)).toEqual([week(TODAY, '2026-08-24')]);
  // March 8 is a Sunday with one day of its week left, so the first open week is the next one.
  // From Friday March 6 there are exactly three days left, which is just enough.
  expect(openWeeks(all, bookingOf(), '2026-03-08')[0]?.fromWeek).toBe('2026-03-09');
  expect(openWeeks(all, bookingOf(), '2026-03-06')[0]?.fromWeek).toBe(TODAY);

  const ranges = [{ from: TODAY, to: '2026-03-22' }];
  const timeOff = [offFrom('2026-03-09', '2026-03-13')];
  // The night leaves five free days in the first week. The time off leaves only Saturday and
  // Sunday in the second, so that week drops out and its neighbours stay separate entries instead
  // of merging.
  const booked = bookingOf({ timeOff, shifts: [night] });
  expect(openWeeks(ranges, booked, TODAY)).toEqual([week(TODAY), week('2026-03-16')]);
});

test('gaps of three days are suggested, and a night takes two days', () => {
  // March 8 is off, so the first week splits into short gaps. The night leaves March 2–3 and 6–7,
  // both too short; the evening leaves March 5–7, which is just long enough.
  const ranges = (shift: typeof night) =>
    suggestOpenRanges(
      bookingOf({ shifts: [shift], timeOff: [offFrom('2026-03-08', '2026-03-08')] }),
      TODAY,
    );
  // The default span is 90 days with today as the first, hence 89 added.
  const rest = { from: '2026-03-09', to: addDays(TODAY, 89) };
  expect(ranges(night)).toEqual([rest]);
  expect(ranges(evening)).toEqual([{ from: '2026-03-05', to: '2026-03-07' }, rest]);
  // Days 0, 4, 8 up to 116 are off, which leaves 30 gaps of exactly three days within 120 days.
  // The result is capped at 24 ranges.
  const everyFourth = Array.from({ length: 30 }, (_, index) => addDays(TODAY, index * 4));
  const fragmented = bookingOf({ timeOff: everyFourth.map((day) => offFrom(day, day)) });
  expect(suggestOpenRanges(fragmented, TODAY, 120)).toHaveLength(24);
});

test('an accepted job is booked whole until its schedule replaces the drafts', () => {
  const [startDate, endDate] = ['2026-03-09', '2026-03-22'];
  const draftOn = (day: string, fields: Partial<Shift> = {}) => {
    // The creation time is taken out so that the edit time can repeat it: together with the note,
    // this makes the shift count as a draft nobody has touched.
    const { createdAt, ...shift } = shiftOf(day, `${day} 07:00`, `${day} 19:00`);
    const notes = OFFER_DRAFT_SHIFT_NOTE;
    return { ...shift, createdAt, userEditedAt: createdAt, notes, assignmentId: 'job', ...fields };
  };
  const dates = offerShiftDates({ startDate, endDate, shiftCount: 7 });
  const assignments = [assignmentOf('job', { startDate, endDate })];
  const ranges = [{ from: TODAY, to: '2026-03-29' }];
  // Gives the open weeks as a flat list of first and last Mondays in pairs, next to the suggested
  // ranges for the same 28 days.
  const seenWith = (shifts: Shift[]) => {
    const booking = bookingOf({ assignments, shifts });
    const weeks = openWeeks(ranges, booking, TODAY).flatMap((week) => [week.fromWeek, week.toWeek]);
    return [weeks, suggestOpenRanges(booking, TODAY, 28)];
  };

  // Seven drafts cannot fill the 14 days of the job, yet none of those days is free: while a draft
  // stands, any day from March 9 to 22 may still become a shift.
  expect(seenWith(dates.map((day) => draftOn(day)))).toEqual([
    [TODAY, TODAY, '2026-03-23', '2026-03-23'],
    [
      { from: TODAY, to: '2026-03-08' },
      { from: '2026-03-23', to: '2026-03-29' },
    ],
  ]);

  // The real schedule fills March 9 to 15, one shift a day. Without the draft note these shifts no
  // longer hold the whole job, so the week of March 16 opens up.
  const scheduled = dates.map((_, at) => {
    const source = { source: 'google', notes: undefined } as const;
    return draftOn(addDays(startDate, at), source);
  });
  // Deleted drafts stay among the records, and must neither hold the job's dates nor block their
  // own days.
  const deleted = dates.map((day) => draftOn(day, { deletedAt: `${TODAY}T12:00:00.000Z` }));
  expect(seenWith([...scheduled, ...deleted])).toEqual([
    [TODAY, TODAY, '2026-03-16', '2026-03-23'],
    [
      { from: TODAY, to: '2026-03-08' },
      { from: '2026-03-16', to: '2026-03-29' },
    ],
  ]);
});

test('of each state the license that lasts longest is named', () => {
  const expiring = (expiresOn?: string) => credentialOf({ number: '58211', expiresOn });
  // The last of these ran out the day before, so it is out of the running.
  const dated = [expiring('2027-03-31'), expiring('2026-05-31'), expiring('2026-03-01')];
  expect(publicLicenses(dated, TODAY)).toEqual([{ state: 'TX', expiresMonth: '2027-03' }]);
  // A license without an expiry outlasts any dated one, whichever comes first in the list. No
  // month is given for it.
  expect(publicLicenses([...dated, expiring()], TODAY)).toEqual([{ state: 'TX' }]);
  expect(publicLicenses([expiring(), ...dated], TODAY)).toEqual([{ state: 'TX' }]);
  expect(publicLicenses([expiring('2026-03-01')], TODAY)).toEqual([]);
  // A license is still good on the day it expires.
  expect(publicLicenses([expiring(TODAY)], TODAY)).toHaveLength(1);
  // It was only applied for.
  expect(publicLicenses([credentialOf()], TODAY)).toEqual([]);
});

test('recruiters see a summary, and nothing else of the profile', () => {
  // Unknown keys, duplicates and unsorted lists are put in on purpose, which is why the type has
  // to be asserted.
  const profile = {
    ...DEFAULT_AVAILABILITY_PROFILE,
    openRanges: [
      { from: TODAY, to: '2026-03-22' },
      { from: '2026-03-30', to: '2026-04-05' },
    ],
    shiftTimes: ['nights', 'days', 'days'],
    shiftLengths: ['12h'],
    minRate: { cents: 18_250, unit: 'hour', fromNewerVersion: true },
    willingStates: ['TX', 'NM', 'AZ', 'NM'],
    fromNewerVersion: true,
  } as AvailabilityProfile;
  // There is no number here: an expiry date is enough for the license to count as issued.
  const credentials = [credentialOf({ expiresOn: '2027-03-31' })];
  const sources = { credentials, booking: bookingOf(), today: TODAY };
  const seen = publicAvailabilityProfile(profile, { ...sources, homeState: 'TX' });
  // The schema is strict, so parsing would throw if one of the unknown keys had been carried over,
  // in the profile or in its rate.
  expect(PublicAvailabilityProfileSchema.parse(seen)).toEqual(seen);
  // Shift times come out once each in their fixed order, and the extra states sorted, without
  // duplicates or the home state.
  expect(describePublicProfile(seen).map(({ value }) => value)).toEqual([
    'Emergency medicine · Board eligible',
    'TX (through Mar 2027)',
    '3 weeks from Mar 2, 2026; Week of Mar 30, 2026',
    'Days, Nights, 12h',
    '$182.50 per hour',
    'Based in TX · Within 250 mi · also AZ, NM',
  ]);
  // No home state is passed, so the travel line starts with the distance.
  const empty = publicAvailabilityProfile(DEFAULT_AVAILABILITY_PROFILE, {
    ...sources,
    credentials: [],
  });
  expect(describePublicProfile(empty).map(({ value }) => value)).toEqual([
    'Emergency medicine · Board eligible',
    'No current state licenses added',
    'No open weeks in the next 6 months',
    'Flexible',
    'Open to offers',
    'Within 250 mi',
  ]);
});

const paid = (unit: PayTerms['unit'], ...rates: number[]) =>
  rates.map((rateCents) => assignmentOf(`${unit}${rateCents}`, { pay: { unit, rateCents } }));

// Sorted, the four hourly rates have 18,000 at index floor(3 / 2) = 1. One rate of each kind is a
// tie, which goes to the hour; shifts win only when there are more of them. Day rates are not used
// at all.
test.each([
  [paid('hour', 15_000, 22_000, 18_000, 20_000), { cents: 18_000, unit: 'hour' }],
  [[...paid('hour', 15_000), ...paid('shift', 200_000)], { cents: 15_000, unit: 'hour' }],
  [
    [...paid('hour', 15_000), ...paid('shift', 210_000, 200_000)],
    { cents: 200_000, unit: 'shift' },
  ],
  [paid('day', 200_000), undefined],
])('the usual rate is the lower middle one', (assignments, rate) => {
  expect(usualRate(assignments)).toEqual(rate);
});

test('what the user has not looked at is suggested anew', () => {
  const hospitals = [hospitalOf('alder', { location: 'Tucson, AZ' })];
  const assignments = paid('hour', 20_000);
  const records = {
    credentials: [credentialOf({ type: 'board_cert' })],
    assignments,
    hospitals,
    booking: bookingOf(),
    today: TODAY,
  };
  const fresh = prefillAvailabilityProfile(records);
  expect(fresh).toMatchObject({ boardStatus: 'certified', willingStates: ['AZ'] });
  const openRanges = [{ from: '2025-01-10', to: '2025-04-09' }];
  // Edited before, with two answers still unreviewed. The open range has long passed, so a fresh
  // suggestion is easy to tell from the stored one.
  const stored: AvailabilityProfile = {
    ...DEFAULT_AVAILABILITY_PROFILE,
    openRanges,
    editedAt: '2025-01-10T12:00:00.000Z',
    unreviewed: ['minRate', 'openRanges'],
  };
  const found = withSuggestions(stored, fresh);
  // The board status was reviewed, so the stored answer stays although the records now show a
  // certificate.
  expect(found).toMatchObject({ boardStatus: 'eligible', openRanges: fresh.openRanges });
  expect(found.minRate).toEqual({ cents: 20_000, unit: 'hour' });
  expect(withSuggestions({ ...stored, unreviewed: [] }, fresh)).toMatchObject({ openRanges });

  // Clearing the rate is an answer too: the key is present in the edit, even with an undefined
  // value, so the rate leaves the unreviewed list.
  expect(profileEdit(stored, fresh, { minRate: undefined })).toEqual({
    minRate: undefined,
    unreviewed: ['openRanges'],
  });
  // Nothing was edited before, so the first edit stores all the suggestions on view. The user's
  // own answer overrides the suggested certification, and the other three fields stay unreviewed.
  const first = profileEdit(DEFAULT_AVAILABILITY_PROFILE, fresh, { boardStatus: 'eligible' });
  expect(first).toEqual({
    ...fresh,
    boardStatus: 'eligible',
    unreviewed: ['openRanges', 'minRate', 'willingStates'],
  });
});
