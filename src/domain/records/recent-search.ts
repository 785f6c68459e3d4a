import { z } from 'zod';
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
