import { z } from 'zod';
import { isAttachment, isMissed } from '@/domain/receipts/email/email-intake-summary';
import {
  EMAIL_PART_CONTENT_TYPE_MAX_LENGTH,
  EMAIL_PART_FILENAME_MAX_LENGTH,
  type EmailIntake,
  type EmailPart,
  type EmailPartMeta,
  type EmailPartSkipReason,
} from '@/domain/records/email-intake';
import { textStart } from '@/domain/text/text-start';

// The server's rules for what is read of a forwarded e-mail. Whoever wrote it decides how many parts
// it has and how they are nested, so all of this goes over the parts a fixed number of times.

const amount = z.int().positive();
const amountOrNone = z.int().min(0);

/** Every limit of what is read of one forwarded e-mail. */
export const EmailIntakePolicySchema = z.object({
  maxAnalysedParts: amount,
  maxAnalysedBytes: amount,
  maxAiCalls: amountOrNone,
  /** An attached e-mail that lies this deep stays closed. */
  maxNestingDepth: amountOrNone,
  /** Of the records that travel with every draft. */
  maxInventoryEntries: amount,
  /** A smaller image is a logo. */
  minImageBytes: amountOrNone,
  maxImageBytes: amount,
  maxPdfBytes: amount,
  /** A PDF with less text is a scan. */
  minPdfTextChars: amountOrNone,
  /** For the AI reader, as is the next. */
  maxReceiptsPerAiCall: amount,
  /** How much of the e-mail's own text the AI reader gets with a file. */
  bodyContextChars: amountOrNone,
});
export type EmailIntakePolicy = Readonly<z.infer<typeof EmailIntakePolicySchema>>;

export const EMAIL_INTAKE_POLICY: EmailIntakePolicy = EmailIntakePolicySchema.parse({
  maxAnalysedParts: 20,
  maxAnalysedBytes: 25 * 1024 * 1024,
  maxAiCalls: 6,
  maxNestingDepth: 3,
  maxInventoryEntries: 60,
  minImageBytes: 16 * 1024,
  maxImageBytes: 3_750_000,
  maxPdfBytes: 10 * 1024 * 1024,
  minPdfTextChars: 20,
  maxReceiptsPerAiCall: 5,
  bodyContextChars: 4_000,
});

/**
 * What the server says of one part. Content type and name are as received. Parts come in the order
 * of the e-mail, those of an attached e-mail after it and one level deeper.
 */
export interface EmailPartInput extends EmailPartMeta {
  /** Whether the server could open the attached e-mail or decode the file. */
  readonly readable?: boolean;
  /** The characters of text that the server took from a text or an HTML part. */
  readonly textLength?: number;
}

export type PartAdmission =
  /** An attached e-mail, whose parts are looked at themselves. */
  | { readonly status: 'unwrapped' }
  | { readonly status: 'admitted' }
  | { readonly status: 'skipped'; readonly reason: EmailPartSkipReason };

/** What the server's AI reader can do for an e-mail. */
export interface AiReadingCapabilities {
  /** False when nothing is read by AI. */
  readonly text: boolean;
  readonly pdf: boolean;
  readonly image: boolean;
  /** Files in one call. */
  readonly maxAttachments: number;
}

/** How an e-mail is read. Parts are named by their position. */
export interface EmailIntakePlan {
  readonly parts: readonly EmailPart[];
  readonly textSources: readonly { readonly index: number; readonly useAi: boolean }[];
  /** The files of each AI call. */
  readonly batches: readonly (readonly number[])[];
}

/** What is kept of a part: picked by name, as a record keeps every field that it is given. */
export function emailPartMeta(part: EmailPartInput): EmailPartMeta {
  const { kind, role, size, depth } = part;
  const contentType = cleanLabel(part.contentType, EMAIL_PART_CONTENT_TYPE_MAX_LENGTH);
  const filename = cleanLabel(part.filename ?? '', EMAIL_PART_FILENAME_MAX_LENGTH);
  return { kind, role, contentType, size, depth, ...(filename && { filename }) };
}

function cleanLabel(text: string, maxLength: number): string {
  return textStart(text.replace(/\p{Cc}+/gu, '').trim(), maxLength);
}

function skippedPart(part: EmailPartInput, reason: EmailPartSkipReason): EmailPart {
  return { ...emailPartMeta(part), status: 'skipped', reason };
}

/** Which parts are worth reading, and fit into what is read of one e-mail. */
export function admitEmailParts(
  parts: readonly EmailPartInput[],
  policy = EMAIL_INTAKE_POLICY,
): PartAdmission[] {
  const emails = emailsOf(parts);
  let count = 0;
  let bytes = 0;
  return parts.map((part, index) => {
    const reason = reasonToSkip(part, emails[index]!, policy);
    if (reason) return { status: 'skipped', reason };
    if (part.kind === 'message') return { status: 'unwrapped' };
    const isOneTooMany = count >= policy.maxAnalysedParts;
    if (isOneTooMany || bytes + part.size > policy.maxAnalysedBytes) {
      if (part.role === 'body') {
        const email = emails[index]!;
        // The user hears once that its text wasn't read.
        if (email.isCut) return { status: 'skipped', reason: 'alternative_body' };
        email.isCut = true;
      }
      return { status: 'skipped', reason: isOneTooMany ? 'cap_parts' : 'cap_bytes' };
    }
    count += 1;
    bytes += part.size;
    return { status: 'admitted' };
  });
}

/** The forwarded e-mail, or one that is attached to it. */
interface Email {
  readonly depth: number;
  /** Of the file that it was attached as. */
  readonly filename?: string;
  /** The characters of its plain text. */
  textLength: number;
  /** Some of its text fell to a limit. */
  isCut: boolean;
}

