import { createServer } from 'node:http';
import { IDBFactory } from 'fake-indexeddb';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { z } from 'zod';

const KEY = '0123456789ab:0123456789abcdef0123456789abcdef';
const HOUR = 3_600_000;

// Every start of the app loads all of its modules anew.
vi.setConfig({ testTimeout: 60_000 });

vi.mock('@/platform/build-settings', () => ({
  buildSettings: {
    release: true,
    platform: 'android',
    version: '1.0.0',
    values: { reportsUrl: 'https://reports.example', reportsKey: KEY },
  },
}));

const exits: object[] = [];
vi.mock('@/platform/exit-info', () => ({ exitInfo: { getExitReasons: async () => exits } }));

const PostSchema = z.strictObject({
  key: z.literal(KEY),
  events: z.array(
    z.looseObject({
      message: z.string(),
      level: z.string(),
      context: z.looseObject({ source: z.string() }),
    }),
  ),
});
type PostedEvent = z.infer<typeof PostSchema>['events'][number];

// A collector that takes what it answers with 200, as the real one does.
const collector = {
  online: true,
  answer: 200,
  /** What every answer waits for. */
  held: Promise.resolve(),
  texts: [] as string[],
  events: [] as PostedEvent[],
};
const server = createServer((request, response) => {
  let text = '';
  request.on('data', (chunk) => (text += chunk));
  request.on('end', () => {
    collector.texts.push(text);
    expect(`${request.method} ${request.url}`).toBe('POST /api/ingest');
    if (collector.answer === 200) {
      collector.events.push(...PostSchema.parse(JSON.parse(text)).events);
    }
    const { answer } = collector;
    void collector.held.then(() => response.writeHead(answer).end());
  });
});

const realFetch = globalThis.fetch;

beforeAll(async () => {
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const { port } = z.object({ port: z.number() }).parse(server.address());
  // The app only ever posts to https. Everything behind the address is real.
  vi.stubGlobal('fetch', (url: string, init: RequestInit) => {
    const host = collector.online ? `http://127.0.0.1:${port}` : 'http://127.0.0.1:9';
    return realFetch(url.replace('https://reports.example', host), init);
  });
});

afterAll(() => {
  server.closeAllConnections();
  server.close();
});

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-01T12:00:00Z') });
  localStorage.clear();
  vi.stubGlobal('indexedDB', new IDBFactory());
  exits.length = 0;
  const held = Promise.resolve();
  Object.assign(collector, { online: true, answer: 200, held, texts: [], events: [] });
  return () => vi.useRealTimers();
});

/** A new process of the app, an hour later, with all that the last one stored. */
async function startApp(whileLoading: (app: App) => void = () => {}) {
  vi.setSystemTime(Date.now() + HOUR);
  vi.resetModules();
  const app = await loadModules();
  app.installErrorReporting();
  whileLoading(app);
  expect(await app.ensureHydrated()).toBe(true);
  return app;
}

async function loadModules() {
  const { ensureHydrated, flushWrite, STORE_NAME, useStore } =
    await import('../../../tests/app-store');
  const { recordHydration } = await import('@/store/hydration');
  const store = { ensureHydrated, flushWrite, recordHydration, STORE_NAME, useStore };
  return {
    ...(await import('./install')),
    ...(await import('./reporter')),
    ...(await import('./stored-queue')),
    ...store,
  };
}
type App = Awaited<ReturnType<typeof loadModules>>;

const messages = () => collector.events.map((event) => event.message);

const QueueSchema = z.object({ events: z.array(z.object({ message: z.string() })) });

function queued(): string[] {
  const text = localStorage.getItem('velno.errorReportQueue.v1');
  if (!text) return [];
  return QueueSchema.parse(JSON.parse(text)).events.map((event) => event.message);
}

const eventually = (check: () => void) => vi.waitFor(check, { timeout: 10_000 });
const arrived = (...expected: string[]) => eventually(() => expect(messages()).toEqual(expected));
const waiting = (...expected: string[]) => eventually(() => expect(queued()).toEqual(expected));

