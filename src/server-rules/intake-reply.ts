/*
 * Turns the result of reading a forwarded e-mail into the subject, plain text and HTML of an
 * answer. intakeReplyOutcome judges an e-mail that was read by its drafts and its intake record,
 * and yields two of the four failure reasons; a caller has to supply the other two.
 * buildIntakeReply takes such an outcome, gets its words from contentOf, adds notes on the intake
 * and renders the same pieces twice, once for each format. Nothing is sent or stored here.
 */
import { z } from 'zod';
import { formatDateKey } from '@/domain/dates/format-dates';
import { formatCents } from '@/domain/money/format-cents';
import { escapeHtml } from '@/domain/printing/html-page';
import {
  isAttachment,
  isMissed,
  summarizeEmailIntake,
} from '@/domain/receipts/email/email-intake-summary';
import { INTAKE_REPLY_SETTING_LABEL } from '@/domain/receipts/email/intake-reply-setting';
import { ExtractedFieldsSchema, type ExtractedFields } from '@/domain/records/draft';
import { EmailIntakeSchema, type EmailIntake } from '@/domain/records/email-intake';
import { plural } from '@/domain/text/phrases';
import { textStart } from '@/domain/text/text-start';

// What the server answers to a forwarded e-mail: which drafts it made of it, or why there are none.

const amount = z.int().positive();

/**
 * Each figure is a whole number of at least 1, so a limit of zero is refused. draftLine relies on
 * that when it takes 1 from maxMerchantChars.
 */
export const IntakeReplyPolicySchema = z.object({
  /** For the server, which counts them. */
  maxRepliesPerDay: amount,
  maxDraftsListed: amount,
  maxMerchantChars: amount,
});
export type IntakeReplyPolicy = Readonly<z.infer<typeof IntakeReplyPolicySchema>>;

/**
 * Parsed while the module loads, so a figure that breaks the schema fails at the import and not at
 * the first reply.
 */
export const INTAKE_REPLY_POLICY: IntakeReplyPolicy = IntakeReplyPolicySchema.parse({
  maxRepliesPerDay: 20,
  maxDraftsListed: 10,
  maxMerchantChars: 60,
});

/** Opens the drafts in the app. */
export const INTAKE_REPLY_DRAFTS_LINK = 'velno://drafts';

/**
 * The texts for the first two reasons promise an empty draft in the app, those for the last two
 * say that nothing was saved. A reason added here needs its own case in failureTexts, whose switch
 * has no default.
 */
export const IntakeFailureReasonSchema = z.enum([
  'nothing_read',
  'nothing_found',
  'sender_not_allowed',
  'processing_failed',
]);
export type IntakeFailureReason = z.infer<typeof IntakeFailureReasonSchema>;

/** What became of a forwarded e-mail. */
export const IntakeReplyOutcomeSchema = z.discriminatedUnion('kind', [
  z.object({
    kind: z.literal('processed'),
    drafts: z.array(ExtractedFieldsSchema).min(1),
    intake: EmailIntakeSchema,
  }),
  z.object({
    kind: z.literal('failed'),
    reason: IntakeFailureReasonSchema,
    intake: EmailIntakeSchema.optional(),
    /**
     * Of who sent the e-mail before it was forwarded, as `emailDomain` gives it: a header's own text
     * could say anything to the user in our name.
     */
    senderDomain: z.string().optional(),
  }),
]);
export type IntakeReplyOutcome = z.infer<typeof IntakeReplyOutcomeSchema>;

export const IntakeReplyEmailSchema = z.object({
  template: z.enum(['intake_reply_processed', 'intake_reply_failed']),
  subject: z.string(),
  text: z.string(),
  html: z.string(),
});
export type IntakeReplyEmail = z.infer<typeof IntakeReplyEmailSchema>;

