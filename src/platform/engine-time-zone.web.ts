import type { EngineTimeZone } from './engine-time-zone.types';

export const engineTimeZone: EngineTimeZone = {
  // A browser follows the time zone by itself.
  async adopt() {},
};
