/*
 * Sends requests to one calendar service under a bearer token and turns what goes wrong into typed
 * failures that carry the service's label. Every call goes through `respond`, which fetches the
 * token, sends, and repeats once after a 401. `reply` hands back whatever status came, while
 * `raw`, `json` and `send` go through `request`, which throws for anything outside 200 to 299. No
 * state is kept here between calls: remembering or dropping a token is up to the `TokenSource`.
 */
import type { z } from 'zod';
import {
  classifyHttpFailure,
  classifyTokenFailure,
  parseProviderResponse,
  ProviderResponseError,
  SourceFailure,
} from '@/domain/calendar/providers/source-failures';
import { isNetworkPage } from '@/domain/server/network-failure';
import { http } from '@/platform/http';
import { layHeaders } from '@/platform/http-exchange';
import type { HttpLimits, HttpReply, HttpRequest } from '@/platform/http.types';
import { assertNetworkAllowed } from '../session/demo-guard';

/** Also of the requests for tokens. One without an answer must not hold up the calendars. */
export const CALENDAR_REQUEST_LIMITS: HttpLimits = { silence: 30_000, total: 120_000 };

export interface TokenSource {
  get(): Promise<string>;
  /** Forgets a token that the service refused, and no other. */
  invalidate(token: string): void | Promise<void>;
}

type RequestOptions = Omit<HttpRequest, 'url'>;

export type ReplyRecord = {
  readonly status: number;
  /** Undefined when it is no JSON. */
  readonly body: unknown;
  readonly retryAfter: string | null;
};

/** Calls a calendar service with the user's access token, and once more when that has expired. */
export function createAuthorizedFetch(base: string, label: string, tokens: TokenSource) {
  async function getToken(): Promise<string> {
    try {
      return await tokens.get();
    } catch (error) {
      throw new SourceFailure(classifyTokenFailure(error), label);
    }
  }

  // Turns any rejection into a network failure and drops the original error, so wrap only the
  // exchange itself in it, not code whose own errors matter.
  const reach = <T>(answer: Promise<T>): Promise<T> =>
    answer.catch(() => {
      throw new SourceFailure({ kind: 'network' }, label);
    });

  async function respond(
    path: string,
    options: RequestOptions,
    retried = false,
  ): Promise<HttpReply> {
    assertNetworkAllowed();
    const token = await getToken();
    const headers = layHeaders(options.headers ?? {}, {
      authorization: `Bearer ${token}`,
      'content-type': 'application/json',
    });
    // Joined without adding a slash, so `base` and `path` must fit together as they are. A full
    // https address replaces `base`.
    const url = path.startsWith('https://') ? path : base + path;
    const answer = await reach(http.send({ ...options, url, headers }, CALENDAR_REQUEST_LIMITS));
    // The page of a guest Wi-Fi says nothing about the token.
    if (isNetworkPage(answer)) {
      answer.close();
      throw new SourceFailure({ kind: 'network' }, label);
    }
    // A second 401 is returned like any other status: `reply` reports it, `request` throws it. The
    // first is closed unread, and its token is invalidated before the repeat asks for one.
    if (answer.status !== 401 || retried) return answer;
    answer.close();
    await tokens.invalidate(token);
    return respond(path, options, true);
  }

  async function bodyOf(answer: HttpReply): Promise<unknown> {
    // Outside the `try`, so a body that breaks off is a network failure, whereas an empty or
    // malformed one gives undefined.
    const text = await reach(answer.text());
    try {
      return JSON.parse(text);
    } catch {
      return undefined;
    }
  }

  /** The reply whatever its status. */
  async function reply(path: string, options: RequestOptions = {}): Promise<ReplyRecord> {
    const answer = await respond(path, options);
    const body = await bodyOf(answer);
    return { status: answer.status, body, retryAfter: answer.header('retry-after') };
  }

  async function request(path: string, options: RequestOptions): Promise<HttpReply> {
    const answer = await respond(path, options);
    const { status } = answer;
    if (status >= 200 && status < 300) return answer;
    const retryAfter = answer.header('retry-after');
    // The error's body is read too, as the classification takes it into account along with status
    // and `retryAfter`.
    const failure = classifyHttpFailure({ status, body: await bodyOf(answer), retryAfter });
    throw new SourceFailure(failure, label, status);
  }

  const raw = async (path: string, options: RequestOptions = {}): Promise<unknown> =>
    bodyOf(await request(path, options));

  async function json<T>(path: string, schema: z.ZodType<T>, options?: RequestOptions): Promise<T> {
    // A success without JSON reaches the schema as undefined, so the schema decides whether that
    // passes.
    const checked = parseProviderResponse(schema, await raw(path, options), label);
    if (checked.ok) return checked.value;
    throw new ProviderResponseError(checked.error);
  }

  async function send(path: string, options: RequestOptions = {}): Promise<void> {
    (await request(path, options)).close();
  }

  return { raw, json, reply, send };
}
export type AuthorizedFetch = ReturnType<typeof createAuthorizedFetch>;
