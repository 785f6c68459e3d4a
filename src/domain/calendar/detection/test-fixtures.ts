/*
 * Supplies the hospital, assignment, events and context from which detection tests start. The
 * builders spread `fields` last, so a test states only what matters to it; a nested value is
 * replaced whole and not merged.
 */
import type { CalendarEvent } from '../../records/calendar-event';
import { DEFAULT_EVENT_AVAILABILITY_RULES } from '../../records/shift-filter';
import { DEFAULT_FILTER_RULES } from '../default-filter-rules';
import type { DetectionAssignment, DetectionContext, DetectionHospital } from './detection-context';

export const LARKSPUR: DetectionHospital = {
  id: 'h1',
  name: 'Larkspur Regional Medical Center',
  location: '12 Quarry Lane, Eastbrook',
  timeZone: 'America/Chicago',
};

/**
 * The range holds the default event, which starts on the evening of April 30 in Chicago.
 */
export const LARKSPUR_SPRING: DetectionAssignment = {
  id: 'asg1',
  hospitalId: LARKSPUR.id,
  title: 'Larkspur spring',
  startDate: '2024-04-01',
  endDate: '2024-05-31',
  status: 'active',
};

/** A night of 12 hours in Chicago that says nothing about itself. */
export function calendarEvent(fields: Partial<CalendarEvent> = {}): CalendarEvent {
  // Midnight to noon in UTC is 19:00 to 07:00 in Chicago, five hours behind in May.
  return {
    provider: 'google',
    externalId: 'event1',
    calendarId: 'work',
    title: 'Busy',
    start: '2024-05-01T00:00:00.000Z',
    end: '2024-05-01T12:00:00.000Z',
    allDay: false,
    status: 'confirmed',
    updated: '2024-04-01T00:00:00.000Z',
    ...fields,
  };
}

export function allDayEvent(
  startDate: string,
  endDateExclusive: string,
  fields: Partial<CalendarEvent> = {},
): CalendarEvent {
  // 05:00 UTC is midnight in Chicago only during daylight saving time.
  return calendarEvent({
    start: `${startDate}T05:00:00.000Z`,
    end: `${endDateExclusive}T05:00:00.000Z`,
    allDay: true,
    dates: { startDate, endDateExclusive },
    ...fields,
  });
}

export function detectionContext(fields: Partial<DetectionContext> = {}): DetectionContext {
  return {
    rules: DEFAULT_FILTER_RULES,
    ignorePatterns: [],
    knownHospitalNames: [],
    availabilityRules: DEFAULT_EVENT_AVAILABILITY_RULES,
    hospitals: [],
    assignments: [],
    timeZone: 'America/Chicago',
    ...fields,
  };
}
