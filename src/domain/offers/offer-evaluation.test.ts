/*
 * Checks what an offer is worth once the costs left to the user are taken off, and which of
 * several offers comes out ahead. The amounts are cents, worked out for seven shifts of twelve
 * hours within 14 days at 15,000 an hour unless a case says otherwise. Expected costs carry their
 * source, because a zero that is covered, quoted or simply unknown means something different to
 * the comparison at the end.
 */
import { describe, expect, it, test } from 'vitest';
import type { Offer } from '../records/offer';
import type { ExpenseHistory } from './expense-history';
import { bestOfferId, evaluateOffer } from './offer-evaluation';
import { offerOf } from './test-records';

const NO_HISTORY: ExpenseHistory = { assignments: 0, days: 0, dailyCents: {} };
const HISTORY: ExpenseHistory = {
  assignments: 3,
  days: 42,
  dailyCents: { meals: 4_500, ground: 1_200 },
  airfarePerTripCents: 52_000,
};
const NOTHING_COVERED = { travel: false, lodging: false, rentalCar: false, malpractice: false };

/**
 * Keyed by kind, so an expense that isn't listed reads as undefined, unlike one that is listed at
 * 0.
 */
const costs = (fields: Partial<Offer>, history = NO_HISTORY) =>
  Object.fromEntries(
    evaluateOffer(offerOf(fields), history).expenses.map(({ kind, cents, source }) => [
      kind,
      `${source} ${cents}`,
    ]),
  );

test('an offer pays what is left after the costs that it leaves to the user', () => {
  const offer = offerOf({
    callHours: 10,
    callRateCents: 5_000,
    stipendCents: 100_000,
    covered: { travel: false, lodging: true, rentalCar: false, malpractice: true },
  });
  // Pay is 84 hours at 15,000, and call adds 10 hours at 5,000. Meals are 14 days at 4,500 and the
  // car 14 at 1,200. Call hours count as worked: 1,410,000 over 94 hours is 15,000, and the net
  // 1,278,200 gives 13,597.9, rounded to 13,598.
  expect(evaluateOffer(offer, HISTORY)).toEqual({
    offerId: 'offer',
    payCents: 1_260_000,
    callCents: 50_000,
    stipendCents: 100_000,
    grossCents: 1_410_000,
    expenses: [
      { kind: 'travel', label: 'Travel', cents: 52_000, source: 'history' },
      { kind: 'lodging', label: 'Lodging', cents: 0, source: 'covered' },
      { kind: 'rental_car', label: 'Rental car', cents: 16_800, source: 'history' },
      { kind: 'meals', label: 'Meals', cents: 63_000, source: 'history' },
      { kind: 'malpractice', label: 'Malpractice', cents: 0, source: 'covered' },
    ],
    expensesCents: 131_800,
    netCents: 1_278_200,
    workedHours: 94,
    rateNotes: [],
    awayDays: 14,
    grossPerHourCents: 15_000,
    netPerHourCents: 13_598,
    netPerAwayDayCents: 91_300,
  });
});

describe('what is not covered costs', () => {
  it('a rough figure when nothing is known, and what GSA allows for meals', () => {
    // The first and the last day count three quarters.
    expect(costs({ covered: NOTHING_COVERED })).toEqual({
      travel: 'default 45000',
      lodging: 'default 210000',
      rental_car: 'default 84000',
      meals: 'gsa 91800',
      malpractice: 'missing 0',
    });
  });

  it('what the offer says, even if that is nothing', () => {
    const quotes = {
      airfareCents: 0,
      lodgingNightlyCents: 9_900,
      rentalDailyCents: 0,
      malpracticeCents: 0,
    };
    // A quoted 0 must win over the history, so it can't be treated like an absent quote. Lodging
    // is 14 nights at 9,900. Meals have no quote here and still come from the history.
    expect(costs({ covered: NOTHING_COVERED, ...quotes }, HISTORY)).toEqual({
      travel: 'offer 0',
      lodging: 'offer 138600',
      rental_car: 'offer 0',
      meals: 'history 63000',
      malpractice: 'offer 0',
    });
  });

  it('both ways by car, which needs no rental', () => {
    const drive = { travelMode: 'drive', covered: NOTHING_COVERED } as const;
    const { travel, rental_car: rental } = costs({ ...drive, driveMiles: 350 });
    // 350 miles each way make 700, at 70 cents a mile. Without a distance the cost is marked as
    // missing, not taken for free.
    expect([travel, rental]).toEqual(['irs 49000', undefined]);
    expect(costs(drive).travel).toBe('missing 0');
  });
});

// A day is 24 hours begun: 25 hours count as two, so seven shifts bring 14 days' pay. By the
// shift, the length doesn't matter.
test.each([
  ['hour', 12.5, 1_312_500],
  ['shift', 12, 105_000],
  ['day', 24, 105_000],
  ['day', 25, 210_000],
] as const)('paid by the %s, shifts of %d hours bring %d cents', (unit, shiftHours, cents) => {
  expect(evaluateOffer(offerOf({ unit, shiftHours }), NO_HISTORY).payCents).toBe(cents);
});

test.each([
  [{ location: 'Austin, TX' }, { state: 'TX', taxesWages: false }],
  [
    { location: 'Kansas City', state: 'MO' },
    { state: 'MO', taxesWages: true },
  ],
  [{}, undefined],
] as const)('%j has the state tax %j', (place, stateTax) => {
  expect(evaluateOffer(offerOf(place), NO_HISTORY).stateTax).toEqual(stateTax);
});

describe('bestOfferId', () => {
  const best = (...offers: Partial<Offer>[]) =>
    bestOfferId(
      offers.map((fields, i) => evaluateOffer(offerOf({ id: `${i}`, ...fields }), NO_HISTORY)),
    );

  it('is the offer that is ahead of all others', () => {
    // Being ahead takes a rival and a clear lead: a lone offer has none to beat, and two equal
    // ones at the front cancel each other out.
    expect(best({}, { rateCents: 15_100 })).toBe('1');
    expect(best({})).toBeUndefined();
    expect(best({}, { rateCents: 14_900 }, {})).toBeUndefined();
  });

  it('is none while nobody knows what the one in front costs', () => {
    const covered = { travel: true, lodging: true, rentalCar: true, malpractice: false };
    // The higher rate brings 8,400 more over 84 hours, which an unknown malpractice premium could
    // eat up. Once it is known to be 50,000, the first offer wins. At the lower rate the second is
    // behind already, and a premium could only put it further back.
    expect(best({}, { rateCents: 15_100, covered })).toBeUndefined();
    expect(best({}, { rateCents: 15_100, covered, malpracticeCents: 50_000 })).toBe('0');
    expect(best({}, { rateCents: 14_900, covered })).toBe('0');
  });
});
