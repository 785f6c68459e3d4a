/*
 * Holds the recent searches in the store and leaves the rules of the list to the domain functions.
 */
import type { RecentSearch } from '@/domain/records/recent-search';
import { addRecentSearch, clearRecentSearches } from '@/domain/search/recent-searches';
import type { CreateSlice } from '../slice';

export type SearchSlice = {
  /** Newest first. */
  recentSearches: RecentSearch[];
  addRecentSearch(entry: RecentSearch): void;
  clearRecentSearches(): void;
};

export const createSearchSlice: CreateSlice<SearchSlice> = (set) => ({
  recentSearches: [],
  // The inner `addRecentSearch` is the imported function, not this action, so nothing calls
  // itself.
  addRecentSearch: (entry) =>
    set(({ recentSearches }) => ({ recentSearches: addRecentSearch(recentSearches, entry) })),
  clearRecentSearches: () => set({ recentSearches: clearRecentSearches() }),
});
