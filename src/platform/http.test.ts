/*
 * Checks the HTTP layer in three ways: against a real server on this machine, through a transport
 * whose events the test fires by hand, and with the phone's request and file reader replaced by
 * small imitations. `exchange` switches to fake timers and leaves them on, so a test that calls it
 * has to bring the real ones back at its end. Stubbed globals are likewise removed by the test
 * that set them.
 */
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { http } from './http';
import { createHttp, layHeaders, type HttpTransport } from './http-exchange';

const LIMITS = { silence: 20_000 };

const ROUTES: Readonly<Record<string, (response: ServerResponse) => void>> = {
  '/whole': (response) => {
    response.writeHead(200, 'Fine', { etag: '"1"' });
    response.end('Zürich');
  },
  '/breaks-off': (response) => {
    // Announces 100 bytes and sends 8, so the client can tell the break from a short but whole
    // body.
    response.writeHead(200, { 'content-length': 100 });
    response.write('{"half":');
    // Waits a turn, so that the head and the first piece can leave before the connection goes.
    setImmediate(() => response.destroy());
  },
  '/endless': (response) => {
    // The next piece waits for the last one's callback, so the body goes on without piling up in
    // memory.
    const more = () => response.write('x'.repeat(10_000), () => setImmediate(more));
    more();
  },
  '/drops': (response) => response.destroy(),
};

let address = '';
const server = createServer((request, response) => ROUTES[request.url ?? '']?.(response));

