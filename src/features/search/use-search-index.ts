import { useEffect, useState } from 'react';
import {
  buildSearchIndex,
  type SearchIndex,
  type SearchRecords,
} from '@/domain/search/search-index';
import { idle } from '@/platform/idle';

/**
 * What search looks in; nothing until it is made for the first time. The user can type meanwhile,
 * and after a change the former index serves until the new one is there.
 */
export function useSearchIndex(records: SearchRecords): SearchIndex | undefined {
  const [index, setIndex] = useState<SearchIndex>();

  useEffect(() => {
    let isWanted = true;
    const build = async () => {
      const steps = buildSearchIndex(records);
      let step = steps.next();
      while (!step.done) {
        await idle.next();
        if (!isWanted) return;
        step = steps.next();
      }
      setIndex(step.value);
    };
    void build();
    return () => {
      isWanted = false;
    };
  }, [records]);

  return index;
}
