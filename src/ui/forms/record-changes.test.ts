/*
 * Covers both directions between a form and its record: `followRecord` brings a changed record
 * into the fields the user left alone, and `changedFields` finds what the user changed, in the
 * shape the record keeps.
 */
import { expect, it } from 'vitest';
import { z } from 'zod';
import { changedFields, followRecord } from './record-changes';

const before = {
  notes: 'Gate 4',
  pay: { rate: 100, unit: 'hour' },
  caps: [{ meal: 'Lunch' }],
  away: true,
};

it('follows the record wherever the form still shows it', () => {
  // `away` is the same in both records, so it gives no entry; `pay` is compared name by name, but
  // `caps` as a whole.
  const now = { notes: 'Gate 5', pay: { rate: 120, unit: 'day' }, caps: [], away: true };
  expect(followRecord(before, now, before)).toEqual([
    ['notes', 'Gate 5'],
    ['pay.rate', 120],
    ['pay.unit', 'day'],
    ['caps', []],
  ]);

  // Only `pay.unit` still shows its old value, so it alone follows. The edited rate beside it is
  // kept, and so is the emptied note.
  const edited = {
    ...before,
    notes: '',
    pay: { rate: 150, unit: 'hour' },
    caps: [{ meal: 'Dinner' }],
  };
  expect(followRecord(before, now, edited)).toEqual([['pay.unit', 'day']]);
});

/**
 * Trims the notes and stores the photo under another name, so the fields of the output differ from
 * those of the form.
 */
const schema = z
  .object({
    payer: z.string().trim().min(1),
    notes: z.string().transform((text) => text.trim() || undefined),
    photo: z.object({ uri: z.string() }).optional(),
  })
  .transform(({ photo, ...rest }) => ({ ...rest, imageUri: photo?.uri }));

it.each([
  ['nothing', {}, {}],
  ['nothing but blanks', { notes: ' Gate 4 ' }, {}],
  ['an emptied field', { notes: '' }, { notes: undefined }],
  ['a field that is stored under another name', { photo: undefined }, { imageUri: undefined }],
])('gives %s as changed', (_what, edit, changes) => {
  const record = { payer: 'Northside', notes: 'Gate 4', photo: { uri: 'a.jpg' } };
  const shown = { ...record, ...edit };
  const changed = changedFields(schema, record, shown, schema.parse(shown));
  // Strict equality tells a field that is present but undefined, which was emptied, from one that
  // is absent.
  expect(changed).toStrictEqual(changes);
});

it('leaves the other fields of a record alone that breaks a rule of the form', () => {
  // The empty payer fails `min(1)`, so there is no parsed record to compare with, and the raw
  // fields are compared instead.
  const record = { payer: '', notes: 'Gate 4', photo: undefined };
  const shown = { ...record, payer: 'Northside' };
  const changed = changedFields(schema, record, shown, schema.parse(shown));
  expect(changed).not.toHaveProperty('notes');
  expect(changed).toMatchObject({ payer: 'Northside' });
});
