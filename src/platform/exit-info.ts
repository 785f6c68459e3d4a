import { requireOptionalNativeModule } from 'expo';
import type { ExitInfo } from './exit-info.types';

/** The app's own module for Android, in modules/velno-exit-info. Expo Go doesn't have it. */
export const exitInfo: ExitInfo = requireOptionalNativeModule<ExitInfo>('VelnoExitInfo') ?? {
  getExitReasons: async () => [],
};
