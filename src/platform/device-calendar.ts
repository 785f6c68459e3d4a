import { requireOptionalNativeModule } from 'expo';
import { PermissionsAndroid } from 'react-native';
import type {
  DeviceCalendarPort,
  DeviceCalendarRow,
  DeviceEventRow,
  DevicePermission,
} from './device-calendar.types';

type NativeEvent = Omit<DeviceEventRow, 'startDate' | 'endDate'> & {
  /** In milliseconds, as the end. */
  readonly begin: number;
  readonly end: number;
};

/** The app's own module for Android, in modules/velno-calendar. Expo Go doesn't have it. */
const native = requireOptionalNativeModule<{
  getCalendars(): Promise<DeviceCalendarRow[]>;
  getInstances(calendarId: string, from: number, to: number): Promise<NativeEvent[]>;
}>('VelnoCalendar');

function calendars() {
  // Not an empty list: shifts whose events are gone would be called off.
  if (!native) throw new Error('This build can’t read the phone’s calendar');
  return native;
}

const { READ_CALENDAR } = PermissionsAndroid.PERMISSIONS;

const ANSWERS: Readonly<Record<string, DevicePermission>> = {
  granted: 'granted',
  never_ask_again: 'blocked',
};

export const deviceCalendarPort: DeviceCalendarPort = {
  isAvailable: () => native !== null,

  permission: async () => ((await PermissionsAndroid.check(READ_CALENDAR)) ? 'granted' : 'denied'),

  requestPermission: async () =>
    ANSWERS[await PermissionsAndroid.request(READ_CALENDAR)] ?? 'denied',

  listCalendars: async () => calendars().getCalendars(),

  async listEvents(calendarId, from, to) {
    const events = await calendars().getInstances(calendarId, from.getTime(), to.getTime());
    return events.map(({ begin, end, ...event }) => ({
      ...event,
      startDate: new Date(begin),
      endDate: new Date(end),
    }));
  },
};
