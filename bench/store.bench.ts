/*
 * Times the loading and saving of a ten-year store as multiples of a JSON.parse of its text. The
 * store is made and written out once; the loading work parses that text again at each call, while
 * the checks and the saves work on one copy parsed beforehand, which they leave unchanged.
 */
import { mergePersistedSnapshot } from '../src/domain/storage/merge-persisted-snapshot';
import { quickCheck } from '../src/domain/storage/quick-check';
import { STORED_DATA } from '../src/domain/storage/stored-data';
import { storedText } from '../src/store/stored-text';
import { printRatios } from './ratios';
import { tenYearStore } from './ten-year-store';

const text = JSON.stringify(tenYearStore());
const stored = JSON.parse(text);
const parse = () => JSON.parse(text);

const now = new Date().toISOString();
const empty = { deletedRecords: {}, quarantinedRecords: [], receipts: [], allocations: [] };
const receipts = STORED_DATA.receipts.each();
const sample = stored.receipts.slice(0, 1_500);

printRatios('Loading ten years of records, against JSON.parse of their text', parse, {
  'JSON.parse, checks and merge': () => mergePersistedSnapshot(parse(), empty, now),
  'the checks of all receipts': () => stored.receipts.every(quickCheck(receipts)),
  'a tenth of the receipts, checked by their schema': () =>
    sample.every((receipt: unknown) => receipts.safeParse(receipt).success),
});

printRatios('Saving ten years of records, against JSON.parse of their text', parse, {
  'a change of one receipt, up to the bytes to seal': () => {
    // Only the first receipt becomes a new object, with the same content. The others keep their
    // identity, as they do when a user edits a single record.
    const [first, ...others] = stored.receipts;
    return storedText({ ...stored, receipts: [{ ...first }, ...others] });
  },
  'the text without what earlier saves left': () => JSON.stringify(stored),
});
