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

const KIND_LABELS: Readonly<Record<Exclude<EmailPartKind, 'message'>, string>> = {
  text: 'text file',
  html: 'web page',
  pdf: 'PDF',
  image: 'image',
  heic: 'HEIC photo',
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

/** Up to three lines that tell what became of a forwarded e-mail. */
export function summarizeEmailIntake({ parts, omittedParts = 0, receipts }: EmailIntake): {
  read: string;
  skipped: string | null;
  receipts: string | null;
} {
  const bodyRead = parts.some(({ role, status }) => role === 'body' && status === 'analysed');
  const attachments = parts.filter(isAttachment);
  const skipped = attachments.flatMap(skippedText);
  const unnamed = Math.max(0, skipped.length - MOST_NAMED) + omittedParts;
  const items = [...skipped.slice(0, MOST_NAMED), ...(unnamed > 0 ? [`${unnamed} more`] : [])];
  return {
    read: readText(
      attachments.length - skipped.length,
      attachments.length + omittedParts,
      bodyRead,
    ),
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

function skippedText(part: EmailPart): string[] {
  if (part.status !== 'skipped' || part.kind === 'message') return [];
  return [`${part.filename ?? KIND_LABELS[part.kind]} (${emailSkipReasonLabel(part.reason)})`];
}
