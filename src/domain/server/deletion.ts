import { z } from 'zod';

/** What the user can have deleted on the server without leaving. */
export const SERVER_DELETION_SCOPES = [
  'cloud_backups',
  'recruiter_profile',
  'waitlist',
  'email_drafts',
] as const;
export const ServerDeletionScopeSchema = z.enum(SERVER_DELETION_SCOPES);
export type ServerDeletionScope = z.infer<typeof ServerDeletionScopeSchema>;

export const DELETION_LOG_SCOPES = [...SERVER_DELETION_SCOPES, 'account', 'web_request'] as const;
export const DeletionLogScopeSchema = z.enum(DELETION_LOG_SCOPES);

/** The server's word that something is gone. */
export const DeletionReceiptSchema = z.object({
  /** The entry in the server's log of deletions. */
  id: z.string().min(1),
  scope: DeletionLogScopeSchema,
  deletedAt: z.string(),
  /** Absent when the server doesn't count what it deletes. */
  removed: z.int().min(0).optional(),
});
export type DeletionReceipt = z.infer<typeof DeletionReceiptSchema>;

export const DeleteAccountResponseSchema = z.object({ receipt: DeletionReceiptSchema });
export const DeleteMyDataResponseSchema = z.object({ receipt: DeletionReceiptSchema });
