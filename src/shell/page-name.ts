import { useEffect } from 'react';
import { pageName } from '@/platform/page-name';
import { useIsLocked } from '@/store/lock-state';
import { MAIN_SCREENS, TAB_TITLES } from './main-screens';
import type { ScreenGroup } from './open-group';
import { useScreenName } from './screen-name';

const NAMES: ReadonlyMap<string, string> = new Map([
  ...MAIN_SCREENS.map(([route, { title }]) => [route, title] as const),
  ...Object.entries(TAB_TITLES).map(([tab, title]) => [`(tabs)/${tab}`, title] as const),
  ['+not-found', 'Not found'],
]);

/**
 * Names the page after its screen. By the route, since the title in a header may be the name of a
 * payer, and browsers carry those of pages to other places.
 */
export function usePageName(group: ScreenGroup): void {
  const route = useScreenName();
  const isHidden = useIsLocked() || group !== 'main';
  const name = isHidden ? undefined : (NAMES.get(`${route}/index`) ?? NAMES.get(route));
  useEffect(() => pageName.set(name ?? 'Velno'), [name]);
}
