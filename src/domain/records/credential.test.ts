/*
 * Pins the message each faulty field gets from the input schema, and how leniently the stored
 * schema reads old records.
 */
import { expect, test } from 'vitest';
import { CredentialInputSchema, CredentialSchema } from './credential';

// Equal issue and expiry dates pass, because only an earlier expiry is reported; the empty object
// expects no issues.
test.each([
  [{ type: 'dea' }, { state: 'Choose the state this credential covers.' }],
  [{ type: 'dea', state: 'Texas' }, { state: 'Use a two-letter US state code, e.g. TX.' }],
  [{ type: 'malpractice_coi' }, { agency: 'Add the agency this certificate covers.' }],
  [
    { type: 'state_license', issuedOn: '2026-03-02', expiresOn: '2026-03-01' },
    {
      state: 'Choose the state this credential covers.',
      expiresOn: 'Expiry must be on or after the issue date.',
    },
  ],
  [{ type: 'bls', expiresOn: '2026-02-30' }, { expiresOn: 'Use a YYYY-MM-DD date' }],
  [{ type: 'bls', issuedOn: '2026-03-01', expiresOn: '2026-03-01' }, {}],
])('says what is wrong with %j', (credential, expected) => {
  // A successful parse has no `error`, hence the empty list.
  const issues = CredentialInputSchema.safeParse(credential).error?.issues ?? [];
  // Keyed by field, so a second issue on one field would replace the first.
  expect(Object.fromEntries(issues.map(({ path, message }) => [path[0], message]))).toEqual(
    expected,
  );
});

test('loads records with older time stamps, and keeps fields it does not know', () => {
  // 'May' passes because `CredentialSchema` replaces both time stamps with plain strings.
  const stored = { id: 'cred_1', createdAt: '', updatedAt: 'May', type: 'bls', future: 1 };
  expect(CredentialSchema.parse(stored)).toEqual(stored);
});
