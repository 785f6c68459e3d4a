/*
 * Times the steps of an export and of an import over ten years of records. The export's text comes
 * first, without and with photos. A file made the same way is then parsed, its photo addresses are
 * rewritten, its records are checked, and the result is merged into the very store it came from.
 */
import { buildDataExport, buildPhotoDataExport } from '../src/domain/data-export/data-export';
import { planDataImport, readDataImport } from '../src/domain/data-export/data-import';
import { planPhotoExport, planPhotoImport } from '../src/domain/data-export/zip-photos';
import { mapPhotoRefsInSteps } from '../src/services/backup/in-steps';
import { dataExportText } from '../src/services/exports/data-export-text';
import { stepPrinter } from './steps';
import { tenYearStore } from './ten-year-store';

// What an export and an import do with all records, but for what runs beside the script.

const store = { ...tenYearStore(), quarantinedRecords: [] };
const now = new Date().toISOString();
const same = () => store;

async function run(): Promise<void> {
  const receipts = JSON.stringify(store.receipts.slice(0, 1000));
  const print = await stepPrinter(
    'Exporting and importing ten years of records, against JSON.parse of 1,000 receipts',
    () => JSON.parse(receipts),
  );
  await print('the text of the records', same, (state) =>
    dataExportText(buildDataExport(state, now, '1')),
  );
  await print('the text beside photos', same, (state) =>
    dataExportText(buildPhotoDataExport(state, now, '1'), planPhotoExport().rewrite),
  );
  const file = JSON.stringify(buildPhotoDataExport(store, now, '1'), null, 2);
  // Handed over as the source of input, it gives the later steps newly parsed data; the line below
  // times the parse by itself.
  const parse = () => JSON.parse(file);
  await print('JSON.parse of the file', same, async () => parse());
  await print('the addresses of its photos', parse, ({ data }) =>
    mapPhotoRefsInSteps(data, planPhotoImport(new Map(), (key) => key).rewrite),
  );
  await print('the check of its records', parse, async (raw) => readDataImport(raw, now));
  const read = readDataImport(parse(), now);
  // The merge needs a file that was read successfully; this also narrows the type for
  // planDataImport.
  if (!read.ok) throw new Error(read.error);
  await print('the merge for the preview', same, async (state) => planDataImport(state, read));
}

void run();