/** What became of an e-mail that was read. An empty draft is no receipt found. */
export function intakeReplyOutcome(
  drafts: readonly ExtractedFields[],
  intake: EmailIntake,
): IntakeReplyOutcome {
  // One draft with a total is enough, and a total of 0 counts, as null alone means none. The
  // drafts without a total are passed on too: totals of null and 4250 give a processed outcome
  // with both. An empty list falls through to a failure, which keeps the schema's minimum of one
  // draft.
  if (drafts.some(({ amountCents }) => amountCents.value !== null)) {
    return { kind: 'processed', drafts: [...drafts], intake };
  }
  // Of an attached e-mail only the envelope was opened; its parts are listed themselves.
  const read = intake.parts.filter(
    ({ kind, status }) => kind !== 'message' && status === 'analysed',
  );
  const isAllRead = !intake.omittedParts && !intake.parts.some(isMissed);
  // One analysed attachment is enough to call the e-mail read. Without one, the analysed parts
  // count if nothing was omitted or missed: a body analysed beside a missed file gives
  // nothing_read, since the receipt may be in that file. The length check covers an intake without
  // analysed parts, where nothing was missed either.
  const isRead = read.some(isAttachment) || (isAllRead && read.length > 0);
  return { kind: 'failed', reason: isRead ? 'nothing_found' : 'nothing_read', intake };
}

/**
 * The label comes from a shared constant, so this sentence follows when the setting is renamed
 * there.
 */
const FOOTER = `You get this because you forward receipts to Velno. To stop these emails, turn off “${INTAKE_REPLY_SETTING_LABEL}” in Velno: Settings, Email forwarding.`;
const SCAN_HINT =
  'You can also add it in the app: in Receipts, tap Add receipt, then Scan receipt.';

/** The reply to the user, or null for an outcome that a newer server may know. */
export function buildIntakeReply(
  outcome: IntakeReplyOutcome,
  link = INTAKE_REPLY_DRAFTS_LINK,
  policy = INTAKE_REPLY_POLICY,
): IntakeReplyEmail | null {
  // A kind that contentOf doesn't know ends here, so callers must be ready to have nothing to
  // send.
  const content = contentOf(outcome, policy);
  if (!content) return null;
  const { template, subject, intro, list = [], linkLabel } = content;
  // A failure may come without an intake, and its reply then has no notes.
  const notes = outcome.intake ? notesOf(outcome.intake) : [];
  // The blocks of the text are joined by an empty line; the list is a single block, so its items
  // stay together. Values are escaped for the HTML alone: "Bar & Grill" stays as it is in the
  // text. Whatever is added to the HTML must go through escapeHtml or paragraph as well.
  return {
    template,
    subject,
    text: [
      ...intro,
      ...(list.length > 0 ? [list.map((line) => `- ${line}`).join('\n')] : []),
      ...notes,
      `${linkLabel}: ${link}`,
      `--\n${FOOTER}`,
    ].join('\n\n'),
    html: [
      '<!DOCTYPE html><html><body style="font-family:sans-serif;line-height:1.5;color:#111">',
      ...intro.map(paragraph),
      ...(list.length > 0
        ? [`<ul>${list.map((line) => `<li>${escapeHtml(line)}</li>`).join('')}</ul>`]
        : []),
      ...notes.map(paragraph),
      `<p><a href="${escapeHtml(link)}">${escapeHtml(linkLabel)}</a></p>`,
      `<hr><p style="font-size:12px;color:#555">${escapeHtml(FOOTER)}</p>`,
      '</body></html>',
    ].join('\n'),
  };
}

/**
 * Expects plain text, as markup in it would be shown literally. It is handed to map directly, so a
 * second parameter would receive the index.
 */
function paragraph(text: string): string {
  return `<p>${escapeHtml(text)}</p>`;
}

interface ReplyContent extends Pick<IntakeReplyEmail, 'template' | 'subject'> {
  readonly intro: readonly string[];
  readonly list?: readonly string[];
  readonly linkLabel: string;
}

