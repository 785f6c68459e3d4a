import {
  DEMO_CALENDARS,
  demoEvents,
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
  label: 'Demo calendar',
  isAvailable: () => true,
  connect: async () => ({ accountLabel: 'demo@velno.example' }),
  async disconnect() {},
  listCalendars: async () => DEMO_CALENDARS,
  listEvents: async (calendarIds) => ({
    events: demoEvents(toDateKey(clock.now()), scenario, calendarIds),
    failed: [],
    truncated: [],
  }),
};
