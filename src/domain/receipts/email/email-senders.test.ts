/*
 * Checks how an address is found at the end of a text, what may be typed as a sender, which
 * senders are trusted, and who sent a message that was forwarded. The tables hold look-alikes next
 * to sound input, since a wrong match would credit a mail to someone else.
 */
import { expect, test } from 'vitest';
import {
  emailAddress,
  extractForwardedSender,
  isEmailAddress,
  isSenderEntry,
  isTrustedSender,
} from './email-senders';

// Text between angle brackets may hold only one @, and whatever follows a bare address spoils it,
// even a lone bracket.
test.each([
  ['Jane Doe <Jane@Example.com> ', 'jane@example.com'],
  ["Sean O'Brien <sean.o'brien@example.com>", "sean.o'brien@example.com"],
  ["write to sean.o'brien@example.com", "sean.o'brien@example.com"],
  ["'jane@example.com", 'jane@example.com'],
  ['"uber.com" <x@evil.example@uber.com>', null],
  ['<jane@example>', null],
  ['jane@example.com>', null],
  ['jane@example.com wrote', null],
  ['jane@localhost', null],
  ['jane@example..com', null],
  ['', null],
])('"%s" ends in the address %s', (text, address) => {
  expect(emailAddress(text)).toBe(address);
});

// Each piece is repeated 100,000 times, to catch a pattern whose work grows with the square of the
// length: it would run past the time limit of the test.
test('long texts are read at once', () => {
  for (const piece of ['a', '@', '<', "'", '.', 'a@', 'forwarded message ', 'from:']) {
    const text = piece.repeat(100_000);
    expect([emailAddress(`${text} `), isSenderEntry(text), extractForwardedSender(text)]).toEqual([
      null,
      false,
      null,
    ]);
  }
});

// The whole text has to be the address, apart from case and outer spaces. That rules out brackets
// and a name in front, though an address could be found within both.
test('what the user types must be an address, or a domain for trusted senders', () => {
  const addresses = [' Jane@Example.com ', "o'brien@example.com"];
  const domains = ['example.com', '@Mail.example.com', 'my-shop.co'];
  const neither = [
    '<jane@example.com>',
    'jane doe@example.com',
    'example',
    'a.b1',
    'a.b',
    '-a.com',
    'a-.com',
    '',
  ];
  expect(addresses.every(isEmailAddress) && addresses.every(isSenderEntry)).toBe(true);
  expect(domains.some(isEmailAddress)).toBe(false);
  expect(domains.every(isSenderEntry)).toBe(true);
  expect(neither.filter((text) => isEmailAddress(text) || isSenderEntry(text))).toEqual([]);
});

// Undefined brings in the default list. A subdomain needs a dot before the entry, so "notuber.com"
// doesn't pass for "uber.com", and an address in brackets at the end outweighs one in the name.
test.each([
  ['Uber Receipts <noreply@uber.com>', undefined, true],
  ['noreply@mail.uber.com', undefined, true],
  ['noreply@notuber.com', undefined, false],
  ['uber.com', undefined, false],
  ['noreply@uber.com <x@evil.example>', undefined, false],
  ['pay@Shop.example', ['@SHOP.example'], true],
  ['pay@shop.example', ['pay@shop.example'], true],
  ['other@shop.example', ['pay@shop.example'], false],
])('%s is trusted by %s: %s', (sender, trusted, expected) => {
  expect(isTrustedSender(sender, trusted)).toBe(expected);
});

test('the sender of a forwarded message stands after its marker', () => {
  const forwarded = (between: string, from = 'Uber <noreply@uber.com>') =>
    extractForwardedSender(
      `FYI\n---------- Forwarded message ---------\n${between}From: ${from}\nTo: me`,
    );
  expect(forwarded('')).toBe('noreply@uber.com');
  // At most 400 characters may stand between the marker and "From:". The rest of the marker's line
  // takes 11, so 380 more still fit and 400 don't.
  expect(forwarded('x'.repeat(380))).toBe('noreply@uber.com');
  expect(forwarded('x'.repeat(400))).toBeNull();
  expect(forwarded('', 'Uber')).toBeNull();
  expect(forwarded('', '\n noreply@uber.com')).toBe('noreply@uber.com');
  expect(extractForwardedSender('From: noreply@uber.com')).toBeNull();
});

// Without a marker, the line after "From:" must begin with "Sent:" or "Date:", and "From:" must
// open its own line, with nothing but spaces, quote signs or asterisks before it.
test.each([
  ['From: Uber <noreply@uber.com>\r\nSent: Monday, March 3', 'noreply@uber.com'],
  ['FYI\n> *From:* Uber <noreply@uber.com>\n> *Date:* March 3', 'noreply@uber.com'],
  ['From: Uber <a@uber.com<mailto:a@uber.com>>\nSent: Monday', 'a@uber.com'],
  ['From: Uber [mailto:a@uber.com]\nSent: Monday', 'a@uber.com'],
  ['From: Uber <noreply@uber.com>\nTo: me\nSent: Monday', null],
  ['I heard from: noreply@uber.com\nSent: Monday', null],
  // The message that was forwarded, and not one that it quotes.
  [
    'From: a@x.example\nSent: Monday\n\n-- Original message --\nFrom: noreply@uber.com',
    'a@x.example',
  ],
])('the head %j names the sender %s', (body, sender) => {
  expect(extractForwardedSender(body)).toBe(sender);
});
