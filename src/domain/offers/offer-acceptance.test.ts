import { describe, expect, it, test } from 'vitest';
import { OfferInputSchema, type Offer } from '../records/offer';
import { offerAcceptance, offerShiftDates } from './offer-acceptance';

const offer: Offer = {
  id: 'offer_1',
  createdAt: '2026-02-01T12:00:00.000Z',
  updatedAt: '2026-02-01T12:00:00.000Z',
  facility: 'Hôpital Nord',
  agency: 'Blue Agency',
  location: 'Tampa, FL 33601',
  rateCents: 21_000,
  unit: 'hour',
  startDate: '2026-03-07',
  endDate: '2026-03-09',
  shiftCount: 2,
  shiftHours: 12,
  shiftStartTime: '19:00',
  covered: { travel: true, lodging: true, rentalCar: false, malpractice: true },
  travelMode: 'fly',
  status: 'open',
};

const hospital = {
  id: 'hosp_1',
  createdAt: offer.createdAt,
  updatedAt: offer.updatedAt,
  name: ' hopital nord',
};

describe('offerAcceptance', () => {
  it('makes a hospital, an assignment and shifts of the offer', () => {
    const plan = offerAcceptance(offer, []);
    expect(plan.hospitalId).toBeUndefined();
    expect(plan.hospital).toEqual({
      name: 'Hôpital Nord',
      agency: 'Blue Agency',
      location: 'Tampa, FL 33601',
      state: 'FL',
    });
    expect(plan.assignment).toEqual({
      title: 'Hôpital Nord · 03-07–03-09',
      startDate: '2026-03-07',
      endDate: '2026-03-09',
      status: 'active',
      pay: { rateCents: 21_000, unit: 'hour', payer: 'Blue Agency' },
    });
    // The clocks go forward in the first night: the shift ends after 12 hours, not at 7 o'clock.
    expect(plan.shifts.map(({ start, end }) => [start, end])).toEqual([
      ['2026-03-08T01:00:00.000Z', '2026-03-08T13:00:00.000Z'],
      ['2026-03-09T00:00:00.000Z', '2026-03-09T12:00:00.000Z'],
    ]);
  });

  it('finds the facility among the stored hospitals however its name is written', () => {
    expect(offerAcceptance(offer, [hospital]).hospitalId).toBe('hosp_1');
  });
});

test('spreads the shifts over the block', () => {
  const block = { startDate: '2026-03-01', endDate: '2026-03-07', shiftCount: 5 };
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
  const issues = OfferInputSchema.safeParse({ ...offer, ...fields }).error?.issues;
  expect(issues).toMatchObject([{ path: [path], message }]);
});
