/*
 * Covers the lookup of sources by id and the listings of the demo calendar, whose dates follow the
 * clock. The tests that read the demo fake Date before their first listing, since the expected
 * days hold only for that moment. The scenario goes back to standard before each test, because the
 * last one switches it, and Vitest runs the function that beforeEach returns as the cleanup.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { knownCalendarEvents } from '@/domain/calendar/providers/calendar-fetch';
import { HOUR_MS } from '@/domain/dates/durations';
import { toTimestamp } from '@/domain/values/timestamp';
import { availableProviders, getProvider } from './calendar-providers';
import { setDemoScenario } from './demo-calendar';

beforeEach(() => {
  setDemoScenario('standard');
  return () => void vi.useRealTimers();
});

test('a source is found by its id', () => {
  expect([null, '', 'apple'].map(getProvider)).toEqual([null, null, null]);
  expect(getProvider('demo')?.label).toBe('Demo calendar');
  expect(availableProviders()).toContain(getProvider('demo'));
});

test('the demo calendar stays as it was first read, so that its shifts come', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-06T18:00:00Z') });
  const window = { from: new Date(), to: new Date() };
  const ids = ['demo-work', 'demo-personal'];
  const { events } = await getProvider('demo')!.listEvents(ids, window);
  // An earlier version of the app told them otherwise.
  const seen = events.slice(3).map((event) => ({
    ...event,
    title: 'Nights',
    start: toTimestamp(new Date(Date.parse(event.start) + 3 * HOUR_MS)),
    location: 'Tampa, FL',
  }));
  const candidates = seen.map((event) => ({ event }));
  // Only the events from the fourth on are known, and they must come back with their changed
  // title, start and place. The first three keep the dates of the first reading, though the clock
  // is twelve days on.
  const known = knownCalendarEvents('demo', [], candidates);
  vi.setSystemTime(new Date('2026-03-19T03:00:00Z'));
  const later = await getProvider('demo')!.listEvents(ids, window, { known });
  expect(later.events).toEqual([...events.slice(0, 3), ...seen]);
});

test('the demo calendar goes by the clocks of its hospitals, also when they change', async () => {
  // In New York, 7:00 is 12:00Z before the change of March 8 and 11:00Z after it.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-11T18:00:00Z') });
  const list = async (...ids: string[]) => {
    const window = { from: new Date(), to: new Date() };
    return (await getProvider('demo')!.listEvents(ids, window)).events;
  };
  // Clocks went forward on the night before the first of them.
  expect((await list('demo-work')).slice(0, 2)).toMatchObject([
    { start: '2026-03-08T11:00:00.000Z', end: '2026-03-08T23:00:00.000Z' },
    { start: '2026-03-09T11:00:00.000Z' },
  ]);
  const personal = (await list('demo-personal')).map(({ externalId }) => externalId);
  expect(personal).toEqual(['demo-8', 'demo-9', 'demo-10']);

  setDemoScenario('assignment-only');
  // The end is exclusive: the assignment runs from March 16 through March 20.
  expect(await list('demo-work')).toMatchObject([
    { allDay: true, dates: { startDate: '2026-03-16', endDateExclusive: '2026-03-21' } },
  ]);
  expect(await list('demo-personal')).toEqual([]);
});
