import { router, type Href } from 'expo-router';
import { TABS } from '@/domain/paths';
import { hasUnsavedEntries } from '../forms/unsaved-entries';

const TAB_PATHS: readonly string[] = TABS.map((tab) => `/${tab}`);

/**
 * Opens a screen that may be one of the tabs. Those lie beneath all others: to get there closes what
 * lies above, or a second set of tabs would, with a Today of its own on the way back. Only what the
 * user is still entering somewhere stays open.
 */
export function openScreen(href: Href): void {
  const path = typeof href === 'string' ? href : href.pathname;
  const isTab = TAB_PATHS.includes(path);
  if (isTab && router.canDismiss() && !hasUnsavedEntries()) router.dismissTo(href);
  else router.push(href);
}
