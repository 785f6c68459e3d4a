/*
 * Feeds hand-made states to the parser and checks both halves of its answer: the sound values,
 * unchanged, and the issues with key, index and value. The cases cover lists, settings,
 * tombstones, values that are no state at all, and a parser built with other schemas. Most states
 * mix good and bad parts, to show that one doesn't affect the other.
 */
import { describe, expect, it } from 'vitest';
import { receiptOf } from '../receipts/test-records';
import { HospitalSchema } from '../records/hospital';
import { parsePersistedState, persistedStateParser } from './persisted-state';

const AT = '2026-03-02T16:00:00.000Z';
const hospital = { id: 'h1', createdAt: AT, updatedAt: AT, name: 'Harbour Hospital' };
const receipt = receiptOf();

describe('parsePersistedState', () => {
  it('keeps what is sound exactly as it was stored', () => {
    // Fields and keys without a schema must survive, and the padded subject must keep its spaces:
    // the parser returns the stored value, not the schema's output.
    const stored = {
      hospitals: [{ ...hospital, fromNewerVersion: { a: 1 } }],
      taxOptions: { mealMethod: 'actual', dotHoursOfService: false, fromNewerVersion: 1 },
      reminderTemplate: { subject: ' Padded ', body: 'Text' },
      appLockEnabled: 'whatever',
      fromNewerVersion: [1, 2],
    };
    expect(parsePersistedState(stored)).toEqual({ state: stored, issues: [] });
  });

  it('moves a bad element, a bad list and a bad setting aside, each with its place', () => {
    // February has no 30th, so the text looks like a date but isn't one.
    const bad = { ...receipt, date: '2026-02-30' };
    const { state, issues } = parsePersistedState({
      receipts: [receipt, bad, null],
      hospitals: { h1: hospital },
      homeCurrency: 'dollars',
      shifts: [],
    });
    // A refused list or setting loses its key altogether, while an empty list stays.
    expect(state).toEqual({ receipts: [receipt], shifts: [] });
    // Issues follow the order of the stored keys and, within a list, that of its elements.
    expect(issues).toMatchObject([
      { key: 'receipts', index: 1, value: bad },
      { key: 'receipts', index: 2, value: null },
      { key: 'hospitals', message: 'Expected an array', value: { h1: hospital } },
      { key: 'homeCurrency', value: 'dollars' },
    ]);
    expect(issues[0]?.message).toContain('date');
    expect(issues[2]).not.toHaveProperty('index');
  });

  // Each inner array is a row of arguments, so the first case passes the list [1].
  it.each([[[1]], ['text'], [undefined]])('takes nothing from a state that is %o', (stored) => {
    expect(parsePersistedState(stored)).toEqual({
      state: {},
      issues: [{ key: '', message: 'Persisted state is not an object', value: stored }],
    });
  });

  it('checks tombstones of known collections only', () => {
    const tombstone = { ...hospital, deletedAt: AT };
    const { state, issues } = parsePersistedState({
      deletedRecords: { hospitals: [tombstone, hospital], trips: 'none', shifts: 'anything' },
    });
    // The second hospital lacks deletedAt and is taken out. Shifts have no checked tombstones, so
    // even a text passes there, whereas the text under trips costs that key.
    expect(state).toEqual({ deletedRecords: { hospitals: [tombstone], shifts: 'anything' } });
    expect(issues).toMatchObject([
      { key: 'deletedRecords.hospitals', index: 1, value: hospital },
      { key: 'deletedRecords.trips', message: 'Expected an array', value: 'none' },
    ]);
    expect(parsePersistedState({ deletedRecords: [] }).issues).toMatchObject([
      { key: 'deletedRecords', message: 'Expected an object' },
    ]);
  });

  it('takes other schemas for some collections', () => {
    // The stored hospital has no agency, so the stricter schema refuses it; receipts keep their
    // usual schema.
    const parse = persistedStateParser({ hospitals: HospitalSchema.required({ agency: true }) });
    expect(parse({ hospitals: [hospital], receipts: [receipt] }).state).toEqual({
      hospitals: [],
      receipts: [receipt],
    });
  });
});
