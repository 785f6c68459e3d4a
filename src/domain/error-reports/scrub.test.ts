import { expect, test } from 'vitest';
import { scrubError } from './scrub-error';
import { scrubErrorText, scrubVersionText } from './scrub-text';

const UUID = '3f2b8c1a-9d4e-4f6a-8b7c-1d2e3f4a5b6c';
const WEB_TOKEN = 'eyJhbGciOiJIUzI1NiJ9.eyJzdWIiOiI0MiJ9.c2lnbmF0dXJl';

test.each([
  // Addresses, with whatever is attached to them.
  ['Mail to (ann@clinic.org), please', 'Mail to [email] please'],
  ['josé@clinic.org', '[email]'],
  ['GET https://api.velno.example/v1/drafts/42?q=1 failed', 'GET [url] failed'],
  ['see "www.clinic.org" or clinic.org/rota', 'see [url] or [url]'],
  ['ann%40clinic.org', '[url]'],
  ['open /data/user/0/app.velno/files/a.enc\tfailed', 'open [url]\tfailed'],
  ['open /storage/emulated/0/Download/W2-Smith.pdf', 'open [url]'],
  [
    'file:///data/user/0/app.velno/cache/exports/Invoice 12 – Mercy Hospital.pdf: No space\nat a',
    '[url] No space\nat a',
  ],
  ["read('/sdcard/W2 Ann Smith.pdf')", "read('[url]"],
  ['No app for mailto:ann@clinic.org?subject=Invoice 12: Mercy\nat a', 'No app for [url]\nat a'],
  ['No app for tel:5551 or the hotel: 5 rooms', 'No app for [url]'],
  ['The hotel: 5 rooms', 'The hotel: 5 rooms'],
  ['receipt.pdf in /v1/drafts/:id/ack', 'receipt.pdf in /v1/drafts/:id/ack'],
  // Long numbers, but not where an error happened.
  ['call 5551234 or 555123', 'call [number] or 555123'],
  ['at save (index.android.bundle:1:2345678)', 'at save (index.android.bundle:1:2345678)'],
  ['at 5551234:5551234', 'at [number]:[number]'],
  // Credentials.
  [`got ${WEB_TOKEN}.`, 'got [token].'],
  ['Authorization: Bearer abc.def', 'Authorization: [redacted] [redacted]'],
  ['{"password": "let me in"}', '{"password": "[redacted] me in"}'],
  ['api_key=abc&page=2', 'api_key=[redacted]&page=2'],
  ['access_token=abc', 'access_token=abc'],
  ['a1b2c3d4e5f6a1b2c3d4e5f6', '[token]'],
  ['a1b2c3d4e5f6a1b2c3d4e5f', 'a1b2c3d4e5f6a1b2c3d4e5f'],
  ['abcdefghijklmnopqrstuvwxyz', 'abcdefghijklmnopqrstuvwxyz'],
  [`cand_${UUID} ${UUID.toUpperCase()}`, `cand_${UUID} ${UUID.toUpperCase()}`],
])('scrubs %j', (text, scrubbed) => {
  expect(scrubErrorText(text, 1_000)).toBe(scrubbed);
});

test('keeps the long numbers of a version, though not its addresses', () => {
  expect(scrubVersionText('1.0.0-12345678 ann@clinic.org', 120)).toBe('1.0.0-12345678 [email]');
});

test('redacts before it cuts, so that no half of a secret is left at the end', () => {
  expect(scrubErrorText('write to ann@clinic.org', 14)).toBe('write to [emai');
});

class ApiError extends Error {}
class Xy extends Error {}

const unreadable = new Proxy(new Error('hidden'), {
  get() {
    throw new Error('No reading');
  },
});

test.each([
  [new ApiError('Refused'), 'ApiError', 'Refused'],
  [new Xy('Shortened by the build'), 'Error', 'Shortened by the build'],
  [new TypeError('x is undefined'), 'TypeError', 'x is undefined'],
  [unreadable, 'Error', ''],
  ['Call ann@clinic.org', 'NonError', 'Call [email]'],
  [42, 'NonError', 'Non-error value thrown (number)'],
  [null, 'NonError', 'Non-error value thrown (null)'],
])('describes whatever is thrown: %#', (thrown, errorType, message) => {
  expect(scrubError(thrown)).toMatchObject({ errorType, message });
});

test('cuts long stacks', () => {
  const error = new Error('Deep');
  error.stack = 'at frame\n'.repeat(10_000);
  expect(scrubError(error).stack).toHaveLength(6_000);
});
