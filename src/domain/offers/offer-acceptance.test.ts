/*
 * Checks the plan that `offerAcceptance` makes of an offer: the hospital, matched or new, the
 * assignment with its pay and notes, and the shifts. Each case passes an offer and only the stored
 * records that matter to it. In the plan, `joiningShifts` are stored shifts that the offer takes
 * in and `shifts` those still to be made; together they come to the offer's number. Expected times
 * are in UTC, with the phone set to Chicago. The spread of dates and the input schema are tested
 * on their own at the end.
 */
import { describe, expect, it, test } from 'vitest';
import type { Hospital } from '../records/hospital';
import { OfferInputSchema, type Offer } from '../records/offer';
import type { Shift } from '../records/shift';
import { assignmentOf, hospitalOf, shiftOf } from '../shifts/test-records';
import {
  offerAcceptance,
  offerShiftDates,
  offerShifts,
  type OfferRecords,
} from './offer-acceptance';
import { offerOf } from './test-records';

const NOTHING: OfferRecords = { hospitals: [], assignments: [], shifts: [] };

/**
 * Two shifts in three days, the first on the night in which the clocks change. The schema test at
 * the end takes it as valid input and spoils one field at a time.
 */
const nights = offerOf({
  facility: 'Hôpital Nord',
  agency: 'Blue Agency',
  location: 'Boston, MA 02115',
  callRateCents: 5_000,
  startDate: '2026-03-07',
  endDate: '2026-03-09',
  shiftCount: 2,
  shiftStartTime: '19:00',
});

describe('offerAcceptance', () => {
  it('makes a hospital, an assignment and shifts of the offer', () => {
    const plan = offerAcceptance(nights, NOTHING);
    expect(plan.hospitalId).toBeUndefined();
    expect(plan.hospital).toEqual({
      name: 'Hôpital Nord',
      agency: 'Blue Agency',
      location: 'Boston, MA 02115',
      state: 'MA',
    });
    expect(plan.assignment).toEqual({
      title: 'Hôpital Nord · 03-07–03-09',
      startDate: '2026-03-07',
      endDate: '2026-03-09',
      status: 'active',
      pay: { rateCents: 15_000, unit: 'hour', callRateCents: 5_000, payer: 'Blue Agency' },
    });
    // At seven in Boston, although the offer is accepted in Chicago. The clocks go forward in the
    // first night: the shift ends after 12 hours, not at seven o'clock.
    expect(plan.shifts.map(({ start, end }) => [start, end])).toEqual([
      ['2026-03-08T00:00:00.000Z', '2026-03-08T12:00:00.000Z'],
      ['2026-03-08T23:00:00.000Z', '2026-03-09T11:00:00.000Z'],
    ]);
  });

  it('leaves the pay for call to the hospital where the offer has none', () => {
    const { assignment } = offerAcceptance(offerOf({ callRateCents: 0 }), NOTHING);
    // No rate for call may be stored here: `toEqual` lets an undefined `callRateCents` pass, but
    // would fail on a 0.
    expect(assignment.pay).toEqual({ rateCents: 15_000, unit: 'hour' });
  });

  it('notes the flat sum that is to be invoiced', () => {
    const notesOf = (fields: Partial<Offer>) =>
      offerAcceptance(offerOf(fields), NOTHING).assignment.notes;
    expect(notesOf({ stipendCents: 150_000, notes: 'Gate 4' })).toBe(
      'Gate 4\nStipends and bonuses to invoice: $1,500.00 (delete this line once invoiced)',
    );
    expect(notesOf({ stipendCents: 0 })).toBeUndefined();
  });

  it('goes by the clock of the phone where nobody knows that of the hospital', () => {
    const plan = offerAcceptance(offerOf({ shiftCount: 1 }), NOTHING);
    // Seven in the morning in Chicago, which is six hours behind UTC in early March.
    // `toMatchObject` also compares the length of the list, so exactly one shift is made.
    expect(plan.shifts).toMatchObject([{ start: '2025-03-03T13:00:00.000Z' }]);
  });

  // Case, accents and outer spaces in a name don't matter. A place rules a hospital out only where
  // it contradicts the offer: the first one tells none and fits, while `ME` against `MA` or Salem
  // against Boston doesn't.
  it.each([
    ['however its name is written', { name: ' hopital nord' }, true],
    ['in the same city', { name: 'Hôpital Nord', location: 'Boston', state: 'MA' }, true],
    ['in another state', { name: 'Hôpital Nord', state: 'ME' }, false],
    ['in another city', { name: 'Hôpital Nord', location: 'Salem, MA' }, false],
    ['by another name', { name: 'Hôpital Nord-Est' }, false],
  ] as const)('finds the facility among the stored hospitals: %s', (_name, fields, isKnown) => {
    const hospitals = [hospitalOf('known', fields)];
    const { assignment, hospitalId, shifts } = offerAcceptance(nights, { ...NOTHING, hospitals });
    expect(hospitalId).toBe(isKnown ? 'known' : undefined);
    // A match keeps its stored spelling, only trimmed, so the titles say `hopital nord` and not
    // the offer's `Hôpital Nord`.
    const name = isKnown ? fields.name.trim() : 'Hôpital Nord';
    expect([assignment.title, shifts[0]?.title]).toEqual([`${name} · 03-07–03-09`, name]);
    // The offer tells the clock of a hospital that was stored with its name alone.
    expect(shifts[0]?.start).toBe('2026-03-08T00:00:00.000Z');
  });
});

