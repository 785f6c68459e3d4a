import { DAY_MS } from '../../dates/durations';
import type { CalendarEvent } from '../../records/calendar-event';
import type {
  CalendarMirror,
  CalendarSnapshot,
  SnapshotCalendar,
} from '../../records/calendar-mirror';
import type { CandidateShift } from '../../records/candidate-shift';
import type { Shift } from '../../records/shift';
import { mirroredEventOf, mirrorKeyOf } from '../calendar-mirror';
import { CALENDAR_POLICY } from '../policy';
import type { ReconcilePorts } from '../reconcile-ports';
import { candidateToShift } from '../review/candidates';
import type { RunContext, SyncState } from '../sync-records';

// Records for the tests of this folder. Everything happens around noon of 1 March 2025, UTC.
export const NOW = '2025-03-01T12:00:00.000Z';

export function eventOf(fields: Partial<CalendarEvent> = {}): CalendarEvent {
  return {
    provider: 'google',
    externalId: 'g1',
    calendarId: 'work',
    title: 'ER shift',
    start: '2025-03-10T07:00:00.000Z',
    end: '2025-03-10T19:00:00.000Z',
    allDay: false,
    status: 'confirmed',
    updated: '2025-02-01T00:00:00.000Z',
    ...fields,
  };
}

/** An all-day event over several days, as calendars show an assignment. */
export function blockOf(
  startDate: string,
  endDateExclusive: string,
  fields: Partial<CalendarEvent> = {},
): CalendarEvent {
  return eventOf({
    title: 'Tampa block',
    start: `${startDate}T06:00:00.000Z`,
    end: `${endDateExclusive}T06:00:00.000Z`,
    allDay: true,
    dates: { startDate, endDateExclusive },
    ...fields,
  });
}

export function candidateOf(
  event: CalendarEvent,
  fields: Partial<CandidateShift> = {},
): CandidateShift {
  return {
    id: `cand_${event.externalId}`,
    event,
    score: 0.8,
    reasons: [],
    status: 'pending',
    discoveredAt: '2025-02-01T00:00:00.000Z',
    ...fields,
  };
}

/** The same event as another one of that many days later. */
export function daysLater(
  event: CalendarEvent,
  days: number,
  fields: Partial<CalendarEvent> = {},
): CalendarEvent {
  const later = (text: string) => new Date(Date.parse(text) + days * DAY_MS).toISOString();
  return { ...event, start: later(event.start), end: later(event.end), ...fields };
}

/** The shift that the user made of an event. */
export function shiftOf(event: CalendarEvent, fields: Partial<Shift> = {}): Shift {
  return candidateToShift(candidateOf(event), '2025-02-02T00:00:00.000Z', fields);
}

export function stateOf(fields: Partial<SyncState> = {}): SyncState {
  return {
    shifts: [],
    candidates: [],
    rules: CALENDAR_POLICY.detection.defaultRules,
    ignorePatterns: [],
    ...fields,
  };
}

/** The mirror after an earlier run, in which the calendars held their own of the events. */
export function mirrorOf(
  calendars: readonly SnapshotCalendar[],
  events: readonly CalendarEvent[],
): CalendarMirror[] {
  return calendars.map((calendar) => ({
    ...calendar,
    seenAt: '2025-02-28T12:00:00.000Z',
    events: events
      .filter((event) => mirrorKeyOf(event) === mirrorKeyOf(calendar))
      .map(mirroredEventOf),
  }));
}

/** Says that the run read these calendars from beginning to end. */
export function snapshotOf(calendars: readonly SnapshotCalendar[]): CalendarSnapshot {
  const window = { from: '2025-01-30T00:00:00.000Z', to: '2025-06-30T00:00:00.000Z' };
  return { window, calendars: [...calendars] };
}

export function contextAt(now: string = NOW): RunContext {
  let ids = 0;
  return {
    now,
    createId: (prefix) => {
      ids += 1;
      return `${prefix}_${now}_${ids}`;
    },
  };
}

/**
 * Takes every living event for a shift, or a long one for a whole assignment: the tests are about
 * calendars, not about detection.
 */
export const EVERY_EVENT_IS_A_SHIFT: ReconcilePorts = {
  detect: ({ status }) =>
    status === 'cancelled'
      ? { isCandidate: false, score: 0, reasons: [] }
      : { isCandidate: true, score: 0.8, reasons: [] },
  infer: ({ allDay, start, end }) =>
    allDay && Date.parse(end) - Date.parse(start) > 3 * DAY_MS ? { assignmentBlock: true } : {},
};
