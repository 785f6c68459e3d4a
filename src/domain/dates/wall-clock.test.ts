import { expect, it } from 'vitest';
import { localWallClock, readableWallClock } from './wall-clock';

it.each([
  ['2024-05-01T03:00:00.000Z', 'America/Los_Angeles', '2024-04-30', 20 * 60],
  ['2024-03-10T07:30:00.000Z', 'America/Chicago', '2024-03-10', 90],
  ['2024-03-10T08:30:00.000Z', 'America/Chicago', '2024-03-10', 3 * 60 + 30],
  ['2024-05-01T05:00:00.000Z', 'America/Chicago', '2024-05-01', 0],
  ['2024-03-10T07:30:00.000Z', undefined, '2024-03-10', 7 * 60 + 30],
  ['2024-05-01T22:15:00.000Z', 'Mars/Olympus', '2024-05-01', 22 * 60 + 15],
  ['2024-05-01', undefined, '2024-05-01', 0],
])('reads %s in %s', (instant, zone, date, minutes) => {
  expect(localWallClock(instant, zone)).toEqual({ date, minutes });
});

it('reads no clock where none was written', () => {
  expect(localWallClock('soon', 'America/Chicago')).toBeUndefined();
  expect(readableWallClock('2024-05-01T24:00:00Z', 'America/Chicago')).toBeUndefined();
  expect(readableWallClock('2024-05-01T24:00:00Z')).toBeUndefined();
});
