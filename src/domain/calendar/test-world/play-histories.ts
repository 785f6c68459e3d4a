import { expect } from 'vitest';
import type { CalendarProviderId } from '../../records/calendar-event';
import { EngineApp, type App } from './app';
import { History } from './history';

/** The calendars of a physician: where the work is planned, and then those that show copies. */
export const SOURCES: CalendarProviderId[][] = [
  ['google'],
  ['device'],
  ['ics'],
  ['google', 'ics'],
  ['google', 'device'],
  ['device', 'ics'],
  ['google', 'ics', 'device'],
  ['ics', 'google'],
  ['ics', 'google', 'device'],
];

/** Plays histories of so many steps, and shows the shortest one that ends in a fault. */
export async function playHistories(
  sources: readonly CalendarProviderId[],
  { histories, steps }: { readonly histories: number; readonly steps: number },
  openApp: () => App = () => new EngineApp(),
): Promise<void> {
  const play = (seeds: readonly number[]) => new History(sources, openApp()).play(seeds);
  const fails = async (seeds: readonly number[]) => (await play(seeds)).faults.length > 0;
  for (let history = 0; history < histories; history += 1) {
    const seeds = Array.from({ length: steps }, (_, step) => history * steps + step);
    if (!(await fails(seeds))) continue;
    const { faults, log } = await play(await shortest(seeds, fails));
    expect(faults, log.join('\n')).toEqual([]);
  }
}

/** Leaves out every step without which the history still fails. */
async function shortest(
  steps: readonly number[],
  fails: (steps: readonly number[]) => Promise<boolean>,
): Promise<readonly number[]> {
  for (const at of steps.keys()) {
    const fewer = steps.toSpliced(at, 1);
    if (await fails(fewer)) return shortest(fewer, fails);
  }
  return steps;
}
