import type { EngineTimeZone } from './engine-time-zone.types';

export const engineTimeZone: EngineTimeZone = {
  // New dates follow the time zone by themselves, but not the days that were worked out before.
  async adopt() {
    window.location.reload();
  },
};
