import { z } from 'zod';
import { BASE64_PATTERN, base64Length } from '../values/base64';

/** Of the ciphertext, with its authentication tag. */
export const SHARE_MAX_CIPHERTEXT_BYTES = 5 * 1024 * 1024;
export const SHARE_IV_BYTES = 12;
/** The server refuses another one. */
export const SHARE_MAX_ACTIVE_LINKS = 10;
export const SHARE_LIST_MAX_LINKS = 50;
export const SHARE_ACCESS_LOG_MAX_ENTRIES = 100;
export const SHARE_LINK_STATUSES = ['active', 'expired'] as const;
export const USER_AGENT_FAMILIES = ['edge', 'chrome', 'firefox', 'safari', 'other'] as const;

/** Always in UTC and with milliseconds, so that two instants compare as text. */
export const ShareInstantSchema = z
  .string()
  .regex(/^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}:\d{2}\.\d{3}Z$/, {
    error: 'must be an ISO instant',
    abort: true,
  })
  .refine(isOwnInstant, 'must be a valid instant');

/** February 30 and 24:00 name an instant too, but another text comes first for it. */
function isOwnInstant(text: string): boolean {
  const time = Date.parse(text);
  return !Number.isNaN(time) && new Date(time).toISOString() === text;
}

/** The sealed files of a link. The server stores them and can't read them. */
export const ShareEnvelopeSchema = z
  .strictObject({
    version: z.int().min(1),
    createdAt: ShareInstantSchema,
    expiresAt: ShareInstantSchema,
    iv: z.string().length(base64Length(SHARE_IV_BYTES)).regex(BASE64_PATTERN, 'must be base64'),
    ciphertext: z
      .string()
      .min(1)
      .max(base64Length(SHARE_MAX_CIPHERTEXT_BYTES))
      .regex(BASE64_PATTERN, 'must be base64'),
  })
  .refine(({ createdAt, expiresAt }) => expiresAt > createdAt, {
    path: ['expiresAt'],
    error: 'expiresAt must be after createdAt',
  });
export type ShareEnvelope = z.infer<typeof ShareEnvelopeSchema>;

/** Names a stored envelope, in links and paths. */
export const ShareTokenSchema = z.string().regex(/^[A-Za-z0-9_-]{22,64}$/, 'must be a share token');

export const ShareCreateRequestSchema = z.strictObject({ envelope: ShareEnvelopeSchema });
export const ShareCreateResponseSchema = z.object({
  token: ShareTokenSchema,
  expiresAt: ShareInstantSchema,
});

export const ShareLinkStatusSchema = z.enum(SHARE_LINK_STATUSES);

export const ShareLinkSummarySchema = z.strictObject({
  token: ShareTokenSchema,
  createdAt: ShareInstantSchema,
  expiresAt: ShareInstantSchema,
  status: ShareLinkStatusSchema,
  sizeBytes: z.int().min(1).max(SHARE_MAX_CIPHERTEXT_BYTES),
  /** How often the link was opened. */
  accessCount: z.int().min(0),
  /** Null before the first time. */
  lastAccessedAt: ShareInstantSchema.nullable(),
});
export type ShareLinkSummary = z.infer<typeof ShareLinkSummarySchema>;

export const ShareListResponseSchema = z.strictObject({
  links: z.array(ShareLinkSummarySchema).max(SHARE_LIST_MAX_LINKS),
});

export const UserAgentFamilySchema = z.enum(USER_AGENT_FAMILIES);
export type UserAgentFamily = z.infer<typeof UserAgentFamilySchema>;

/** One opening of a link. */
export const ShareAccessEntrySchema = z.strictObject({
  accessedAt: ShareInstantSchema,
  uaFamily: UserAgentFamilySchema,
});
export type ShareAccessEntry = z.infer<typeof ShareAccessEntrySchema>;

export const ShareAccessLogResponseSchema = z.strictObject({
  accesses: z.array(ShareAccessEntrySchema).max(SHARE_ACCESS_LOG_MAX_ENTRIES),
});
