import type { z } from 'zod';
import { isNetworkFailure } from '../../server/network-failure';
import { messageOf } from '../../values/message-of';
import { err, ok, type Result } from '../../values/result';
import { describeSourceError, type SourceError } from '../connection/source-errors';

/** A classified failure on its way through the program. Its message is for the user. */
export class SourceFailure extends Error {
  override readonly name = 'SourceFailure';

  constructor(
    readonly error: SourceError,
    readonly label: string,
    readonly status?: number,
  ) {
    super(describeSourceError(error, label));
  }
}

/** A reply of another form than its service promises. */
export class ProviderResponseError extends Error {
  override readonly name = 'ProviderResponseError';
}

export class CalendarPermissionDenied extends Error {
  override readonly name = 'CalendarPermissionDenied';

  constructor() {
    super(
      'Velno reads your phone calendar to find your shifts. It never changes your events. ' +
        'You can allow calendar access in Settings.',
    );
  }
}

/** The source is connected, but its first sync failed. */
export class CalendarScanError extends Error {
  override readonly name = 'CalendarScanError';

  constructor(cause: unknown) {
    super(messageOf(cause), { cause });
  }
}

export function hasStatus(error: unknown, status: number): boolean {
  return error instanceof SourceFailure && error.status === status;
}

export function toSourceError(thrown: unknown): SourceError {
  if (thrown instanceof SourceFailure) return thrown.error;
  if (isNetworkFailure(thrown)) return { kind: 'network' };
  return { kind: 'bad_response', detail: textOf(thrown) };
}

function textOf(thrown: unknown): string {
  const message = fieldOf(thrown, 'message');
  return typeof message === 'string' ? message : String(thrown);
}

function fieldOf(value: unknown, name: string): unknown {
  return value instanceof Object ? Reflect.get(value, name) : undefined;
}

/** Fails with a text that says where the reply differs, and nothing of what it holds. */
export function parseProviderResponse<T>(
  schema: z.ZodType<T>,
  value: unknown,
  label: string,
): Result<T, string> {
  const result = schema.safeParse(value);
  if (result.success) return ok(result.data);
  const issues = result.error.issues
    .slice(0, 3)
    .map(({ path, code }) => `${path.join('.') || '(root)'}: ${code}`);
  return err(`${label} returned an unexpected response (${issues.join('; ')})`);
}

const RATE_LIMITS = [
  'rateLimitExceeded',
  'userRateLimitExceeded',
  'quotaExceeded',
  'dailyLimitExceeded',
];

/** The words of an error body, whichever of the services' forms it has. */
function errorCodesOf(body: unknown): unknown[] {
  const error = fieldOf(body, 'error');
  if (typeof error === 'string') return [error];
  const details = fieldOf(error, 'errors');
  const reasons = Array.isArray(details) ? details.map((detail) => fieldOf(detail, 'reason')) : [];
  return [fieldOf(error, 'code'), ...reasons];
}

/** What a refused request means for the source. */
export function classifyHttpFailure(reply: {
  readonly status: number;
  readonly body?: unknown;
  readonly retryAfter?: string | null;
}): SourceError {
  const { status, body, retryAfter } = reply;
  const codes = errorCodesOf(body);
  if (codes.includes('admin_policy_enforced')) return { kind: 'consent_blocked' };
  if (codes.includes('invalid_grant')) return { kind: 'auth_revoked' };
  if (status === 401) return { kind: 'auth_expired' };
  if (status === 429 || (status === 403 && RATE_LIMITS.some((code) => codes.includes(code)))) {
    return rateLimited(retryAfter);
  }
  // The user left a box empty on the consent page: only a new sign-in can fill it.
  if (status === 403 && codes.includes('insufficientPermissions')) return { kind: 'auth_revoked' };
  if (status === 403) return { kind: 'forbidden' };
  if (status === 404) return { kind: 'calendar_gone' };
  if (status >= 500) return { kind: 'network' };
  return { kind: 'bad_response', detail: `HTTP ${status}` };
}

function rateLimited(retryAfter: string | null | undefined): SourceError {
  const seconds = retryAfter?.trim() ?? '';
  return /^\d+$/.test(seconds)
    ? { kind: 'rate_limited', retryAfterMs: Number(seconds) * 1000 }
    : { kind: 'rate_limited' };
}

const BLOCKED_CONSENT = /admin_policy_enforced|AADSTS(90094|90095|900941|53003|65004)\b/i;

const REVOKED_CODES: readonly unknown[] = [
  // Google Play services on Android: the user has to sign in.
  '4',
  'SIGN_IN_REQUIRED',
  'invalid_grant',
  'interaction_required',
  'consent_required',
  'login_required',
];
const REVOKED_SIGN_IN = new RegExp(
  [
    'invalid_grant',
    'interaction_required',
    'consent_required',
    'login_required',
    'AADSTS(50173|70008|700082|700084|50076|50078|50079|50158|65001)\\b',
    'SIGN_IN_REQUIRED',
    'requires a user to be signed in',
    'BadAuthentication',
    'NeedPermission',
    'NeedRemoteConsent',
    'UserRecoverableAuth',
    'authentication recovery',
    'recovery failed',
    'attempt recovery auth',
    // The app's own. A socket that "is not connected" is no revoked sign-in.
    'Outlook is not connected',
    'did not return a refresh token',
  ].join('|'),
  'i',
);

/** What it means that no access token is to be had. Unless it is known, a later run tries again. */
export function classifyTokenFailure(thrown: unknown): SourceError {
  const code = fieldOf(thrown, 'code');
  const text = `${typeof code === 'string' ? code : ''} ${textOf(thrown)}`;
  if (BLOCKED_CONSENT.test(text)) return { kind: 'consent_blocked' };
  if (REVOKED_CODES.includes(code) || REVOKED_SIGN_IN.test(text)) return { kind: 'auth_revoked' };
  return { kind: 'network' };
}
