import type { CalendarInfo, CalendarSourceConnection } from '../../records/calendar-connection';
import { hashText } from '../../values/hash-text';
import { CALENDAR_POLICY, type SourceDedupePolicy } from '../policy';

/**
 * The phone shows the calendars of a Google account again; they are not read there while the app
 * reads that account itself.
 */
export function hiddenSourceCalendarIds(
  source: CalendarSourceConnection,
  sources: readonly CalendarSourceConnection[],
  dedupe: SourceDedupePolicy = CALENDAR_POLICY.sync.dedupe,
): ReadonlySet<string> {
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

/** The phone calendars of Google accounts that the app reads directly. */
export function hiddenDeviceCalendarIds(
  calendars: readonly CalendarInfo[],
  googleAccounts: readonly string[],
  dedupe: SourceDedupePolicy = CALENDAR_POLICY.sync.dedupe,
): Set<string> {
  const read = new Set(googleAccounts.map(accountNameHash));
  return new Set(
    calendars
      .filter(
        ({ account }) =>
          account !== undefined &&
          dedupe.googleAccountTypes.includes(account.type) &&
          read.has(account.nameHash),
      )
      .map(({ id }) => id),
  );
}

/** The account labels of the Google accounts that the app reads directly. */
export function connectedGoogleAccounts(sources: readonly CalendarSourceConnection[]): string[] {
  return sources.flatMap(({ provider, state, accountLabel }) =>
    provider === 'google' && state !== 'disconnected' && accountLabel ? [accountLabel] : [],
  );
}

/** Phone calendars keep only this of their account's name. */
export function accountNameHash(name: string): string {
  return hashText(name.trim().toLowerCase());
}