function contentOf(outcome: IntakeReplyOutcome, policy: IntakeReplyPolicy): ReplyContent | null {
  if (outcome.kind === 'processed') {
    const { drafts } = outcome;
    // Zero or less when all drafts fit. With 12 drafts and a limit of 10 it is 2: the list shows
    // ten drafts and a last line for the other two, while the subject still counts 12.
    const unlisted = drafts.length - policy.maxDraftsListed;
    return {
      template: 'intake_reply_processed',
      subject: `Velno saved ${plural(drafts.length, 'receipt draft')} from your email`,
      intro: [
        `We read the email you forwarded and saved ${plural(drafts.length, 'draft')} for you to review:`,
      ],
      list: [
        ...drafts
          .slice(0, policy.maxDraftsListed)
          .map((draft) => draftLine(draft, policy.maxMerchantChars)),
        ...(unlisted > 0 ? [`and ${plural(unlisted, 'more draft')}`] : []),
      ],
      linkLabel: 'Review in Velno',
    };
  }
  // The type leaves no other kind, but testing for it lets an unknown one reach the null below
  // instead of being answered as a failure.
  if (outcome.kind === 'failed') {
    return {
      template: 'intake_reply_failed',
      ...failureTexts(outcome.reason, outcome.senderDomain),
      linkLabel: 'Open Velno',
    };
  }
  return null;
}

function failureTexts(
  reason: IntakeFailureReason,
  senderDomain?: string,
): Pick<ReplyContent, 'subject' | 'intro'> {
  switch (reason) {
    case 'nothing_read':
      return {
        subject: 'Velno couldn’t read your forwarded email',
        intro: [
          'We couldn’t read the files in the email you forwarded, so we found no receipt in it. Its empty draft is in the app to fill in or delete.',
          SCAN_HINT,
        ],
      };
    case 'nothing_found':
      return {
        subject: 'Velno found no receipt in your forwarded email',
        intro: [
          'We read the email you forwarded but found no receipt total in it. Its empty draft is in the app to fill in or delete.',
          SCAN_HINT,
        ],
      };
    // Without a domain the parentheses go too, and the sentence still reads well.
    case 'sender_not_allowed':
      return {
        subject: 'Velno didn’t accept your forwarded email',
        intro: [
          `The original sender${senderDomain ? ` (${senderDomain})` : ''} isn’t on your trusted senders, so nothing was saved.`,
          'Add it under Settings, Email forwarding, Trusted sender domains, then forward the email again.',
        ],
      };
    case 'processing_failed':
      return {
        subject: 'Velno couldn’t process your forwarded email',
        intro: [
          'Something went wrong on our side while reading the email you forwarded, and nothing was saved. Please forward it again later.',
          SCAN_HINT,
        ],
      };
  }
}

/** "Café Lumen, Mar 5, 2025, $42.50" */
function draftLine({ merchant, date, amountCents }: ExtractedFields, maxLength: number): string {
  // The first fallback is for a missing name, the second for one that oneLine leaves empty, such
  // as a name of spaces.
  const name = oneLine(merchant.value ?? '') || 'Unknown merchant';
  // The ellipsis takes the last place within the limit: at 60, a name of 61 characters is cut by
  // textStart to 59 before it is added.
  return [
    name.length > maxLength ? `${textStart(name, maxLength - 1)}…` : name,
    date.value === null ? 'no date' : formatDateKey(date.value),
    amountCents.value === null ? 'no total' : formatCents(amountCents.value),
  ].join(', ');
}

function notesOf(intake: EmailIntake): string[] {
  const { read, skipped } = summarizeEmailIntake(intake);
  return [read, ...(skipped ? [oneLine(skipped)] : [])];
}

/**
 * Strangers choose the names of merchants and files. None may write paragraphs of its own into our
 * e-mail, or turn the direction of writing, which would turn the amount after it around.
 */
function oneLine(text: string): string {
  // A whole run becomes one space instead of vanishing, which keeps the words on both sides apart:
  // "A", two line breaks and "B" give "A B".
  return text.replace(/[\s\p{Cc}\p{Bidi_Control}]+/gu, ' ').trim();
}
