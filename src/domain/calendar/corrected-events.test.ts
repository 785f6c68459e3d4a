/*
 * Checks which vanished events are recognised among the new ones, with short tuples in place of
 * whole events. Each case is turned into events, matched, and read back as pairs of list
 * positions, so "0>0" means that the first vanished event is the first new one. The events have
 * neither dates nor clock times, so they are compared by their instants.
 */
import { expect, test } from 'vitest';
import { correctedEvents } from './corrected-events';

type Written = [title: string, start: string, hours: number, location?: string];

/** Events of March, such as "ED" from "10T07" for 12 hours. */
const eventOf = ([title, start, hours, location]: Written) => {
  const startMs = Date.parse(`2025-03-${start}:00:00.000Z`);
  const end = new Date(startMs + hours * 3_600_000).toISOString();
  return { title, start: new Date(startMs).toISOString(), end, location };
};

/** By the places in their lists: which new event each vanished one is. */
function pairsOf(vanished: Written[], news: Written[]): string[] {
  // The arrays are kept because `indexOf` finds an event by identity, and the map holds these same
  // objects.
  const [before, after] = [vanished.map(eventOf), news.map(eventOf)];
  const pairs = correctedEvents(before, after);
  return [...pairs].map(([event, former]) => `${before.indexOf(former)}>${after.indexOf(event)}`);
}

const day = (start: string, title = 'ED', location?: string): Written => [
  title,
  start,
  12,
  location,
];
const call = (start: string): Written => ['Call', start, 24];

// One hour later still shares 11 of 12 hours, while "right behind" shares none. Shifts at 05 and
// 09 each share 10 hours with the one at 07, more than half, so neither is chosen. A call moved to
// 11T08 shares 23 hours with its own former and 1 with the next, and only the 23 exceed half of
// 24.
test.each<[string, Written[], Written[], string[]]>([
  ['an hour later', [day('10T07')], [day('10T08')], ['0>0']],
  ['in another room', [day('10T07')], [day('10T07', 'ED', 'Room 4')], ['0>0']],
  ['later and in another place', [day('10T07')], [day('10T08', 'ED', 'Duluth')], []],
  ['by another name', [day('10T07')], [day('10T08', 'ICU')], []],
  ['on another day', [day('10T07')], [day('11T07')], []],
  ['right behind', [day('10T07')], [day('10T19')], []],
  ['two of them', [day('10T07')], [day('10T05'), day('10T09')], []],
  ['of two', [day('10T05'), day('10T09')], [day('10T07')], []],
  [
    '24-hour calls in a row, an hour later',
    ['10T07', '11T07', '12T07'].map(call),
    ['10T08', '11T08', '12T08'].map(call),
    ['0>0', '1>1', '2>2'],
  ],
])('an event that vanished is one that is new: %s', (_how, vanished, news, pairs) => {
  expect(pairsOf(vanished, news)).toEqual(pairs);
});

test('a year of shifts that all begin an hour later is known again', () => {
  const year = (hour: string) =>
    Array.from({ length: 200 }, (_, n) =>
      day(`${String((n % 28) + 1).padStart(2, '0')}T${hour}`, `ED ${n}`),
    );
  // The days repeat after 28, but each title has its own number, so no two shifts compete.
  expect(pairsOf(year('07'), year('08'))).toHaveLength(200);
  // So many at one time are none that anybody works.
  const crowd = (hour: string) => Array.from({ length: 20_000 }, () => day(`10T${hour}`));
  // With one title on one day, the crowd exceeds the limit of 50 and is given up before any spans
  // are compared; otherwise that would take 20,000 times 20,000 comparisons.
  expect(pairsOf(crowd('07'), crowd('08'))).toEqual([]);
});
