/*
 * Plays random histories on sets of two to four phones, once with equal and once with different
 * clocks, and again with an older phone among the first four sets. Each case may take an hour
 * before it times out.
 */
import { it } from 'vitest';
import { playRandomly } from '@/domain/calendar/test-world/random-play';
import { startFresh } from '../test-store';
import { History } from './history';
import type { CalendarKind } from './schedule';

// HISTORIES=2000 STEPS=40 plays more and longer ones; worth a few minutes after every change of how
// phones merge.
const histories = Number(process.env.HISTORIES ?? 10);
const steps = Number(process.env.STEPS ?? 25);

const PHONES: CalendarKind[][] = [
  ['none', 'none'],
  ['google', 'google'],
  ['google', 'none', 'google'],
  ['device', 'none'],
  ['device', 'device'],
  ['google', 'device', 'none'],
  ['google', 'device', 'google', 'none'],
];

startFresh();

// The kinds travel as one nested array, so that they arrive whole as the third argument.
it.each(
  PHONES.flatMap((kinds) =>
    [false, true].map(
      (isSkewed) => [kinds.join(', '), isSkewed ? 'different' : 'equal', kinds] as const,
    ),
  ),
)(
  'phones with the calendars %s and %s clocks hold what their user remembers',
  (_names, clocks, kinds) =>
    playRandomly((seeds) => new History(kinds, clocks === 'different').play(seeds), {
      histories,
      steps,
    }),
  3_600_000,
);

// Here each set is spread into arguments, hence the rest parameter.
it.each(PHONES.slice(0, 4))(
  'phones with the calendars %s and %s end alike, though one knows no parts of records',
  (...kinds) =>
    playRandomly((seeds) => new History(kinds, false, true).play(seeds), { histories, steps }),
  3_600_000,
);
