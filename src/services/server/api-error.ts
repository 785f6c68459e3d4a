import { apiRouteTemplate } from '@/domain/error-reports/api-route-template';
import {
  parseApiErrorBody,
  type ApiErrorCode,
  type ApiErrorDetails,
} from '@/domain/server/error-bodies';
import { NetworkPageError } from '@/domain/server/network-failure';
import { messageOf } from '@/domain/values/message-of';
import { reportHandled } from '../error-reports/reporter';
import { accountSignInAvailable } from '../session/build-provider';
import { reauthenticateMessage } from '../session/session-texts';

/**
 * What the user reads of a refusal. None of it is the server's: in the app's own place, its words
 * could ask for the recovery code.
 */
const UNEXPECTED = 'The server did not answer as expected';
const SENTENCES: { readonly [code in ApiErrorCode]?: string } = {
  body_too_large: 'The server does not take that much at once',
  rate_limited: 'The server has too much to do; try again in a few minutes',
  server_error: 'The server is not available; try again later',
  unauthorized: reauthenticateMessage(accountSignInAvailable, 'reconnect this phone'),
};

/** The server's refusal: a reply whose status is not a success. */
export class ApiError extends Error {
  override readonly name: string = 'ApiError';
  readonly code: ApiErrorCode;
  readonly serverCode?: string;
  /** The domains or addresses that the server didn't take. */
  readonly invalid?: readonly string[];
  /** With the server's own words, which are for reports alone. */
  readonly reportedAs: Error;

  constructor(
    readonly status: number,
    said: string,
    { code, serverCode, invalid }: Omit<ApiErrorDetails, 'message'> = { code: 'unknown' },
  ) {
    super(SENTENCES[code] ?? UNEXPECTED);
    this.code = code;
    this.serverCode = serverCode;
    this.invalid = invalid;
    this.reportedAs = Object.assign(new Error(said), { name: 'ApiError' });
  }

  /** Of the entries that a reply calls invalid, those count that stand in what was `sent`. */
  static fromBody(status: number, text: string, sent = ''): ApiError {
    const { invalid, message, ...details } = parseApiErrorBody(status, text);
    const known = sent.toLowerCase();
    const isKnown = (entry: string) => known.includes(JSON.stringify(entry).toLowerCase());
    return new ApiError(status, message, { ...details, invalid: invalid?.filter(isKnown) });
  }
}

/**
 * Whether the server no longer knows the account of this phone. Any proxy on the way answers 401,
 * too: only the server's own word speaks of the account.
 */
export function isAccountUnknown(error: unknown): boolean {
  return error instanceof ApiError && error.status === 401 && error.code === 'unauthorized';
}

/** What the user can do, in their words, about a failure that trying again alone doesn't end. */
export function remedyOf(error: unknown): string | undefined {
  const isRemedy = error instanceof NetworkPageError || isAccountUnknown(error);
  return isRemedy ? messageOf(error) : undefined;
}

/** A reply that is not what it should be. Reports itself when it is made: make it once. */
export class InvalidResponseError extends ApiError {
  override readonly name = 'InvalidResponseError';

  constructor(
    status: number,
    path: string,
    /** Holds parts of the reply, which neither a screen nor a report may show. */
    readonly reason: string,
  ) {
    super(status, 'Response does not match its schema', { code: 'invalid_response' });
    reportHandled(this.reportedAs, {
      area: 'api',
      detail: { route: apiRouteTemplate(path), failure: 'invalidResponse', status },
    });
  }
}
