/*
 * Draws the recent searches as one card in which a past query and an opened record can stand side
 * by side. A query row hands its text back through onSearch, and a record uses the same ResultRow
 * as the results do. Only Clear goes straight to the store.
 */
import type { ResolvedRecentSearch } from '@/domain/search/recent-results';
import { useStore } from '@/store/store';
import { Card } from '@/ui/components/card';
import { ListRow } from '@/ui/components/list-row';
import { ResultRow, type OpenResult } from './search-results';

type Props = {
  recents: readonly ResolvedRecentSearch[];
  onSearch: (query: string) => void;
  onOpen: OpenResult;
};

/** What the user searched for and opened last. */
export function RecentSearchesCard({ recents, onSearch, onOpen }: Props) {
  const clear = useStore((state) => state.clearRecentSearches);
  // The Clear button goes with the card, and the hook above has to run before this return.
  if (recents.length === 0) return null;
  return (
    <Card title="Recent" action={{ label: 'Clear', onPress: clear }}>
      {recents.map((recent) =>
        recent.kind === 'query' ? (
          <ListRow
            key={recent.query}
            icon="time-outline"
            title={recent.query}
            accessibilityLabel={`Search again for ${recent.query}`}
            onPress={() => onSearch(recent.query)}
          />
        ) : (
          <ResultRow
            key={`${recent.document.type}:${recent.document.id}`}
            document={recent.document}
            onOpen={onOpen}
          />
        ),
      )}
    </Card>
  );
}
