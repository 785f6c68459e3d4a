import type { RecentSearch } from '@/domain';
import type { CreateSlice } from './slice';

export type SearchSlice = {
  recentSearches: RecentSearch[];
};

export const createSearchSlice: CreateSlice<SearchSlice> = () => ({ recentSearches: [] });