// City or state alone is enough as long as it agrees. `Kansas City, KS` fails by its state, and a
// street address tells neither city nor state, so it counts like no location at all.
test.each([
  [undefined, true],
  ['Kansas City', true],
  ['Kansas City, MO', true],
  ['Kansas City, KS', false],
  ['Des Moines', false],
  ['Des Moines, IA', false],
  ['MO', true],
  ['IA', false],
  ['2000 Main St', true],
])('an offer in %s is one of the hospital in Kansas City, MO: %s', (location, isKnown) => {
  const hospitals = [hospitalOf('known', { name: 'North Clinic', location: 'Kansas City, MO' })];
  const { hospitalId } = offerAcceptance(offerOf({ location }), { ...NOTHING, hospitals });
  expect(hospitalId).toBe(isKnown ? 'known' : undefined);
});

const block = assignmentOf('block', { hospitalId: 'known' });
const shiftIn = (city: string) =>
  shiftOf('s', '2026-03-06 07:00', '2026-03-06 19:00', {
    hospitalId: 'known',
    location: `Prairie Lakes, ${city}`,
  });

// A name that is only similar needs more than an equal one. It is enough while the hospital has no
// work; after that, the work has to show the offer's city, and work without a place counts against
// the match.
test.each<[string, Partial<Hospital>, Partial<OfferRecords>, boolean]>([
  ['told in the first steps', {}, {}, true],
  ['in another city', { location: 'Salem, MA' }, {}, false],
  ['with work nobody knows where', {}, { assignments: [block] }, false],
  ['with work in another city', {}, { shifts: [shiftIn('Salem, MA')] }, false],
  ['with work in its city', {}, { shifts: [shiftIn('Des Moines, IA')] }, true],
])(
  'a hospital stored by its short name is that of an offer: %s',
  (_name, fields, more, isKnown) => {
    const hospitals = [hospitalOf('known', { name: 'Prairie Lakes', ...fields })];
    const agency = 'Blue Agency';
    const offer = offerOf({
      facility: 'Prairie Lakes Hospital',
      location: 'Des Moines, IA',
      agency,
    });
    const { hospital, hospitalId } = offerAcceptance(offer, { ...NOTHING, hospitals, ...more });
    expect(hospitalId).toBe(isKnown ? 'known' : undefined);
    expect(hospital.location).toBe(offer.location);
    // What has work goes on under its name, and with who pays for it.
    const isOwnName = isKnown && more.shifts !== undefined;
    // Without a match, a new hospital gets the offer's name and agency. A match without work takes
    // on both as well, so `Prairie Lakes` becomes `Prairie Lakes Hospital`.
    expect([hospital.name, hospital.agency]).toEqual(
      isOwnName ? ['Prairie Lakes', undefined] : [offer.facility, agency],
    );
  },
);

