import {
  MAX_RECENT_QUERY_LENGTH,
  MAX_RECENT_SEARCHES,
  type RecentSearch,
} from '../records/recent-search';
import { foldText } from '../text/fold-text';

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
  return [...unique.values()].slice(0, Math.max(0, max));
}

export function clearRecentSearches(): RecentSearch[] {
  return [];
}

function tidyQuery(query: string): string {
  return query.trim().replace(/\s+/g, ' ').slice(0, MAX_RECENT_QUERY_LENGTH).trim();
}
