import { z } from 'zod';
import { storedObject } from '../values/stored-object';

export const EMAIL_PART_CONTENT_TYPE_MAX_LENGTH = 100;
export const EMAIL_PART_FILENAME_MAX_LENGTH = 120;

// The server may learn new kinds, roles and reasons before the app does. Read as the nearest known
// one, they never cost the user the draft that carries them.

/** What a part of a forwarded e-mail is. */
export const EmailPartKindSchema = z
  .enum([
    'text',
    'html',
    'pdf',
    'image',
    'heic',
    'message',
    'office',
    'archive',
    'calendar',
    'other',
  ])
  .catch('other');
export type EmailPartKind = z.infer<typeof EmailPartKindSchema>;

/** Where a part stands in its e-mail: its own text, an attached file, or a file within the text. */
export const EmailPartRoleSchema = z.enum(['body', 'attachment', 'inline']).catch('attachment');
export type EmailPartRole = z.infer<typeof EmailPartRoleSchema>;

/** Why the server did not read a part. */
export const EmailPartSkipReasonSchema = z
  .enum([
    'alternative_body',
    'empty',
    'unsupported_type',
    'too_small',
    'too_large',
    'needs_ai',
    'unreadable',
    'too_deep',
    'cap_parts',
    'cap_bytes',
    'cap_ai_calls',
    'ai_unavailable',
    'other',
  ])
  .catch('other');
export type EmailPartSkipReason = z.infer<typeof EmailPartSkipReasonSchema>;

/** What every part of a forwarded e-mail says about itself. */
export const EmailPartMetaSchema = storedObject({
  kind: EmailPartKindSchema,
  role: EmailPartRoleSchema,
  contentType: z.string().max(EMAIL_PART_CONTENT_TYPE_MAX_LENGTH),
  /** In bytes. */
  size: z.int().min(0),
  /** How deep it lies in attached e-mails. */
  depth: z.int().min(0),
  filename: z.string().max(EMAIL_PART_FILENAME_MAX_LENGTH).optional(),
});
export type EmailPartMeta = z.infer<typeof EmailPartMetaSchema>;

/** A part of a forwarded e-mail, and whether the server read it. */
export const EmailPartSchema = z.discriminatedUnion('status', [
  EmailPartMetaSchema.extend({ status: z.literal('analysed') }),
  EmailPartMetaSchema.extend({ status: z.literal('skipped'), reason: EmailPartSkipReasonSchema }),
]);
export type EmailPart = z.infer<typeof EmailPartSchema>;

/** What the server read and skipped of the forwarded e-mail that a draft came from. */
export const EmailIntakeSchema = storedObject({
  parts: z.array(EmailPartSchema),
  /** Skipped attachments and e-mails that the server left out to keep the list short. */
  omittedParts: z.int().min(0).optional(),
  /** So many of them are e-mails. */
  omittedEmails: z.int().min(0).optional(),
  /** How many receipts the e-mail held; each became a draft of its own. */
  receipts: z.int().min(0),
});
export type EmailIntake = z.infer<typeof EmailIntakeSchema>;
