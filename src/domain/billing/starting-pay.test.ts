/*
 * Checks which pay terms a new assignment begins with, given the earlier ones at its hospital. The
 * table varies the hospital and the last pay on one fixed day; the tests after it vary the day,
 * the agency being typed and the payer that the user names.
 */
import { expect, test } from 'vitest';
import type { Hospital } from '../records/hospital';
import type { PayTerms } from '../records/pay-terms';
import { assignmentOf, hospitalOf } from '../shifts/test-records';
import { startingPay } from './starting-pay';

const HOURLY: PayTerms = { rateCents: 20_000, unit: 'hour' };
/**
 * Days before 2026-03-15 get 20,000 cents; the default day of payAt comes after the raise and gets
 * 22,000.
 */
const RAISED: PayTerms = {
  ...HOURLY,
  rateCents: 22_000,
  earlier: [{ ...HOURLY, before: '2026-03-15' }],
};

const payAt = (hospital: Partial<Hospital>, pay: PayTerms | undefined, day = '2026-05-02') => {
  const alder = hospitalOf('alder', hospital);
  // The rates of 1 and 2 cents show which assignment was picked. For the default day, 'elsewhere'
  // is ruled out by its hospital and 'ahead' by its start.
  const assignments = [
    assignmentOf('march', { pay }),
    assignmentOf('before', { startDate: '2026-02-01', pay: { rateCents: 1, unit: 'day' } }),
    assignmentOf('elsewhere', { startDate: '2026-04-01', hospitalId: 'birch', pay: HOURLY }),
    assignmentOf('ahead', { startDate: '2026-06-01', pay: { rateCents: 2, unit: 'day' } }),
  ];
  return startingPay(alder, day, { assignments, hospitals: [alder] });
};

test.each<[string, Partial<Hospital>, PayTerms | undefined, PayTerms | undefined]>([
  ['nothing after one without pay, as a W-2 job has none', {}, undefined, undefined],
  ['the rate after its last raise', {}, RAISED, { ...HOURLY, rateCents: 22_000 }],
  ['its payer', {}, { ...HOURLY, payer: 'Atlas' }, { ...HOURLY, payer: 'Atlas' }],
  ['nothing beside a rate of the hospital', { pay: HOURLY }, RAISED, undefined],
  [
    'the rate where the hospital only has one for hours on call',
    { pay: { rateCents: 0, unit: 'hour', callRateCents: 5_000 } },
    HOURLY,
    HOURLY,
  ],
  ['the rate of the same agency', { agency: 'Atlas' }, { ...HOURLY, payer: 'atlas ' }, HOURLY],
  ['nothing of another agency', { agency: 'Northstar' }, { ...HOURLY, payer: 'Atlas' }, undefined],
])('a new assignment begins with %s', (_what, hospital, last, pay) => {
  expect(payAt(hospital, last)).toEqual(pay);
});

test('one that is entered late begins with the pay of its own time', () => {
  // By 2026-03-08 'march' has begun, at its rate before the raise. By 2026-01-08 none has, so the
  // earliest one there, 'before', is taken.
  expect(payAt({}, RAISED, '2026-03-08')).toEqual(HOURLY);
  expect(payAt({}, RAISED, '2026-01-08')).toEqual({ rateCents: 1, unit: 'day' });
});

test('an agency that the user is typing is another one than the hospital had', () => {
  const alder = hospitalOf('alder', { agency: 'Atlas' });
  const records = { assignments: [assignmentOf('march', { pay: HOURLY })], hospitals: [alder] };
  // Only the hospital passed in carries the typed agency. The records keep Atlas, and that stored
  // name counts as the payer because HOURLY names none.
  const payOf = (agency: string) => startingPay({ ...alder, agency }, '2026-05-02', records);
  expect(payOf('Atlas')).toEqual(HOURLY);
  expect(payOf('Atlas Locums')).toEqual(HOURLY);
  expect(payOf('Northstar')).toBeUndefined();
});

test('another payer that the user names gets no rate of the last one', () => {
  const payFor = (payer: string, agency?: string) => {
    const alder = hospitalOf('alder', { agency });
    const pay = { ...HOURLY, ...(!agency && { payer: 'Atlas' }), issues1099: true };
    const records = { assignments: [assignmentOf('march', { pay })], hospitals: [alder] };
    return startingPay(alder, '2026-05-02', records, payer)?.rateCents;
  };
  // A payer that doesn't match still gets terms, but with a rate of 0 and only the unit kept,
  // hence 0 and not undefined.
  expect([payFor('Atlas Locums'), payFor('Northstar')]).toEqual([20_000, 0]);
  expect([payFor('atlas', 'Atlas'), payFor('Northstar', 'Atlas')]).toEqual([20_000, 0]);
});
