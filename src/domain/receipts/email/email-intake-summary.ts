import type {
  EmailIntake,
  EmailPart,
  EmailPartKind,
  EmailPartSkipReason,
} from '../../records/email-intake';
import { plural } from '../../text/phrases';

const SKIP_REASON_LABELS: Readonly<Record<EmailPartSkipReason, string>> = {
  alternative_body: 'same as the text version',
  empty: 'empty',
  unsupported_type: 'unsupported',
  too_small: 'too small, likely a logo',
  too_large: 'too large',
  needs_ai: 'needs AI reading, which is off',
  unreadable: 'could not be read',
  too_deep: 'nested too deep',
  cap_parts: 'over the per-email limit',
  cap_bytes: 'over the per-email limit',
  cap_ai_calls: 'over the per-email limit',
  ai_unavailable: 'AI reading failed',
  other: 'not read',
};

const KIND_LABELS: Readonly<Record<EmailPartKind, string>> = {
  text: 'text file',
  html: 'web page',
  pdf: 'PDF',
  image: 'image',
  heic: 'HEIC photo',
  message: 'email',
  office: 'document',
  archive: 'archive',
  calendar: 'calendar invite',
  other: 'file',
};

const MOST_NAMED = 4;

export function emailSkipReasonLabel(reason: EmailPartSkipReason): string {
  return SKIP_REASON_LABELS[reason];
}

/** An attached e-mail is none: the parts within it are listed themselves. */
export function isAttachment({ role, kind }: EmailPart): boolean {
  return role !== 'body' && kind !== 'message';
}

type SkippedPart = Extract<EmailPart, { status: 'skipped' }>;

/**
 * Whether the user must hear that a part wasn't read, since a receipt may be in it. The text of an
 * e-mail is only left out for a limit, or because there was nothing more in it.
 */
export function isMissed(part: EmailPart): part is SkippedPart {
  if (part.status !== 'skipped') return false;
  const isLimit = part.reason === 'cap_parts' || part.reason === 'cap_bytes';
  return part.role !== 'body' || part.kind === 'message' || isLimit;
}

/** Up to three lines that tell what became of a forwarded e-mail. */
export function summarizeEmailIntake({
  parts,
  omittedParts = 0,
  omittedEmails = 0,
  receipts,
}: EmailIntake): {
  read: string;
  skipped: string | null;
  receipts: string | null;
} {
  const bodyRead = parts.some(({ role, status }) => role === 'body' && status === 'analysed');
  const attachments = parts.filter(isAttachment);
  const attachmentsRead = attachments.filter(({ status }) => status === 'analysed').length;
  const skipped = parts.filter(isMissed).map(skippedText);
  const unnamed = Math.max(0, skipped.length - MOST_NAMED) + omittedParts;
  const items = [...skipped.slice(0, MOST_NAMED), ...(unnamed > 0 ? [`${unnamed} more`] : [])];
  return {
    read: readText(attachmentsRead, attachments.length + omittedParts - omittedEmails, bodyRead),
    skipped: items.length > 0 ? `Skipped: ${items.join(', ')}` : null,
    receipts: receipts > 1 ? `This email had ${receipts} receipts; each is its own draft.` : null,
  };
}

function readText(read: number, total: number, bodyRead: boolean): string {
  if (total > 0) {
    return `Read ${read} of ${plural(total, 'attachment')}${bodyRead ? ' and the email body' : ''}`;
  }
  return bodyRead ? 'Read the email body' : 'Nothing in this email could be read';
}

function skippedText({ kind, role, filename, reason }: SkippedPart): string {
  const name = filename ?? KIND_LABELS[role === 'body' ? 'message' : kind];
  return `${name} (${emailSkipReasonLabel(reason)})`;
}
