import type { RecentApps } from './recent-apps.types';

/** No page has a say in what a browser shows of its tabs. */
export const recentApps: RecentApps = { async setPictureHidden() {} };
