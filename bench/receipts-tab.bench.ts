/*
 * Times the work behind the Receipts tab: preparing the texts to search, filtering by letters and
 * by fields, and collecting recent currencies. The views are made once, outside of the measured
 * steps, and all the filters share them.
 */
import { recentCurrencies } from '../src/domain/money/currency-picks';
import { searchTexts } from '../src/domain/receipts/receipt-filter';
import { receiptList } from '../src/domain/receipts/receipt-list';
import { selectReceiptViews } from '../src/store/selectors';
import type { StoreState } from '../src/store/state';
import { printRatios } from './ratios';
import { tenYearStore } from './ten-year-store';

const store = JSON.parse(JSON.stringify(tenYearStore())) as StoreState;
/**
 * Receipts 0, 3, 6 and so on get a longer text to search, which is 6,667 of 20,000.
 */
const receipts = store.receipts.map((receipt, i) =>
  i % 3 === 0
    ? { ...receipt, notes: 'Dinner with the team', location: '400 Harbour Road, Duluth, MN' }
    : receipt,
);
const views = selectReceiptViews({ ...store, receipts });

/** For each round a list in which nobody has searched yet. */
const unsearched = Array.from({ length: 10 }, () => views.map((view) => ({ ...view })));

const thousand = JSON.stringify(store.receipts.slice(0, 1_000));

// The first step uses up one list with each call, so `unsearched` needs as many as `printRatios`
// has rounds: one to warm up and nine that count.
printRatios(
  'The Receipts tab with 20,000 receipts, against JSON.parse of 1,000 (5 × is about 40 ms)',
  () => JSON.parse(thousand),
  {
    'the search field gains the focus': () => searchTexts(unsearched.pop()!),
    'a letter': () => receiptList(views, { text: 'h' }, false),
    'a letter of a second word': () => receiptList(views, { text: 'harb in' }, false),
    'the recent currencies, as a receipt’s form opens': () => recentCurrencies(receipts),
    'a filter': () => receiptList(views, { minCents: 2_000, status: 'matched' }, true),
  },
);
