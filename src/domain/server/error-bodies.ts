import { z } from 'zod';

/** The error words of the app's own routes. */
export const RouteErrorCodeSchema = z.enum([
  'backup_not_found',
  'backup_quota_exceeded',
  'blob_not_found',
  'channel_limit',
  'draft_not_found',
  'empty_message',
  'invalid_addresses',
  'invalid_draft_content',
  'invalid_domains',
  'invalid_expiry',
  'invalid_image',
  'invalid_signature',
  'no_stored_email',
  'not_found',
  'ocr_failed',
  'ocr_unavailable',
  'rate_limited',
  'send_failed',
  'unauthorized',
  'unknown_address',
  'unknown_recipient',
  'vault_retired',
]);

/** What the server's web framework answers by itself, before a route is asked. */
export const FrameworkErrorCodeSchema = z.enum([
  'validation_failed',
  'body_too_large',
  'invalid_json',
  'route_not_found',
  'server_error',
]);

export const ClientErrorCodeSchema = z.enum(['invalid_response', 'unknown']);

export const ApiErrorCodeSchema = z.enum([
  ...RouteErrorCodeSchema.options,
  ...FrameworkErrorCodeSchema.options,
  ...ClientErrorCodeSchema.options,
]);
export type ApiErrorCode = z.infer<typeof ApiErrorCodeSchema>;

export const FrameworkErrorSchema = z.object({
  statusCode: z.int(),
  code: z.string().optional(),
  /** The name of the status, such as "Bad Request". */
  error: z.string(),
  message: z.string(),
});

export const ApiErrorBodySchema = z.object({ error: z.string() });

export const InvalidEntriesErrorSchema = z.object({
  error: z.enum(['invalid_domains', 'invalid_addresses']),
  /** The entries that the server refused. */
  invalid: z.array(z.string()),
});

/** What went wrong with a request, as far as a failed reply tells. */
export const ApiErrorDetailsSchema = z.object({
  code: ApiErrorCodeSchema,
  /** The server's own word, also one that `code` doesn't know. */
  serverCode: z.string().optional(),
  message: z.string(),
  invalid: z.array(z.string()).optional(),
});
export type ApiErrorDetails = z.infer<typeof ApiErrorDetailsSchema>;

const FRAMEWORK_CODES = new Map<string | undefined, ApiErrorCode>([
  ['FST_ERR_VALIDATION', 'validation_failed'],
  ['FST_ERR_CTP_BODY_TOO_LARGE', 'body_too_large'],
  ['FST_ERR_CTP_INVALID_JSON_BODY', 'invalid_json'],
]);

function codeOfStatus(status: number): ApiErrorCode {
  if (status === 429) return 'rate_limited';
  if (status === 404) return 'route_not_found';
  return status >= 500 ? 'server_error' : 'unknown';
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** Never fails: a page of some proxy, or nothing at all, is judged by the reply's status. */
export function parseApiErrorBody(status: number, text: string): ApiErrorDetails {
  const body = parseJson(text);

  const framework = FrameworkErrorSchema.safeParse(body).data;
  if (framework) {
    const { code: serverCode, statusCode, message } = framework;
    const code = FRAMEWORK_CODES.get(serverCode) ?? codeOfStatus(statusCode);
    return { code, serverCode, message };
  }

  const word = ApiErrorBodySchema.safeParse(body).data?.error;
  if (word !== undefined) {
    return {
      code: RouteErrorCodeSchema.safeParse(word).data ?? 'unknown',
      serverCode: word,
      message: word,
      invalid: InvalidEntriesErrorSchema.safeParse(body).data?.invalid,
    };
  }

  return { code: status >= 500 ? 'server_error' : 'unknown', message: text };
}
