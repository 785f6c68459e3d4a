/*
 * Pins down the rules of the credential form: what the schema keeps for each type, which message
 * blocks saving, and which values a photographed card may fill in. The tables name only the fields
 * that matter to a case, and formOf adds the defaults for the rest. The cases for photos also
 * describe what the user has edited or confirmed, since the outcome depends on it.
 */
import { expect, test } from 'vitest';
import type { CredentialSuggestion } from '@/domain/credentials/credential-text';
import { credentialOf } from '@/domain/credentials/test-records';
import { formIssues } from '@/ui/forms/form-issues';
import {
  credentialFormDefaults,
  credentialFormSchema,
  saveBlocker,
  valuesFromPhoto,
  type CredentialForm,
} from './credential-form';

/**
 * The defaults are a state license with empty texts and no dates, so a row that names no type is
 * about a state license.
 */
const formOf = (fields: Partial<CredentialForm>) => ({ ...credentialFormDefaults(), ...fields });

// The 'Tex' of the bls row passes because the state is dropped before the record's schema sees it.
// DO is kept for a state license, being other than the default, but not for a DEA registration.
test.each<[Partial<CredentialForm>, object]>([
  [
    { state: ' new york ', number: ' ab 12 ', name: ' ' },
    { state: 'NY', number: 'AB 12' },
  ],
  [
    { state: 'TX', licenseType: 'DO', agency: 'Atlas' },
    { state: 'TX', licenseType: 'DO' },
  ],
  [{ type: 'dea', state: 'TX', licenseType: 'DO' }, { state: 'TX' }],
  [{ type: 'bls', state: 'Tex', agency: 'Atlas' }, {}],
  [{ type: 'malpractice_coi', agency: ' Atlas ' }, { agency: 'Atlas' }],
])('keeps what the type has of %j', (fields, kept) => {
  const form = formOf(fields);
  // toEqual ignores keys that are undefined, so dropped fields need no mention in the expected
  // object.
  expect(credentialFormSchema.parse(form)).toEqual({ type: form.type, ...kept });
});

// Here 'Tex' does fail: a state license needs its state, and text that names none is passed on as
// typed. The blank agency is trimmed to nothing and so counts as missing.
test.each<[Partial<CredentialForm>, string]>([
  [{}, 'Choose the state this credential covers.'],
  [{ state: 'Tex' }, 'Use a two-letter US state code, e.g. TX.'],
  [{ type: 'malpractice_coi', agency: ' ' }, 'Add the agency this certificate covers.'],
  [
    { type: 'bls', issuedOn: '2026-05-01', expiresOn: '2026-04-30' },
    'Expiry must be on or after the issue date.',
  ],
])('says what is wrong with %j', (fields, message) => {
  const form = formOf(fields);
  const issues = formIssues(credentialFormSchema, form);
  // saveBlocker reports the first issue alone, so a second one would go unnoticed without this
  // check.
  expect(issues).toHaveLength(1);
  // The number still waits to be confirmed, yet the issue is what gets reported: issues come
  // before confirmations.
  expect(saveBlocker(form.type, issues, ['number'])).toBe(message);
});

test('names what waits to be confirmed, unless the type hides it', () => {
  // Given in another order than the message has, which follows the fields of the form.
  const waiting = ['expiresOn', 'state', 'type'];
  expect(saveBlocker('dea', [], waiting)).toBe(
    'Confirm 3 highlighted fields (type, state and expiry date) to save.',
  );
  // This type has no state, so the only waiting field is filtered out and nothing blocks saving.
  expect(saveBlocker('other', [], ['state'])).toBeUndefined();
});

/**
 * What a row leaves out stands for an empty form or an empty set.
 */
type Situation = {
  shown?: Partial<CredentialForm>;
  start?: CredentialForm;
  edited?: string[];
  confirmed?: string[];
  unconfirmed?: string[];
};
/**
 * Its expiry of 2026-04-30 is what the photos are measured against: a card with a later date
 * counts as renewed.
 */
const stored = credentialFormDefaults(
  credentialOf({
    type: 'acls',
    number: 'A1',
    issuer: 'AHA',
    issuedOn: '2024-04-01',
    expiresOn: '2026-04-30',
  }),
);

// A card valid to 2028-04-30 is later than the stored 2026-04-30, so its number, issuer and issue
// date replace filled fields, except those the user edited or confirmed. A card that ends on
// 2025-04-30 isn't renewed: its date gives way to the stored one, and its number B2 is ignored
// because A1 stands there and isn't waiting to be confirmed.
test.each<[string, CredentialSuggestion, Situation, CredentialSuggestion]>([
  [
    'fills what is empty',
    { type: 'acls', number: 'B2', issuer: 'CAQH' },
    { shown: { number: 'A1' }, edited: ['number'] },
    { type: 'acls', issuer: 'CAQH' },
  ],
  ['leaves the type that the user chose', { type: 'acls' }, { edited: ['type'] }, {}],
  [
    'mends what an earlier one misread',
    { number: 'A1234', issuer: 'CAQH' },
    { shown: { number: 'A1284', issuer: 'ABEM' }, unconfirmed: ['number'], confirmed: ['issuer'] },
    { number: 'A1234' },
  ],
  [
    'leaves the type that the user confirmed',
    { type: 'state_license' },
    { shown: { type: 'dea' }, confirmed: ['type'] },
    {},
  ],
  [
    'leaves empty what the user has emptied',
    { number: 'A1' },
    { start: stored, shown: { ...stored, number: '' }, edited: ['number'] },
    {},
  ],
  [
    'brings in what is new on a renewed card',
    { number: 'B2', issuer: 'CAQH', issuedOn: '2026-04-01', expiresOn: '2028-04-30' },
    { start: stored, shown: stored },
    { number: 'B2', issuer: 'CAQH', issuedOn: '2026-04-01', expiresOn: '2028-04-30' },
  ],
  [
    'leaves what the user said of a renewed card',
    { number: 'B2', issuer: 'CAQH', issuedOn: '2026-04-01', expiresOn: '2028-04-30' },
    {
      start: stored,
      shown: { ...stored, number: 'B3', expiresOn: '2028-05-31' },
      edited: ['number', 'expiresOn'],
      confirmed: ['issuer'],
    },
    { issuedOn: '2026-04-01' },
  ],
  [
    'has the stored date confirmed that is later than its own',
    { number: 'B2', issuedOn: '2024-01-01', expiresOn: '2025-04-30' },
    { start: stored, shown: stored },
    { expiresOn: '2026-04-30' },
  ],
  [
    'leaves the date that an older card doesn’t reach',
    { expiresOn: '2024-04-30' },
    { start: stored, shown: { ...stored, expiresOn: '2028-04-30' }, unconfirmed: ['expiresOn'] },
    {},
  ],
])('a photo %s', (_, suggestion, situation, filled) => {
  const { shown, start = formOf({}), edited, confirmed, unconfirmed } = situation;
  // A Set made from undefined is empty, so the optional lists need no defaults.
  const state = {
    shown: formOf({ ...shown }),
    start,
    edited: new Set(edited),
    confirmed: new Set(confirmed),
    unconfirmed: new Set(unconfirmed),
  };
  expect(valuesFromPhoto(suggestion, state)).toEqual(filled);
});
