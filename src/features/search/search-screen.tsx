/*
 * Runs the search screen: it takes the query, and shows either a start page or the results for it.
 * The store's records feed an index that is built in the background, and a deferred copy of the
 * query is looked up in it. Start and Results share two handlers, one that opens a record and one
 * that runs an action, and both handlers keep the query among the recent searches before they
 * leave the screen.
 */
import { router } from 'expo-router';
import { memo, useDeferredValue, useMemo, useState } from 'react';
import { recentResult, resolveRecentSearches } from '@/domain/search/recent-results';
import {
  rankSearchActions,
  suggestedSearchActions,
  type SearchActionId,
} from '@/domain/search/search-actions';
import type { SearchDocument } from '@/domain/search/search-document';
import type { SearchIndex, SearchRecords } from '@/domain/search/search-index';
import { searchRecords } from '@/domain/search/search-records';
import { plural } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { selector } from '@/store/selector';
import { useStore } from '@/store/store';
import { EmptyState } from '@/ui/components/empty-state';
import { Screen } from '@/ui/components/screen';
import { useLatestCallback } from '@/ui/components/use-latest-callback';
import { SearchField } from '@/ui/forms/search-field';
import { openScreen } from '@/ui/navigation/open-screen';
import { type } from '@/ui/theme/text-styles';
import { actionMeta, ActionsCard } from './actions-card';
import { RecentSearchesCard } from './recent-searches-card';
import { ResultGroup, resultHref, type OpenResult } from './search-results';
import { useSearchIndex } from './use-search-index';

/**
 * These seven parts of the store are all that search depends on. The object must stay the same one
 * while they do, as useSearchIndex starts a new build whenever records changes identity.
 */
const selectSearchRecords = selector(
  ['hospitals', 'assignments', 'shifts', 'receipts', 'trips', 'credentials', 'offers'],
  (records): SearchRecords => records,
);

const EXAMPLES = 'Try a merchant, a hospital, an amount like $56 or a date like Sep 27.';

/** Finds any record by words, an amount or a date, and starts what people come to the app for. */
export function SearchScreen() {
  const records = useStore(selectSearchRecords);
  const index = useSearchIndex(records);
  const [query, setQuery] = useState('');
  // The field shows each letter at once, and what is found follows.
  const searched = useDeferredValue(query);

  const addRecent = useStore((state) => state.addRecentSearch);
  // Keeps what the field holds now, not the deferred text, which may lag some letters behind.
  const keepQuery = () => addRecent({ kind: 'query', query });
  // The query is added before the record, so the record is the later entry of the two. Start and
  // Results are memoized, which spares them a render only while this handler keeps its identity; a
  // plain arrow function would be a new one at each letter.
  const open = useLatestCallback((document: SearchDocument) => {
    keepQuery();
    addRecent(recentResult(document));
    router.push(resultHref(document));
  });
  const run = useLatestCallback((action: SearchActionId) => {
    keepQuery();
    openScreen(actionMeta(action).href);
  });

  return (
    <Screen>
      <SearchField
        autoFocus
        label="Search your records"
        placeholder="Search shifts, receipts, invoices…"
        value={query}
        onChange={setQuery}
        onSubmitEditing={keepQuery}
      />
      {searched.trim() === '' ? (
        <Start records={records} onSearch={setQuery} onOpen={open} onRun={run} />
      ) : (
        <Results index={index} query={searched} onOpen={open} onRun={run} />
      )}
    </Screen>
  );
}

type ActProps = { onOpen: OpenResult; onRun: (action: SearchActionId) => void };

type StartProps = ActProps & { records: SearchRecords; onSearch: (query: string) => void };

const Start = memo(function Start({ records, onSearch, onOpen, onRun }: StartProps) {
  // Read here and not in SearchScreen, so a change in the recent searches doesn't by itself render
  // the screen around it.
  const recentSearches = useStore((state) => state.recentSearches);
  // The stored entries are matched with the records as they are now, so a change in either one
  // calls for a new list.
  const recents = useMemo(
    () => resolveRecentSearches(recentSearches, records),
    [recentSearches, records],
  );
  return (
    <>
      <RecentSearchesCard recents={recents} onSearch={onSearch} onOpen={onOpen} />
      <ActionsCard title="Quick actions" actions={suggestedSearchActions()} onRun={onRun} />
      {recents.length === 0 ? (
        <EmptyState
          icon="search-outline"
          title="Search everything"
          message={`Shifts, assignments, receipts, trips, invoices, credentials and offers. ${EXAMPLES}`}
        />
      ) : null}
    </>
  );
});

type ResultsProps = ActProps & { index: SearchIndex | undefined; query: string };

const Results = memo(function Results({ index, query, onOpen, onRun }: ResultsProps) {
  // Stays undefined until the first index is there, which is not the same as an empty list of
  // groups.
  const groups = useMemo(() => index && searchRecords(index, query), [index, query]);
  // Actions need only the query, so they can show while the index is still being built.
  const actions = useMemo(() => rankSearchActions(query), [query]);
  // Adds up the totals, not the rows drawn: groups with totals of 12 and 3 make 15, even if the
  // first draws only 5. Without an index the count is undefined, which reads "Searching…" and
  // holds back "No matches"; only a real 0 means that nothing was found.
  const count = groups?.reduce((sum, { total }) => sum + total, 0);
  return (
    <>
      <Text style={type.small} accessibilityLiveRegion="polite">
        {count === undefined ? 'Searching…' : count === 0 ? 'No results' : plural(count, 'result')}
      </Text>
      <ActionsCard title="Actions" actions={actions} onRun={onRun} />
      {groups?.map((group) => (
        <ResultGroup key={group.type} group={group} onOpen={onOpen} />
      ))}
      {count === 0 && actions.length === 0 ? (
        <EmptyState icon="search-outline" title="No matches" message={EXAMPLES} />
      ) : null}
    </>
  );
});
