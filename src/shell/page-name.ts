import { useNavigationContainerRef } from 'expo-router';
import { useEffect } from 'react';
import { pageName } from '@/platform/page-name';
import { useIsLocked } from '@/store/lock-state';

/**
 * Names the page after its screen. Browsers carry the names of pages to other places, so the `title`
 * of a screen is always the same words: what a record is called stands in its `headerTitle`.
 */
export function usePageName(): void {
  const screens = useNavigationContainerRef();
  const isLocked = useIsLocked();
  useEffect(() => {
    const follow = (options: object | undefined) => {
      const title = options && 'title' in options ? options.title : undefined;
      pageName.set(typeof title === 'string' && !isLocked ? title : 'Velno');
    };
    follow(screens.getCurrentOptions());
    return screens.addListener('options', ({ data }) => follow(data.options));
  }, [isLocked, screens]);
}
