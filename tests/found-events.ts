/*
 * Builds what a connected calendar holds for a given day: candidate shifts, one suggested
 * assignment and the connection itself. `foundEvents` counts every date from `today`, so the data
 * keep their distance to the day a test runs on. A table gives the candidates, and `sure` and
 * `unsure` wrap each inferred value with its confidence. Nothing has been decided yet: all
 * candidates and the suggestion are pending.
 */
import type { AssignmentSuggestion } from '@/domain/records/assignment-suggestion';
import type { CalendarConnection } from '@/domain/records/calendar-connection';
import type { CalendarEvent } from '@/domain/records/calendar-event';
import type { CandidateShift } from '@/domain/records/candidate-shift';
import type { InferredField, ShiftInference } from '@/domain/records/shift-inference';
import { at, DAY, dayOf } from './local-time';

// What a sync has found in the physician's calendar and what waits for a decision.

const CALENDAR_ID = 'work';

/**
 * Needs no review, in contrast to `unsure`, which sets the flag and wants a reason of its own.
 */
const sure = <Value>(value: Value): InferredField<Value> => ({
  value,
  confidence: 0.95,
  needsReview: false,
  reason: 'Location matches the hospital',
});

const unsure = <Value>(value: Value, reason: string): InferredField<Value> => ({
  value,
  confidence: 0.5,
  needsReview: true,
  reason,
});

const MADISON = 'St. Brendan Medical Center, Madison, WI';
/**
 * Three candidates share this one object, so changing it in place for one would change it for the
 * others.
 */
const NIGHTS: ShiftInference = { type: sure('night'), hospitalId: sure('hospital_2') };

/** Days from today, hour of the start, hours, title, location, and what was made of it. */
const EVENTS: readonly (readonly [number, number, number, string, string, ShiftInference])[] = [
  [
    2,
    17,
    10,
    'Backup call',
    'Duluth, MN',
    {
      type: unsure('call', 'Title contains “call”'),
      hospitalId: unsure('hospital_0', 'Location fits Lakeshore General'),
    },
  ],
  [18, 19, 12, 'Nights @ St. Brendan', MADISON, NIGHTS],
  [19, 19, 12, 'Nights @ St. Brendan', MADISON, NIGHTS],
  [20, 19, 12, 'Nights @ St. Brendan', MADISON, NIGHTS],
  [-21, 7, 12, 'ED cover', MADISON, { type: sure('day'), hospitalId: sure('hospital_2') }],
];

/** The state of a connected calendar at the given day. */
export function foundEvents(today: string) {
  const now = at(today, 8);
  // Takes the date as midnight UTC and adds whole days. From 2026-03-10, 18 days lead to Mar 28
  // and -21 to Feb 17.
  const dayIn = (days: number) => dayOf(Date.parse(today) + days * DAY);
  const common = {
    provider: 'google',
    calendarId: CALENDAR_ID,
    status: 'confirmed',
    updated: now,
  } as const;

  const candidates = EVENTS.map(
    ([days, hour, hours, title, location, inference], index): CandidateShift => {
      // The end is given as an hour of the first day, even past midnight: a night from 19 with 12
      // hours ends at hour 31, which is 7 in the morning of the next day.
      const times = { start: at(dayIn(days), hour), end: at(dayIn(days), hour + hours) };
      // The ids come from the place in the table, so a row put in between renumbers those after
      // it.
      const event: CalendarEvent = {
        ...common,
        ...times,
        externalId: `event_${index}`,
        title,
        location,
        allDay: false,
      };
      return {
        id: `candidate_${index}`,
        event,
        score: 0.9,
        reasons: [],
        inference,
        status: 'pending',
        discoveredAt: now,
      };
    },
  );

  // The end is exclusive: days 40 to 46 make the week, and the event ends at hour 0 of day 47.
  const dates = { startDate: dayIn(40), endDateExclusive: dayIn(47) };
  const block: AssignmentSuggestion = {
    id: 'suggestion',
    event: {
      ...common,
      externalId: 'event_block',
      title: 'Rapid City week',
      start: at(dates.startDate, 0),
      end: at(dates.endDateExclusive, 0),
      allDay: true,
      dates,
    },
    reasons: [],
    inference: { hospitalId: sure('hospital_1'), assignmentBlock: true },
    status: 'pending',
    discoveredAt: now,
  };

  // The events carry the id of the first calendar, the selected one. The second is there but
  // contributes no event.
  const calendar: CalendarConnection = {
    provider: 'google',
    accountLabel: 'a.reyes@example.com',
    calendars: [
      { id: CALENDAR_ID, name: 'Locums', selected: true },
      { id: 'family', name: 'Family', selected: false },
    ],
    lastSyncAt: now,
    lastError: null,
    state: 'connected',
  };
  return { calendar, candidates, assignmentSuggestions: [block] };
}
