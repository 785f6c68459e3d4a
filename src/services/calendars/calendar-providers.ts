import type { CalendarProvider } from './calendar-provider';
import { demoCalendarProvider } from './demo-calendar';
import { deviceCalendarProvider } from './device-calendar';
import { googleCalendarProvider } from './google-calendar';
import { outlookCalendarProvider } from './outlook-calendar';
import { icsCalendarProvider } from './schedule-feed';

/** In the order in which the user sees them. */
const PROVIDERS: readonly CalendarProvider[] = [
  googleCalendarProvider,
  outlookCalendarProvider,
  demoCalendarProvider,
  deviceCalendarProvider,
  icsCalendarProvider,
];

export function availableProviders(): CalendarProvider[] {
  return PROVIDERS.filter((provider) => provider.isAvailable());
}

/** Also one that this build can't offer, since a stored connection may name it. */
export function getProvider(id: string | null | undefined): CalendarProvider | null {
  return PROVIDERS.find((provider) => provider.id === id) ?? null;
}