test('every event arrives once, through lost connections, errors and restarts', async () => {
  collector.online = false;
  let app = await startApp(({ reportHandled }) => {
    reportHandled(new Error('Early'), { area: 'storage' });
  });
  await waiting('Early', 'App started');
  app.reportHandled(new Error('Offline'), { area: 'ui' });
  await waiting('Early', 'App started', 'Offline');

  collector.online = true;
  collector.answer = 503;
  app = await startApp();
  await waiting('Early', 'App started', 'Offline', 'App started');

  collector.answer = 200;
  app = await startApp();
  await arrived('Early', 'App started', 'Offline', 'App started', 'App started');
  app.reportHandled(new Error('Online'), { area: 'ui', level: 'warning' });
  await eventually(() => expect(messages()).toHaveLength(6));
  expect(collector.events.at(-1)).toMatchObject({
    message: 'Online',
    level: 'warning',
    environment: 'mobile',
    release: '1.0.0-a01dea98',
    context: { source: 'handled', fatal: false, handled: { area: 'ui' } },
  });
  expect(queued()).toEqual([]);
});

test('what the collector refuses is counted and told at the next start', async () => {
  const app = await startApp();
  await arrived('App started');
  collector.answer = 400;
  app.reportHandled(new Error('Refused'), { area: 'ui' });
  app.reportHandled(new Error('Refused too'), { area: 'ui' });
  await eventually(() => expect(collector.texts).toHaveLength(3));

  collector.answer = 200;
  await startApp();
  await arrived(
    'App started',
    '2 error reports were dropped before they could be sent',
    'App started',
  );
});

test('the count of dropped reports survives a start with too many failures', async () => {
  localStorage.setItem('velno.errorReportQueue.v1', JSON.stringify({ events: [], dropped: 5 }));
  await startApp(({ reportHandled }) => {
    for (let n = 0; n < 12; n += 1) reportHandled(new Error(`Early ${n}`), { area: 'ui' });
  });
  await eventually(() => expect(messages()).toHaveLength(10));
  await startApp();
  await eventually(() =>
    expect(messages().slice(-2)).toEqual([
      '5 error reports were dropped before they could be sent',
      'App started',
    ]),
  );
});

test('nothing leaves the phone without consent, nor what waited for it', async () => {
  collector.online = false;
  let app = await startApp();
  await waiting('App started');
  app.useStore.setState({ crashReportsEnabled: false });
  app.reportHandled(new Error('Without consent'), { area: 'ui' });
  await app.flushWrite(app.STORE_NAME);

  collector.online = true;
  app = await startApp(({ reportHandled }) => reportHandled(new Error('Early'), { area: 'ui' }));
  await waiting();
  app.useStore.setState({ crashReportsEnabled: true });
  app.reportHandled(new Error('With consent'), { area: 'ui' });
  await arrived('With consent');
  expect(collector.texts).toHaveLength(1);
});

test('reports stay off when the stored data is lost', async () => {
  let app = await startApp();
  await arrived('App started');
  app.useStore.getState().setCrashReportsEnabled(false);
  await app.flushWrite();
  const { files } = await import('@/platform/files');
  await files.writeText(`${files.documentDirectory}velno-state.enc`, 'damaged');

  app = await startApp();
  await eventually(() => expect(app.useStore.getState().crashReportsEnabled).toBe(false));
  app.reportHandled(new Error('Without consent'), { area: 'ui' });
  app.useStore.getState().setCrashReportsEnabled(true);
  app.reportHandled(new Error('With consent'), { area: 'ui' });
  await arrived('App started', 'With consent');
});

test('a demo session sends nothing', async () => {
  const app = await startApp();
  await arrived('App started');
  const session = { userId: 'review-demo', email: '', signedInAt: new Date().toISOString() };
  app.useStore.setState({ session: { ...session, provider: 'demo' } });
  app.reportHandled(new Error('In the demo'), { area: 'ui' });
  app.useStore.setState({ session: null });
  app.reportHandled(new Error('After it'), { area: 'ui' });
  await arrived('App started', 'After it');
});

test('after all data is deleted, no old event comes back', async () => {
  collector.online = false;
  const app = await startApp();
  await waiting('App started');
  app.reportHandled(new Error('Old'), { area: 'ui' });
  await waiting('App started', 'Old');

  collector.online = true;
  collector.answer = 503;
  let answer = () => {};
  collector.held = new Promise((resolve) => (answer = resolve));
  app.reportHandled(new Error('On its way'), { area: 'ui' });
  await eventually(() => expect(collector.texts).toHaveLength(1));
  vi.setSystemTime(Date.now() + 1);
  await app.clearReportQueue();
  expect(queued()).toEqual([]);
  answer();
  app.reportHandled(new Error('New'), { area: 'ui' });
  await waiting('New');
});

