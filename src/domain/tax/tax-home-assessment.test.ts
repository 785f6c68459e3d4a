/*
 * Checks how answers and long stays combine into a tax home status, with one table case per
 * outcome and a test of stays over a year.
 */
import { expect, test } from 'vitest';
import type { TaxHomeAnswers } from '../records/tax-home-record';
import { assignmentOf } from '../shifts/test-records';
import { workLocationTimes } from './one-year-rule';
import { assessTaxHome, type TaxHomeStatus } from './tax-home-assessment';

/**
 * Two months in, the stay counts as too long already because of its scheduled end. With no
 * hospitals given, its label is "Unknown hospital".
 */
const [tooLong] = workLocationTimes(
  {
    assignments: [assignmentOf('a', { startDate: '2026-01-01', endDate: '2027-06-30' })],
    hospitals: [],
  },
  '2026-03-01',
);

const ALL: TaxHomeAnswers = {
  works_near_home: 'yes',
  duplicate_expenses: 'yes',
  kept_home_ties: 'yes',
};

// In the third case two factors are met, and returning home does not make up for the missing one.
test.each<[TaxHomeStatus, TaxHomeAnswers]>([
  ['strong', ALL],
  ['at_risk', { ...ALL, pays_fair_share: 'no' }],
  ['at_risk', { ...ALL, kept_home_ties: 'no', returns_home: 'yes' }],
  ['itinerant', { ...ALL, kept_home_ties: 'no', works_near_home: 'no' }],
  ['incomplete', { works_near_home: 'no', duplicate_expenses: 'no', returns_home: 'no' }],
])('%s', (status, answers) => {
  expect(assessTaxHome(answers).status).toBe(status);
});

test('work that lasts over a year puts the tax home at risk, and is named', () => {
  expect(assessTaxHome(ALL, [tooLong!])).toMatchObject({
    label: 'At risk',
    factorsMet: 3,
    answered: 3,
    questions: 5,
  });
  // Missing answers outrank the long stay in the status, yet the stay is still explained.
  expect(assessTaxHome({}, [tooLong!])).toMatchObject({
    status: 'incomplete',
    explanations: [
      'Unknown hospital is at or expected past one year, so that location is likely no longer temporary.',
    ],
  });
});
