/*
 * Checks when reconcileConnected treats events of different sources as one, looking only at the
 * new candidates a run raises. Each case sets the calendars being read against the records already
 * stored.
 */
import { describe, expect, it } from 'vitest';
import { reconcileConnected } from './reconcile-calendar';
import {
  candidateOf,
  contextAt,
  eventOf,
  EVERY_EVENT_IS_A_SHIFT,
  shiftOf,
  stateOf,
} from './test-world/records';

describe('reconcileConnected', () => {
  const feed = { provider: 'ics', calendarId: 'feed' } as const;
  const google = { provider: 'google', calendarId: 'work' } as const;
  const feedEvent = eventOf({ ...feed, externalId: 'i1' });
  const syncFeed = (records: Parameters<typeof stateOf>[0]) =>
    reconcileConnected([feedEvent], stateOf(records), [feed], contextAt(), EVERY_EVENT_IS_A_SHIFT);

  // Only the feed is connected, so a stored record of another provider is what makes the run look
  // across sources.
  it.each([
    ['a shift', { shifts: [shiftOf(eventOf())] }],
    ['a candidate', { candidates: [candidateOf(eventOf())] }],
  ])('lets a new source take over %s of the source that the user left', (_case, records) => {
    expect(syncFeed(records).newCandidates).toEqual([]);
  });

  it('raises an event once when two sources show it', () => {
    const both = reconcileConnected(
      [feedEvent, eventOf()],
      stateOf(),
      [feed, google],
      contextAt(),
      EVERY_EVENT_IS_A_SHIFT,
    );
    // The feed's copy alone is raised, though both were fetched.
    expect(both.newCandidates.map(({ event }) => event.provider)).toEqual(['ics']);
  });

  it('keeps two events of one source apart, however alike', () => {
    const twin = candidateOf(eventOf({ ...feed, externalId: 'i2' }));
    // The stored twin shares the provider but not the externalId, so the fetched event still comes
    // up as new.
    expect(syncFeed({ candidates: [twin] }).newCandidates).toHaveLength(1);
  });
});
