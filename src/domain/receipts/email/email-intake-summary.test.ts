/*
 * Checks the lines that sum up a forwarded e-mail: what was read, what was skipped and how many
 * receipts came of it. Small builders make the parts, and each test compares whole sentences, so a
 * change of wording or of counting shows here.
 */
import { expect, test } from 'vitest';
import { EmailPartSchema } from '../../records/email-intake';
import { summarizeEmailIntake } from './email-intake-summary';

/**
 * By default a PDF attachment that was read. The schema parses it, so a test works with parts as
 * the app would read them.
 */
const part = (fields: object) =>
  EmailPartSchema.parse({
    kind: 'pdf',
    role: 'attachment',
    contentType: 'application/pdf',
    size: 1,
    depth: 0,
    status: 'analysed',
    ...fields,
  });
const skipped = (reason: string, fields: object = {}) =>
  part({ status: 'skipped', reason, ...fields });
const body = part({ kind: 'text', role: 'body' });

// An e-mail that is nested too deep is no attachment, so the total stays 0 and the text says that
// nothing could be read.
test.each([
  [[body], 'Read the email body'],
  [[skipped('empty', { role: 'body' })], 'Nothing in this email could be read'],
  [[skipped('too_deep', { kind: 'message' })], 'Nothing in this email could be read'],
  [[skipped('too_large')], 'Read 0 of 1 attachment'],
  [[part({}), skipped('empty'), part({}), body], 'Read 2 of 3 attachments and the email body'],
])('tells what was read', (parts, read) => {
  expect(summarizeEmailIntake({ parts, receipts: 1 })).toMatchObject({ read, receipts: null });
});

test('names e-mails that stayed closed or whose text fell to a limit, which are no attachments', () => {
  const parts = [
    part({ kind: 'message', filename: 'opened.eml' }),
    skipped('unreadable', { kind: 'message', filename: 'hotel.eml' }),
    skipped('cap_parts', { kind: 'html', role: 'body', filename: 'taxi.eml' }),
    skipped('cap_bytes', { kind: 'text', role: 'body' }),
    part({}),
  ];
  // Attachments are the one PDF plus 3 omitted parts less 2 omitted e-mails, which makes 2. A body
  // without a filename goes by "email".
  expect(summarizeEmailIntake({ parts, omittedParts: 3, omittedEmails: 2, receipts: 1 })).toEqual({
    read: 'Read 1 of 2 attachments',
    skipped:
      'Skipped: hotel.eml (could not be read), taxi.eml (over the per-email limit), email (over the per-email limit), 3 more',
    receipts: null,
  });
});

test('names the first four that were skipped and counts the others', () => {
  const parts = [
    skipped('too_small', { kind: 'image', filename: 'logo.png' }),
    skipped('cap_bytes'),
    skipped('virus', { kind: 'video', role: 'related' }),
    skipped('unsupported_type', { kind: 'heic' }),
    skipped('empty'),
    skipped('alternative_body', { role: 'body' }),
    skipped('too_deep', { role: 'body' }),
  ];
  // Five attachments and 2 omitted parts make 7. Neither body counts as missed, so one unnamed
  // attachment and the 2 omitted parts give "3 more". The unknown kind and reason come out with
  // the labels of "other".
  expect(summarizeEmailIntake({ parts, omittedParts: 2, receipts: 2 })).toEqual({
    read: 'Read 0 of 7 attachments',
    skipped:
      'Skipped: logo.png (too small, likely a logo), PDF (over the per-email limit), file (not read), HEIC photo (unsupported), 3 more',
    receipts: 'This email had 2 receipts; each is its own draft.',
  });
  expect(summarizeEmailIntake({ parts: [body], omittedParts: 3, receipts: 0 }).skipped).toBe(
    'Skipped: 3 more',
  );
});
