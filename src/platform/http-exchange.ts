import { clock } from './clock';
import type { Http, HttpLimits, HttpReply, HttpRequest } from './http.types';

export type HttpHead = Pick<HttpReply, 'status' | 'statusText' | 'header'>;

type Outgoing = Required<Pick<HttpRequest, 'url' | 'method' | 'headers'>> &
  Pick<HttpRequest, 'body'>;

/** Sends a request and tells what comes back. Gives the function that cancels the exchange. */
export type HttpTransport = (
  request: Outgoing,
  on: {
    /** More of the request's body is on its way. */
    sent(): void;
    head(head: HttpHead): void;
    /** Takes the length of what has come so far, in characters or in bytes. */
    progress(length: number): void;
    end(text: string): void;
    fail(): void;
  },
) => () => void;

class TimeLimitError extends Error {
  override readonly name = 'AbortError';

  constructor() {
    super('The request took too long');
  }
}

/** Names in lower case, so that a later layer replaces a header of an earlier one. */
export function layHeaders(
  ...layers: readonly Readonly<Record<string, string>>[]
): Record<string, string> {
  const named = layers.flatMap((layer) => Object.entries(layer));
  return Object.fromEntries(named.map(([name, value]) => [name.toLowerCase(), value]));
}

function timersOf(limits: HttpLimits, expire: () => void) {
  const timers = new Map<keyof HttpLimits, () => void>();
  let stopped = false;
  return {
    start(limit: keyof HttpLimits, moreMs = 0) {
      timers.get(limit)?.();
      const delay = limits[limit];
      if (delay !== undefined && !stopped) timers.set(limit, clock.after(delay + moreMs, expire));
    },
    stop() {
      stopped = true;
      for (const cancel of timers.values()) cancel();
    },
  };
}

/**
 * What holds for every request of the app, whichever way the device sends it: none waits for ever,
 * since the phone's own client has no time limit, and all fail in the same two ways. A transport that
 * doesn't tell of what it has sent says how long it may take to send a body.
 */
export function createHttp(
  transport: HttpTransport,
  sendingMs: (body: string) => number = () => 0,
): Http {
  const send = (request: HttpRequest, limits: HttpLimits) =>
    new Promise<HttpReply>((resolve, reject) => {
      let endBody: (text: string | null) => void = () => undefined;
      let failBody: (error: Error) => void = () => undefined;
      const body = new Promise<string | null>((end, fail) => {
        endBody = end;
        failBody = fail;
      });
      // It may fail before anybody asks for it, or when nobody ever does.
      body.catch(() => undefined);

      const timers = timersOf(limits, () => stop(new TimeLimitError()));
      const fail = (error: Error) => {
        timers.stop();
        reject(error);
        failBody(error);
      };
      const stop = (error: Error) => {
        fail(error);
        cancel();
      };

      let length = 0;
      let maxLength = Infinity;
      const checkLength = () => {
        if (length <= maxLength) return;
        endBody(null);
        stop(new TypeError('The body is too long'));
      };

      const cancel = transport(
        {
          url: request.url,
          method: request.method ?? 'GET',
          headers: layHeaders(request.headers ?? {}),
          body: request.body,
        },
        {
          sent: () => timers.start('silence'),
          head(head) {
            timers.start('silence');
            timers.start('body');
            resolve({
              ...head,
              text: async () => (await body) ?? '',
              async textUpTo(most) {
                maxLength = most;
                checkLength();
                const text = await body;
                return text !== null && text.length <= most ? text : null;
              },
              close: () => stop(new TypeError('The reply was closed')),
            });
          },
          progress(lengthSoFar) {
            length = lengthSoFar;
            timers.start('silence');
            checkLength();
          },
          end(text) {
            timers.stop();
            endBody(text);
          },
          fail: () => fail(new TypeError('Network request failed')),
        },
      );
      timers.start('silence', sendingMs(request.body ?? ''));
      timers.start('total');
    });

  return { send };
}
