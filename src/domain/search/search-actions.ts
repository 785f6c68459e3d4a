/*
 * Ranks a fixed list of actions against a typed query, and offers the head of that list as
 * suggestions. Query, titles and keywords all go through the same tokens, so they are compared in
 * one folded form.
 */
import { searchTokens, toText } from './search-document';
import { searchWords } from './search-query';
import { wordsScore } from './search-records';

/** What the user can start from search. The order is that of the suggestions, and breaks ties. */
export const SEARCH_ACTIONS = [
  { id: 'add-receipt', title: 'Add receipt', keywords: 'new expense quick' },
  { id: 'scan-receipt', title: 'Scan receipt', keywords: 'camera photo capture expense' },
  { id: 'add-shift', title: 'Add shift', keywords: 'new schedule calendar' },
  { id: 'add-trip', title: 'Add mileage', keywords: 'new trip drive miles log' },
  { id: 'open-reports', title: 'Open reports', keywords: 'income expenses earnings report' },
  {
    id: 'open-tax-summary',
    title: 'Tax summary',
    keywords: 'open export taxes deductions schedule report',
  },
  { id: 'add-assignment', title: 'Add assignment', keywords: 'new contract locum job' },
  { id: 'add-credential', title: 'Add credential', keywords: 'new license dea certificate' },
  { id: 'open-mileage', title: 'Open mileage log', keywords: 'trips miles driving' },
] as const;
export type SearchAction = (typeof SEARCH_ACTIONS)[number];
/**
 * Follows from `as const` above: a new entry in the list adds its id here.
 */
export type SearchActionId = SearchAction['id'];

const DEFAULT_SEARCH_ACTION_CAP = 3;
/**
 * Takes in "Add receipt" to "Add mileage", so moving an entry can change what is suggested.
 */
const SUGGESTED = 4;

/** Added when the title begins as the query does. */
const LEADING_SCORE = 100;

/** The actions that a query names, best first. Amounts and dates name none. */
export function rankSearchActions(query: string): SearchAction[] {
  // "receipt 2026" is ranked by "receipt" alone, and "2026" leaves no words at all.
  const words = searchTokens(query).filter((word) => !/^\p{N}+$/u.test(word));
  if (words.length === 0) return [];
  return SEARCH_ACTIONS.map((action) => {
    const text = toText(action.title, action.keywords);
    const score = wordsScore(searchWords(words), text);
    // The text begins with a space, and none follows the last word, so "add re" can lead "Add
    // receipt" before it is typed out.
    const leads = score > 0 && text.text.startsWith(` ${words.join(' ')}`);
    return { action, score: leads ? score + LEADING_SCORE : score };
  })
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score)
    .slice(0, DEFAULT_SEARCH_ACTION_CAP)
    .map(({ action }) => action);
}

export function suggestedSearchActions(): SearchAction[] {
  return SEARCH_ACTIONS.slice(0, SUGGESTED);
}
