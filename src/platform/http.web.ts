/*
 * Carries one exchange over `fetch`: the head is reported first, then the length of the text after
 * each piece, and last the whole text. Whatever throws on the way, an abort included, ends in
 * `on.fail`.
 */
import { createHttp, type HttpTransport } from './http-exchange';

const transport: HttpTransport = ({ method, url, headers, body }, on) => {
  const cancellation = new AbortController();

  async function exchange(): Promise<void> {
    const reply = await fetch(url, {
      method,
      headers,
      body,
      signal: cancellation.signal,
      cache: 'no-store',
      credentials: 'omit',
    });
    const { status, statusText } = reply;
    on.head({ status, statusText, header: (name) => reply.headers.get(name) });

    const decoder = new TextDecoder();
    const reader = reply.body?.getReader();
    let text = '';
    for (;;) {
      // Without a body there is no reader: the loop ends at once, and the text is empty.
      const piece = await reader?.read();
      if (!piece || piece.done) break;
      // A character whose bytes are split between two pieces waits in the decoder for the rest.
      text += decoder.decode(piece.value, { stream: true });
      on.progress(text.length);
    }
    on.end(text + decoder.decode());
  }

  exchange().catch(on.fail);
  return () => cancellation.abort();
};

/** `fetch` doesn't tell how far it has come with a body: a line of 64 kbit/s sends 8 bytes in 1 ms. */
export const http = createHttp(transport, (body) => body.length / 8);
