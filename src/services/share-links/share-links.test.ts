import { beforeEach, expect, test, vi } from 'vitest';
import { YEAR, YEAR_OPTIONS, YEAR_RECORDS } from '@/domain/reports/test-year';
import { parseShareUrl } from '@/domain/share-links/share-url';
import { clock } from '@/platform/clock';
import { files } from '@/platform/files';
import { pdfPrinter } from '@/platform/pdf-printer';
// The web page that opens the link.
// oxlint-disable-next-line no-restricted-imports
import { decodeSharePackage, openShare } from '@/server-rules/share-viewer';
import { useStore } from '@/store/store';
import { createStandInServer } from '../../../tests/stand-in-server';
import { reportHandled } from '../error-reports/reporter';
import { createLocalSession } from '../session/session';
import { deviceShareCrypto } from './share-crypto';
import {
  createShareLink,
  listShareLinks,
  loadShareAccessLog,
  revokeShareLink,
} from './share-links';

vi.mock('../error-reports/reporter', () => ({ reportHandled: vi.fn() }));
vi.mock('@/platform/pdf-printer', () => ({ pdfPrinter: { writesFiles: true, print: vi.fn() } }));

const CHOICE = { period: YEAR, includePersonal: false, ttlDays: 7 };
/**
 * Keeps only the operations reported for `share`, so reports from other areas don't disturb the
 * comparison.
 */
const reported = () =>
  vi
    .mocked(reportHandled)
    .mock.calls.flatMap(([, { area, detail }]) => (area === 'share' ? [detail?.operation] : []));
let server = createStandInServer();

beforeEach(() => {
  vi.mocked(reportHandled).mockClear();
  // The "PDF" is simply the HTML written to the requested file, which is enough for the package to
  // include one.
  vi.mocked(pdfPrinter.print).mockImplementation((html, uri) => files.writeText(uri, html));
  server = createStandInServer();
  vi.stubGlobal('fetch', server.fetch);
  const session = createLocalSession('2026-03-01T12:00:00.000Z');
  // Puts the year's records back each time, as one test empties the receipts.
  useStore.setState({ ...YEAR_RECORDS, taxOptions: YEAR_OPTIONS, account: null, session });
});

/**
 * Token and key both come from the URL, the envelope from the server's state. It throws at the
 * first step that fails, so a test that gets a value knows the whole way worked.
 */
async function read(url: string) {
  const link = parseShareUrl(url);
  if (!link.ok) throw new Error(link.error);
  const { token, key } = link.value;
  const { envelope } = server.state.shares.get(token)!;
  const opened = await openShare(deviceShareCrypto, { key, envelope, now: clock.now() });
  if (!opened.ok) throw new Error(opened.error);
  const decoded = decodeSharePackage(opened.value);
  if (!decoded.ok) throw new Error(decoded.error);
  return decoded.value;
}

test('a link holds the package as it was at the press, and its key is nowhere else', async () => {
  const random = vi.spyOn(deviceShareCrypto, 'randomBytes');
  const creating = createShareLink(CHOICE);
  // Runs while the link is still being made. The shared table must have the 410.00 all the same,
  // because the records were taken at the call.
  useStore.setState({ receipts: [] });
  const created = await creating;
  if (!created.ok) throw new Error(created.error);
  expect(created.value).toMatchObject({ includesPdf: true, pdfWasMade: true });
  const { files: shared } = await read(created.value.url);
  expect(shared.map(({ path }) => path).slice(0, 2)).toEqual([
    'accountant-package.pdf',
    'receipts.csv',
  ]);
  expect(shared[1]).toMatchObject({ text: expect.stringContaining('410.00') });
  // The spy holds the same array that served as the key, so 32 zeros show that it was wiped after
  // use.
  expect(random.mock.results[0]?.value).toEqual(new Uint8Array(32));
});

test('without a printer for PDFs, the tables are shared alone', async () => {
  vi.mocked(pdfPrinter.print).mockRejectedValue(new Error('No printer'));
  const created = await createShareLink(CHOICE);
  expect(created).toMatchObject({ value: { includesPdf: false, pdfWasMade: false } });
  expect(reported()).toEqual(['renderPackagePdf']);
});

test('nothing is asked of the server for someone who is signed out', async () => {
  useStore.setState({ session: null });
  const answers = [
    createShareLink(CHOICE),
    listShareLinks(),
    loadShareAccessLog('a'),
    revokeShareLink('a'),
  ];
  // Each call answers with a result instead of rejecting, and the empty `calls` shows that no
  // device was registered either.
  for (const answer of answers) expect(await answer).toEqual({ ok: false, error: 'sign_in' });
  expect(server.calls).toEqual([]);
});

// The last column has the expected reports: only `failed`, the kind with no explanation of its
// own, is reported.
test.each([
  ['drops', 'offline', []],
  [{ status: 413, body: {} }, 'too_large', []],
  [{ status: 409, body: { error: 'share_limit_reached' } }, 'limit_reached', []],
  [{ status: 500, body: {} }, 'failed', ['shareLinkRequest']],
] as const)('an upload that fails with %o', async (fault, error, reports) => {
  server.breakRoute('POST /v1/share', fault);
  expect(await createShareLink(CHOICE)).toEqual({ ok: false, error });
  expect(reported()).toEqual(reports);
});

test('a link that is gone counts as revoked, and a server without links doesn’t', async () => {
  const token = 'a'.repeat(32);
  // The new server has no share with this token, yet revoking it succeeds.
  expect(await revokeShareLink(token)).toEqual({ ok: true, value: undefined });
  // A 404 without a code doesn't say that the link is gone, so it must not pass for a revocation.
  server.breakRoute(`DELETE /v1/share/${token}`, { status: 404, body: {} });
  expect(await revokeShareLink(token)).toEqual({ ok: false, error: 'unavailable' });
});
