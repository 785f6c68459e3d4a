/*
 * Checks how drafts and the record of what was read become an outcome, and how that outcome
 * becomes the subject, text and HTML of a reply. Small builders make the parts and outcomes, so
 * that each case states just what matters to it. Drafts without an amount lead to a failure, whose
 * reason depends on which parts were read.
 */
import { expect, test } from 'vitest';
import { userFields } from '@/domain/receipts/reading/field-review';
import { EmailPartSchema, type EmailIntake } from '@/domain/records/email-intake';
import { buildIntakeReply, intakeReplyOutcome, type IntakeReplyOutcome } from './intake-reply';

/**
 * The schema turns the loose strings into a typed part and throws on a kind or role that it
 * doesn't know.
 */
const part = (kind: string, role: string, isRead: boolean) =>
  EmailPartSchema.parse({
    kind,
    role,
    contentType: '',
    size: 1,
    depth: 0,
    ...(isRead ? { status: 'analysed' } : { status: 'skipped', reason: 'empty' }),
  });
const intake = (...parts: EmailIntake['parts']): EmailIntake => ({ parts, receipts: 1 });
const BODY = part('text', 'body', true);
const INTAKE = intake(BODY);

const lunch = userFields({ merchant: 'Café & Bar', amountCents: 4250, date: '2025-03-05' });
const processed = (merchants: readonly string[]): IntakeReplyOutcome => ({
  kind: 'processed',
  drafts: merchants.map((merchant) => userFields({ merchant, amountCents: 100 })),
  intake: INTAKE,
});
/**
 * Finds the merchant as it stands in the list. The dot matches no line break, so a name that runs
 * over two lines gives undefined instead of a part of it.
 */
const listed = (merchant: string) =>
  /^- (.*), no date, \$1\.00$/m.exec(buildIntakeReply(processed([merchant]))!.text)?.[1];

test('a reply names the drafts and what was read', () => {
  // One draft with an amount is enough for a success; the empty one is still listed, with words in
  // place of what it lacks.
  const outcome = intakeReplyOutcome([lunch, userFields()], INTAKE);
  const footer =
    'You get this because you forward receipts to Velno. To stop these emails, turn off “Email me a summary of forwarded receipts” in Velno: Settings, Email forwarding.';
  // The whole reply is compared, as text and HTML must say the same. Only the HTML escapes the
  // ampersand of the merchant.
  expect(buildIntakeReply(outcome)).toEqual({
    template: 'intake_reply_processed',
    subject: 'Velno saved 2 receipt drafts from your email',
    text: `We read the email you forwarded and saved 2 drafts for you to review:

- Café & Bar, Mar 5, 2025, $42.50
- Unknown merchant, no date, no total

Read the email body

Review in Velno: velno://drafts

--
${footer}`,
    html: `<!DOCTYPE html><html><body style="font-family:sans-serif;line-height:1.5;color:#111">
<p>We read the email you forwarded and saved 2 drafts for you to review:</p>
<ul><li>Café &amp; Bar, Mar 5, 2025, $42.50</li><li>Unknown merchant, no date, no total</li></ul>
<p>Read the email body</p>
<p><a href="velno://drafts">Review in Velno</a></p>
<hr><p style="font-size:12px;color:#555">${footer}</p>
</body></html>`,
  });
});

test('a long list is cut, and its rest is counted', () => {
  // Of eleven drafts, ten are listed and one is counted, while the subject gives the full number.
  const { subject, text } = buildIntakeReply(processed(Array(11).fill('Taxi')))!;
  expect(subject).toBe('Velno saved 11 receipt drafts from your email');
  expect(text.match(/^- Taxi/gm)).toHaveLength(10);
  expect(text).toContain('\n- and 1 more draft\n\n');
});

// The limit is 60 UTF-16 units, with the ellipsis among them: 61 letters become 59 and "…". An
// emoji takes two units, so after 58 letters the first one would be cut in half and goes
// altogether. White space shrinks before the length is measured, which is why 90 characters of "a"
// and line breaks fit.
test.each([
  ['a'.repeat(60), 'a'.repeat(60)],
  ['a'.repeat(61), `${'a'.repeat(59)}…`],
  [`${'a'.repeat(58)}😀😀`, `${'a'.repeat(58)}…`],
  [`${'a\n\n'.repeat(30)}`, 'a '.repeat(30).trim()],
  ['Visa\r\n\r\n\u2029Your account\u0000is locked', 'Visa Your account is locked'],
  // Would show the amount after it as "00.1$".
  ['Visa\u202e', 'Visa'],
  [' \n ', 'Unknown merchant'],
])('a merchant named %j is listed in one short line', (merchant, line) => {
  expect(listed(merchant)).toBe(line);
});

// Once there are attachments, reading the body alone doesn't count: at least one of them must have
// been read for "nothing_found". Parts omitted from a long list count as unread, and an attached
// e-mail counts only with its text, not for having been opened.
test.each<[string, EmailIntake, string]>([
  ['the body alone', INTAKE, 'nothing_found'],
  ['nothing', intake(part('text', 'body', false)), 'nothing_read'],
  ['the body but no attachment', intake(BODY, part('pdf', 'attachment', false)), 'nothing_read'],
  ['the body but no attachment of a long list', { ...INTAKE, omittedParts: 1 }, 'nothing_read'],
  [
    'some attachments',
    intake(part('pdf', 'inline', true), part('pdf', 'attachment', false)),
    'nothing_found',
  ],
  [
    'an attached e-mail’s envelope',
    intake(part('message', 'attachment', true), part('html', 'body', false)),
    'nothing_read',
  ],
  [
    'the body but not the attached e-mail',
    intake(BODY, part('message', 'attachment', false)),
    'nothing_read',
  ],
  ['an attached e-mail’s text', intake(part('message', 'attachment', true), BODY), 'nothing_found'],
])('without an amount, an e-mail of which the server read %s has failed', (_, record, reason) => {
  expect(intakeReplyOutcome([userFields()], record)).toEqual({
    kind: 'failed',
    reason,
    intake: record,
  });
});

test('a reply says why there is no receipt', () => {
  // The cast lets a case give only the fields that its reason needs.
  const reply = (fields: object) =>
    buildIntakeReply({ kind: 'failed', ...fields } as IntakeReplyOutcome)!;
  const read = reply({ reason: 'nothing_read', intake: intake(part('text', 'body', false)) });
  expect(read.template).toBe('intake_reply_failed');
  // The class [^] also matches line breaks, which a dot would not, so the pattern can span the
  // paragraphs between.
  expect(read.text).toMatch(
    /^We couldn’t read the files[^]*\n\nNothing in this email could be read\n\nOpen Velno: /,
  );
  expect(read.html).not.toContain('<ul>');

  // Without a known domain, the sentence must close up and leave no empty parentheses.
  const refused = (senderDomain?: string) =>
    reply({ reason: 'sender_not_allowed', senderDomain }).text;
  expect(refused()).toMatch(
    /^The original sender isn’t on your trusted senders, so nothing was saved\.\n\nAdd it/,
  );
  expect(refused('uber.com')).toMatch(/^The original sender \(uber\.com\) isn’t on/);
  // A kind that the builder doesn't know gives no reply instead of an error; the cast gets it past
  // the type check.
  expect(buildIntakeReply({ kind: 'postponed' } as never)).toBeNull();
});
