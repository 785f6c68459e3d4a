import { CALENDAR_KINDS } from '@/domain/calendar/providers/calendar-kinds';
import {
  DEMO_CALENDARS,
  demoEvents,
  demoStartDay,
  type DemoScenario,
} from '@/domain/calendar/providers/demo-events';
import { toDateKey } from '@/domain/dates/local-dates';
import { clock } from '@/platform/clock';
import type { CalendarProvider } from './calendar-provider';

let scenario: DemoScenario = 'standard';

/** Which events the demo calendar has from now on. */
export function setDemoScenario(next: DemoScenario): void {
  scenario = next;
}

/** Needs no account and no network. */
export const demoCalendarProvider: CalendarProvider = {
  id: 'demo',
  label: CALENDAR_KINDS.demo.label,
  isAvailable: () => true,
  connect: async () => ({ accountLabel: 'demo@velno.example' }),
  async disconnect() {},
  listCalendars: async () => DEMO_CALENDARS,
  listEvents: async (calendarIds, _window, { known } = {}) => {
    const firstDay = demoStartDay(toDateKey(clock.now()), scenario, known);
    const events = demoEvents(firstDay, scenario, calendarIds).map((event) => {
      // A later version of the app may tell it otherwise: whoever has its shift keeps that.
      const { title, start, end, dates, location } =
        known?.(event.calendarId, event.externalId) ?? event;
      return { ...event, title, start, end, dates, location };
    });
    return { events, failed: [], truncated: [] };
  },
};
