/*
 * Follows a secure link from the app to the web page that opens it: one side seals and builds the
 * address, the other parses, opens and decodes. Fixed samples pin the format down to the byte, and
 * the other tests make their own envelopes with `seal` and read them with `open`. These share one
 * key, one text and one moment, so a test names only what it changes. The limits are tried on both
 * sides of their edge, and the last tables cover the replies of a server and the names of
 * browsers.
 */
import { describe, expect, test } from 'vitest';
// The web page that opens the link.
// oxlint-disable-next-line no-restricted-imports
import {
  checkShareExpiry,
  decodeSharePackage,
  openShare,
  userAgentFamily,
} from '@/server-rules/share-viewer';
import { buildAccountantPackage } from '../reports/accountant-package';
import { accountantPackageCsvFiles } from '../reports/accountant-package-files';
import { AFTER_THE_YEAR, YEAR, YEAR_OPTIONS, YEAR_RECORDS } from '../reports/test-year';
import { assignmentOf } from '../shifts/test-records';
import { generateShareKey, sealShare, type ShareCrypto } from './envelope';
import { shareLinkErrorFromResponse } from './share-link-errors';
import {
  encodeSharePackage,
  sealAccountantShare,
  sharePackageFromAccountant,
} from './share-package';
import {
  SHARE_MAX_CIPHERTEXT_BYTES,
  ShareInstantSchema,
  type ShareEnvelope,
} from './share-records';
import { buildShareUrl, parseShareUrl } from './share-url';

// As a web page has it: what the app seals must open there.
const webCrypto: ShareCrypto = {
  randomBytes: (count) => crypto.getRandomValues(new Uint8Array(count)),
  subtle: crypto.subtle as ShareCrypto['subtle'],
};
const DAY = 86_400_000;
const now = new Date('2026-03-05T20:14:00.000Z');
/**
 * Takes milliseconds. A negative number gives an earlier moment.
 */
const later = (ms: number) => new Date(now.getTime() + ms);
const key = generateShareKey(webCrypto);
const plaintext = new TextEncoder().encode('income');

/**
 * Throws the error's word when sealing is refused, which is what the table of refusals below waits
 * for.
 */
async function seal(
  options: Partial<Parameters<typeof sealShare>[1]> = {},
): Promise<ShareEnvelope> {
  const sealed = await sealShare(webCrypto, { key, plaintext, now, ...options });
  if (!sealed.ok) throw new Error(sealed.error);
  return sealed.value;
}

/**
 * Gives the opened text or the error's word, so that one string tells how it went. The envelope is
 * `unknown` because some tests pass one that has been tampered with.
 */
const open = async (envelope: unknown, at = now, withKey = key) => {
  const opened = await openShare(webCrypto, { key: withKey, envelope, now: at });
  return opened.ok ? new TextDecoder().decode(opened.value) : opened.error;
};

// Sealed by another program. Links that are out and the web page that opens them rely on every byte.
const FIRST_LINK =
  'https://velno.example/s/Ab_-Ab_-Ab_-Ab_-Ab_-Ab_-Ab_-Ab_-#k=-xo5WHeWtdTzEjFQb46tzOsKKUhnhqXE4wIhQF9-nbw';
const FIRST_PACKAGE = String.raw`{"kind":"velno-accountant-package","version":1,"title":"Caf\u00e9 \ud83d\ude00\u007f","generatedAt":"2026-03-05T20:14:00.000Z","summary":[{"label":"Receipts","value":"1"}],"notes":["Personal receipts excluded"],"files":[{"path":"receipts.csv","title":"Receipt ledger","mediaType":"text/csv","text":"a,b\r\n"}]}`;
const FIRST_CIPHERTEXT = [
  'cgNBrEVEX5m03+uYMtVlafIOTrNrsPvHG49dJFjXykai6ltZQ0xQt4ffFHOkSZKH0uXfKv6xfcwwvo0ImrFCvW9O',
  '9hhYNG5p8fxFooKunVAyHiyMbwgIn7akGNayhMdxje0dWhFs5EVVKzx1o10f+JYXzqXZ7NaX8Ky8MKD17etryzHy',
  'ROKinUZq2B5cML5MNl+ymB5RT4rzG7enNa26AZ74PQnbnNiqAHZOnDtwK6yhZYkXDvcXXXPPyBBSlfyfPu0KbuYE',
  'O7A36nRWnqYQnl5YWQN26Nz6a8IS9IMaUKpW0LyDnn87bocWk5qKAJFEHPesuxCmExVMon7R6IeP9AoRnjmxoxBf',
  '1iPQe8p8RaaELTvkcGqHX51AH7qXcuiQebkPzDhHDGOKgHeFlxrmrw6MUe/v3CBA3QEvaYCV23zlZKA5rhE=',
].join('');

