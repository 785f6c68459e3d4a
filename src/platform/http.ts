import { createHttp, layHeaders, type HttpTransport } from './http-exchange';

function textOf(body: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.addEventListener('load', () => resolve(String(reader.result)));
    reader.addEventListener('error', () => reject(reader.error));
    reader.readAsText(body);
  });
}

/** Frees the phone's memory, which the script engine doesn't know to be in use. */
function release(body: Blob & { close?(): void }): void {
  body.close?.();
}

/**
 * Not `fetch`, which Expo replaces on the phone: there, a body that breaks off passes for a whole
 * one.
 */
const transport: HttpTransport = ({ method, url, headers, body }, on) => {
  const request = new XMLHttpRequest();
  request.open(method, url);
  request.withCredentials = false;
  // Asked for text, React Native silently drops every piece with a character that it can't decode.
  // Of a schedule feed, that would be shifts.
  request.responseType = 'blob';
  // Without the first, Android keeps replies as readable files.
  const all = layHeaders({ 'cache-control': 'no-store' }, headers);
  for (const [name, value] of Object.entries(all)) request.setRequestHeader(name, value);

  let isOver = false;
  let hasBody = false;
  request.addEventListener('readystatechange', () => {
    if (request.readyState === XMLHttpRequest.LOADING) hasBody = true;
    if (request.readyState !== XMLHttpRequest.HEADERS_RECEIVED) return;
    const { status, statusText = '' } = request;
    on.head({ status, statusText, header: (name) => request.getResponseHeader(name) });
  });
  request.upload.addEventListener('progress', on.sent);
  request.addEventListener('progress', ({ loaded }) => on.progress(loaded));
  request.addEventListener('load', () => {
    // Some bodies that break off end like this as well, though no body has come: not even an empty
    // one.
    if (!hasBody) return on.fail();
    const reply: Blob = request.response;
    // What came before counts the bytes as they were sent: compressed, a thousandth of the reply.
    on.progress(reply.size);
    if (isOver) return release(reply);
    textOf(reply)
      .then(on.end, on.fail)
      .finally(() => release(reply));
  });
  request.addEventListener('error', on.fail);
  request.addEventListener('timeout', on.fail);

  request.send(body);
  return () => {
    isOver = true;
    request.abort();
  };
};

export const http = createHttp(transport);
