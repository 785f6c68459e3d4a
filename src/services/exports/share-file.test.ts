/*
 * Follows plain files through their life in the cache: written in a folder of their own, shared
 * one sheet at a time, and removed by a later export or by the cleanup. The fake share sheet
 * checks that its file exists, notes the decoded name and then stays open until the test calls
 * closeSheet. A test therefore has to wait for a name to appear in the list before it closes that
 * sheet, and close it before it awaits the export.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { HOUR_MS } from '@/domain/dates/durations';
import { appActivity } from '@/platform/app-activity';
import { clock } from '@/platform/clock';
import { files } from '@/platform/files';
import { pdfPrinter } from '@/platform/pdf-printer';
import { shareSheet } from '@/platform/share-sheet';
import { useLockState } from '@/store/lock-state';
import { deleteOldPlainFiles } from './export-folder';
import { shareCsv, sharePdf } from './share-file';
import { shareZip } from './share-zip';

const EXPORTS = `${files.cacheDirectory}exports/`;

/** The names of the files that were shared, and a way to close the sheet that is open. */
const shared: string[] = [];
/**
 * Replaced by each sheet that opens, so it closes the latest one only.
 */
let closeSheet = () => {};

beforeEach(async () => {
  await files.remove(EXPORTS);
  shared.length = 0;
  vi.spyOn(shareSheet, 'shareFile').mockImplementation(async (uri) => {
    expect(await files.info(uri)).not.toBeNull();
    shared.push(decodeURIComponent(uri.slice(uri.lastIndexOf('/') + 1)));
    await new Promise<void>((resolve) => (closeSheet = resolve));
  });
});

// Both exports are in use at once, so the cleanup with which the invoice begins has to pass over
// the archive's folder.
test('an invoice that is shared while an archive is written takes nothing away from it', async () => {
  let photosRead = () => {};
  const archive = shareZip('Package', async ({ addCsv }) => {
    await addCsv('a.csv', 'a');
    await new Promise<void>((resolve) => (photosRead = resolve));
  });
  const invoice = shareCsv('Invoice', 'b');
  await vi.waitFor(() => expect(shared).toEqual(['Invoice.csv']));

  // The second sheet waits for the first one.
  photosRead();
  // That nothing happens can't be waited for, so the archive gets 50 ms in which it could wrongly
  // open its sheet.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(shared).toHaveLength(1);
  closeSheet();
  await invoice;
  await vi.waitFor(() => expect(shared).toEqual(['Invoice.csv', 'Package.zip']));
  closeSheet();
  await archive;

  // What was shared stays for the app that got it, until the next export.
  expect(await files.listFolders(EXPORTS)).toHaveLength(2);
  const next = shareCsv('Next', 'c');
  await vi.waitFor(() => expect(shared).toHaveLength(3));
  // Both earlier exports have ended, so this one removed their two folders before it wrote its
  // own.
  expect(await files.listFolders(EXPORTS)).toHaveLength(1);
  closeSheet();
  await next;
});

test('a share sheet waits for the user to be back in the app, and past its lock', async () => {
  const activity = vi.spyOn(appActivity, 'current').mockReturnValue('background');
  let comeBack: Parameters<typeof appActivity.subscribe>[0] = () => {};
  vi.spyOn(appActivity, 'subscribe').mockImplementation((listener) => {
    comeBack = listener;
    return () => {};
  });
  const report = shareCsv('Report', 'a');
  await vi.waitFor(() => expect(appActivity.subscribe).toHaveBeenCalled());
  expect(shared).toEqual([]);
  activity.mockReturnValue('active');
  // The app comes back locked, so being active must not be enough to open the sheet.
  useLockState.setState({ locked: true });
  comeBack('active');
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(shared).toEqual([]);
  useLockState.setState({ locked: false });
  await vi.waitFor(() => expect(shared).toEqual(['Report.csv']));
  closeSheet();
  await report;
});

test('an archive that doesn’t fit leaves nothing behind, and the next export goes on', async () => {
  // Half a file is on disk before the first piece is refused, so there is something to clean up
  // when the error travels back through the archive writer.
  const write = vi.spyOn(files, 'writeInPieces').mockImplementation(async (uri, fill) => {
    await files.writeText(uri, 'half of it');
    await fill(() => Promise.reject(new Error('No space left on device')));
  });
  const archive = shareZip('Package', ({ addCsv }) => addCsv('a.csv', 'a'));
  await expect(archive).rejects.toThrow('No space left on device');
  expect(await files.listFolders(EXPORTS)).toEqual([]);
  write.mockRestore();

  const next = shareCsv('Next', 'b');
  await vi.waitFor(() => expect(shared).toEqual(['Next.csv']));
  closeSheet();
  await next;
});

// The first cleanup finds files that are only moments old and must keep them all. The encoded
// spaces check that names from a listing are encoded again before they are looked up.
test('what an earlier run of the app left goes once nobody can need it any more', async () => {
  await files.writeText(`${EXPORTS}export_1/half%20a%20package.zip`, 'receipts');
  const others = ['picked-files/file-1', 'Print/a%20b.pdf', 'ImageManipulator/c.jpg'];
  const left = () => Promise.all(others.map((path) => files.info(files.cacheDirectory + path)));
  for (const path of others) await files.writeText(files.cacheDirectory + path, 'plain');
  await deleteOldPlainFiles();
  expect(await files.listFolders(EXPORTS)).toEqual(['export_1']);
  expect(await left()).not.toContain(null);

  // Two hours ahead, less the hour for which files are kept, puts the limit an hour after these
  // files were written.
  vi.spyOn(clock, 'now').mockReturnValue(new Date(Date.now() + 2 * HOUR_MS));
  const report = shareZip('Report', async ({ addCsv }) => {
    await addCsv('a.csv', 'a');
    // Beginning this export has already removed the old folder, so it is put back for the cleanup
    // itself to find. The report's own folder counts as old as well, even while empty, and stays
    // only because it is in use.
    await files.writeText(`${EXPORTS}export_1/half%20a%20package.zip`, 'receipts');
    await deleteOldPlainFiles();
  });
  await vi.waitFor(() => expect(shared).toEqual(['Report.zip']));
  expect(await files.listFolders(EXPORTS)).toHaveLength(1);
  expect(await left()).toEqual([null, null, null]);
  closeSheet();
  await report;
});

test('what the browser’s print dialog saved is not shared again', async () => {
  // Where the printer writes no files, the export gets null in place of a file and opens no sheet,
  // so the call below resolves without closeSheet.
  vi.spyOn(pdfPrinter, 'print').mockResolvedValue();
  await sharePdf('Report', '<p>');
  expect(shared).toEqual([]);
});
