import { expect, it } from 'vitest';
import type { CalendarProviderId } from '../../records/calendar-event';
import { History } from './history';

// HISTORIES=20000 STEPS=60 plays more and longer ones; worth a few minutes after every change of
// what the engine decides.
const HISTORIES = Number(process.env.HISTORIES ?? 500);
const STEPS = Number(process.env.STEPS ?? 20);

const SOURCES: CalendarProviderId[][] = [
  ['google'],
  ['device'],
  ['ics'],
  ['google', 'ics'],
  ['google', 'device'],
  ['device', 'ics'],
  ['google', 'ics', 'device'],
];

it.each(SOURCES.map((sources) => [sources.join(' and '), sources] as const))(
  'keep every shift true to its job with %s',
  (_name, sources) => {
    const play = (steps: readonly number[]) => new History(sources).play(steps);
    for (let history = 0; history < HISTORIES; history += 1) {
      const steps = Array.from({ length: STEPS }, (_, step) => history * STEPS + step);
      if (play(steps).faults.length === 0) continue;
      const { faults, log } = play(shortest(steps, (fewer) => play(fewer).faults.length > 0));
      expect(faults, log.join('\n')).toEqual([]);
    }
  },
  600_000,
);

/** Leaves out every step without which the history still fails. */
function shortest(
  steps: readonly number[],
  fails: (steps: readonly number[]) => boolean,
): readonly number[] {
  const index = steps.findIndex((_, at) => fails(steps.toSpliced(at, 1)));
  return index < 0 ? steps : shortest(steps.toSpliced(index, 1), fails);
}
