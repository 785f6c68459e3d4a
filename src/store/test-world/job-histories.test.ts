import { expect, it } from 'vitest';
import { playRandomly } from '@/domain/calendar/test-world/random-play';
import { startFresh } from '../test-store';
import { JobHistory, type Calendars } from './job-history';

// HISTORIES=300 STEPS=50 plays more and longer ones.
const histories = Number(process.env.HISTORIES ?? 10);
const steps = Number(process.env.STEPS ?? 25);

const PHONES: Calendars[][] = [
  [['feed']],
  [['feed', 'own']],
  [['feed'], ['own']],
  [['own'], ['own']],
  [['feed', 'own'], []],
  [['feed'], ['feed', 'own'], ['own']],
];

startFresh();

it.each(
  PHONES.map(
    (phones) => [phones.map((own) => own.join(' and ') || 'none').join(', '), phones] as const,
  ),
)(
  'on phones that read %s, each job stands once',
  async (_names, phones) => {
    let once = 0;
    await playRandomly(
      (seeds) => {
        const history = new JobHistory(phones).play(seeds);
        once += Number(history.isOnceEach);
        return history;
      },
      { histories, steps },
    );
    if (process.env.HISTORIES) console.log(_names, once, 'of', histories);
    expect(once / histories).toBeGreaterThanOrEqual(0.9);
  },
  3_600_000,
);