test('the first version of the format stays as it is, byte for byte', async () => {
  const link = parseShareUrl(FIRST_LINK);
  if (!link.ok) throw new Error(link.error);
  const { token, key: firstKey } = link.value;
  // Parsing and building must undo each other, or links that are out would differ from new ones.
  expect(buildShareUrl('https://velno.example', token, firstKey)).toBe(FIRST_LINK);

  const record = decodeSharePackage(new TextEncoder().encode(FIRST_PACKAGE));
  if (!record.ok) throw new Error(record.error);
  // Decoded and encoded again, the package must give the same text, so the order of its fields and
  // the lower-case escapes belong to the format.
  const bytes = encodeSharePackage(record.value);
  expect(new TextDecoder().decode(bytes)).toBe(FIRST_PACKAGE);

  // AES-GCM gives the same ciphertext for the same key, IV, text and associated data. A counted IV
  // of 00, 11, 22 up to bb therefore makes the whole result predictable.
  const randomBytes = (count: number) => Uint8Array.from({ length: count }, (_, i) => i * 0x11);
  const sealed = await sealShare(
    { ...webCrypto, randomBytes },
    { key: firstKey, plaintext: bytes, now },
  );
  const envelope = {
    version: 1,
    createdAt: '2026-03-05T20:14:00.000Z',
    expiresAt: '2026-04-04T20:14:00.000Z',
    iv: 'ABEiM0RVZneImaq7',
    ciphertext: FIRST_CIPHERTEXT,
  };
  // Compared as text, because `toEqual` would let the fields change their order.
  expect(JSON.stringify(sealed)).toBe(JSON.stringify({ ok: true, value: envelope }));
  // Opening is tried on the written envelope and not on the one just sealed, so a change made to
  // both sides at once would still be noticed.
  expect(await open(envelope, now, firstKey)).toBe(FIRST_PACKAGE);
});

describe('an envelope', () => {
  test('opens with its key until it ends, and as it was sealed', async () => {
    const envelope = await seal();
    const end = Date.parse(envelope.expiresAt);
    expect(end - now.getTime()).toBe(30 * DAY);
    // The end itself is already too late: the last millisecond before it opens, the next one
    // doesn't.
    expect(await open(envelope, new Date(end - 1))).toBe('income');
    expect(await open(envelope, new Date(end))).toBe('expired');
    expect(await open(envelope, now, generateShareKey(webCrypto))).toBe('decrypt_failed');
    // A key of 31 bytes is refused for its length, while a wrong one of 32 bytes is found out only
    // by decrypting.
    expect(await open(envelope, now, key.slice(1))).toBe('invalid_key');
    // Day 40 lies after the real end on day 30 but before the forged one on day 60. The check of
    // the time lets it pass, and the associated data, which no longer match, stop it.
    const putOff = { ...envelope, expiresAt: later(60 * DAY).toISOString() };
    expect(await open(putOff, later(40 * DAY))).toBe('decrypt_failed');
    expect(await open({ ...envelope, version: 2 })).toBe('unsupported_version');
    expect(await open({ ...envelope, note: '' })).toBe('malformed');
    // An IV must not serve twice with one key in AES-GCM, so sealing the same text again has to
    // draw a new one.
    expect((await seal()).iv).not.toBe(envelope.iv);
  });

  // The last row is one byte too many: the limit less 15, plus the tag's 16, is the limit and one
  // more.
  test.each([
    [{ key: key.slice(1) }, 'invalid_key'],
    [{ ttlDays: 0 }, 'invalid_ttl'],
    [{ ttlDays: 91 }, 'invalid_ttl'],
    [{ ttlDays: 2.5 }, 'invalid_ttl'],
    [{ plaintext: new Uint8Array(SHARE_MAX_CIPHERTEXT_BYTES - 15) }, 'too_large'],
  ])('is refused: %#', async (options, error) => {
    await expect(seal(options)).rejects.toThrow(error);
  });

  test('may take all the room there is', async () => {
    // With its tag of 16 bytes this fills the limit exactly.
    const whole = await seal({ plaintext: new Uint8Array(SHARE_MAX_CIPHERTEXT_BYTES - 16) });
    expect((await open(whole)).length).toBe(SHARE_MAX_CIPHERTEXT_BYTES - 16);
  });

  test('is taken by a server whose clock is a little behind', async () => {
    const check = async (ttlDays: number, minutesAhead: number) => {
      // Moves the server's clock, not the envelope's: four minutes ahead means that the link was
      // made four minutes after the server's now.
      const checked = checkShareExpiry(await seal({ ttlDays }), later(-minutesAhead * 60_000));
      return checked.ok || checked.error;
    };
    // The end is 90 days and four minutes away for the server, which is still let through. The
    // allowance thus lies between four and six minutes.
    expect(await check(90, 4)).toBe(true);
    expect(await check(30, 6)).toBe('created_in_future');
    // Created too early and ending too late at once. The end is what must be reported.
    expect(await check(90, 6)).toBe('expiry_too_far');
    // The minus puts the server seven days after the sealing, exactly at the end of a link of
    // seven days.
    expect(await check(7, -7 * 24 * 60)).toBe('expired');
  });
});

