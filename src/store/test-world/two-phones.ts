import { expect } from 'vitest';
import { Phone } from './phone';

// What two phones of one user may hold, and how they sync.

/** The hours of one day in March. */
export const at = (hour: number, day = 2) => new Date(Date.UTC(2026, 2, day, hour)).toISOString();

export const block = {
  hospitalId: 'h1',
  title: 'March block',
  startDate: '2026-03-01',
  endDate: '2026-03-31',
  status: 'active',
} as const;
export const night = {
  title: 'ED night',
  start: '2026-03-20T23:00:00.000Z',
  end: '2026-03-21T11:00:00.000Z',
  source: 'manual',
} as const;
export const offer = {
  facility: 'Harbour Hospital',
  rateCents: 25_000,
  unit: 'hour',
  startDate: '2026-04-01',
  endDate: '2026-04-10',
  shiftCount: 3,
  shiftHours: 12,
  shiftStartTime: '07:00',
  covered: { travel: true, lodging: true, rentalCar: false, malpractice: true },
  travelMode: 'fly',
} as const;

/** Syncs two phones until both have heard of all, whichever begins. */
export function sync(hour: number, ...phones: [Phone, Phone]): void {
  const [first, second] = phones;
  first.sync(at(hour), second.backup());
  second.sync(at(hour), first.backup());
  const settled = first.state;
  first.sync(at(hour), second.backup());
  expect(first.state, 'The second sync brings no news.').toBe(settled);
}

/** Plays it twice: whichever phone syncs first, both end with the same. */
export function inBothOrders(
  play: (sync: (hour: number) => void, a: Phone, b: Phone) => void,
): void {
  for (const isSwapped of [false, true]) {
    const [a, b] = [new Phone(), new Phone()];
    play((hour) => (isSwapped ? sync(hour, b, a) : sync(hour, a, b)), a, b);
  }
}
