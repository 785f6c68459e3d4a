/*
 * Pins down how HTTP replies, token errors and thrown values become the few kinds of source error,
 * and how a reply that fails its schema is described. The tables matter most where checks compete,
 * since the first match in the classifiers wins.
 */
import { expect, test } from 'vitest';
import { z } from 'zod';
import {
  classifyHttpFailure,
  classifyTokenFailure,
  parseProviderResponse,
  ProviderResponseError,
  SourceFailure,
  toSourceError,
} from './source-failures';

const google = (...reasons: string[]) => ({
  error: { code: 403, errors: reasons.map((reason) => ({ reason })) },
});

// The second row shows that an error word outranks the status: 401 alone would be auth_expired. '
// 30 ' is trimmed and becomes 30 * 1000 ms, while '1.5' isn't all digits and so gives no waiting
// time.
test.each([
  [{ status: 401 }, { kind: 'auth_expired' }],
  [{ status: 401, body: google('admin_policy_enforced') }, { kind: 'consent_blocked' }],
  [{ status: 400, body: { error: 'invalid_grant' } }, { kind: 'auth_revoked' }],
  [
    { status: 429, retryAfter: ' 30 ' },
    { kind: 'rate_limited', retryAfterMs: 30_000 },
  ],
  [{ status: 429, retryAfter: '1.5' }, { kind: 'rate_limited' }],
  [{ status: 403, body: google('other', 'userRateLimitExceeded') }, { kind: 'rate_limited' }],
  [{ status: 403, body: google('insufficientPermissions') }, { kind: 'auth_revoked' }],
  [{ status: 403, body: google('forbidden') }, { kind: 'forbidden' }],
  [{ status: 404, body: '<html>' }, { kind: 'calendar_gone' }],
  [{ status: 503, body: { error: null } }, { kind: 'network' }],
  [{ status: 410 }, { kind: 'bad_response', detail: 'HTTP 410' }],
])('a reply %j means %j', (reply, error) => {
  expect(classifyHttpFailure(reply)).toEqual(error);
});

// AADSTS650010 starts with the listed code 65001, and only the word boundary in the pattern keeps
// the two apart. The string 'timeout' has no message field, so its own text is searched.
test.each([
  [{ code: '4', message: '' }, 'auth_revoked'],
  [new Error('Outlook is not connected'), 'auth_revoked'],
  [new Error('Socket is not connected'), 'network'],
  [new Error('AADSTS53003: blocked'), 'consent_blocked'],
  [new Error('AADSTS70008: expired'), 'auth_revoked'],
  [new Error('AADSTS500: broken'), 'network'],
  [new Error('AADSTS650010'), 'network'],
  ['timeout', 'network'],
])('without a token because of %s, the source is in the state %s', (thrown, kind) => {
  expect(classifyTokenFailure(thrown)).toEqual({ kind });
});

test('every other failure becomes an error of its source, too', () => {
  const failure = new SourceFailure({ kind: 'network' }, 'Google Calendar');
  expect(failure.message).toBe("Could not reach Google Calendar. We'll try again later.");
  expect(toSourceError(failure)).toEqual({ kind: 'network' });
  expect(toSourceError(new TypeError('Network request failed'))).toEqual({ kind: 'network' });
  const odd = { kind: 'bad_response', detail: 'odd' };
  // An error, a plain object with a message and a bare string must all yield the same detail.
  for (const thrown of [new ProviderResponseError('odd'), { message: 'odd' }, 'odd']) {
    expect(toSourceError(thrown)).toEqual(odd);
  }
});

test('says where a reply is odd, and not how', () => {
  const schema = z.object({ value: z.array(z.object({ id: z.string() })) });
  const error = (value: unknown) => {
    const result = parseProviderResponse(schema, value, 'Microsoft Graph');
    return result.ok ? null : result.error;
  };
  // The path names the second item, index 1, and its field; the wrong value 7 must not show up in
  // the text.
  expect(error({ value: [{ id: 'a' }, { id: 7 }] })).toBe(
    'Microsoft Graph returned an unexpected response (value.1.id: invalid_type)',
  );
  // A failure at the top has an empty path, which is written as (root).
  expect(error(undefined)).toMatch('((root): invalid_type)');
});
