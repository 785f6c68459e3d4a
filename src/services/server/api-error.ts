import { apiRouteTemplate } from '@/domain/error-reports/api-route-template';
import { parseApiErrorBody, type ApiErrorDetails } from '@/domain/server/error-bodies';
import { messageOf } from '@/domain/values/message-of';
import { reportHandled } from '../error-reports/reporter';

/** The server's refusal: a reply whose status is not a success. */
export class ApiError extends Error {
  override readonly name: string = 'ApiError';
  readonly code: ApiErrorDetails['code'];
  readonly serverCode?: string;
  /** The domains or addresses that the server didn't take. */
  readonly invalid?: readonly string[];

  constructor(
    readonly status: number,
    message: string,
    { code, serverCode, invalid }: Omit<ApiErrorDetails, 'message'> = { code: 'unknown' },
  ) {
    super(message);
    this.code = code;
    this.serverCode = serverCode;
    this.invalid = invalid;
  }

  static fromBody(status: number, text: string): ApiError {
    const { message, ...details } = parseApiErrorBody(status, text);
    return new ApiError(status, message, details);
  }
}

/** A reply that is not what it should be. Reports itself when it is made: make it once. */
export class InvalidResponseError extends ApiError {
  override readonly name = 'InvalidResponseError';
  /** The message holds ids and parts of the reply, which no report may carry. */
  readonly reportedAs = new Error('Response does not match its schema');

  constructor(status: number, path: string, reason: string) {
    super(status, `Unexpected response from ${path}: ${reason}`, { code: 'invalid_response' });
    reportHandled(this.reportedAs, {
      area: 'api',
      detail: { route: apiRouteTemplate(path), failure: 'invalidResponse', status },
    });
  }
}

/**
 * What the user reads of a failed request. A refusal may say a mere code, or the whole page of some
 * proxy.
 */
export function requestFailureText(error: unknown): string {
  const text = messageOf(error);
  if (!(error instanceof ApiError)) return text;
  const isSentence =
    error.code !== 'invalid_response' && text.includes(' ') && !/[<{]/.test(text);
  return isSentence ? text : 'The server did not answer as expected';
}
