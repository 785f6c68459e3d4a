/*
 * Gives an empty list, since a browser offers no such records.
 */
import type { ExitInfo } from './exit-info.types';

export const exitInfo: ExitInfo = {
  getExitReasons: async () => [],
};
