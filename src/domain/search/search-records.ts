import type { DateRange } from '../dates/local-dates';
import { SEARCH_RESULT_TYPES, type SearchResultType } from '../records/recent-search';
import type { Cents } from '../values/cents';
import { isValidDateKey } from '../values/valid-date-key';
import { searchTokens, type SearchDocument, type SearchText } from './search-document';
import type { SearchIndex } from './search-index';
import {
  parseSearchQuery,
  type DateQuery,
  type MoneyQuery,
  type MonthQuery,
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
/** A month counts like a word of the subtitle, which names it. */
const DATE_SCORES = { starts: 80, covers: 60, month: 40 };
const TITLE_TIERS = { exact: 2_000_000, leading: 1_000_000 };

/** A range may come from a typing error in a calendar, and end in the year 9999. */
const MAX_YEARS = 11;

/** The words of a query as a title has them, and what they score when it does. */
type QueryAsTitle = { text: string; wordsScore: number };

/** The records that match every part of a query, by kind. */
export function searchRecords(
  index: SearchIndex,
  query: string,
  cap = DEFAULT_SEARCH_GROUP_CAP,
): SearchGroup[] {
  const terms = parseSearchQuery(query);
  if (terms.length === 0) return [];
  const words = searchTokens(query);
  const asTitle = {
    text: ` ${words.join(' ')} `,
    wordsScore: words.length * WORD_SCORES.titleExact,
  };
  return SEARCH_RESULT_TYPES.map((type) => ({
    type,
    label: SEARCH_GROUP_LABELS[type],
    ...bestHits(index[type], terms, asTitle, cap),
  })).filter(({ total }) => total > 0);
}

/** Of equally good hits the latest, which come first in the index. */
function bestHits(
  documents: readonly SearchDocument[],
  terms: readonly SearchTerm[],
  asTitle: QueryAsTitle,
  cap: number,
): Pick<SearchGroup, 'hits' | 'total'> {
  const hits: SearchHit[] = [];
  let total = 0;
  // To sort all hits for each letter would hold up the typing.
  let scoreToBeat = cap > 0 ? 0 : Infinity;
  // With `for … of`, a phone takes half as long again.
  for (let i = 0; i < documents.length; i += 1) {
    const document = documents[i]!;
    const score = scoreDocument(terms, asTitle, document);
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
  asTitle: QueryAsTitle,
  document: SearchDocument,
): number {
  let sum = 0;
  for (let i = 0; i < terms.length; i += 1) {
    const term = terms[i]!;
    let score = wordsScore(term.words, document);
    if (score === 0 && term.joinedWords) score = wordsScore(term.joinedWords, document);
    if (term.money) score = Math.max(score, moneyScore(term.money, document.amounts));
    if (term.date) score = Math.max(score, dateScore(term.date, document.dates));
    if (term.month && score < DATE_SCORES.month && document.months & term.month.bit) {
      if (isWithinMonth(term.month, document.dates)) score = DATE_SCORES.month;
    }
    if (score === 0) return 0;
    sum += score;
  }
  return sum < asTitle.wordsScore ? sum : sum + titleTier(asTitle, document);
}

/** Looks for all words in one function, since a phone takes as long to call one as to look. */
export function wordsScore(words: readonly SearchWord[], { text, titleEnd }: SearchText): number {
  let sum = 0;
  for (let i = 0; i < words.length; i += 1) {
    const { start, whole } = words[i]!;
    const first = text.indexOf(start);
    if (first === -1) return 0;
    const firstWhole = text[first + start.length] === ' ' ? first : text.indexOf(whole, first);
    if (first < titleEnd) {
      const isExact = firstWhole !== -1 && firstWhole < titleEnd;
      sum += isExact ? WORD_SCORES.titleExact : WORD_SCORES.titlePrefix;
    } else {
      sum += firstWhole === -1 ? WORD_SCORES.prefix : WORD_SCORES.exact;
    }
  }
  return sum;
}

/** A refund is found by its amount like an expense. */
function moneyScore(money: MoneyQuery, amounts: readonly Cents[]): number {
  for (let i = 0; i < amounts.length; i += 1) {
    const cents = Math.abs(amounts[i]!);
    if (money.kind === 'exact' && cents === money.cents) return MONEY_SCORES.exact;
    if (money.kind === 'dollars' && Math.trunc(cents / 100) === money.dollars) {
      return MONEY_SCORES.dollars;
    }
  }
  return 0;
}

function dateScore({ year, day }: DateQuery, ranges: readonly DateRange[]): number {
  let best = 0;
  for (let i = 0; i < ranges.length; i += 1) {
    const { from, to } = ranges[i]!;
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

function isWithinMonth({ days }: MonthQuery, ranges: readonly DateRange[]): boolean {
  return !days || ranges.some(({ from, to }) => from <= days.to && to >= days.from);
}

/** Records that are named as the query come first. */
function titleTier(asTitle: QueryAsTitle, { text }: SearchDocument): number {
  if (!text.startsWith(asTitle.text)) return 0;
  return text[asTitle.text.length] === '|' ? TITLE_TIERS.exact : TITLE_TIERS.leading;
}
