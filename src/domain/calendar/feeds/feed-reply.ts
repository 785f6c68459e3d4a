import { err, ok, type Result } from '../../values/result';
import { NO_CALENDAR, type SourceError } from '../connection/source-errors';
import { classifyHttpFailure } from '../providers/source-failures';
import { looksLikeICalendar } from './feed-text';

/** What is remembered of a feed's last reply, to be sent only what is new. */
export type IcsFeedCursor = {
  readonly etag?: string;
  readonly lastModified?: string;
  /** The content hash of the text. */
  readonly bodyHash: string;
};

export function icsConditionalHeaders(cursor?: IcsFeedCursor): Record<string, string> {
  return {
    ...(cursor?.etag && { 'if-none-match': cursor.etag }),
    ...(cursor?.lastModified && { 'if-modified-since': cursor.lastModified }),
  };
}

export function icsFeedRequestHeaders(cursor?: IcsFeedCursor): Record<string, string> {
  return {
    accept: 'text/calendar, text/plain;q=0.9, */*;q=0.1',
    'cache-control': 'no-store',
    ...icsConditionalHeaders(cursor),
  };
}

export const FEED_TOO_LARGE: SourceError = {
  kind: 'bad_response',
  detail: 'The calendar feed is too large',
};

/** Spares loading a text that says itself that it is too long. */
export function icsDeclaredLengthError(
  contentLength: string | null,
  maxBytes: number,
): SourceError | undefined {
  const isNumber = /^\s*\d+\s*$/.test(contentLength ?? '');
  return isNumber && Number(contentLength) > maxBytes ? FEED_TOO_LARGE : undefined;
}

type IcsReply = { readonly kind: 'unchanged' } | { readonly kind: 'body'; readonly body: string };

/** What a feed's reply means. `body` is null when it has more characters than `maxBytes`. */
export function classifyIcsResponse({
  status,
  body,
  maxBytes,
  retryAfter,
}: {
  readonly status: number;
  readonly body: string | null;
  readonly maxBytes: number;
  /** The header of that name. */
  readonly retryAfter?: string | null;
}): Result<IcsReply, SourceError> {
  if (status === 304) return ok({ kind: 'unchanged' });
  if (status < 200 || status >= 300) return err(classifyHttpFailure({ status, retryAfter }));
  if (body === null || body.length > maxBytes) return err(FEED_TOO_LARGE);
  return looksLikeICalendar(body) ? ok({ kind: 'body', body }) : err(NO_CALENDAR);
}
