/*
 * Makes the accountant's package of a period into what a secure link carries, and seals it. The
 * report's title, summary, notes and tables become a `SharePackage`, then ASCII JSON, then the
 * plaintext of `sealShare`. `MOST` serves both ends: the schema refuses what exceeds it, and the
 * builder cuts texts to it beforehand. A package that turns out too large is built a second time
 * without its PDF.
 */
import { z } from 'zod';
import { ownerText, type PaperOwner } from '../printing/html-page';
import type { Allocation } from '../records/allocation';
import {
  accountantPackageNotes,
  accountantPackageSummaryLines,
  accountantPackageTitle,
  type AccountantPackage,
} from '../reports/accountant-package';
import { accountantPackageCsvFiles } from '../reports/accountant-package-files';
import { textStart } from '../text/text-start';
import { BASE64_PATTERN } from '../values/base64';
import { err, mapResult, type Result } from '../values/result';
import { sealShare, type SealError, type ShareCrypto } from './envelope';
import type { ShareEnvelope } from './share-records';

const SHARE_PACKAGE_KIND = 'velno-accountant-package';
const SHARE_PACKAGE_VERSION = 1;

/** What a text or a list may hold. Readers refuse a package with more. */
const MOST = {
  title: 200,
  label: 120,
  value: 200,
  note: 1_000,
  path: 160,
  summary: 40,
  notes: 10,
  files: 200,
} as const;

/**
 * A segment starts with a small letter or a digit. `expense-reports/a.csv` passes, while
 * `../a.csv` and `/a.csv` fail at their first character.
 */
const SEGMENT = '[a-z0-9][a-z0-9._-]*';
const fileFields = {
  path: z
    .string()
    .max(MOST.path)
    .regex(new RegExp(`^${SEGMENT}(/${SEGMENT})*$`), 'must be a relative file path'),
  title: z.string().min(1).max(MOST.title),
};

/**
 * The media type decides which content a file must have. As the objects are strict, a table that
 * also brings `base64` is refused.
 */
const SharePackageFileSchema = z.discriminatedUnion('mediaType', [
  z.strictObject({ ...fileFields, mediaType: z.literal('text/csv'), text: z.string() }),
  z.strictObject({
    ...fileFields,
    mediaType: z.literal('application/pdf'),
    base64: z.string().min(1, 'must be base64').regex(BASE64_PATTERN, 'must be base64'),
  }),
]);
type SharePackageFile = z.infer<typeof SharePackageFileSchema>;

/** What a secure link holds: the accountant's package of a period. */
export const SharePackageSchema = z.strictObject({
  kind: z.literal(SHARE_PACKAGE_KIND),
  version: z.literal(SHARE_PACKAGE_VERSION),
  title: z.string().min(1).max(MOST.title),
  generatedAt: z.string().max(40),
  summary: z
    .array(z.strictObject({ label: z.string().max(MOST.label), value: z.string().max(MOST.value) }))
    .max(MOST.summary),
  notes: z.array(z.string().max(MOST.note)).max(MOST.notes),
  files: z.array(SharePackageFileSchema).min(1).max(MOST.files),
});
export type SharePackage = z.infer<typeof SharePackageSchema>;

type Allocated = { readonly allocations: readonly Allocation[] };

const TITLES: Readonly<Record<string, string>> = {
  'receipts.csv': 'Receipt ledger',
  'mileage.csv': 'Mileage log',
  'schedule-c.csv': 'Schedule C summary',
  'work-by-state.csv': 'Work by state',
  'tax-home.csv': 'Tax home and one-year rule',
  'income.csv': 'Income summary',
};

/**
 * `expense-reports/a-week.csv` becomes "Expense report: a-week". Even a path of 160 characters
 * kept whole gives a title of 176, so this one needs no cutting to 200.
 */
