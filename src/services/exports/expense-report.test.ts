/*
 * Exports one assignment's report as a PDF and then as CSV, with three receipts whose photos are
 * readable, broken and missing. The setup fills the store and the photo folder. The test then
 * follows the shared file from its name to its content, and checks that a bad photo costs only its
 * own picture and not the report.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { allocationOf, receiptOf } from '@/domain/receipts/test-records';
import { assignmentOf, shiftOf } from '@/domain/shifts/test-records';
import { files } from '@/platform/files';
import { pdfPrinter } from '@/platform/pdf-printer';
import { photoResizer } from '@/platform/photo-resizer';
import { shareSheet } from '@/platform/share-sheet';
import { useStore } from '@/store/store';
import { PHOTO_FOLDER } from '../photos/photo-files';
import { exportReport } from './expense-report';

// Vitest lifts this above the imports, so the export gets the mock too. Here print writes nothing
// until the test gives it an implementation.
vi.mock('@/platform/pdf-printer', () => ({ pdfPrinter: { writesFiles: true, print: vi.fn() } }));

const scope = { kind: 'assignment', assignmentId: 'block' } as const;

beforeEach(async () => {
  const photos = ['good', 'broken', 'gone'].map((name) => `${PHOTO_FOLDER}${name}.jpg`);
  const [good = '', broken = ''] = photos;
  // The third photo, 'gone', gets no file, though its receipt still names one.
  for (const uri of [good, broken]) await files.writeText(uri, uri);
  const receipts = photos.map((imageUri, i) => receiptOf({ id: `r${i}`, imageUri }));
  useStore.setState({
    assignments: [assignmentOf('block', { title: 'A/B: C' })],
    shifts: [shiftOf('s', '2026-03-06 07:00', '2026-03-06 19:00', { assignmentId: 'block' })],
    receipts,
    allocations: receipts.map(({ id }) => allocationOf({ id, receiptId: id, shiftId: 's' })),
  });
  // The mock would answer 'AAAA' for the missing photo as well, so the export has to notice by
  // itself that the file is not there.
  vi.spyOn(photoResizer, 'jpegBase64').mockImplementation(async (uri) => {
    if (uri === broken) throw new Error('Not an image');
    return 'AAAA';
  });
});

test('a report is shared as a file of its name, whatever its photos are like', async () => {
  const print = vi.mocked(pdfPrinter.print);
  print.mockImplementation((_, uri) => files.writeText(uri, 'PDF'));
  const share = vi.spyOn(shareSheet, 'shareFile').mockResolvedValue();
  const report = await exportReport(scope, 'pdf');
  expect(report.rows).toHaveLength(3);

  const html = print.mock.calls[0]?.[0] ?? '';
  expect(html.match(/<img src="data:image\/jpeg;base64,AAAA">/g)).toHaveLength(1);
  // One for the photo that can't be resized and one for the file that is missing.
  expect(html.match(/no photo/g)).toHaveLength(2);
  const [uri = '', options] = share.mock.calls[0] ?? [];
  // The slash and the colon of 'A/B: C' become hyphens in the file name, as a slash would start a
  // folder. The dialog title keeps them.
  expect(decodeURIComponent(uri)).toMatch(/\/Expense report – A-B- C\.pdf$/);
  expect(options?.dialogTitle).toBe('Expense report – A/B: C');
  expect(await files.readText(uri)).toBe('PDF');

  await exportReport(scope, 'csv');
  const [csv = ''] = share.mock.calls[1] ?? [];
  // The byte order mark at the start lets spreadsheet programs recognise the text as UTF-8.
  expect(await files.readText(csv)).toMatch(/^\uFEFFDate,Merchant,/);
  // The last export alone stays, since it lies there unencrypted.
  expect(await files.info(uri)).toBeNull();
});