// Here it is the offer that has the short name. A single candidate is matched and isn't renamed to
// `Mercy`. Of two, not even the right city can pick one, so a new hospital is made.
test.each<[string, string[], string, string | undefined, string]>([
  ['keeps a full name', ['Mercy Medical Center'], '', 'h0', 'Mercy Medical Center'],
  ['is neither of two', ['Mercy Hospital', 'Mercy Medical Center'], '', undefined, 'Mercy'],
  [
    'is neither of two in its city',
    ['Mercy Hospital', 'Mercy Medical Center'],
    'Des Moines, IA',
    undefined,
    'Mercy',
  ],
])('a hospital that an offer names in short %s', (_name, names, location, id, name) => {
  const hospitals = names.map((each, at) =>
    hospitalOf(`h${at}`, { name: each, ...(location && { location }) }),
  );
  const offer = offerOf({ facility: 'Mercy', location: 'Des Moines, IA' });
  const { hospital, hospitalId } = offerAcceptance(offer, { ...NOTHING, hospitals });
  expect([hospitalId, hospital.name]).toEqual([id, name]);
});

test('the shifts of an offer that outlive its assignment are among those that it makes again', () => {
  const hospitals = [hospitalOf('north', { name: 'North Clinic' })];
  const accepted = offerOf({ status: 'accepted', assignmentId: 'block' });
  const own = shiftOf('own', '2025-03-05 07:00', '2025-03-05 19:00', { hospitalId: 'north' });
  const elsewhere = { ...own, id: 'elsewhere', hospitalId: 'south' };
  const attached = { ...own, assignmentId: 'block' };
  const assignments = [assignmentOf('block')];

  const before = { hospitals, assignments, shifts: [attached, elsewhere] };
  expect(offerShifts(accepted, before)).toEqual([attached]);
  // With the assignment gone, `own` no longer carries its id. Its hospital and its day within the
  // offer are what still links it; `elsewhere` has the same hours at another hospital and must
  // stay out.
  const after = { hospitals, assignments: [], shifts: [own, elsewhere] };
  expect(offerShifts(accepted, after)).toEqual([own]);
  const again = offerAcceptance(accepted, after);
  expect(again.joiningShifts).toEqual([own]);
  // A shift that joins counts towards the offer's number. Making the full number beside it would
  // leave one too many.
  expect([own, ...again.shifts]).toHaveLength(accepted.shiftCount);
});

test('a hospital is paid by the agency that offers its first work, also when that is planned', () => {
  const hospitals = [hospitalOf('north', { name: 'North Clinic' })];
  const offer = offerOf({ agency: 'Blue Agency' });
  // March 5 lies within the offer, so that shift is part of the offered work and the agency is
  // filled in. February 5 came before it, so the hospital's agency stays as it was, undefined.
  const agencyAfter = (...days: string[]) => {
    const shifts = days.map((day) =>
      shiftOf(day, `${day} 07:00`, `${day} 19:00`, { hospitalId: 'north' }),
    );
    return offerAcceptance(offer, { ...NOTHING, hospitals, shifts }).hospital.agency;
  };
  expect(agencyAfter('2025-03-05')).toBe('Blue Agency');
  expect(agencyAfter('2025-02-05', '2025-03-05')).toBeUndefined();
});

