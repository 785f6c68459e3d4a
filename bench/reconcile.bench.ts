/*
 * Times how a calendar sync reconciles fetched events with what the app already holds. Each
 * builder prepares events, candidates, shifts and a mirror of the last download, and returns a
 * function that only reconciles them, so the preparation isn't measured. The events come from
 * `eventIn`, which derives all their fields from a calendar, a number and a shift in hours. The
 * baseline is itself a sync, so the figures show how the cost grows with the input.
 */
import { mirroredEventOf } from '../src/domain/calendar/calendar-mirror';
import { CALENDAR_POLICY } from '../src/domain/calendar/policy';
import { reconcileSources } from '../src/domain/calendar/reconcile-calendar';
import { candidateToShift, toCandidate } from '../src/domain/calendar/review/candidates';
import type { SyncState } from '../src/domain/calendar/sync-records';
import type { CalendarEvent } from '../src/domain/records/calendar-event';
import { printRatios } from './ratios';

const HOUR_MS = 3_600_000;
const MINUTE_MS = 60_000;
const NOW_MS = Date.parse('2025-03-01T12:00:00.000Z');
const WINDOW = { from: '2025-01-30T00:00:00.000Z', to: '2025-06-30T00:00:00.000Z' };

const GOOGLE = { provider: 'google', calendarId: 'work' } as const;
const FEED = { provider: 'ics', calendarId: 'feed' } as const;
const OTHERS = ['team', 'family', 'old'].map((calendarId) => ({
  provider: 'google' as const,
  calendarId,
}));

/**
 * `iso` can be called here because function declarations are hoisted, but `NOW_MS` has to be set
 * above. `createId` gives the same id each time for the same prefix, so its ids are not unique.
 */
const context = { now: iso(NOW_MS), createId: (prefix: string) => `${prefix}_new` };

/** The busiest sync: two sources show the same work, some of it is new and some has moved. */
function syncOf(fetched: number): () => unknown {
  const half = fetched / 2;
  // Both sources number their events from 0, so event 5 of one has the same UID, title and times
  // as event 5 of the other. Only the provider and the calendar differ.
  const google = Array.from({ length: half }, (_, i) => eventIn(GOOGLE, i, 0));
  const feed = Array.from({ length: half }, (_, i) => eventIn(FEED, i, 0));
  // Every tenth event of the feed is new to the app, every seventh at Google has moved since.
  const known = google.filter((_, i) => i % 10 !== 0);
  const before = known.map((event, i) => (i % 7 === 0 ? eventIn(GOOGLE, i, 2) : event));
  const verdict = { isCandidate: true, score: 0.9, reasons: [] };
  const candidates = before.map((event) => toCandidate(event, verdict, context));
  // Fills the shifts up to 1.25 times the fetched events: for 1,000 there are 450 in `before` and
  // 800 here. Their negative numbers, from -1,000 down, put them before the start of `WINDOW`.
  const past = Array.from({ length: fetched * 1.25 - before.length }, (_, i) =>
    eventIn({ ...GOOGLE, calendarId: 'old' }, -i - 1_000, 0),
  );
  const shifts = [...candidates, ...past.map((event) => toCandidate(event, verdict, context))].map(
    (candidate) => candidateToShift(candidate, context.now),
  );
  // The first tenth of the feed's events is left out of its mirror, 50 of 500 when 1,000 are
  // fetched. The other calendars are known from the mirror alone: none of their events is among
  // those fetched, and their numbers from 10,000 keep the ids apart.
  const mirror = [
    { ...FEED, seenAt: context.now, events: feed.slice(half / 10).map(mirroredEventOf) },
    { ...GOOGLE, seenAt: context.now, events: before.map(mirroredEventOf) },
    ...OTHERS.map((calendar) => ({
      ...calendar,
      seenAt: context.now,
      events: Array.from({ length: fetched / 2 }, (_, i) =>
        mirroredEventOf(eventIn(calendar, i + 10_000, 0)),
      ),
    })),
  ];
  const state: SyncState = {
    shifts,
    candidates: candidates.map((candidate) => ({ ...candidate, status: 'accepted' })),
    rules: CALENDAR_POLICY.detection.defaultRules,
    ignorePatterns: [],
    mirror,
    snapshot: { window: WINDOW, calendars: [GOOGLE, FEED] },
  };
  const events = [...google, ...feed];
  return () => reconcileSources(events, state, [GOOGLE, FEED, ...OTHERS], context);
}

function eventIn(
  calendar: { provider: 'google' | 'ics'; calendarId: string },
  number: number,
  movedByHours: number,
): CalendarEvent {
  // The remainder keeps later events inside `WINDOW`: number 2,799 starts on 26 June at 03:00 UTC,
  // and number 2,800 is back at `NOW_MS`. A negative number stays negative and lies in the past.
  const startMs = NOW_MS + (number % 2_800) * HOUR_MS + movedByHours * HOUR_MS;
  return {
    ...calendar,
    externalId: `event${number}`,
    iCalUID: `event${number}@hospital`,
    title: `ER shift ${number % 40}`,
    start: iso(startMs),
    end: iso(startMs + 10 * HOUR_MS),
    allDay: false,
    status: 'confirmed',
    updated: iso(NOW_MS - movedByHours),
    location: 'Mercy Hospital',
  };
}

function iso(ms: number): string {
  return new Date(ms).toISOString();
}

/** Series of one UID whose occurrences are all a minute later at the next download. */
function syncOfMovedSeries(occurrences: number): () => unknown {
  const seriesAt = (minutes: number): CalendarEvent[] =>
    Array.from({ length: occurrences }, (_, i) => {
      // Occurrences start every 15 minutes and last 60, so up to four overlap.
      const start = iso(NOW_MS + (i * HOUR_MS) / 4 + minutes * MINUTE_MS);
      const end = iso(NOW_MS + (i * HOUR_MS) / 4 + (minutes + 60) * MINUTE_MS);
      // The id contains the start, so a minute's move changes it:
      // `series#2025-03-01T12:00:00.000Z` becomes `series#2025-03-01T12:01:00.000Z`. No moved
      // occurrence can be found again by its `externalId`, and the UID is the same for all.
      const ids = { externalId: `series#${start}`, iCalUID: 'series', recurringEventId: 'series' };
      return { ...eventIn(FEED, 0, 0), ...ids, start, end };
    });
  const verdict = { isCandidate: true, score: 0.9, reasons: [] };
  const google = Array.from({ length: 200 }, (_, i) => eventIn(GOOGLE, i, 0));
  const before = seriesAt(0);
  const state: SyncState = {
    shifts: [],
    candidates: before.map((event, i) => ({
      ...toCandidate(event, verdict, context),
      id: `cand${i}`,
    })),
    rules: CALENDAR_POLICY.detection.defaultRules,
    ignorePatterns: [],
    mirror: [
      { ...FEED, seenAt: context.now, events: before.map(mirroredEventOf) },
      { ...GOOGLE, seenAt: context.now, events: google.map(mirroredEventOf) },
    ],
    snapshot: { window: WINDOW, calendars: [GOOGLE, FEED] },
  };
  const events = [...google, ...seriesAt(1)];
  return () => reconcileSources(events, state, [GOOGLE, FEED], context);
}

// Twice the events at about 2 × means that the cost grows in step with them, while about 4 × would
// mean that it grows with their square.
printRatios('A sync of 2,000 events, against one of 1,000', syncOf(1_000), {
  'twice the events': syncOf(2_000),
  '14,000 occurrences of a series, all moved by a minute': syncOfMovedSeries(14_000),
});
