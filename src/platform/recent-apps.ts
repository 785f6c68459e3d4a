import { requireOptionalNativeModule } from 'expo';
import type { RecentApps } from './recent-apps.types';

/** The app's own module for Android, in modules/velno-recent-apps. Expo Go doesn't have it. */
export const recentApps: RecentApps = requireOptionalNativeModule<RecentApps>(
  'VelnoRecentApps',
) ?? { async setPictureHidden() {} };
