/*
 * Follows review flags through confirming, editing, flagging anew and resetting. Each step returns
 * a state that is passed to the next one, and `pendingFields` shows what still holds saving back.
 */
import { expect, it } from 'vitest';
import {
  confirmField,
  editField,
  flagField,
  pendingFields,
  resetFlags,
  startFlags,
} from './review-flags';

const MUST = { mustConfirm: true };
const STAYS = { mustConfirm: true, editConfirms: true };

/**
 * `merchant` is flagged without `mustConfirm`, so it never counts as pending here.
 */
const start = () => startFlags({ merchant: {}, amountCents: MUST, classification: STAYS });

it('holds saving back until the user has confirmed or changed each value that must be', () => {
  expect(pendingFields(start())).toEqual(['amountCents', 'classification']);
  // The edit removes the flag of `amountCents`, while `classification` keeps its entry and becomes
  // confirmed because of `editConfirms`.
  const edited = editField(editField(start(), 'amountCents'), 'classification');
  expect(pendingFields(edited)).toEqual([]);
  expect([...edited.entries.keys()]).toEqual(['merchant', 'classification']);
  expect(edited.confirmed.has('classification')).toBe(true);
});

it('asks again for a field that is flagged anew', () => {
  const confirmed = confirmField(start(), 'amountCents');
  expect(pendingFields(flagField(confirmed, 'amountCents', MUST))).toContain('amountCents');
});

it('does not bring a flag back with a late tap on its mark', () => {
  // The edit has already removed the entry, and `confirmField` ignores a field without one.
  const late = confirmField(editField(start(), 'amountCents'), 'amountCents');
  expect(late.entries.has('amountCents')).toBe(false);
  expect(late.confirmed.size).toBe(0);
});

it('keeps the chosen flags and their answers when the others are replaced', () => {
  const answered = confirmField(confirmField(start(), 'classification'), 'merchant');
  // `classification` keeps its old entry and its answer. `merchant` isn't kept, so its
  // confirmation is dropped; `date` had no earlier flag to keep, so the new one applies.
  const next = resetFlags(answered, { merchant: MUST, date: MUST, classification: MUST }, [
    'classification',
    'date',
  ]);
  expect(pendingFields(next)).toEqual(['merchant', 'date']);
  expect(next.entries.get('classification')).toBe(STAYS);
});
