import type { CalendarFetchReport } from '@/domain/calendar/providers/calendar-fetch';
import type { CalendarEvent, CalendarProviderId } from '@/domain/records/calendar-event';
import type { CalendarProvider, EventWindow, ListEventsOptions } from './calendar-provider';

type Listing = {
  readonly calendarIds: readonly string[];
  readonly window: EventWindow;
  readonly options: ListEventsOptions;
  /** Lets the calendars answer, whole and without failures unless told otherwise. */
  answer(events?: readonly CalendarEvent[], report?: Partial<CalendarFetchReport>): void;
  fail(error: unknown): void;
};

/** A source for tests, which answers when told what happened in its calendars. */
export class TestProvider implements CalendarProvider {
  readonly label: string;
  calendars: { id: string; name: string; primary?: boolean }[] = [{ id: 'work', name: 'Work' }];
  accountLabel = 'me@velno.example';
  private readonly listings: Listing[] = [];
  /** What happens before a sign-in ends. */
  onConnect: () => Promise<void> | void = () => {};
  onDisconnect: () => Promise<void> | void = () => {};

  constructor(readonly id: CalendarProviderId) {
    this.label = `Test ${id}`;
  }

  isAvailable(): boolean {
    return true;
  }

  async connect(): Promise<{ accountLabel: string }> {
    await this.onConnect();
    return { accountLabel: this.accountLabel };
  }

  async disconnect(): Promise<void> {
    await this.onDisconnect();
  }

  async listCalendars() {
    return this.calendars;
  }

  /** How often it was asked for events and has not been told to answer. */
  get waiting(): number {
    return this.listings.length;
  }

  /** The next time that it is asked for events. */
  async asked(): Promise<Listing> {
    for (;;) {
      const listing = this.listings.shift();
      if (listing) return listing;
      await new Promise((resolve) => void setImmediate(resolve));
    }
  }

  listEvents(
    calendarIds: readonly string[],
    window: EventWindow,
    options: ListEventsOptions = {},
  ): Promise<CalendarFetchReport> {
    return new Promise((resolve, fail) => {
      const answer: Listing['answer'] = (events = [], report = {}) =>
        resolve({ events, failed: [], truncated: [], ...report });
      this.listings.push({ calendarIds, window, options, answer, fail });
    });
  }
}
