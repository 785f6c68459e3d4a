/*
 * Describes the requests and answers by which sealed backups and their photos go to and from a
 * vault on the server. A token in a header names the vault; backups and photos travel as base64
 * text that these schemas check for form and size but can't read. The summaries of a backup and of
 * a photo are shared by the answers to uploads, lists and downloads, so a change to one of them
 * reaches all three.
 */
import { z } from 'zod';
import { BACKUP_BLOB_MAX_BYTES, BACKUP_MAX_PHOTOS, BlobIdSchema } from '../backup/backup-photos';
import { FormatVersionSchema } from '../backup/format-version';
import { BASE64_PATTERN, base64Length } from '../values/base64';
import { TimestampSchema } from '../values/timestamp';

/** The largest sealed backup. */
export const BACKUP_MAX_BYTES = 5 * 1024 * 1024;
export const BACKUP_VERSIONS_KEPT = 3;
export const BACKUP_VAULT_HEADER = 'x-backup-vault';
/** The server's answer to every request for a vault whose recovery code was replaced. */
export const VAULT_RETIRED_STATUS = 410;

/** Opens a vault to every phone that shares its recovery code. */
export const VaultTokenSchema = z
  .string()
  .regex(/^[0-9a-f]{64}$/, 'must be a 64-character hex token');

/**
 * Node and Fetch report header names in lower case, and object keys must match exactly, so the
 * constant has to stay in lower case.
 */
export const BackupVaultHeadersSchema = z.object({ [BACKUP_VAULT_HEADER]: VaultTokenSchema });

const CiphertextSchema = z.string().regex(BASE64_PATTERN, 'must be base64');
/**
 * The limit is given in bytes, but `max` counts characters. Base64 takes four characters for three
 * bytes, so 5,242,880 bytes come to 6,990,508 characters with padding.
 */
const uploadedCiphertext = (maxBytes: number) =>
  CiphertextSchema.min(1).max(base64Length(maxBytes));

/**
 * A backup without `blobIds` parses with the list undefined, which is not the same as an empty
 * list.
 */
export const BackupUploadRequestSchema = z.object({
  formatVersion: FormatVersionSchema,
  minReaderVersion: FormatVersionSchema.optional(),
  ciphertext: uploadedCiphertext(BACKUP_MAX_BYTES),
  /** The photos to which the backup refers. */
  blobIds: z.array(BlobIdSchema).max(BACKUP_MAX_PHOTOS).optional(),
});
export type BackupUploadRequest = z.infer<typeof BackupUploadRequestSchema>;

export const BackupSummarySchema = z.object({
  id: z.string(),
  createdAt: TimestampSchema,
  sizeBytes: z.int(),
  formatVersion: z.int(),
});
export type BackupSummary = z.infer<typeof BackupSummarySchema>;

export const BackupUploadResponseSchema = z.object({ backup: BackupSummarySchema });

/**
 * This bound is separate from `BACKUP_VERSIONS_KEPT`; a list of seven fails as a whole.
 */
export const BackupListResponseSchema = z.object({ backups: z.array(BackupSummarySchema).max(6) });

export const BackupParamsSchema = z.object({ id: z.string().min(1).max(64) });

/** With `retire`, the vault is closed for good, because its recovery code was replaced. */
export const BackupDeleteQuerySchema = z.object({ retire: z.literal('true').optional() });

/**
 * The ciphertext has no upper limit here, so a lower `BACKUP_MAX_BYTES` wouldn't stop an older,
 * larger backup from being parsed.
 */
export const BackupDownloadResponseSchema = z.object({
  backup: BackupSummarySchema,
  ciphertext: CiphertextSchema,
});

export const BackupBlobParamsSchema = z.object({ id: BlobIdSchema });

export const BackupBlobUploadRequestSchema = z.object({
  ciphertext: uploadedCiphertext(BACKUP_BLOB_MAX_BYTES),
});
export type BackupBlobUploadRequest = z.infer<typeof BackupBlobUploadRequestSchema>;

export const BackupBlobSummarySchema = z.object({ id: BlobIdSchema, sizeBytes: z.int() });

export const BackupBlobListResponseSchema = z.object({
  blobs: z.array(BackupBlobSummarySchema),
  usedBytes: z.int(),
  quotaBytes: z.int(),
});

/**
 * Gives the new usage without the quota, which comes with the list.
 */
export const BackupBlobUploadResponseSchema = z.object({
  blob: BackupBlobSummarySchema,
  usedBytes: z.int(),
});

export const BackupBlobDownloadResponseSchema = z.object({
  blob: BackupBlobSummarySchema,
  ciphertext: CiphertextSchema,
});
