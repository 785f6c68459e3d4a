/*
 * Checks how the offer form's texts and amounts become an offer, through its defaults and its
 * schema alone, without rendering. Most cases start from a filled form and change a few fields, so
 * a failure points at those fields. Covered are the defaults, the messages for refused input, the
 * reading of typed text, and the fields that are dropped because the form doesn't ask for them.
 */
import { expect, test } from 'vitest';
import { offerOf } from '@/domain/offers/test-records';
import { formIssues } from '@/ui/forms/form-issues';
import { offerFormDefaults, offerFormSchema, type OfferForm } from './offer-form';

/**
 * Made from a stored offer, so today's date has no effect here: it counts just for a new offer
 * without dates.
 */
const FILLED = offerFormDefaults(offerOf(), '2025-01-01');
const NOTHING_COVERED = { travel: false, lodging: false, rentalCar: false, malpractice: false };
/**
 * The rental quote is 0 on purpose: an amount of zero is a quote and must be kept, unlike a blank
 * one.
 */
const QUOTES = {
  airfareCents: 40_000,
  lodgingNightlyCents: 12_000,
  rentalDailyCents: 0,
  malpracticeCents: 90_000,
};

test('a new offer begins in a month, covers everything and lacks its name and its rate', () => {
  // Thirty days after January 1 is January 31, and 13 days more is February 13: fourteen days,
  // with both ends counted.
  const empty = offerFormDefaults(undefined, '2025-01-01');
  expect(empty).toMatchObject({
    startDate: '2025-01-31',
    endDate: '2025-02-13',
    shiftCount: '7',
    shiftHours: '12',
    shiftStartTime: '07:00',
    travelMode: 'fly',
  });
  expect(formIssues(offerFormSchema, empty)).toEqual([
    { field: 'facility', message: 'Add the facility name.' },
    { field: 'rateCents', message: 'Add the pay rate.' },
  ]);
});

const WHOLE_SHIFTS = 'Enter the number of shifts as a whole number.';
const A_STATE = 'Use a two-letter US state code, e.g. TX.';

test.each<[Partial<OfferForm>, string]>([
  [{ shiftCount: '7.5' }, WHOLE_SHIFTS],
  [{ shiftCount: 'seven' }, WHOLE_SHIFTS],
  [{ shiftCount: ' ' }, 'Add at least one shift.'],
  [{ shiftCount: '63' }, 'Enter up to 62 shifts.'],
  [{ shiftCount: '20' }, 'More shifts than days in the block.'],
  [{ shiftHours: 'abc' }, 'Enter the hours per shift as a number.'],
  [{ shiftHours: '' }, 'Add the hours per shift.'],
  [{ shiftHours: '49' }, 'Enter up to 48 hours.'],
  [{ shiftStartTime: '7:00' }, 'Use a 24-hour time, e.g. 07:00.'],
  [{ callHours: 'ten' }, 'Enter call or overtime hours as a number.'],
  [{ callHours: '-1' }, 'Enter call or overtime hours of 0 or more.'],
  [{ state: 'Tex' }, A_STATE],
  [{ stipendCents: -100 }, 'Enter an amount of 0 or more.'],
  [{ endDate: '2025-03-02' }, 'The last day must be on or after the first day.'],
])('%j is refused: "%s"', (fields, message) => {
  // Each case changes one field, and the message is expected on that same field. Just the first
  // issue is compared, so further ones don't fail the test.
  const field = Object.keys(fields)[0];
  expect(formIssues(offerFormSchema, { ...FILLED, ...fields })[0]).toEqual({ field, message });
});

test('reads what was typed, and leaves out what is empty', () => {
  // Covers trimming, a blank agency that is left out, a state's name turned into its code, and a
  // comma read as the decimal sign.
  const typed = {
    facility: ' North ',
    agency: ' ',
    state: 'texas',
    shiftHours: '12,5',
    callHours: '10',
    callRateCents: 5_000,
  };
  // The form doesn't hold these four, so they are taken off the record before it is compared with
  // the parsed terms.
  const {
    id: _id,
    createdAt: _created,
    updatedAt: _updated,
    status: _status,
    ...terms
  } = offerOf();
  expect(offerFormSchema.parse({ ...FILLED, ...typed })).toEqual({
    ...terms,
    facility: 'North',
    state: 'TX',
    shiftHours: 12.5,
    callHours: 10,
    callRateCents: 5_000,
  });
});

test('keeps only the costs that the offer leaves to the user', () => {
  // Gives the miles first, then the names of the quotes that survived parsing.
  const costs = (fields: Partial<OfferForm>) => {
    const { driveMiles, ...offer } = offerFormSchema.parse({ ...FILLED, ...QUOTES, ...fields });
    const quotes = Object.keys(QUOTES).filter((name) => Reflect.get(offer, name) !== undefined);
    return [driveMiles, ...quotes];
  };
  const miles = { driveMiles: '1,250', covered: NOTHING_COVERED };
  // When flying, all four quotes stay and the miles are dropped.
  expect(costs(miles)).toEqual([undefined, ...Object.keys(QUOTES)]);
  // When driving, "1,250" is read as 1250 miles, and airfare and rental car are dropped.
  expect(costs({ ...miles, travelMode: 'drive' })).toEqual([
    1_250,
    'lodgingNightlyCents',
    'malpracticeCents',
  ]);
  // Travel is covered here, so the miles aren't read at all and "far" can't block the offer.
  expect(costs({ travelMode: 'drive', driveMiles: 'far' })).toEqual([undefined]);
});

test('a call rate that nobody sees never keeps the offer from being saved', () => {
  // Without call hours the rate's field is hidden. A rate of 5_000 is above zero and stays; -1 is
  // dropped before the record's rules could refuse it.
  const rate = (fields: Partial<OfferForm>) =>
    offerFormSchema.parse({ ...FILLED, callHours: '', ...fields }).callRateCents;
  expect([rate({ callRateCents: 5_000 }), rate({ callRateCents: -1 })]).toEqual([5_000, undefined]);
});
