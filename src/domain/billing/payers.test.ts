/*
 * Covers how a payer is named, when an assignment keeps the agency its hospital used to have, and
 * how billing profiles are matched to payers. Most cases turn on the folded key, under which
 * spellings that differ in case, accents or blanks are one payer. The last test checks what the
 * record schemas accept.
 */
import { expect, test } from 'vitest';
import { BillingIdentitySchema } from '../records/billing-identity';
import { PayerBillingProfileSchema } from '../records/payer-profile';
import { assignmentOf, hospitalOf } from '../shifts/test-records';
import {
  assignmentsOfOldAgency,
  billingProfileFor,
  defaultBillingProfile,
  payerLabel,
  payersByAssignment,
  payersWithProfiles,
  upsertBillingProfile,
} from './payers';
import { invoiceOf } from './test-records';

const HOURLY = { rateCents: 0, unit: 'hour' } as const;

test('the payer is the first name that is not blank', () => {
  // The blanks are trimmed away before each fallback, so neither this payer nor the blank agency
  // below hides the hospital's name.
  const pay = { rateCents: 0, unit: 'hour', payer: ' ' } as const;
  expect(payerLabel({ pay }, { agency: ' ', name: 'Alder' })).toBe('Alder');
  expect(payerLabel({ pay })).toBe('Unknown payer');
});

test('all assignments name a payer as the last of them does', () => {
  const paidBy = (id: string, payer: string) =>
    assignmentOf(id, { pay: { rateCents: 0, unit: 'hour', payer } });
  const assignments = [
    paidBy('a', 'BAY  medical'),
    paidBy('b', 'Harbor'),
    paidBy('c', 'Bay Médical'),
  ];
  // Assignments a and c share the key "bay medical" and so one payer object, whose name each of
  // them overwrites: a ends up with the spelling of c.
  const payers = payersByAssignment({ assignments, hospitals: [] });
  expect(assignments.map(({ id }) => payers.get(id)?.name)).toEqual([
    'Bay Médical',
    'Harbor',
    'Bay Médical',
  ]);

  // Alder is listed for its profile alone. Harbor has both, and the assignment's spelling replaces
  // the profile's "harbor".
  const profiles = ['harbor', 'Alder'].map(defaultBillingProfile);
  expect(payersWithProfiles({ assignments, hospitals: [] }, profiles)).toEqual([
    { payer: 'Alder', profile: profiles[1] },
    { payer: 'Bay Médical', profile: undefined },
    { payer: 'Harbor', profile: profiles[0] },
  ]);
});

test.each([
  ['Norhtstar', 'Cedar Locums', ['invoiced', 'claimed', 'over']],
  ['Norhtstar', undefined, ['invoiced', 'claimed', 'over']],
  ['Aya Healthcare', 'AMN Healthcare', ['invoiced', 'claimed', 'over']],
  // Corrected, and completed.
  ['Norhtstar', 'Northstar', []],
  ['Norhtstar', 'Norhtstar Staffing', []],
  ['Aya Helthcare', 'Aya Healthcare', []],
])(
  'what is over or was sent to %s stays with it when the hospital has %s',
  (payer, agency, ids) => {
    const before = hospitalOf('alder', { agency: payer });
    const at = { hospitalId: 'alder' };
    // The first three go on naming the old agency: one has an invoice, one is no longer active,
    // one ended the day before. An assignment that ends today isn't over yet, one with its own
    // payer doesn't depend on the agency, and one at another hospital isn't touched.
    const assignments = [
      assignmentOf('invoiced', { ...at, invoices: [invoiceOf('i')] }),
      assignmentOf('claimed', { ...at, status: 'submitted' }),
      assignmentOf('over', { ...at, endDate: '2026-03-01' }),
      assignmentOf('goes on', { ...at, endDate: '2026-03-02' }),
      assignmentOf('own', { ...at, status: 'closed', pay: { ...HOURLY, payer: 'Harbor' } }),
      assignmentOf('elsewhere', { hospitalId: 'birch', status: 'closed' }),
    ];
    const kept = assignmentsOfOldAgency(before, { ...before, agency }, assignments, '2026-03-02');
    // These assignments had no pay terms, so the old agency is written into new ones with a rate
    // of 0 an hour.
    expect(kept.map(({ id, pay }) => [id, pay])).toEqual(
      ids.map((id) => [id, { ...HOURLY, payer }]),
    );
  },
);

test('one payer, however its name is written, has one profile', () => {
  const harbor = defaultBillingProfile('Harbor  Médical ');
  const other = defaultBillingProfile('Bay Staffing');
  expect(billingProfileFor([other, harbor], 'HARBOR medical')).toBe(harbor);
  // Keys must be equal as a whole: the start of a name finds no profile.
  expect(billingProfileFor([other, harbor], 'Harbor')).toBeUndefined();

  const renamed = { ...defaultBillingProfile('harbor medical'), netDays: 45 };
  // The key is the same, so the renamed profile takes the place of the old one, at the end of the
  // list.
  expect(upsertBillingProfile([harbor, other], renamed)).toEqual([other, renamed]);
});

test('billing records take a blank e-mail address and say what is wrong with another', () => {
  const identity = (email: string) => BillingIdentitySchema.safeParse({ name: 'Dr. Reyes', email });
  expect(identity('').success).toBe(true);
  expect(identity('billing@example.com').success).toBe(true);
  expect(identity('billing@').error?.issues[0]?.message).toBe('Enter a valid email address.');
  // Only the empty string counts as blank here, as a space isn't trimmed away.
  expect(identity(' ').success).toBe(false);

  const profile = defaultBillingProfile('Harbor');
  expect(PayerBillingProfileSchema.safeParse(profile).success).toBe(true);
  expect(PayerBillingProfileSchema.safeParse({ ...profile, netDays: 1000 }).success).toBe(false);
});
