import type {
  DeviceCalendarPort,
  DeviceCalendarRow,
  DeviceEventRow,
  DevicePermission,
} from './device-calendar.types';

/** A browser has no calendar, unless a test has put one here. */
const STORED = 'velno.device-calendar';

type Stored = {
  /** The answer to the question for access. */
  readonly permission: DevicePermission;
  readonly calendars: readonly DeviceCalendarRow[];
  /** By calendar. */
  readonly events: Readonly<Record<string, readonly DeviceEventRow[]>>;
};

const NONE: Stored = { permission: 'blocked', calendars: [], events: {} };

/** What a test leaves out of the calendar that it puts here. */
const EMPTY: Stored = {
  permission: 'denied',
  calendars: [{ id: 'phone', title: 'My calendar', name: null, isPrimary: true, source: null }],
  events: {},
};

function read(): Stored {
  const text = localStorage.getItem(STORED);
  return text === null ? NONE : { ...EMPTY, ...JSON.parse(text) };
}

export const deviceCalendarPort: DeviceCalendarPort = {
  isAvailable: () => localStorage.getItem(STORED) !== null,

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