test('a planned night counts for its day at the hospital, where the phone has the next one', () => {
  const hospitals = [hospitalOf('honolulu', { name: 'North Clinic', location: 'Honolulu, HI' })];
  const offer = offerOf({
    startDate: '2025-06-03',
    endDate: '2025-06-05',
    shiftCount: 3,
    shiftStartTime: '19:00',
  });
  // At seven in the evening there, it is midnight in Chicago.
  const nights = ['2025-06-04', '2025-06-05', '2025-06-06'].map((day) =>
    shiftOf(day, `${day} 00:00`, `${day} 12:00`, { hospitalId: 'honolulu' }),
  );
  // Each night takes its turn as the planned one. By the phone's dates, the last would fall on
  // June 6, outside the offer, and the first would count for June 4 and leave June 3 to be made
  // again.
  for (const planned of nights) {
    const plan = offerAcceptance(offer, { ...NOTHING, hospitals, shifts: [planned] });
    expect(plan.joiningShifts).toEqual([planned]);
    const others = nights.filter((night) => night !== planned);
    expect(plan.shifts.map(({ start }) => start)).toEqual(others.map(({ start }) => start));
  }
});

test('an offer takes in the shifts that are known to be there, and makes the others', () => {
  const lakeview = { facility: 'Lakeview Clinic', shiftCount: 8 };
  // This stay ends the day before the first of the shifts below, so one that still carries its id
  // lies outside it and is free to join the offer.
  const before = { hospitalId: 'lakeview', startDate: '2025-02-01', endDate: '2025-03-02' };
  const records = (fields: (day: number) => Partial<Shift>) => ({
    hospitals: [hospitalOf('lakeview', { name: 'Lakeview Clinic', location: 'Duluth, MN' })],
    assignments: [assignmentOf('before', before)],
    shifts: Array.from({ length: 14 }, (_, at) => {
      const day = `2025-03-${String(at + 3).padStart(2, '0')}`;
      return shiftOf(day, `${day} 07:00`, `${day} 19:00`, { title: 'Day shift', ...fields(at) });
    }),
  });
  const counts = (fields: (day: number) => Partial<Shift>) => {
    const offer = offerOf(lakeview);
    const { joiningShifts, shifts } = offerAcceptance(offer, records(fields));
    // `offerShifts` has to find the same shifts that accepting the offer takes in, which is
    // checked for every count below.
    expect(offerShifts(offer, records(fields))).toEqual(joiningShifts);
    return [joiningShifts.length, shifts.length];
  };
  expect(counts(() => ({}))).toEqual([0, 8]);
  // The right city alone doesn't tie a shift to the hospital. Its id does, and so does its name as
  // the location: three join, and 8 − 3 = 5 are made.
  expect(counts(() => ({ location: 'Duluth, MN' }))).toEqual([0, 8]);
  expect(counts((at) => (at < 3 ? { hospitalId: 'lakeview' } : {}))).toEqual([3, 5]);
  expect(counts((at) => (at < 3 ? { location: 'Lakeview Clinic' } : {}))).toEqual([3, 5]);
  // They were the other stay's until it got shorter.
  expect(counts((at) => (at < 3 ? { assignmentId: 'before' } : {}))).toEqual([3, 5]);
});

test('spreads the shifts over the block', () => {
  const block = { startDate: '2026-03-01', endDate: '2026-03-07', shiftCount: 5 };
  // The expected days lie 0, 1.4, 2.8, 4.2 and 5.6 days after the first, cut to whole days, so the
  // 4th and the 7th stay free.
  expect(offerShiftDates(block).map((date) => date.slice(-2))).toEqual([
    '01',
    '02',
    '03',
    '05',
    '06',
  ]);
});

test.each([
  [{ endDate: '2026-03-06' }, 'endDate', 'The last day must be on or after the first day.'],
  [{ shiftCount: 4 }, 'shiftCount', 'More shifts than days in the block.'],
  [{ rateCents: 0 }, 'rateCents', 'Add the pay rate.'],
  [{ shiftStartTime: '7:00' }, 'shiftStartTime', 'Use a 24-hour time, e.g. 07:00.'],
])('refuses an offer with %j', (fields, path, message) => {
  const issues = OfferInputSchema.safeParse({ ...nights, ...fields }).error?.issues;
  // The list must hold exactly one issue, so an end before the start isn't also reported as too
  // many shifts.
  expect(issues).toMatchObject([{ path: [path], message }]);
});
