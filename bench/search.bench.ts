import { buildSearchIndex } from '../src/domain/search/search-index';
import { searchRecords } from '../src/domain/search/search-records';
import type { StoreState } from '../src/store/state';
import { printRatios } from './ratios';
import { tenYearStore } from './ten-year-store';

const stored = JSON.stringify({ credentials: [], offers: [], ...tenYearStore() });

function build(state: StoreState) {
  const steps = buildSearchIndex(state);
  let longest = 0;
  const begin = Date.now();
  for (;;) {
    const start = Date.now();
    const step = steps.next();
    longest = Math.max(longest, Date.now() - start);
    if (step.done) { console.log(`${longest} ${Date.now() - begin}`); return step.value; }
  }
}

/** For each round records of which nothing is remembered. */
const unseen = Array.from({ length: 10 }, () => JSON.parse(stored) as StoreState);
const state = unseen[0]!;
const index = build(state);
const thousand = JSON.stringify(state.receipts.slice(0, 1_000));
const letters = ['h', 'ha', 'harbour inn', 'm', 'x', '5', '$56', '56.12', '9/27/24', 'sep 2', 'sep 27', "harbour's"];

printRatios(
  'Search in ten years of records, against JSON.parse of 1,000 receipts (1.6 × is one frame)',
  () => JSON.parse(thousand),
  {
    'the index, in steps': () => build(unseen.pop()!),
    ...Object.fromEntries(letters.map((text) => [`"${text}"`, () => searchRecords(index, text)])),
  },
);
