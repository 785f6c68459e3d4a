/*
 * Checks how an entry joins the recent searches: what counts as the same search, and where the
 * list and its texts are cut.
 */
import { expect, test } from 'vitest';
import type { RecentSearch } from '../records/recent-search';
import { addRecentSearch } from './recent-searches';

const query = (text: string): RecentSearch => ({ kind: 'query', query: text });
const shift = (id: string, parentId?: string): RecentSearch => ({
  kind: 'result',
  type: 'shift',
  id,
  parentId,
});

test('keeps each search once, the latest first', () => {
  const recents = [query('tampa'), query('Bayside  ER'), shift('s1')];
  // Case and repeated spaces set no queries apart, and the newer spelling wins.
  expect(addRecentSearch(recents, query('  bayside er '))).toEqual([
    query('bayside er'),
    query('tampa'),
    shift('s1'),
  ]);
  // The parent is no part of the key, so the newer entry replaces the old.
  expect(addRecentSearch(recents, shift('s1', 'a1'))).toEqual([
    shift('s1', 'a1'),
    ...recents.slice(0, 2),
  ]);
});

test('keeps eight searches, none of them empty or endless', () => {
  const eight = Array.from({ length: 8 }, (_, i) => query(`search ${i}`));
  // The very same array comes back, not a copy.
  expect(addRecentSearch(eight, query(' \n'))).toBe(eight);
  expect(addRecentSearch(eight, query('x'.repeat(150)))).toEqual([
    query('x'.repeat(100)),
    ...eight.slice(0, 7),
  ]);
  expect(addRecentSearch(eight, query('x'), -1)).toEqual([]);
});
