import { expect, test } from 'vitest';
import {
  describeIcsFeedUrlError,
  icsFeedHost,
  IcsFeedFormSchema,
  normalizeIcsFeedUrl,
} from './feed-link';
import { classifyIcsResponse, icsDeclaredLengthError } from './feed-reply';

test.each([
  [' WEBCALS://Schedule.Example.com/Feed?Key=aB ', 'https://Schedule.Example.com/Feed?Key=aB'],
  ['webcal://example.com', 'https://example.com'],
  ['HTTPS://10.0.0.1:99999/x', 'https://10.0.0.1:99999/x'],
  ['https://example.com?x@y', 'https://example.com?x@y'],
])('the link "%s" is stored as %s', (text, link) => {
  expect(normalizeIcsFeedUrl(text)).toEqual({ ok: true, value: link });
  expect(IcsFeedFormSchema.safeParse({ url: text }).success).toBe(true);
});

test.each([
  ['  ', 'empty'],
  ['http://example.com/feed.ics', 'not_https'],
  ['example.com/feed.ics', 'not_https'],
  ['https://localhost/feed.ics', 'malformed'],
  ['https://ann:secret@example.com/feed.ics', 'malformed'],
  ['https://example.com/my feed.ics', 'malformed'],
  ['https://-example.com', 'malformed'],
  ['https://[::1]/feed.ics', 'malformed'],
  [`https://${'a'.repeat(100_000)}`, 'malformed'],
] as const)('the link "%s" is refused', (text, error) => {
  expect(normalizeIcsFeedUrl(text)).toEqual({ ok: false, error });
  expect(IcsFeedFormSchema.safeParse({ url: text }).error?.issues[0]?.message).toBe(
    describeIcsFeedUrlError(error),
  );
});

test('the host is told without anything secret around it', () => {
  expect(icsFeedHost('https://Schedule.Example.com:8443/Feed?Key=aB')).toBe('schedule.example.com');
  expect(icsFeedHost('schedule')).toBeUndefined();
});

test('a reply is a calendar, nothing new, or a failure', () => {
  const classify = (status: number, body: string | null = '') => {
    const result = classifyIcsResponse({ status, body, maxBytes: 20 });
    return result.ok ? result.value.kind : Object.values(result.error).join(': ');
  };
  expect(classify(200, 'BEGIN:VCALENDAR')).toBe('body');
  expect(classify(304)).toBe('unchanged');
  expect(classify(200, '<html>')).toBe('bad_response: The link did not return a calendar');
  expect(classify(200, null)).toBe('bad_response: The calendar feed is too large');
  expect(classify(200, 'x'.repeat(21))).toBe('bad_response: The calendar feed is too large');
  expect([401, 404, 429, 500].map((status) => classify(status))).toEqual([
    'auth_expired',
    'calendar_gone',
    'rate_limited',
    'network',
  ]);
  expect(
    ['20', '21', ' 21 ', '21 bytes', null].map((length) => !!icsDeclaredLengthError(length, 20)),
  ).toEqual([false, true, true, false, false]);
});
