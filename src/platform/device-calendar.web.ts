import type {
  DeviceCalendarPort,
  DeviceCalendarRow,
  DeviceEventRow,
  DevicePermission,
} from './device-calendar.types';

/** Where tests put calendars and events of their own, and the answer to the question for access. */
const STORED = 'velno.device-calendar';

type Stored = {
  readonly permission: DevicePermission;
  readonly calendars: readonly DeviceCalendarRow[];
  /** By calendar. */
  readonly events: Readonly<Record<string, readonly DeviceEventRow[]>>;
};

/** A browser has no calendar. This one has a shift tomorrow, so that there is something to find. */
function sample(): Stored {
  const start = new Date();
  start.setDate(start.getDate() + 1);
  start.setHours(7, 0, 0, 0);
  const shift: DeviceEventRow = {
    id: '1',
    title: 'ER shift',
    location: 'Lakeshore General',
    notes: null,
    startDate: start,
    endDate: new Date(start.getTime() + 12 * 3_600_000),
    allDay: false,
    availability: 'busy',
    status: 'confirmed',
    originalId: null,
    recurrenceRule: null,
  };
  const calendar = { id: 'phone', title: 'My calendar', name: null, isPrimary: true, source: null };
  return { permission: 'denied', calendars: [calendar], events: { phone: [shift] } };
}

function read(): Stored {
  const text = localStorage.getItem(STORED);
  return { ...sample(), ...(text === null ? {} : JSON.parse(text)) };
}

export const deviceCalendarPort: DeviceCalendarPort = {
  permission: async () => (read().permission === 'granted' ? 'granted' : 'denied'),

  async requestPermission() {
    const stored = read();
    if (stored.permission === 'blocked') return 'blocked';
    localStorage.setItem(STORED, JSON.stringify({ ...stored, permission: 'granted' }));
    return 'granted';
  },

  listCalendars: async () => read().calendars,

  async listEvents(calendarId, from, to) {
    return (read().events[calendarId] ?? [])
      .map((event) => ({
        ...event,
        startDate: new Date(event.startDate),
        endDate: new Date(event.endDate),
      }))
      .filter(({ startDate, endDate }) => startDate < to && endDate >= from);
  },
};
