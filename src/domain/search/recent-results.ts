import type { RecentSearch } from '../records/recent-search';
import type { SearchDocument } from './search-document';
import { searchDocuments, type SearchRecords } from './search-index';

/** A recent search as the screen shows it. */
export type ResolvedRecentSearch =
  | { kind: 'query'; query: string }
  | { kind: 'result'; document: SearchDocument };

/** The entry of a result that was opened. */
export function recentResult({ type, id, parentId }: SearchDocument): RecentSearch {
  return { kind: 'result', type, id, ...(parentId && { parentId }) };
}

/** Leaves out the results whose records are gone. Needs no index, so that they show at once. */
export function resolveRecentSearches(
  recents: readonly RecentSearch[],
  records: SearchRecords,
): ResolvedRecentSearch[] {
  const ids = new Set(recents.flatMap((recent) => (recent.kind === 'result' ? recent.id : [])));
  const documents = ids.size > 0 ? [...searchDocuments(records, ids)] : [];
  return recents.flatMap((recent): ResolvedRecentSearch[] => {
    if (recent.kind === 'query') return [recent];
    const document = documents.find(({ type, id }) => type === recent.type && id === recent.id);
    return document ? [{ kind: 'result', document }] : [];
  });
}