beforeAll(async () => {
  // Port 0 lets the system pick a free one, which is known only once the server listens.
  await new Promise<void>((resolve) => void server.listen(0, '127.0.0.1', resolve));
  address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => void server.close());

const get = (path: string) => http.send({ url: `${address}${path}` }, LIMITS);
const NETWORK_FAILURE = { name: 'TypeError', message: 'Network request failed' };

test('gives status, headers and text, and stops at a length', async () => {
  const reply = await get('/whole');
  expect([reply.status, reply.statusText, reply.header('ETag')]).toEqual([200, 'Fine', '"1"']);
  expect(await reply.text()).toBe('Zürich');
  // The text has six characters but seven bytes in UTF-8, and a limit of 6 must still let it
  // through.
  expect(await (await get('/whole')).textUpTo(6)).toBe('Zürich');
  expect(await (await get('/whole')).textUpTo(5)).toBeNull();
  // This body has no end to wait for, so null can only come from stopping at the limit.
  expect(await (await get('/endless')).textUpTo(1_000_000)).toBeNull();
});

test('a missing reply and one that breaks off are failures of the network', async () => {
  // No head has come, so `send` itself rejects. Below, the head has already resolved it, and the
  // failure reaches `text` instead.
  await expect(get('/drops')).rejects.toMatchObject(NETWORK_FAILURE);
  const reply = await get('/breaks-off');
  await expect(reply.text()).rejects.toMatchObject(NETWORK_FAILURE);
});

/** An exchange whose every event the test brings about. */
function exchange(limits: Parameters<typeof http.send>[1], body = '') {
  vi.useFakeTimers();
  const cancel = vi.fn();
  let on: Parameters<HttpTransport>[1] | undefined;
  // The transport only keeps the events, and sending is reckoned at one millisecond per character
  // of the body.
  const { send } = createHttp(
    (_request, events) => {
      on = events;
      return cancel;
    },
    ({ length }) => length,
  );
  const sent = send({ url: '/', body }, limits);
  // The promise may reject before a test looks at it, which would count as an unhandled rejection.
  sent.catch(() => undefined);
  // A promise's executor runs at once, so the transport has been called by now.
  if (!on) throw new Error('Nothing was sent');
  return { sent, on, cancel };
}
const HEAD = { status: 200, statusText: '', header: () => null };
const TIME_OUT = { name: 'AbortError' };

test('no wait lasts longer than its limit', async () => {
  const silent = exchange({ silence: 30 });
  vi.advanceTimersByTime(30);
  await expect(silent.sent).rejects.toMatchObject(TIME_OUT);
  expect(silent.cancel).toHaveBeenCalledOnce();

  // 50 characters add 50 ms to the 30 of silence: nothing may happen at 79, and the limit falls at
  // 80.
  const large = exchange({ silence: 30 }, 'x'.repeat(50));
  vi.advanceTimersByTime(79);
  expect(large.cancel).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  await expect(large.sent).rejects.toMatchObject(TIME_OUT);

  // Each piece starts the wait anew, also of what is sent, and so do the headers.
  const slow = exchange({ silence: 30 });
  // 99 rounds of 29 ms make 2871 ms, which a wait of 30 survives only by starting anew each time.
  for (let piece = 1; piece < 100; piece += 1) {
    vi.advanceTimersByTime(29);
    slow.on.sent();
  }
  vi.advanceTimersByTime(29);
  slow.on.head(HEAD);
  for (let length = 1; length < 100; length += 1) {
    vi.advanceTimersByTime(29);
    slow.on.progress(length);
  }
  slow.on.end('all');
  vi.advanceTimersByTime(1000);
  expect(await (await slow.sent).text()).toBe('all');

  // Both limits fall due at 60 ms: `body` counts 40 from the head at 20, and `total` counts 60
  // from the start. The piece at 40 puts the end of the silence off to 70, so that can't be what
  // stops the exchange.
  for (const limits of [
    { silence: 30, body: 40 },
    { silence: 30, total: 60 },
  ]) {
    const trickling = exchange(limits);
    vi.advanceTimersByTime(20);
    trickling.on.head(HEAD);
    const text = (await trickling.sent).text();
    vi.advanceTimersByTime(20);
    trickling.on.progress(1);
    expect(trickling.cancel).not.toHaveBeenCalled();
    vi.advanceTimersByTime(20);
    await expect(text).rejects.toMatchObject(TIME_OUT);
    expect(trickling.cancel).toHaveBeenCalledOnce();
  }
  vi.useRealTimers();
});

test('a body that had come before anybody asked for it is still measured', async () => {
  const { sent, on } = exchange({ silence: 30 });
  on.head(HEAD);
  on.progress(4);
  on.end('four');
  const reply = await sent;
  // The second call comes after the body has settled, so its null rests on comparing lengths
  // again: 4 is more than 3.
  expect([await reply.textUpTo(4), await reply.textUpTo(3)]).toEqual(['four', null]);
  vi.useRealTimers();
});

/**
 * React Native's request on Android. Of a body asked for as text it drops the pieces that it can't
 * decode. When a body breaks off without a reason, only the body is missing.
 */
class PhoneRequest extends EventTarget {
  /**
   * The stub replaces the whole global, so the transport reads these constants from here.
   */
  static readonly HEADERS_RECEIVED = 2;
  static readonly LOADING = 3;
  /**
   * Static, because the transport makes the request itself and the test can't reach it. Undefined
   * plays a body that broke off.
   */
  static body: Blob | undefined;

  readonly upload = new EventTarget();
  readonly status = 200;
  readyState = 1;
  responseType = '';
  response: unknown = '';
  responseText = '';
  open() {}
  setRequestHeader() {}
  abort() {}

  send() {
    const { body } = PhoneRequest;
    // Without a body, `LOADING` is skipped. That is the transport's only sign, since an empty blob
    // and `load` follow all the same.
    const states = body ? [2, 3, 4] : [2, 4];
    if (this.responseType === 'blob') this.response = body ?? new Blob();
    for (const state of states) {
      this.readyState = state;
      this.dispatchEvent(new Event('readystatechange'));
    }
    this.dispatchEvent(new Event('load'));
  }
}

class PhoneFileReader extends EventTarget {
  result = '';

  async readAsText(blob: Blob) {
    this.result = await blob.text();
    this.dispatchEvent(new Event('load'));
  }
}

test('a phone keeps a text with a damaged character, and tells when one breaks off', async () => {
  // The transport looks both globals up while it handles a request, so they must stay until the
  // text is read.
  vi.stubGlobal('XMLHttpRequest', PhoneRequest);
  vi.stubGlobal('FileReader', PhoneFileReader);
  const phone = await vi.importActual<typeof import('./http')>('./http.ts');
  const text = async () => (await phone.http.send({ url: '/' }, LIMITS)).text();

  // The byte 0xFC is not valid UTF-8: it alone becomes U+FFFD, and the letters around it stay.
  PhoneRequest.body = new Blob(['SUMMARY:M', new Uint8Array([0xfc]), 'ller']);
  expect(await text()).toBe('SUMMARY:M\uFFFDller');
  PhoneRequest.body = undefined;
  await expect(text()).rejects.toMatchObject(NETWORK_FAILURE);
  vi.unstubAllGlobals();
});

test('a phone measures a compressed reply before it makes a text of it', async () => {
  // Sends the head a task ahead of the rest, so that `textUpTo` has set its limit when the body is
  // measured. The head that `super.send` repeats finds the promise already resolved.
  class LaterReply extends PhoneRequest {
    override send() {
      this.readyState = 2;
      this.dispatchEvent(new Event('readystatechange'));
      setTimeout(() => super.send());
    }
  }
  vi.stubGlobal('XMLHttpRequest', LaterReply);
  vi.stubGlobal('FileReader', PhoneFileReader);
  const read = vi.spyOn(PhoneFileReader.prototype, 'readAsText');
  const phone = await vi.importActual<typeof import('./http')>('./http.ts');
  PhoneRequest.body = new Blob(['x'.repeat(100)]);
  const textUpTo = async (most: number) =>
    (await phone.http.send({ url: '/' }, LIMITS)).textUpTo(most);
  // No progress event comes, so the blob's size of 100 is the first length known. It must go
  // before the call with 100, which does use the reader.
  expect(await textUpTo(99)).toBeNull();
  expect(read).not.toHaveBeenCalled();
  expect(await textUpTo(100)).toHaveLength(100);
  vi.unstubAllGlobals();
});

test('a phone goes on with an upload for as long as some of it gets through', async () => {
  vi.useFakeTimers();
  const abort = vi.fn();
  let upload = new EventTarget();
  class SlowUpload extends PhoneRequest {
    override abort = abort;
    override send() {
      // Hands the test the object on which the transport listens for upload progress, and leaves
      // the request unanswered.
      ({ upload } = this);
    }
  }
  vi.stubGlobal('XMLHttpRequest', SlowUpload);
  const phone = await vi.importActual<typeof import('./http')>('./http.ts');
  const sent = phone.http.send({ url: '/', method: 'PUT', body: 'a photo' }, LIMITS);
  // 30 waits of 19,999 ms come to almost ten minutes, though the limit of silence is 20 seconds;
  // no total is set.
  for (let piece = 0; piece < 30; piece += 1) {
    vi.advanceTimersByTime(LIMITS.silence - 1);
    upload.dispatchEvent(new Event('progress'));
  }
  expect(abort).not.toHaveBeenCalled();
  vi.advanceTimersByTime(LIMITS.silence);
  await expect(sent).rejects.toMatchObject(TIME_OUT);
  expect(abort).toHaveBeenCalledOnce();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a later header replaces an earlier one, in whatever case', () => {
  // Laid in the middle, it wins over the first layer's content type and loses its authorization to
  // the last.
  const asked = { Authorization: 'Bearer mine', 'Content-Type': 'text/plain' };
  expect(
    layHeaders({ 'content-type': 'application/json' }, asked, { authorization: 'Bearer token' }),
  ).toEqual({ 'content-type': 'text/plain', authorization: 'Bearer token' });
});
