/*
 * Checks the share of a payer's telling words that a bank description holds, and that four or more
 * characters also match inside run-together text.
 */
import { expect, test } from 'vitest';
import { payerNameSimilarity } from './payer-in-bank-text';

test.each([
  ['Harbor Staffing LLC', 'HARBOR STAFFING, L.L.C. CREDIT', 1],
  ['Médi', 'ACH MEDI-CO', 1],
  ['Bay', 'BAYSIDE CAFE', 0],
  ['Bay', 'BAY 12345', 1],
  ['Bay Area Emergency Group', 'EMERGENCY BAY PHYSICIANS', 2 / 3],
  ['The 365 Group', 'THE 365 DEPOSIT', 0],
])('of the payer %s, the description %s holds %d', (payer, description, similarity) => {
  expect(payerNameSimilarity(payer, description)).toBeCloseTo(similarity);
});