function titleOf(path: string): string {
  const slug = path.replace(/^expense-reports\//, '').replace(/\.csv$/, '');
  return TITLES[path] ?? `Expense report: ${slug}`;
}

/** Texts that are too long are cut, but no file is left out. */
export function sharePackageFromAccountant(
  record: AccountantPackage,
  records: Allocated,
  { pdfBase64, owner }: { readonly pdfBase64?: string; readonly owner?: PaperOwner } = {},
): SharePackage {
  const physician = ownerText(owner);
  const summary = [
    // Its tables don't say whose they are, and it may come without the PDF.
    ...(physician ? [{ label: 'Physician', value: physician }] : []),
    ...accountantPackageSummaryLines(record),
  ];
  const pdf: SharePackageFile[] = pdfBase64
    ? [
        {
          path: 'accountant-package.pdf',
          title: 'Accountant package (PDF)',
          mediaType: 'application/pdf',
          base64: pdfBase64,
        },
      ]
    : [];
  // Paths are passed on as they come, neither cut nor checked, so the names of the tables have to
  // fit the schema's pattern and length by themselves.
  const tables = accountantPackageCsvFiles(record, records).map(
    ({ path, content }): SharePackageFile => ({
      path,
      title: titleOf(path),
      mediaType: 'text/csv',
      text: content,
    }),
  );
  return {
    kind: SHARE_PACKAGE_KIND,
    version: SHARE_PACKAGE_VERSION,
    title: textStart(accountantPackageTitle(record), MOST.title),
    generatedAt: record.generatedAt,
    summary: summary.map(({ label, value }) => ({
      label: textStart(label, MOST.label),
      value: textStart(value, MOST.value),
    })),
    notes: accountantPackageNotes(record).map((note) => textStart(note, MOST.note)),
    files: [...pdf, ...tables],
  };
}

const encoder = new TextEncoder();

/** JSON of nothing but ASCII, which no reader can take for another alphabet. */
export function encodeSharePackage(record: SharePackage): Uint8Array<ArrayBuffer> {
  const json = JSON.stringify(record).replace(
    /[\u007f-\uffff]/g,
    (character) => `\\u${character.charCodeAt(0).toString(16).padStart(4, '0')}`,
  );
  return encoder.encode(json);
}

/**
 * `key`, `now` and `ttlDays` go on to `sealShare` untouched. The lifetime must be given here, so
 * the default of 30 days doesn't come into play.
 */
type AccountantSharing = {
  readonly pkg: AccountantPackage;
  readonly ctx: Allocated;
  readonly pdfBase64?: string;
  readonly owner?: PaperOwner;
  readonly key: Uint8Array<ArrayBuffer>;
  readonly now: Date;
  readonly ttlDays: number;
};

/** Seals the package, without its PDF where there is no room for it. */
export async function sealAccountantShare(
  crypto: ShareCrypto,
  { pkg, ctx, pdfBase64, owner, ...sealing }: AccountantSharing,
): Promise<Result<{ envelope: ShareEnvelope; includesPdf: boolean }, SealError>> {
  const seal = async (includesPdf: boolean) => {
    const record = sharePackageFromAccountant(pkg, ctx, {
      owner,
      ...(includesPdf && { pdfBase64 }),
    });
    // The PDF counts as a file: 200 tables with it are 201 and refused, but pass in the second
    // attempt without it.
    if (record.files.length > MOST.files) return err('too_large');
    const sealed = await sealShare(crypto, { ...sealing, plaintext: encodeSharePackage(record) });
    return mapResult(sealed, (envelope) => ({ envelope, includesPdf }));
  };
  // Without a PDF the first attempt counts as too large from the start, which leads straight to
  // the only one worth making.
  const whole = pdfBase64 ? await seal(true) : err('too_large');
  // Other errors, such as a wrong key, are returned at once, because leaving out the PDF wouldn't
  // cure them.
  return whole.ok || whole.error !== 'too_large' ? whole : seal(false);
}
