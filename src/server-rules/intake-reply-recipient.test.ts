/*
 * Checks the two decisions before a reply is sent: whether a machine wrote the e-mail, and whether
 * its sender may be answered.
 */
import { expect, test } from 'vitest';
import { intakeReplyRecipient, isAutomatedEmail } from './intake-reply-recipient';

/**
 * One has a display name and capitals, the other is bare; both must match a bare sender in
 * whatever case.
 */
const OWN = ['Velno <Receipts@velno.example>', 'dr-1@in.velno.example'];
const FROM = 'jane@gmail.com';

// An empty Return-Path marks a bounce, while a missing one says nothing. Blank or harmless values,
// such as " No ", must not count as signs of a machine.
test.each<[Record<string, string>, string | undefined, boolean]>([
  [{}, FROM, false],
  [{ 'auto-submitted': ' No ', precedence: 'first-class', 'x-autoreply': ' ' }, FROM, false],
  [{ 'return-path': '<jane@gmail.com>', 'content-type': 'multipart/mixed' }, FROM, false],
  [{ 'auto-submitted': 'auto-replied' }, FROM, true],
  [{ precedence: 'Bulk' }, FROM, true],
  [{ 'return-path': '<>' }, FROM, true],
  [{ 'return-path': ' ' }, FROM, true],
  [{ 'x-autorespond': 'yes' }, FROM, true],
  [{ 'content-type': 'Multipart/Report; report-type=delivery-status' }, FROM, true],
  [{}, undefined, true],
  [{}, ' ', true],
  [{}, 'MAILER-DAEMON@gmail.com', true],
  [{}, 'postmaster', true],
  [{}, 'RECEIPTS@velno.example', true],
  [{}, 'dr-1@in.velno.example', true],
])('with headers %j, an e-mail of %s comes from a machine: %s', (headers, from, expected) => {
  expect(isAutomatedEmail({ headers, ...(from !== undefined && { from }) }, OWN)).toBe(expected);
});

test('only a confirmed address that really sent the e-mail gets a reply', () => {
  // The empty entry in the allowed list would match an empty sender, so the last case passes only
  // if emptiness is checked by itself.
  const recipient = (from: string, authVerdict = 'pass') =>
    intakeReplyRecipient({ from, authVerdict }, [FROM, '']);
  expect(recipient(' Jane@Gmail.com ')).toBe(FROM);
  expect(recipient(FROM, 'fail')).toBeNull();
  expect(recipient('joe@gmail.com')).toBeNull();
  expect(recipient('')).toBeNull();
});
