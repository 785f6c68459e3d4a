/*
 * Reads the phone's own calendars through the platform's port and turns its rows into what the app
 * expects of a source. Both reads check the permission first, then parse what came back, so a
 * refusal or an unreadable answer ends as a typed failure and not as an empty list. Nothing is
 * kept between calls.
 */
import { fetchCalendarsIsolated } from '@/domain/calendar/providers/calendar-fetch';
import { CALENDAR_KINDS } from '@/domain/calendar/providers/calendar-kinds';
import {
  deviceCalendarAccount,
  deviceCalendarName,
  deviceSnapshot,
  parseDeviceCalendars,
} from '@/domain/calendar/providers/device-events';
import {
  CalendarPermissionDenied,
  ProviderResponseError,
  SourceFailure,
  toSourceError,
} from '@/domain/calendar/providers/source-failures';
import { deviceCalendarEnabled } from '@/domain/calendar/switches';
import { deviceCalendarPort } from '@/platform/device-calendar';
import type { CalendarProvider } from './calendar-provider';

const LABEL = CALENDAR_KINDS.device.label;

const isAllowed = async () => (await deviceCalendarPort.permission()) === 'granted';

/**
 * Looks at the permission without asking for it: the system's question comes up in connect alone,
 * not in the middle of a sync.
 */
async function assertPermission(): Promise<void> {
  if (await isAllowed()) return;
  throw new SourceFailure({ kind: 'auth_revoked' }, LABEL);
}

async function readCalendars() {
  const calendars = parseDeviceCalendars(await deviceCalendarPort.listCalendars());
  if (!calendars.ok) throw new ProviderResponseError(calendars.error);
  return calendars.value;
}

export const deviceCalendarProvider: CalendarProvider = {
  id: 'device',
  label: LABEL,
  isAvailable: () => deviceCalendarEnabled && deviceCalendarPort.isAvailable(),
  isReady: isAllowed,

  async connect() {
    // With the permission already granted, the right side isn't run and the user sees no question.
    const isGranted =
      (await isAllowed()) || (await deviceCalendarPort.requestPermission()) === 'granted';
    if (!isGranted) throw new CalendarPermissionDenied();
    return { accountLabel: 'This phone' };
  },

  /** The permission stays: only the user can take it back, in the phone's settings. */
  async disconnect() {},

  async listCalendars() {
    await assertPermission();
    return (await readCalendars()).map((calendar) => {
      const account = deviceCalendarAccount(calendar);
      return {
        id: calendar.id,
        name: deviceCalendarName(calendar),
        ...(calendar.isPrimary != null && { primary: calendar.isPrimary }),
        ...(account && { account }),
      };
    });
  },

  async listEvents(calendarIds, { from, to }) {
    // This and the reading of the calendar list stand outside fetchCalendar, so a failure here
    // rejects the whole call instead of one calendar.
    await assertPermission();
    // The phone lists no events for a calendar that it no longer has, as for an empty one. Taken
    // for empty, it would call off all of the user's shifts.
    const present = new Set((await readCalendars()).map(({ id }) => id));
    // Throws for its own calendar: an id that is gone or rows that can't be parsed are told apart
    // from a calendar that has no events.
    const fetchCalendar = async (calendarId: string) => {
      if (!present.has(calendarId)) throw new SourceFailure({ kind: 'calendar_gone' }, LABEL);
      const rows = await deviceCalendarPort.listEvents(calendarId, from, to);
      const events = deviceSnapshot(calendarId, rows);
      if (!events.ok) throw new ProviderResponseError(events.error);
      return { events: events.value, truncated: false };
    };
    return fetchCalendarsIsolated(calendarIds, fetchCalendar, toSourceError);
  },
};
