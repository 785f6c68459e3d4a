/*
 * Times the steps of a backup that go through all records: writing the text, finding the photos
 * and turning bytes into Base64. Each print gets a function that supplies the input and one that
 * works on it. They are awaited in turn, so that no two measurements overlap.
 */
import { toBackupState } from '../src/domain/backup/backup-state';
import { photoKeysIn, toBase64 } from '../src/services/backup/in-steps';
import { backupTextInSteps } from '../src/store/stored-text';
import { stepPrinter } from './steps';
import { tenYearStore } from './ten-year-store';

// What a backup does with all records, but for what runs beside the script.

const store = tenYearStore();
const text = JSON.stringify(store);
const receipts = JSON.stringify(store.receipts.slice(0, 1000));
const state = toBackupState(store);
/**
 * The same object each time, so work that is remembered for it can be reused.
 */
const same = () => state;
/** Records that nothing has seen yet. */
const fresh = () => toBackupState(JSON.parse(text));

async function run(): Promise<void> {
  const print = await stepPrinter(
    'Backing up ten years of records, against JSON.parse of 1,000 receipts',
    () => JSON.parse(receipts),
  );
  await print('the text when nothing was saved before', fresh, (value) => backupTextInSteps(value));
  await print('the text after a save', same, (value) => backupTextInSteps(value));
  await print('the first search for photos', fresh, photoKeysIn);
  await print('each later one', same, photoKeysIn);
  await print('the text of what is sent', () => new Uint8Array(5 * 1024 * 1024), toBase64);
}

void run();
