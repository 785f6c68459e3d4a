/*
 * Checks how path parameters become the start of a receipt: which values hold, which photos are
 * accepted and what a statement charge fills in. The last test puts records into the shared store,
 * so a test added after it would find them there.
 */
import { expect, test } from 'vitest';
import { PHOTO_FOLDER } from '@/services/photos/photo-files';
import { useStore } from '@/store/store';
import { startOfReceipt } from './new-receipt';

/**
 * Passed in as the current day, so the default date doesn't hang on the clock.
 */
const TODAY = '2026-03-10';
const start = (params: object) => startOfReceipt(params, useStore.getState(), TODAY);
const valuesOf = (params: object) => {
  const { merchant, amountCents, category, date } = start(params).fields;
  return [merchant.value, amountCents.value, category.value, date.value];
};

// A refused value falls back without failing the rest. "12.5" isn't whole cents, 2024-02-30 isn't
// a day, and an array isn't text. "0x10" has to be refused before conversion, as `Number` would
// read it as 16.
test.each([
  [{}, [null, null, 'meals', TODAY]],
  [
    { merchant: ' Hertz ', amountCents: '1250', category: 'rental_car', date: '2026-03-02' },
    ['Hertz', 1250, 'rental_car', '2026-03-02'],
  ],
  [
    { merchant: ' ', amountCents: '12.5', category: 'coffee', date: '2024-02-30' },
    [null, null, 'meals', TODAY],
  ],
  [{ merchant: ['a', 'b'], amountCents: '-5' }, [null, null, 'meals', TODAY]],
  [{ amountCents: '0' }, [null, null, 'meals', TODAY]],
  [{ amountCents: '0x10' }, [null, null, 'meals', TODAY]],
])('a path that says %j starts a receipt with %j', (params, values) => {
  expect(valuesOf(params)).toEqual(values);
});

test('a link can attach a photo of the app, and no other file', () => {
  // The second refused path starts with the photo folder too but climbs out of it, so comparing
  // the beginning alone wouldn't pass.
  const imageUri = `${PHOTO_FOLDER}img_1.jpg`;
  expect(start({ imageUri }).photo).toEqual({ imageUri });
  for (const other of [
    'file:///etc/passwd',
    `${PHOTO_FOLDER}../velno-state.enc`,
    'https://a.example/x.jpg',
  ]) {
    expect(start({ imageUri: other }).photo).toBeUndefined();
  }
});

test('a charge of a statement starts its receipt, in the scope of the shift', () => {
  useStore.setState({
    transactions: [
      { id: 'txn_1', date: '2026-03-02', description: 'UBER *TRIP', amountCents: 2317 } as never,
    ],
    shifts: [{ id: 'shift_1', assignmentId: 'assignment_1' } as never],
    assignments: [{ id: 'assignment_1', hospitalId: 'hospital_1' } as never],
  });
  // The charge wins over the path, so "Hertz" isn't used. The rule context is reached from the
  // shift through its assignment to the hospital.
  expect(start({ transactionId: 'txn_1', shiftId: 'shift_1', merchant: 'Hertz' })).toMatchObject({
    fields: { amountCents: { value: 2317, confidence: 1 }, merchant: { confidence: 0.5 } },
    merchantRules: 'suggest',
    ruleContext: { assignmentId: 'assignment_1', hospitalId: 'hospital_1' },
    linkShiftId: 'shift_1',
    rawText: 'UBER *TRIP',
  });
});
