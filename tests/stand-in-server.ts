import type { ReceiptDraft } from '@/domain/records/draft';
import { BACKUP_VAULT_HEADER } from '@/domain/server/backup-vault';
import {
  done,
  emptyState,
  findRoute,
  frameworkError,
  PUBLIC_ROUTES,
  refuse,
  SERVER_URL,
  type Answer,
} from './server-routes';

/** For a fault of the whole network. */
export const ANY_ROUTE = 'any';

/** A route that waits answers once it is mended. */
type Fault = 'drops' | 'waits' | 'never ends' | 'breaks off' | Answer;

/** What the server makes of a forwarded e-mail in which it finds nothing. */
export function emptyDraft(id: string): ReceiptDraft {
  const none = { value: null, confidence: 0 };
  return {
    id,
    source: 'email',
    fields: { merchant: none, amountCents: none, taxCents: none, date: none, category: none },
    rawText: '',
    receivedAt: '2026-03-02T16:00:00.000Z',
  };
}

/** What a network answers until its user has signed in there, or a proxy with a status of its own. */
export const pageWith = (status: number): Answer => ({ status, page: '<h1>Welcome</h1>' });

/** The app's server as far as the app can tell, with all that it keeps in memory. */
export function createStandInServer() {
  const state = emptyState();
  const faults = new Map<string, Fault>();
  const waiting: (() => void)[] = [];
  const calls: string[] = [];

  function answer(
    method: string,
    path: string,
    headers: Headers,
    text: string | undefined,
  ): Answer {
    // What a browser asks before it lets a page of another address in.
    if (method === 'OPTIONS') return done;
    const { pathname, searchParams: query } = new URL(path, SERVER_URL);
    const matched = findRoute(method, pathname);
    if (!matched) return frameworkError(404, 'Not Found', `Route ${method}:${pathname} not found`);

    const { name, found, id } = matched;
    const token = headers.get('authorization')?.replace('Bearer ', '') ?? '';
    if (!PUBLIC_ROUTES.includes(name) && !state.tokens.has(token)) {
      return refuse(401, 'unauthorized');
    }

    const body: unknown = text === undefined ? undefined : JSON.parse(text);
    const { error } = found.schema.safeParse(body);
    if (error) return frameworkError(400, 'Bad Request', error.message, 'FST_ERR_VALIDATION');
    const vaultToken = headers.get(BACKUP_VAULT_HEADER);
    const userAgent = headers.get('user-agent');
    return found.answer({ state, body, id, query, token, vaultToken, userAgent });
  }

  /** Takes the place of the real `fetch`. */
  async function fetch(url: string, init: RequestInit = {}): Promise<Response> {
    const { method = 'GET', signal } = init;
    const path = url.replace(SERVER_URL, '');
    const headers = new Headers(init.headers);
    const route = `${method} ${path}`;
    if (method !== 'OPTIONS') calls.push(route);

    const aborted = () =>
      new Promise<never>((_resolve, reject) =>
        signal?.addEventListener('abort', () => reject(signal.reason)),
      );
    if (faults.get(route) === 'waits') {
      await Promise.race([aborted(), new Promise<void>((mended) => void waiting.push(mended))]);
    }
    const fault = faults.get(route) ?? faults.get(ANY_ROUTE);
    if (fault === 'drops') throw new TypeError('Failed to fetch');

    const text = typeof init.body === 'string' ? init.body : undefined;
    const whole = typeof fault === 'object' ? fault : answer(method, path, headers, text);
    const reply = whole.page ?? (whole.body === undefined ? null : JSON.stringify(whole.body));
    const body =
      typeof fault === 'string' && reply
        ? half(reply, fault === 'never ends' ? aborted : breakOff)
        : reply;
    return new Response(body, {
      status: whole.status,
      headers: {
        'content-type': whole.page === undefined ? 'application/json' : 'text/html; charset=utf-8',
        'access-control-allow-origin': '*',
        'access-control-allow-headers': '*, authorization, content-type, x-backup-vault',
        'access-control-allow-methods': '*',
      },
    });
  }

  return {
    state,
    /** The method and path of every request so far. */
    calls,
    fetch,
    /** Makes a route, such as "GET /v1/me", or any go wrong until it is mended. */
    breakRoute: (name: string, fault: Fault) => void faults.set(name, fault),
    mendRoutes() {
      faults.clear();
      for (const answer of waiting.splice(0)) answer();
    },
  };
}

const breakOff = () => Promise.reject(new TypeError('terminated'));

/** A body that ends otherwise after its first half. */
function half(text: string, end: () => Promise<never>): ReadableStream<Uint8Array> {
  return new ReadableStream({
    start: (stream) => stream.enqueue(new TextEncoder().encode(text.slice(0, text.length / 2))),
    pull: end,
  });
}
