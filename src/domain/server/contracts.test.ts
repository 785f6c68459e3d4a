/*
 * Holds the server's contracts to examples: how a failed reply is read, and which values the
 * schemas take. Refusals go through `parseApiErrorBody` as a status and raw text, the two things
 * it judges by. The schemas share one table, where the profile and backup rows start from a good
 * `PROFILE` or `BACKUP` and change one thing, so that a refusal can have no other cause.
 */
import { expect, test } from 'vitest';
import type { z } from 'zod';
import { PublicAvailabilityProfileSchema } from '../availability/public-profile';
import { ResendForwardingRequestSchema, ResendForwardingResponseSchema } from './account-settings';
import { BackupUploadRequestSchema, VaultTokenSchema } from './backup-vault';
import { parseApiErrorBody } from './error-bodies';

/**
 * Without a code the key is missing from the JSON, since `JSON.stringify` drops undefined values.
 */
const framework = (statusCode: number, code?: string) =>
  JSON.stringify({ statusCode, code, error: 'Phrase', message: 'Said' });

test.each([
  [400, framework(400, 'FST_ERR_VALIDATION'), 'validation_failed', 'FST_ERR_VALIDATION', 'Said'],
  [400, framework(400, 'FST_ERR_OTHER'), 'unknown', 'FST_ERR_OTHER', 'Said'],
  // The body knows better than the reply that carries it.
  [500, framework(404), 'route_not_found', undefined, 'Said'],
  [429, framework(429), 'rate_limited', undefined, 'Said'],
  [410, '{"error":"vault_retired"}', 'vault_retired', 'vault_retired', 'vault_retired'],
  [500, '{"error":"server_error"}', 'unknown', 'server_error', 'server_error'],
  [502, '<html>', 'server_error', undefined, '<html>'],
  [400, '{"error":7}', 'unknown', undefined, '{"error":7}'],
])('reads the refusal %i %s as %s', (status, text, code, serverCode, message) => {
  // `toEqual` takes an undefined field for a missing one, so the `invalid: undefined` of a plain
  // route error passes here.
  expect(parseApiErrorBody(status, text)).toEqual({ code, serverCode, message });
});

test('names the entries that were refused, where the server lists them', () => {
  const invalid = ['a', 'b'];
  const read = (error: string) =>
    parseApiErrorBody(400, JSON.stringify({ error, invalid })).invalid;
  expect(read('invalid_domains')).toEqual(invalid);
  // This is a route error too, but not one of the two words that may come with a list, so the
  // entries are dropped.
  expect(read('unknown_address')).toBeUndefined();
});

const PROFILE = {
  specialty: 'emergency_medicine',
  boardStatus: 'certified',
  licenses: [{ state: 'AZ', expiresMonth: '2027-03' }],
  openWeeks: [{ fromWeek: '2026-03-02', toWeek: '2026-03-16' }],
  shiftTimes: [],
  shiftLengths: [],
  travelRange: 'anywhere',
  willingStates: [],
};
/**
 * The longest ciphertext that is taken. A row below adds one character, and its length must then
 * be the first complaint.
 */
const BACKUP = { formatVersion: 1, ciphertext: 'A'.repeat(6_990_508) };

test.each<[string, z.ZodType, unknown, string | null]>([
  ['a profile', PublicAvailabilityProfileSchema, PROFILE, null],
  ['a name', PublicAvailabilityProfileSchema, { ...PROFILE, name: 'Ann' }, 'Unrecognized key'],
  [
    'a week that starts on a Tuesday',
    PublicAvailabilityProfileSchema,
    { ...PROFILE, openWeeks: [{ fromWeek: '2026-03-03', toWeek: '2026-03-09' }] },
    'must be a Monday',
  ],
  ['the largest backup', BackupUploadRequestSchema, BACKUP, null],
  [
    'a backup that is one character too long',
    BackupUploadRequestSchema,
    { ...BACKUP, ciphertext: `${BACKUP.ciphertext}A` },
    'Too big',
  ],
  ['a line break', BackupUploadRequestSchema, { ...BACKUP, ciphertext: 'AA\n' }, 'must be base64'],
  ['a token in capitals', VaultTokenSchema, 'AB'.repeat(32), 'must be a 64-character hex token'],
  ['a throttled reply without a time', ResendForwardingResponseSchema, { status: 'throttled' }, ''],
  ['an address too long', ResendForwardingRequestSchema, { address: ' '.repeat(255) }, 'Too big'],
])('%s', (_name, schema, value, message) => {
  // Only the first issue is looked at, so the order of a schema's checks matters where a value
  // breaks several.
  const issue = schema.safeParse(value).error?.issues[0]?.message;
  if (message === null) expect(issue).toBeUndefined();
  else expect(issue).toContain(message);
});
