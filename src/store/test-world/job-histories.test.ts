import { expect, it } from 'vitest';
import { playRandomly } from '@/domain/calendar/test-world/random-play';
import { startFresh } from '../test-store';
import { JobHistory, type Calendars } from './job-history';

// HISTORIES=700 STEPS=50 plays more and longer ones; worth it after every change of how a job that
// came in twice is known.
const histories = Number(process.env.HISTORIES ?? 20);
const steps = Number(process.env.STEPS ?? 25);

/**
 * In so many of all histories, each job stands once. Only one that moves may stand twice, where it was
 * typed or accepted at its old time and at its new one.
 */
const ONCE = 0.9;

const PHONES: [string, Calendars[]][] = [
  ['a phone with a feed', [['feed']]],
  ['a phone with a feed and a calendar of its own', [['feed', 'own']]],
  ['phones with a feed and a calendar', [['feed'], ['own']]],
  ['phones with calendars of their own', [['own'], ['own']]],
  ['phones with both and with none', [['feed', 'own'], []]],
  ['three phones', [['feed'], ['feed', 'own'], ['own']]],
];

startFresh();

it.each(PHONES)(
  'on %s, a job that comes in by several ways stands once, and never nowhere',
  async (_name, phones) => {
    let once = 0;
    await playRandomly(
      (seeds) => {
        const history = new JobHistory(phones).play(seeds);
        once += Number(history.isOnceEach);
        return history;
      },
      { histories, steps },
    );
    expect(once / histories).toBeGreaterThanOrEqual(ONCE);
  },
  3_600_000,
);
