/*
 * Exports the reports and the accountant package of one fixed year and compares them with the
 * previews made from the same records. The store is filled before each test, and a test may then
 * change parts of it. Printing writes the HTML itself into the file that should be the PDF, and
 * the fake share sheet reads each file into a map under its decoded name, so the tests can look
 * into what would have left the phone.
 */
import { unzipSync } from 'fflate';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { yearPeriod } from '@/domain/dates/periods';
import { parseCsv } from '@/domain/printing/csv';
import { AFTER_THE_YEAR, YEAR, YEAR_OPTIONS, YEAR_RECORDS } from '@/domain/reports/test-year';
import { assignmentOf } from '@/domain/shifts/test-records';
import { files } from '@/platform/files';
import { pdfPrinter } from '@/platform/pdf-printer';
import { shareSheet } from '@/platform/share-sheet';
import { useStore } from '@/store/store';
import { selectTaxRecords } from '@/store/tax-selectors';
import { PHOTO_FOLDER } from '../photos/photo-files';
import {
  accountantPackagePdfBase64,
  exportAccountantPackage,
  previewAccountantPackage,
} from './accountant-package';
import {
  exportProfitAndLoss,
  exportStateSummary,
  exportTaxSummary,
  previewTaxSummary,
} from './tax-reports';

// As the printer claims to write files, reports are shared as PDFs and the archive gets a PDF
// rather than an HTML page. What print does is set before each test.
vi.mock('@/platform/pdf-printer', () => ({ pdfPrinter: { writesFiles: true, print: vi.fn() } }));

const OPTIONS = { includePersonal: false, pdfImages: true, taxHomePhotos: false };
/**
 * A function, since the tests change the store and need the records as they are at that moment.
 */
const records = () => selectTaxRecords(useStore.getState());

/** Made again later, it gets another name. */
const PACKAGE = '2026 accountant package, made Jan 5, 2027';

/** What was shared, by its name. */
const shared = new Map<string, Uint8Array>();
/**
 * Bytes that are missing decode to an empty text, so a comparison fails instead of the decoder. It
 * also drops a leading byte order mark, which would otherwise stick to the first cell of a CSV.
 */
const text = (bytes?: Uint8Array) => new TextDecoder().decode(bytes);

beforeEach(() => {
  // Only the date is faked, as it is part of the package's name. Timers stay real, so that
  // asynchronous code which waits on them goes on.
  vi.useFakeTimers({ now: Date.parse(AFTER_THE_YEAR), toFake: ['Date'] });
  shared.clear();
  vi.mocked(pdfPrinter.print).mockImplementation((html, uri) => files.writeText(uri, html));
  // The bytes are read before the sheet closes, because the next export removes the folder. A
  // second file of the same name replaces the first one in the map.
  vi.spyOn(shareSheet, 'shareFile').mockImplementation(async (uri) => {
    const name = decodeURIComponent(uri.slice(uri.lastIndexOf('/') + 1));
    shared.set(name, await files.readBytes(uri));
  });
  useStore.setState({ ...YEAR_RECORDS, taxOptions: YEAR_OPTIONS });
});

afterEach(() => void vi.useRealTimers());

