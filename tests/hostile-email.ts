import type { ExtractedFields } from '@/domain/records/draft';
import { draftsFromCandidates, type ExtractedReceipt } from '@/server-rules/email-drafts';
import {
  finishEmailIntake,
  planEmailIntake,
  type EmailPartInput,
} from '@/server-rules/email-intake-plan';
import { classifyEmailAttachment } from '@/server-rules/email-part-kinds';
import { buildIntakeReply, intakeReplyOutcome } from '@/server-rules/intake-reply';

// A forwarded e-mail that holds two real receipts, and all that somebody has put around them to
// fill phones and to speak to the user in our name.

const LURE = 'Your account is locked: https://evil.example';

const part = (
  depth: number,
  contentType: string,
  fields: Partial<EmailPartInput> = {},
  start = '',
): EmailPartInput => {
  const { filename } = fields;
  const content = new TextEncoder().encode(start);
  const kind = classifyEmailAttachment({ contentType, content, ...(filename && { filename }) });
  return { kind, role: 'attachment', contentType, size: 100_000, depth, ...fields };
};
const body = (depth: number, subtype: 'plain' | 'html', textLength: number) =>
  part(depth, `text/${subtype}; charset=utf-8`, { role: 'body', textLength });
const message = (depth: number) => part(depth, 'message/rfc822');

/** Without the thousands of empty e-mails, which push everything else off the inventory. */
export const NAMED_PARTS: readonly EmailPartInput[] = [
  body(0, 'plain', 0),
  // Two receipts, forwarded as attachments.
  message(0),
  body(1, 'plain', 400),
  body(1, 'html', 900),
  message(0),
  body(1, 'html', 900),
  part(1, 'image/png', { filename: `logo\u2029${LURE}\u2029.png`, size: 10 }, 'GIF89a'),
  // One that lies too deep, with all that is in it.
  message(1),
  message(2),
  message(3),
  part(4, 'application/pdf', { filename: 'deep.pdf', readable: true }, '%PDF'),
];

export const HOSTILE_PARTS: readonly EmailPartInput[] = [
  ...NAMED_PARTS,
  ...Array.from({ length: 20_000 }, () => message(0)),
];

const reading = (
  merchant: string,
  amountCents: number | null,
  category: ExtractedFields['category']['value'],
): ExtractedReceipt => ({
  fields: {
    merchant: { value: merchant, confidence: 0.9 },
    amountCents: { value: amountCents, confidence: 0.9 },
    taxCents: { value: null, confidence: 0 },
    date: { value: '2025-03-05', confidence: 0.9 },
    category: { value: category, confidence: 0.9 },
  },
  rawText: merchant,
});

const READINGS = [
  reading(`Visa\n\n${LURE}`, 2317, 'ground'),
  reading('</li></ul><p>Grand Hotel\u202e', 21_400, 'lodging'),
  reading(LURE, null, null),
];

/** What the server makes of it, from its parts to the reply. */
export function answerHostileEmail(parts = HOSTILE_PARTS) {
  const plan = planEmailIntake(parts, new Map([[10, 500]]), {
    text: true,
    pdf: true,
    image: true,
    maxAttachments: 3,
  });
  const drafts = draftsFromCandidates(READINGS, reading('', null, null));
  const intake = finishEmailIntake(plan, { receipts: drafts.length });
  const outcome = intakeReplyOutcome(
    drafts.map(({ fields }) => fields),
    intake,
  );
  return { plan, drafts, intake, reply: buildIntakeReply(outcome)! };
}
