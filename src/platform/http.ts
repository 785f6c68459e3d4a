import { createHttp, layHeaders, type HttpTransport } from './http-exchange';

/**
 * Not `fetch`, which Expo replaces on the phone: there, a body that breaks off passes for a whole
 * one.
 */
const transport: HttpTransport = ({ method, url, headers, body }, on) => {
  const request = new XMLHttpRequest();
  request.open(method, url);
  request.withCredentials = false;
  // Without the first, Android keeps replies as readable files.
  const all = layHeaders({ 'cache-control': 'no-store' }, headers);
  for (const [name, value] of Object.entries(all)) request.setRequestHeader(name, value);

  request.addEventListener('readystatechange', () => {
    if (request.readyState !== XMLHttpRequest.HEADERS_RECEIVED) return;
    const { status, statusText = '' } = request;
    on.head({ status, statusText, header: (name) => request.getResponseHeader(name) });
  });
  request.addEventListener('progress', () => on.progress(request.responseText.length));
  request.addEventListener('load', () => on.end(request.responseText));
  request.addEventListener('error', on.fail);
  request.addEventListener('timeout', on.fail);

  request.send(body);
  return () => request.abort();
};

export const http = createHttp(transport);