/** The e-mail that each part belongs to. A part of a lesser depth ends all that lie deeper. */
function emailsOf(parts: readonly EmailPartInput[]): Email[] {
  const open: Email[] = [];
  return parts.map(({ depth, role, kind, textLength = 0 }, index) => {
    while (open.length > 0 && open.at(-1)!.depth > depth) open.pop();
    if (open.at(-1)?.depth !== depth) {
      open.push({ depth, filename: parts[index - 1]?.filename, textLength: 0, isCut: false });
    }
    const email = open.at(-1)!;
    if (role === 'body' && kind === 'text') email.textLength += textLength;
    return email;
  });
}

/** HTML that is so many times as long says more than the text beside it: "See this e-mail online". */
const MOST_MARKUP = 3;

function reasonToSkip(
  { kind, role, size, depth, readable, textLength }: EmailPartInput,
  email: Email,
  policy: EmailIntakePolicy,
): EmailPartSkipReason | null {
  // Also what lies in an e-mail that stays closed.
  if (depth > policy.maxNestingDepth) return 'too_deep';
  switch (kind) {
    case 'message':
      if (depth === policy.maxNestingDepth) return 'too_deep';
      return readable === false ? 'unreadable' : null;
    case 'text':
    case 'html':
      if (!textLength) return 'empty';
      return kind === 'html' && role === 'body' && textLength <= MOST_MARKUP * email.textLength
        ? 'alternative_body'
        : null;
    case 'image':
      if (size < policy.minImageBytes) return 'too_small';
      return size > policy.maxImageBytes ? 'too_large' : null;
    case 'pdf':
      return size > policy.maxPdfBytes ? 'too_large' : null;
    default:
      return 'unsupported_type';
  }
}

/**
 * Decides for each part whether and how it is read. `pdfTextLengths` has the characters of text that
 * the server found in a PDF, by the position of its part.
 */
export function planEmailIntake(
  parts: readonly EmailPartInput[],
  pdfTextLengths: ReadonlyMap<number, number>,
  ai: AiReadingCapabilities,
  policy = EMAIL_INTAKE_POLICY,
): EmailIntakePlan {
  const skipped = new Map<number, EmailPartSkipReason>();
  const texts: number[] = [];
  const files: number[] = [];
  for (const [index, admission] of admitEmailParts(parts, policy).entries()) {
    const { kind, readable } = parts[index]!;
    if (admission.status === 'unwrapped') continue;
    if (admission.status === 'skipped') skipped.set(index, admission.reason);
    else if (kind === 'text' || kind === 'html') texts.push(index);
    else if (kind === 'pdf' && (pdfTextLengths.get(index) ?? 0) >= policy.minPdfTextChars) {
      texts.push(index);
    } else if (!readable) skipped.set(index, 'unreadable');
    else if (!readsFile(ai, kind)) skipped.set(index, 'needs_ai');
    else files.push(index);
  }

  const batches: number[][] = [];
  for (let start = 0; start < files.length; start += ai.maxAttachments) {
    const batch = files.slice(start, start + ai.maxAttachments);
    if (batches.length < policy.maxAiCalls) batches.push(batch);
    else for (const index of batch) skipped.set(index, 'cap_ai_calls');
  }
  const emails = emailsOf(parts);
  const callsLeft = ai.text ? policy.maxAiCalls - batches.length : 0;

  return {
    parts: parts.map((part, index) => {
      const reason = skipped.get(index);
      if (!reason) return { ...emailPartMeta(part), status: 'analysed' };
      // The user knows the text of an attached e-mail by the name of its file.
      const { filename = part.filename } = part.role === 'body' ? emails[index]! : part;
      return skippedPart({ ...part, filename }, reason);
    }),
    textSources: texts.map((index, place) => ({ index, useAi: place < callsLeft })),
    batches,
  };
}

function readsFile(ai: AiReadingCapabilities, kind: EmailPartMeta['kind']): boolean {
  return ai.text && ai.maxAttachments >= 1 && (kind === 'pdf' ? ai.pdf : ai.image);
}

/** What travels with every draft made from the e-mail, once it has been read. */
export function finishEmailIntake(
  plan: EmailIntakePlan,
  outcome: {
    /** The positions of the batches whose AI call failed. */
    readonly failedBatches?: readonly number[];
    /** How many drafts were made. */
    readonly receipts: number;
  },
  policy = EMAIL_INTAKE_POLICY,
): EmailIntake {
  const failed = new Set(outcome.failedBatches?.flatMap((batch) => plan.batches[batch] ?? []));
  const all = plan.parts.map((part, index) =>
    failed.has(index) ? skippedPart(part, 'ai_unavailable') : part,
  );
  const most = policy.maxInventoryEntries;
  // An e-mail can hold thousands of others that were only opened. They say nothing to the user.
  const telling = dropLast(
    all,
    most,
    (part) => (part.status === 'skipped' || part.kind === 'message') && !isMissed(part),
  );
  const parts = dropLast(telling, most, isMissed);
  const omitted = all.filter(isMissed).slice(parts.filter(isMissed).length);
  const omittedEmails = omitted.filter((part) => !isAttachment(part)).length;
  return {
    parts,
    ...(omitted.length > 0 && { omittedParts: omitted.length }),
    ...(omittedEmails > 0 && { omittedEmails }),
    receipts: outcome.receipts,
  };
}

/** A list cut to a length, as far as there are parts that can go, the last ones first. */
function dropLast(
  parts: readonly EmailPart[],
  length: number,
  canGo: (part: EmailPart) => boolean,
): EmailPart[] {
  const kept: EmailPart[] = [];
  let left = parts.length - length;
  for (const part of parts.toReversed()) {
    if (left > 0 && canGo(part)) left -= 1;
    else kept.push(part);
  }
  return kept.reverse();
}
