import type { CalendarProviderId } from '../../records/calendar-event';
import { EngineApp, type App } from './app';
import { History } from './history';
import { playRandomly } from './random-play';

/** The calendars of a physician: where the work is planned, and then those that show copies. */
export const SOURCES: CalendarProviderId[][] = [
  ['google'],
  ['device'],
  ['ics'],
  ['outlook'],
  ['outlook', 'ics'],
  ['google', 'ics'],
  ['google', 'device'],
  ['device', 'ics'],
  ['google', 'ics', 'device'],
  ['ics', 'google'],
  ['ics', 'google', 'device'],
];

/** Plays the lives of physicians who read these calendars. */
export function playHistories(
  sources: readonly CalendarProviderId[],
  size: { readonly histories: number; readonly steps: number },
  openApp: () => App = () => new EngineApp(),
  feedRenewsIds = false,
): Promise<void> {
  const play = (seeds: readonly number[]) =>
    new History(sources, openApp(), feedRenewsIds).play(seeds);
  return playRandomly(play, size);
}
