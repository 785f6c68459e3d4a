import type { CalendarProviderId } from '../../records/calendar-event';

/** What the user reads for each kind of calendar source. */
export const PROVIDER_LABELS = {
  google: 'Google Calendar',
  outlook: 'Outlook Calendar',
  demo: 'Demo calendar',
  device: 'Phone calendar',
  ics: 'Schedule feed',
} as const satisfies Partial<Record<CalendarProviderId, string>>;

export function providerLabel(id: CalendarProviderId | null): string | null {
  return id === null || id === 'apple' ? null : PROVIDER_LABELS[id];
}