test('tells of stored data that can’t be read, and once that the way out was offered', async () => {
  await startApp(({ recordHydration }) => {
    for (let attempt = 1; attempt <= 4; attempt += 1) {
      recordHydration({ type: 'failed', error: 'Busy', errorClass: 'timeout' });
    }
  });
  await arrived(
    'Stored data could not be read (timeout)',
    'Export and start fresh were offered',
    'App started',
  );
  expect(collector.events.map(({ context }) => context.handled)).toEqual([
    { area: 'hydration', event: 'readFailed', attempts: 1, errorClass: 'timeout' },
    { area: 'hydration', event: 'escapeHatch', attempts: 3, errorClass: 'timeout' },
    undefined,
  ]);
});

test('tells what went wrong before reporting was there', async () => {
  vi.resetModules();
  const { recordHydration } = await import('@/store/hydration');
  const { reportStoreError } = await import('@/store/report-store-error');
  recordHydration({ type: 'failed', error: 'Locked', errorClass: 'error' });
  reportStoreError(new Error('Early'), { area: 'hydration', detail: { event: 'stepTimeout' } });

  const app = await loadModules();
  app.installErrorReporting();
  await app.ensureHydrated();
  await arrived('Early', 'Stored data could not be read (error)', 'App started');
});

test('reports a crash of an earlier run once', async () => {
  const timestamp = Date.now();
  exits.push({ reason: 5, timestamp, description: 'Segmentation fault' });
  await startApp();
  await arrived('App started', 'Segmentation fault');
  await startApp();
  await arrived('App started', 'Segmentation fault', 'App started');
  exits.push({ reason: 6, timestamp: timestamp + 1 });
  await startApp();
  await eventually(() => expect(messages().at(-1)).toBe('The app stopped responding (ANR)'));
  expect(messages().filter((message) => message === 'Segmentation fault')).toHaveLength(1);
});

test('reports what nothing caught, with its screen', async () => {
  const page = new EventTarget();
  vi.stubGlobal('window', page);
  const app = await startApp();
  await arrived('App started');
  app.setErrorReportingScreen('receipts/[id]');
  page.dispatchEvent(Object.assign(new Event('error'), { error: new TypeError('No function') }));
  page.dispatchEvent(Object.assign(new Event('unhandledrejection'), { reason: 42 }));
  app.reportBoundaryError(new Error('Broken screen'), 'index');
  await eventually(() => expect(collector.events).toHaveLength(4));
  const contexts = new Map(collector.events.map((event) => [event.message, event.context]));
  expect(contexts.get('No function')).toMatchObject({ source: 'global', screen: 'receipts/[id]' });
  expect(contexts.get('Non-error value thrown (number)')?.source).toBe('unhandledRejection');
  expect(contexts.get('Broken screen')).toMatchObject({ source: 'errorBoundary', screen: 'index' });
});

test('no address, token, path or long number is in anything that is posted', async () => {
  const secrets = [
    'ann@clinic.org',
    'eyJhbGciOiJIUzI1NiJ9.eyJzdWIiOiI0MiJ9.c2lnbmF0dXJl',
    'file:///data/user/0/app.velno/files/W2-Smith.pdf',
    '/storage/emulated/0/Download/W2-Smith.pdf',
    'https://api.velno.example/v1/drafts/dr_42',
    '5551234567',
    'q8w7e6r5t4y3u2i1o0p9a8s7d6f5',
  ];
  const everything = `Failed: ${secrets.join(' ')}`;
  const error = Object.assign(new Error(everything), { name: everything, code: everything });
  exits.push({ reason: 6, timestamp: Date.now(), description: everything, trace: everything });

  const app = await startApp(({ reportHandled }) => reportHandled(error, { area: 'ui' }));
  app.setErrorReportingScreen(everything);
  app.reportHandled(everything, { area: 'api', detail: { route: everything, body: everything } });
  app.reportHandled({ everything }, { area: 'hydration', detail: { step: everything } });
  await eventually(() => expect(collector.events).toHaveLength(5));
  for (const secret of secrets) expect(collector.texts.join()).not.toContain(secret);
  expect(collector.texts.join()).not.toMatch(/Smith|clinic|dr_42/);
});
