/*
 * Checks how a job that was accepted twice, from a feed and from a phone, becomes one shift once
 * both calendars agree on its time, and when equal events must stay separate shifts. Each test
 * chains runs: events are reconciled with the stored records, the waiting candidates are accepted,
 * and the result is the starting point of the next run. The mirror travels along in those records,
 * and by it a later run can tell which events have vanished.
 */
import { expect, test } from 'vitest';
import type { CalendarEvent } from '../../records/calendar-event';
import type { Shift } from '../../records/shift';
import { FORMER_PHONE, mirroredEventOf } from '../calendar-mirror';
import { identityOfEvent } from '../event-links';
import { reconcileSources } from '../reconcile-calendar';
import { shiftsToAccept } from '../review/candidates';
import { applySyncPatch, type SyncedCollections } from '../sync-patch';
import {
  contextAt,
  daysLater,
  eventOf,
  EVERY_EVENT_IS_A_SHIFT,
  NOW,
  snapshotOf,
  stateOf,
} from '../test-world/records';

/**
 * Twins are only looked for across sources, and heldEvents takes the provider as the source, so
 * these two must not share one.
 */
const FEED = { provider: 'ics', calendarId: 'feed' } as const;
const PHONE = { provider: 'device', calendarId: 'phone' } as const;

/** The stored records after the two calendars were read to their end. */
function synced(stored: SyncedCollections, events: readonly CalendarEvent[]): SyncedCollections {
  const { calendarMirror: mirror, ...records } = stored;
  // The snapshot names both calendars as read to their end, so an event left out of the list
  // counts as gone, not as unread.
  const state = stateOf({ ...records, mirror, snapshot: snapshotOf([FEED, PHONE]) });
  const patch = reconcileSources(events, state, [FEED, PHONE], contextAt(), EVERY_EVENT_IS_A_SHIFT);
  return applySyncPatch(stored, patch);
}

const NOTHING: SyncedCollections = {
  candidates: [],
  shifts: [],
  changedShiftIds: [],
  calendarMirror: [],
};

/**
 * Accepts whatever is pending. The change reaches only the shifts made here, not those that were
 * stored before.
 */
function accepted(stored: SyncedCollections, change = (shift: Shift) => shift): SyncedCollections {
  const waiting = stored.candidates.filter(({ status }) => status === 'pending');
  return {
    ...stored,
    shifts: [...stored.shifts, ...shiftsToAccept(waiting, stored.shifts, NOW)].map(change),
    candidates: stored.candidates.map((one) => ({ ...one, status: 'accepted' })),
  };
}

const inFeed = eventOf({ ...FEED, externalId: 'f', iCalUID: 'f' });
const onPhone = eventOf({ ...PHONE, externalId: 'p' });
/**
 * A day apart, the two events don't pass for the same job, so each gets a candidate and then a
 * shift.
 */
const lagging = daysLater(onPhone, -1);
const states = ({ shifts }: SyncedCollections) =>
  shifts.map(({ source, sourceState = 'active' }) => `${source} ${sourceState}`);

test('a job that was accepted twice is one shift once both calendars agree', () => {
  // The feed's shift is made the older one, because bySubstance keeps the older of two shifts
  // without work in them. Left alone, the phone's shift is the one kept, as in the next test.
  const twice = accepted(synced(NOTHING, [inFeed, lagging]), (shift) =>
    shift.source === 'ics' ? { ...shift, createdAt: '2025-02-28T12:00:00.000Z' } : shift,
  );
  expect(states(twice)).toEqual(['ics active', 'device active']);

  const agreed = synced(twice, [inFeed, onPhone]);
  expect(states(agreed)).toEqual(['ics active', 'device cancelled']);
  expect(agreed.changedShiftIds).toEqual([agreed.shifts[1]!.id]);
  // Whoever keeps the other one all the same is not asked again.
  const [one, twin] = agreed.shifts;
  const kept = { ...agreed, changedShiftIds: [], shifts: [one!, { ...twin!, keptAt: NOW }] };
  const moved = [inFeed, onPhone].map((event) => daysLater(event, 1));
  // In the second round both events move by a day: the kept shift follows them, while the twin
  // stays as it is and no candidate appears.
  for (const events of [[inFeed, onPhone], moved]) {
    const next = synced(kept, events);
    expect(states(next)).toEqual(['ics active', 'device cancelled']);
    expect(next.shifts[0]).toMatchObject({ start: events[0]!.start });
    expect(next.changedShiftIds).not.toContain(next.shifts[1]!.id);
    expect(next.candidates.filter(({ status }) => status === 'pending')).toEqual([]);
  }
});

