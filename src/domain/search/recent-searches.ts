import { z } from 'zod';
import { foldText } from '../text/fold-text';
import { IdSchema } from '../values/id';

/** The kinds of records that search finds, in the order in which it groups them. */
export const SEARCH_RESULT_TYPES = [
  'shift',
  'assignment',
  'receipt',
  'trip',
  'invoice',
  'credential',
  'offer',
] as const;
export const SearchResultTypeSchema = z.enum(SEARCH_RESULT_TYPES);
export type SearchResultType = z.infer<typeof SearchResultTypeSchema>;

export const MAX_RECENT_SEARCHES = 8;
export const MAX_RECENT_QUERY_LENGTH = 100;

/** Something the user searched for, or a record they opened from the results. */
export const RecentSearchSchema = z.discriminatedUnion('kind', [
  z.object({
    kind: z.literal('query'),
    query: z.string().min(1).max(MAX_RECENT_QUERY_LENGTH),
  }),
  z.object({
    kind: z.literal('result'),
    type: SearchResultTypeSchema,
    id: IdSchema,
    parentId: IdSchema.optional(),
  }),
]);
export type RecentSearch = z.infer<typeof RecentSearchSchema>;

/** Two entries with the same key are the same search. */
export function recentSearchKey(entry: RecentSearch): string {
  return entry.kind === 'query'
    ? `query:${foldText(tidyQuery(entry.query))}`
    : `result:${entry.type}:${entry.id}`;
}

/** The list with the entry in front, where it stands only once. A blank query changes nothing. */
export function addRecentSearch(
  recents: RecentSearch[],
  entry: RecentSearch,
  max = MAX_RECENT_SEARCHES,
): RecentSearch[] {
  const added = entry.kind === 'query' ? { ...entry, query: tidyQuery(entry.query) } : entry;
  if (added.kind === 'query' && added.query === '') return recents;
  const unique = new Map<string, RecentSearch>();
  for (const recent of [added, ...recents]) {
    const key = recentSearchKey(recent);
    if (!unique.has(key)) unique.set(key, recent);
  }
  return [...unique.values()].slice(0, max);
}

export function clearRecentSearches(): RecentSearch[] {
  return [];
}

function tidyQuery(query: string): string {
  return query.trim().replace(/\s+/g, ' ').slice(0, MAX_RECENT_QUERY_LENGTH).trim();
}