// JavaScript's own date parser takes 24:00 as the midnight that ends the day, so being parseable
// isn't enough for an instant.
test.each(['2026-02-30T00:00:00.000Z', '2026-03-01T24:00:00.000Z', '2026-13-01T00:00:00.000Z'])(
  '%s is no instant',
  (text) =>
    expect(ShareInstantSchema.safeParse(text).error?.issues[0]?.message).toBe(
      'must be a valid instant',
    ),
);

test('a link carries its token and key, whatever a mail program adds', () => {
  const token = 'Ab_-'.repeat(8);
  const link = buildShareUrl('https://velno.example//', token, key);
  // The slashes at the end of the base are dropped. A key of 32 bytes is 256 bits, which takes 43
  // characters of six bits without padding.
  expect(link).toMatch(/^https:\/\/velno\.example\/s\/[\w-]{32}#k=[\w-]{43}$/);
  const [address, fragment] = link.split('#');
  // Blanks around the link, a slash after the token, a query, and other fields before and after
  // the key must all do no harm.
  for (const url of [link, ` ${link}\n`, `${address}/?from=mail#a=1&${fragment}&b=2`]) {
    expect(parseShareUrl(url)).toEqual({ ok: true, value: { token, key } });
  }
  const errorOf = (url: string) => parseShareUrl(url);
  // A further path segment or a token of 21 characters spoils the address, even with a good key
  // behind it.
  expect(errorOf(`${address}/more#${fragment}`)).toEqual({ ok: false, error: 'malformed_url' });
  expect(errorOf(`https://velno.example/s/${'a'.repeat(21)}#${fragment}`)).toMatchObject({
    error: 'malformed_url',
  });
  // No fragment, a fragment without `k=`, a key with padding and a key cut to 41 characters are
  // all reported as a missing key.
  for (const url of [address!, `${address}#key`, `${link}=`, link.slice(0, -2)]) {
    expect(errorOf(url)).toEqual({ ok: false, error: 'missing_key' });
  }
});

describe('the package', () => {
  const pkg = buildAccountantPackage(YEAR, YEAR_RECORDS, AFTER_THE_YEAR, { tax: YEAR_OPTIONS });
  const sharing = { ctx: YEAR_RECORDS, key, now, ttlDays: 7 };
  // Goes the whole way that a visitor's page goes. `includesPdf` comes from the sealing, since the
  // package has no such field.
  const read = async (sealed: Awaited<ReturnType<typeof sealAccountantShare>>) => {
    if (!sealed.ok) throw new Error(sealed.error);
    const opened = await openShare(webCrypto, { key, envelope: sealed.value.envelope, now });
    if (!opened.ok) throw new Error(opened.error);
    const decoded = decodeSharePackage(opened.value);
    if (!decoded.ok) throw new Error(decoded.error);
    return { ...decoded.value, includesPdf: sealed.value.includesPdf };
  };

  test('arrives with every table as it is, letter by letter', async () => {
    // An accented letter, a character of two UTF-16 units and a control character are what the
    // ASCII encoding has to escape and bring back.
    const record = { ...pkg, period: { ...YEAR, label: 'Café 😀 \x7f' } };
    const pdfBase64 = btoa('%PDF');
    const found = await read(
      await sealAccountantShare(webCrypto, { ...sharing, pkg: record, pdfBase64 }),
    );
    expect(found.title).toBe('Café 😀 \x7f accountant package');
    expect(found.includesPdf).toBe(true);
    // The PDF stands first, so the rest can be compared with the tables in their order.
    const [pdf, ...tables] = found.files;
    expect(pdf).toMatchObject({ path: 'accountant-package.pdf', base64: pdfBase64 });
    expect(tables.map((file) => 'text' in file && [file.path, file.text])).toEqual(
      accountantPackageCsvFiles(record, YEAR_RECORDS).map(({ path, content }) => [path, content]),
    );
    expect(tables.map(({ title }) => title)).toContain('Expense report: a-week-at-mercy');
    expect(tables.at(-1)?.title).toBe('Income summary');
  });

  test('goes without a PDF that is too large, and not at all with too many tables', async () => {
    // The base64 alone is as long as the whole limit, so with the JSON around it and the tag it
    // can't fit.
    const pdfBase64 = 'A'.repeat(SHARE_MAX_CIPHERTEXT_BYTES);
    const owner = { name: 'Ada Lindholm, MD', business: '', npi: '1234567893' };
    const found = await read(
      await sealAccountantShare(webCrypto, { ...sharing, pkg, pdfBase64, owner }),
    );
    expect(found.includesPdf).toBe(false);
    expect(found.summary[0]).toEqual({
      label: 'Physician',
      value: 'Ada Lindholm, MD · NPI 1234567893',
    });
    expect(found.files[0]?.path).toBe('receipts.csv');

    // So many assignments bring the package over its 200 files. There is no PDF to leave out, so
    // nothing is left to try.
    const assignments = Array.from({ length: 208 }, () => pkg.assignments[0]!);
    const tooMany = await sealAccountantShare(webCrypto, {
      ...sharing,
      pkg: { ...pkg, assignments },
    });
    expect(tooMany).toEqual({ ok: false, error: 'too_large' });
  });

  test('opens also where the user wrote long texts', async () => {
    // 450 characters for the address, and 320 for the title below. Reading would fail if a field
    // were still longer than the schema allows.
    const taxHome = { address: '9 Pecan Street '.repeat(30), state: undefined };
    const assignments = [assignmentOf('a', { title: 'Weekend '.repeat(40) })];
    const records = { ...YEAR_RECORDS, taxHome, assignments };
    const record = buildAccountantPackage(YEAR, records, AFTER_THE_YEAR);
    const found = await read(
      await sealAccountantShare(webCrypto, { ...sharing, ctx: records, pkg: record }),
    );
    expect(found.summary.find(({ label }) => label === 'Tax home')?.value).toHaveLength(200);
  });

  const valid = sharePackageFromAccountant(pkg, YEAR_RECORDS);
  const file = { title: 'A', mediaType: 'text/csv', text: '' };
  const pdf = { path: 'a.pdf', title: 'A', mediaType: 'application/pdf', base64: '' };
  test.each([
    ['another kind', { ...valid, kind: 'other' }],
    ['a later version', { ...valid, version: 2 }],
    ['a field of its own', { ...valid, more: 1 }],
    ['no files', { ...valid, files: [] }],
    ['a way out of its folder', { ...valid, files: [{ ...file, path: '../a.csv' }] }],
    ['an absolute path', { ...valid, files: [{ ...file, path: '/a.csv' }] }],
    ['an empty PDF', { ...valid, files: [pdf] }],
  ])('isn’t read with %s', (_name, record) => {
    // Encoding checks nothing, so the spoilt record reaches the decoder, which has to refuse it by
    // itself.
    const bytes = encodeSharePackage(record as typeof valid);
    expect(decodeSharePackage(bytes)).toEqual({ ok: false, error: 'malformed_package' });
  });
});

test.each([
  [404, 'share_not_found', 'not_found'],
  [404, undefined, 'unavailable'],
  [409, 'share_limit_reached', 'limit_reached'],
  [400, 'share_created_in_future', 'clock'],
  [413, undefined, 'too_large'],
  [401, undefined, 'failed'],
  [403, undefined, 'failed'],
  [500, undefined, 'failed'],
])('a reply %i with %s means %s', (status, code, error) => {
  expect(shareLinkErrorFromResponse(status, code)).toBe(error);
});

// Edge also names Chrome and Safari, and the iPhone browsers also name Safari, so the more
// particular mark has to win.
test.each([
  ['Mozilla/5.0 (Linux; Android 10) Chrome/120.0 Mobile Safari/537.36 EdgA/120.0', 'edge'],
  ['Mozilla/5.0 (iPhone) AppleWebKit/605 CriOS/120.0 Mobile/15E148 Safari/604.1', 'chrome'],
  ['Mozilla/5.0 (iPhone) AppleWebKit/605 FxiOS/120.0 Mobile/15E148 Safari/605.1', 'firefox'],
  ['Mozilla/5.0 (Macintosh) AppleWebKit/605 Version/17.0 Safari/605.1', 'safari'],
  [null, 'other'],
])('%s is %s', (userAgent, family) => expect(userAgentFamily(userAgent)).toBe(family));
