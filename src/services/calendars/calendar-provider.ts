import type {
  CalendarFetchReport,
  KnownEventLookup,
} from '@/domain/calendar/providers/calendar-fetch';
import type { CalendarInfo, CalendarSyncCursor } from '@/domain/records/calendar-connection';
import type { CalendarProviderId } from '@/domain/records/calendar-event';
import type { MirroredEvent } from '@/domain/records/calendar-mirror';

/** One calendar that an account can read. */
export type ProviderCalendar = {
  readonly id: string;
  readonly name: string;
  /** The account's main calendar. */
  readonly primary?: boolean;
  readonly account?: CalendarInfo['account'];
};

export type EventWindow = { readonly from: Date; readonly to: Date };

export type ListEventsOptions = {
  /** The stored cursors, by calendar id. */
  readonly cursors?: ReadonlyMap<string, CalendarSyncCursor>;
  readonly known?: KnownEventLookup;
  /** What a calendar held when it was last read. */
  readonly lastSeen?: (calendarId: string) => readonly MirroredEvent[];
};

/** The server's channel to which a source sends its notices. */
export type WatchRequest = {
  readonly id: string;
  /** The server expects it back with every notice. */
  readonly token: string;
  readonly address: string;
};

export type WatchHandle = {
  readonly id: string;
  /** The source's own name for the watch. */
  readonly resourceId: string;
};

/**
 * A place where calendars are. The app only ever reads there. What a method rejects with has a
 * message for the user.
 */
export interface CalendarProvider {
  readonly id: CalendarProviderId;
  readonly label: string;
  /** Whether this build can offer the source on this device. */
  isAvailable(): boolean;
  /**
   * Whether all that it needs to be read is there, without asking the user. A source that has lost
   * its access is then asked again; one that can't tell has to be connected again.
   */
  isReady?(): Promise<boolean>;
  /** Signs in, or asks for permission. The label names the account. */
  connect(): Promise<{ accountLabel: string }>;
  disconnect(): Promise<void>;
  listCalendars(): Promise<readonly ProviderCalendar[]>;
  /** Rejects only when nothing can be read at all: a calendar that fails is part of the report. */
  listEvents(
    calendarIds: readonly string[],
    window: EventWindow,
    options?: ListEventsOptions,
  ): Promise<CalendarFetchReport>;
  /** Only sources that can tell of changes have this and the next two. */
  watchEvents?(
    calendarId: string,
    request: WatchRequest,
  ): Promise<{ resourceId: string; expiresAt: string }>;
  /** Without it, a watch that expires is replaced by a new one. */
  renewWatch?(watch: WatchHandle): Promise<{ expiresAt: string }>;
  stopWatch?(watch: WatchHandle): Promise<void>;
}
