import { z } from 'zod';
import { BACKUP_VAULT_HEADER, VaultTokenSchema } from '@/domain/server/backup-vault';
import { DeletionReceiptSchema, ServerDeletionScopeSchema } from '@/domain/server/deletion';
import { OrgEmailSchema } from './work-email';

// What the server is asked to delete: by the app, and on the web page for whatever is found by an
// e-mail address, where an administrator looks at each request.

export const DeleteMyDataParamsSchema = z.object({ scope: ServerDeletionScopeSchema });

/** With the token, the whole vault goes, also what other phones have put into it. */
export const DeleteMyDataHeadersSchema = z.object({
  [BACKUP_VAULT_HEADER]: VaultTokenSchema.optional(),
});

/** What the web page can delete. "app_account" is the account that belongs to the address. */
export const WEB_DELETION_SCOPES = ['waitlist', 'app_account'] as const;
export const WebDeletionScopeSchema = z.enum(WEB_DELETION_SCOPES);

/** In bytes. */
export const DELETION_REQUEST_BODY_LIMIT = 2048;

export const DeletionRequestBodySchema = z.strictObject({
  email: OrgEmailSchema,
  scopes: z.array(WebDeletionScopeSchema).min(1).max(WEB_DELETION_SCOPES.length),
  confirm: z.literal(true),
});

export const DeletionRequestResponseSchema = z.object({
  status: z.literal('received'),
  receivedAt: z.string(),
});

export const DELETION_REQUEST_STATUSES = ['open', 'completed', 'dismissed'] as const;
export const DeletionRequestStatusSchema = z.enum(DELETION_REQUEST_STATUSES);

/** A request as an administrator sees it. */
export const DeletionRequestAdminEntrySchema = z.object({
  id: z.string(),
  /** Null once the request is processed. */
  email: z.string().nullable(),
  scopes: z.array(WebDeletionScopeSchema),
  status: DeletionRequestStatusSchema,
  createdAt: z.string(),
  processedAt: z.string().nullable(),
  /** What the address finds. */
  matches: z.object({ waitlist: z.int(), confirmedAccounts: z.int() }).nullable(),
});

export const DeletionRequestAdminListQuerySchema = z.strictObject({
  status: DeletionRequestStatusSchema.default('open'),
  limit: z.coerce.number().int().min(1).max(200).default(50),
});

export const DeletionRequestAdminListResponseSchema = z.object({
  requests: z.array(DeletionRequestAdminEntrySchema),
});

export const DeletionRequestParamsSchema = z.object({ id: z.string().min(1).max(64) });

/** What an administrator does with a request. */
export const DeletionRequestActionSchema = z.strictObject({
  action: z.enum(['complete', 'dismiss']),
  deleteConfirmedAccounts: z.boolean().default(false),
});

export const DeletionRequestActionResponseSchema = z.object({
  request: DeletionRequestAdminEntrySchema,
  /** One for each deletion that was made. */
  receipts: z.array(DeletionReceiptSchema),
});

export const DELETION_ERROR_CODES = [
  'unauthorized',
  'deletion_request_not_found',
  'deletion_request_closed',
] as const;
