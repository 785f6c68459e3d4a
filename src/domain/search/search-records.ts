import type { DateRange } from '../dates/local-dates';
import { SEARCH_RESULT_TYPES, type SearchResultType } from '../records/recent-search';
import type { Cents } from '../values/cents';
import { isValidDateKey } from '../values/valid-date-key';
import { searchTokens, type SearchDocument } from './search-document';
import type { SearchIndex } from './search-index';
import {
  parseSearchQuery,
  type DateQuery,
  type MoneyQuery,
  type SearchTerm,
  type SearchWord,
} from './search-query';

export type SearchHit = { document: SearchDocument; score: number };

/** The best hits of one kind, and how many there are. */
export type SearchGroup = {
  type: SearchResultType;
  label: string;
  hits: readonly SearchHit[];
  total: number;
};

const SEARCH_GROUP_LABELS: Readonly<Record<SearchResultType, string>> = {
  shift: 'Shifts',
  assignment: 'Assignments',
  receipt: 'Receipts',
  trip: 'Trips',
  invoice: 'Invoices',
  credential: 'Credentials',
  offer: 'Offers',
};

const DEFAULT_SEARCH_GROUP_CAP = 5;

const WORD_SCORES = { titleExact: 100, titlePrefix: 60, exact: 40, prefix: 25 };
const MONEY_SCORES = { exact: 80, dollars: 50 };
const DATE_SCORES = { starts: 80, covers: 60 };
const TITLE_TIERS = { exact: 2_000_000, leading: 1_000_000 };

/** A range may come from a typing error in a calendar, and end in the year 9999. */
const MAX_YEARS = 11;

/** The records that match every part of a query, by kind. */
export function searchRecords(
  index: SearchIndex,
  query: string,
  cap = DEFAULT_SEARCH_GROUP_CAP,
): SearchGroup[] {
  const terms = parseSearchQuery(query);
  if (terms.length === 0) return [];
  const title = ` ${searchTokens(query).join(' ')} `;
  return SEARCH_RESULT_TYPES.map((type) => ({
    type,
    label: SEARCH_GROUP_LABELS[type],
    ...bestHits(index[type], terms, title, cap),
  })).filter(({ total }) => total > 0);
}

/** Of equally good hits the latest, which come first in the index. */
function bestHits(
  documents: readonly SearchDocument[],
  terms: readonly SearchTerm[],
  title: string,
  cap: number,
): Pick<SearchGroup, 'hits' | 'total'> {
  const hits: SearchHit[] = [];
  let total = 0;
  // To sort all hits for each letter would hold up the typing.
  let scoreToBeat = cap > 0 ? 0 : Infinity;
  for (const document of documents) {
    const score = scoreDocument(terms, title, document);
    if (score === 0) continue;
    total += 1;
    if (score <= scoreToBeat) continue;
    const place = hits.findIndex((hit) => hit.score < score);
    hits.splice(place === -1 ? hits.length : place, 0, { document, score });
    if (hits.length > cap) hits.pop();
    if (hits.length === cap) scoreToBeat = hits[cap - 1]!.score;
  }
  return { hits, total };
}

/** 0 when a part of the query isn't found. */
function scoreDocument(
  terms: readonly SearchTerm[],
  title: string,
  document: SearchDocument,
): number {
  let sum = 0;
  for (const term of terms) {
    const score = termScore(term, document);
    if (score === 0) return 0;
    sum += score;
  }
  return sum + titleTier(title, document);
}

function termScore(term: SearchTerm, document: SearchDocument): number {
  const { words, joinedWords, money, date } = term;
  let best = wordsScore(words, document);
  if (joinedWords) best = Math.max(best, wordsScore(joinedWords, document));
  if (money) best = Math.max(best, moneyScore(money, document.amounts));
  if (date) best = Math.max(best, dateScore(date, document.dates));
  return best;
}

type Text = Pick<SearchDocument, 'text' | 'titleEnd'>;

export function wordsScore(words: readonly SearchWord[], text: Text): number {
  let sum = 0;
  for (const word of words) {
    const score = wordScore(word, text);
    if (score === 0) return 0;
    sum += score;
  }
  return sum;
}

function wordScore({ start, whole }: SearchWord, { text, titleEnd }: Text): number {
  const first = text.indexOf(start);
  if (first === -1) return 0;
  const firstWhole = text.indexOf(whole, first);
  if (first < titleEnd) {
    return firstWhole !== -1 && firstWhole < titleEnd
      ? WORD_SCORES.titleExact
      : WORD_SCORES.titlePrefix;
  }
  return firstWhole === -1 ? WORD_SCORES.prefix : WORD_SCORES.exact;
}

/** A refund is found by its amount like an expense. */
function moneyScore(money: MoneyQuery, amounts: readonly Cents[]): number {
  for (const amount of amounts) {
    const cents = Math.abs(amount);
    if (money.kind === 'exact' && cents === money.cents) return MONEY_SCORES.exact;
    if (money.kind === 'dollars' && Math.trunc(cents / 100) === money.dollars) {
      return MONEY_SCORES.dollars;
    }
  }
  return 0;
}

function dateScore({ year, day }: DateQuery, ranges: readonly DateRange[]): number {
  let best = 0;
  for (const { from, to } of ranges) {
    if (from.endsWith(day) && (!year || from.startsWith(year))) return DATE_SCORES.starts;
    if (from !== to && covers({ from, to }, day, year)) best = DATE_SCORES.covers;
  }
  return best;
}

function covers({ from, to }: DateRange, day: string, year?: string): boolean {
  const first = Number(year ?? from.slice(0, 4));
  const last = Math.min(Number(year ?? to.slice(0, 4)), first + MAX_YEARS - 1);
  for (let each = first; each <= last; each += 1) {
    const key = `${String(each).padStart(4, '0')}${day}`;
    if (key >= from && key <= to && isValidDateKey(key)) return true;
  }
  return false;
}

/** Records that are named as the query come first. */
function titleTier(title: string, { text }: SearchDocument): number {
  if (!text.startsWith(title)) return 0;
  return text[title.length] === '|' ? TITLE_TIERS.exact : TITLE_TIERS.leading;
}
