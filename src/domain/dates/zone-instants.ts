import { DAY_MS, MINUTE_MS } from './durations';
import { wallClockAt } from './wall-clock';

/** How far the clocks of a place are ahead of UTC at an instant. All in milliseconds. */
export type OffsetAt = (instant: number) => number;

/** `timeZone` must be known to the phone. */
export function zoneOffsetMs(instant: number, timeZone: string): number {
  const shown = wallClockAt(instant, timeZone);
  if (!shown) return 0;
  const wall = Date.parse(`${shown.date}T00:00:00.000Z`) + shown.minutes * MINUTE_MS;
  return wall - Math.floor(instant / MINUTE_MS) * MINUTE_MS;
}

/**
 * The instant at which clocks show a time. `wall` is that time as if it were one of UTC. Of an hour
 * that comes twice when summer time ends, the first is meant; in the hour that is skipped when it
 * begins, clocks already show an hour more.
 */
export function wallClockToInstant(wall: number, offsetAt: OffsetAt): number {
  // Asked at midnights, so that the answers can be remembered. New Zealand is 13 hours ahead: a
  // change of its clocks may lie more than half a day from the time as it is written.
  const midnight = Math.floor(wall / DAY_MS) * DAY_MS;
  const before = offsetAt(midnight - DAY_MS);
  const after = offsetAt(midnight + 2 * DAY_MS);
  if (before === after) return wall - before;

  const shown = [wall - before, wall - after].filter(
    (instant) => instant + offsetAt(instant) === wall,
  );
  return shown.length > 0 ? Math.min(...shown) : wall - before;
}
