/*
 * Checks the CME form without drawing it: what cmeFormDefaults fills in, which input the schema
 * refuses and with which message, and what record it makes of accepted input.
 */
import { expect, test } from 'vitest';
import { activityOf } from '@/domain/cme/test-records';
import { formIssues } from '@/ui/forms/form-issues';
import { cmeFormDefaults, cmeFormSchema, type CmeForm } from './cme-form';

/**
 * Passed in as today, so no result depends on the clock.
 */
const TODAY = '2026-03-10';
/**
 * A form that passes the schema, so a row that spoils one field has to yield exactly one issue.
 */
const FILLED = cmeFormDefaults(activityOf('2026-02-20', 1.5), TODAY);

test('a new activity is one of today, whose fee gets a receipt', () => {
  const empty = cmeFormDefaults(undefined, TODAY);
  expect(empty).toMatchObject({
    completedOn: TODAY,
    category: 'ama_pra_1',
    feeCents: null,
    addFeeReceipt: true,
  });
  expect(formIssues(cmeFormSchema, empty).map(({ message }) => message)).toEqual([
    'Add the course or activity title to save.',
    'Enter the credits earned to save.',
  ]);
});

test('a stored fee gets no receipt unless the user asks for one', () => {
  const stored = (feeCents?: number) =>
    cmeFormDefaults(activityOf(TODAY, 1, { feeCents }), TODAY).addFeeReceipt;
  // No fee and a fee of 0 both count as none, so the switch starts on; 89,500 cents turns it off.
  expect([stored(), stored(0), stored(89_500)]).toEqual([true, true, false]);
});

// The credits fall just outside the accepted range of 0.25 to 500.
test.each<[Partial<CmeForm>, string]>([
  [{ title: ' ' }, 'Add the course or activity title to save.'],
  [{ completedOn: null }, 'Add the completion date to save.'],
  [{ credits: '0.2' }, 'Enter the credits earned to save.'],
  [{ credits: '501' }, 'Enter the credits earned to save.'],
  [{ feeCents: -100 }, 'Enter the fee as a positive amount to save.'],
])('%j is refused: "%s"', (fields, message) => {
  // Each row changes a single field, so its first key is the one that the issue has to name.
  const field = Object.keys(fields)[0];
  expect(formIssues(cmeFormSchema, { ...FILLED, ...fields })).toEqual([{ field, message }]);
});

test('the record has its own fields, absent where nothing was entered', () => {
  const typed = { title: ' Airway ', provider: ' ', credits: '1,5', feeCents: 0, notes: '' };
  // toEqual treats a key that holds undefined like a missing one, so provider, feeCents and notes
  // needn't be listed.
  expect(cmeFormSchema.parse({ ...FILLED, ...typed })).toEqual({
    title: 'Airway',
    completedOn: '2026-02-20',
    credits: 1.5,
    category: 'ama_pra_1',
    topics: [],
    addFeeReceipt: true,
  });
});
