import type { CalendarSourceConnection } from '../connection/connection-records';
import { connectedGoogleAccounts } from '../connection/source-connections';
import { CALENDAR_POLICY, type SourceDedupePolicy } from '../policy';
import { hiddenDeviceCalendarIds } from './source-linking';

/**
 * The phone shows the calendars of a Google account again; they are not read there while the app
 * reads that account itself.
 */
export function hiddenSourceCalendarIds(
  source: CalendarSourceConnection,
  sources: readonly CalendarSourceConnection[],
  dedupe: SourceDedupePolicy = CALENDAR_POLICY.sync.dedupe,
): ReadonlySet<string> {
  if (source.provider !== 'device') return new Set();
  return hiddenDeviceCalendarIds(source.calendars, connectedGoogleAccounts(sources), dedupe);
}

export function sourceCalendarIdsToFetch(
  source: CalendarSourceConnection,
  sources: readonly CalendarSourceConnection[],
  dedupe: SourceDedupePolicy = CALENDAR_POLICY.sync.dedupe,
): string[] {
  const hidden = hiddenSourceCalendarIds(source, sources, dedupe);
  return source.calendars
    .filter((calendar) => calendar.selected && !hidden.has(calendar.id))
    .map((calendar) => calendar.id);
}
