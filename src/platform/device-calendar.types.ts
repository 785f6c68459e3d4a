/** "blocked" when the user never wants to be asked again. */
export type DevicePermission = 'granted' | 'denied' | 'blocked';

export type DeviceCalendarRow = {
  readonly id: string;
  readonly title: string | null;
  readonly name: string | null;
  readonly isPrimary: boolean | null;
  readonly source: { readonly name: string | null; readonly type: string | null } | null;
};

export type DeviceEventRow = {
  readonly id: string;
  readonly title: string | null;
  readonly location: string | null;
  readonly notes: string | null;
  readonly startDate: Date;
  readonly endDate: Date;
  readonly allDay: boolean;
  readonly availability: 'busy' | 'free' | 'tentative' | 'notSupported';
  readonly status: 'none' | 'confirmed' | 'tentative' | 'canceled';
  /** The repeating event from which this one differs. */
  readonly originalId: string | null;
  readonly recurrenceRule: string | null;
};

/** The calendars that are stored on the phone, those of its accounts among them. Read only. */
export interface DeviceCalendarPort {
  /** Whether there can be any. */
  isAvailable(): boolean;
  /** Never asks the user. */
  permission(): Promise<DevicePermission>;
  requestPermission(): Promise<DevicePermission>;
  listCalendars(): Promise<readonly DeviceCalendarRow[]>;
  /** Every occurrence that touches the time. An unknown calendar has none. */
  listEvents(calendarId: string, from: Date, to: Date): Promise<readonly DeviceEventRow[]>;
}