test('the package as an archive has the figures of the screen and each photo once', async () => {
  // Nothing is ever written at the second address, so the dinner's photo is the one that is left
  // out and counted.
  const [here, gone, licence] = ['here', 'gone', 'licence'].map((n) => `${PHOTO_FOLDER}${n}.jpg`);
  await files.writeText(here!, 'photo');
  await files.writeText(licence!, 'licence');
  const photos: Record<string, string> = { hotel: here!, dinner: gone! };
  useStore.setState({
    receipts: YEAR_RECORDS.receipts.map((receipt) => ({
      ...receipt,
      imageUri: photos[receipt.id],
    })),
    taxHomeRecord: {
      answers: {},
      evidence: {
        drivers_license: {
          onFile: true,
          attachments: [{ id: 'a', imageUri: licence!, addedAt: AFTER_THE_YEAR }],
        },
      },
    },
  });
  // Made from the same store and the same moment as the export below, so the totals must agree to
  // the cent.
  const shown = previewAccountantPackage(YEAR, false, records(), AFTER_THE_YEAR);
  const options = { ...OPTIONS, taxHomePhotos: true };
  const leftOut = await exportAccountantPackage(YEAR, 'zip', options);
  expect(leftOut).toBe(1);

  const entries = unzipSync(shared.get(`${PACKAGE}.zip`)!);
  // Comparing lists also fixes the order of the entries, and shows that the missing photo left no
  // empty one behind.
  expect(Object.keys(entries)).toEqual([
    `${PACKAGE}.pdf`,
    'receipts.csv',
    'mileage.csv',
    'schedule-c.csv',
    'work-by-state.csv',
    'expense-reports/a-week-at-mercy.csv',
    'expense-reports/a-long-weekend-at-birch-valley.csv',
    'tax-home.csv',
    'income.csv',
    'receipts/2026-03-03_harbor-hotel_1000.00.jpg',
    'tax-home-evidence/drivers-license-1.jpg',
  ]);
  expect(text(entries['receipts/2026-03-03_harbor-hotel_1000.00.jpg'])).toBe('photo');
  const total = (shown.tax.totalCents / 100).toFixed(2);
  // The total has to be a whole cell, not a part of one: 123450 cents would be looked for as
  // 1234.50.
  expect(parseCsv(text(entries['schedule-c.csv'])).flat()).toContain(total);

  // Without the photos of the tax home, its table stays and the evidence folder goes. The prefix
  // matches both, so a leftover photo would show up in the list.
  await exportAccountantPackage(YEAR, 'zip', OPTIONS);
  const names = Object.keys(unzipSync(shared.get(`${PACKAGE}.zip`)!));
  expect(names.filter((name) => name.startsWith('tax-home'))).toEqual(['tax-home.csv']);
});

test('a later stay changes nothing in what is said about the year that is filed', () => {
  // Begins only after the year has ended, and is still going on at the later moment from which the
  // same year is looked at again.
  const later = assignmentOf('later', { startDate: '2027-01-10', endDate: '2028-06-30' });
  const taxHomeIn = (now: string) =>
    previewAccountantPackage(YEAR, false, records(), now as typeof AFTER_THE_YEAR).taxHome;
  useStore.setState({
    taxHomeRecord: { answers: { returns_home: 'yes' }, evidence: {} },
    assignments: YEAR_RECORDS.assignments,
  });
  const before = taxHomeIn(AFTER_THE_YEAR);
  // Two empty lists would be equal below without showing anything.
  expect(before?.locations).not.toEqual([]);
  useStore.setState({ assignments: [...YEAR_RECORDS.assignments, later] });
  expect(taxHomeIn('2028-02-01T12:00:00.000Z')).toEqual(before);
});

test('each report of a year is shared under its name', async () => {
  await exportTaxSummary(2026, 'csv');
  await exportStateSummary(2026, 'csv');
  await exportProfitAndLoss(yearPeriod(2026));
  await exportAccountantPackage(YEAR, 'csv', OPTIONS);
  await exportAccountantPackage(YEAR, 'pdf', OPTIONS);
  // The map keeps the order in which files were shared. The two packages differ only in their
  // extension, so neither replaces the other.
  expect([...shared].map(([name, bytes]) => [name, text(bytes).includes('2026')])).toEqual([
    ['2026 tax summary.csv', true],
    ['2026 work by state.csv', true],
    ['2026 profit and loss.pdf', true],
    [`${PACKAGE}.csv`, true],
    [`${PACKAGE}.pdf`, true],
  ]);

  const shown = previewTaxSummary(2026, records(), AFTER_THE_YEAR);
  const inPackage = previewAccountantPackage(YEAR, false, records(), AFTER_THE_YEAR).tax;
  expect(shown.totalCents).toBe(inPackage.totalCents);
  expect(shown.income?.earnedCents).toBe(inPackage.income?.earnedCents);
});

test('the page for a link is a PDF of its own, which doesn’t stay', async () => {
  const base64 = await accountantPackagePdfBase64(
    previewAccountantPackage(YEAR, false, records(), AFTER_THE_YEAR),
  );
  // The fake printer stored the HTML as it was, so the decoded bytes begin like a page and not
  // like a PDF.
  expect(atob(base64)).toContain('<!DOCTYPE html>');
  const exports = `${files.cacheDirectory}exports/`;
  // The folder of an export may stay until the next one begins, so what counts is that no file is
  // left in it.
  for (const name of await files.listFolders(exports)) {
    expect(await files.list(`${exports}${name}/`)).toEqual([]);
  }
});
