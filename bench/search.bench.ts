/*
 * Times searches in ten years of records, and then the making of the index they use. The queries
 * share one finished index, while the steps that build a whole index start from records of their
 * own or from a changed list. Records come from parsing the same text again, which gives equal
 * content in new objects.
 */
import { buildSearchIndex } from '../src/domain/search/search-index';
import { searchRecords } from '../src/domain/search/search-records';
import type { StoreState } from '../src/store/state';
import { printRatios } from './ratios';
import { tenYearStore } from './ten-year-store';

const stored = JSON.stringify({ ...tenYearStore(), credentials: [], offers: [] });
const newRecords = () => JSON.parse(stored) as StoreState;

function build(records: StoreState) {
  const steps = buildSearchIndex(records);
  // The index is the generator's return value, which a `for … of` loop would drop, so the steps
  // are taken by hand.
  for (;;) {
    const step = steps.next();
    if (step.done) return step.value;
  }
}

const records = newRecords();
const index = build(records);
const search = (query: string) => () => searchRecords(index, query);
const thousand = JSON.stringify(records.receipts.slice(0, 1_000));

printRatios(
  'Search in ten years of records, against JSON.parse of 1,000 receipts (1.6 × is one frame)',
  () => JSON.parse(thousand),
  {
    'a letter that most records have': search('h'),
    'a letter that none has': search('x'),
    'two words': search('harbour inn'),
    'a word with an apostrophe': search("harbour's"),
    'an amount': search('$56'),
    'a date': search('9/27/24'),
    'a month that is also a word': search('may'),
  },
);

/** For each round records that no index was made of yet. */
const unseen = Array.from({ length: 10 }, newRecords);
/**
 * One generator serves all rounds, each of which takes its next step. It needs at least ten,
 * because the fastest round counts and an ended generator answers at once.
 */
const inSteps = buildSearchIndex(newRecords());
const changed = { ...records, receipts: records.receipts.slice(1) };

printRatios('Its index, against the same', () => JSON.parse(thousand), {
  'all of it': () => build(unseen.pop()!),
  'all of it after a change': () => build(changed),
  'one of the steps in which it is made': () => inSteps.next(),
});