test('the kept one is called off once both calendars have dropped the job', () => {
  const agreed = synced(accepted(synced(NOTHING, [inFeed, lagging])), [inFeed, onPhone]);
  expect(states(agreed)).toEqual(['ics cancelled', 'device active']);
  // The phone has dropped its event, but withTwinsUnited gave the feed's event to the kept shift,
  // which therefore still has one to stand for.
  const lags = synced(agreed, [inFeed]);
  expect(states(lags)).toEqual(['ics cancelled', 'device active']);
  expect(states(synced(lags, []))).toEqual(['ics cancelled', 'device cancelled']);
});

test('the one with an assignment or edits is kept', () => {
  // For bySubstance userEditedAt alone counts as work, even with an empty list of edited fields.
  for (const work of [{ assignmentId: 'a' }, { userEditedAt: NOW, userEditedFields: [] }]) {
    const twice = accepted(synced(NOTHING, [inFeed, lagging]), (shift) =>
      shift.source === 'device' ? { ...shift, ...work } : shift,
    );
    expect(states(synced(twice, [inFeed, onPhone]))).toEqual(['ics cancelled', 'device active']);
  }
});

test('a copy that another phone held doesn’t keep the two apart', () => {
  const twice = accepted(synced(NOTHING, [inFeed, lagging]));
  const identity = identityOfEvent(inFeed);
  // This copy carries the identity of the feed's event. heldEvents names its source by calendarId;
  // named by provider, it could give both shifts a source in common, and they would pass for two
  // jobs.
  const former = { ...mirroredEventOf(onPhone), externalId: 'former p', identity };
  const calendarMirror = [
    ...twice.calendarMirror,
    { ...FORMER_PHONE, seenAt: NOW, events: [former] },
  ];
  const agreed = synced({ ...twice, calendarMirror }, [inFeed, onPhone]);
  expect(states(agreed)).toEqual(['ics cancelled', 'device active']);
});

test('two equal events of one calendar stay two shifts', () => {
  const other = { ...inFeed, externalId: 'g', iCalUID: 'g' };
  const phones = [onPhone, { ...onPhone, externalId: 'q' }];
  const stored = accepted(synced(NOTHING, [inFeed, other, ...phones]));
  // Title and times are equal, but both shifts have the feed and the phone among their sources.
  // Such an overlap means two jobs to twinShifts.
  expect(states(synced(stored, [inFeed, other, ...phones]))).toEqual(['ics active', 'ics active']);
});

test('events whose titles begin alike are as many shifts as each calendar has', () => {
  // The ids become p0, p1, f0 and f1. Without an iCalUID, only what the events look like can pair
  // them.
  const named = (event: CalendarEvent, ends: string[]) =>
    ends.map((end, at) => ({
      ...event,
      externalId: `${event.externalId}${at}`,
      iCalUID: undefined,
      title: `Mercy hospital emergency night${end}`,
    }));
  const events = [...named(onPhone, ['', ' trauma']), ...named(inFeed, ['', ' pediatrics'])];
  const stored = accepted(synced(NOTHING, events));
  expect(stored.shifts).toHaveLength(2);
  expect(states(synced(stored, events))).toEqual(states(stored));
});
