import type { CalendarProviderId } from '../../records/calendar-event';

/** All in which one kind of calendar differs from the others. */
type CalendarKind = {
  /** What the user reads, or null where there is no source of this kind. */
  readonly label: string | null;
  /** The same within a sentence. */
  readonly nameInText: string;
  /** How the user lets the app read it, at first and whenever that has ended. */
  readonly access: 'signIn' | 'permission' | 'link';
  /** Its events are invented. */
  readonly isSample: boolean;
  /** It only numbers its events: on another phone, other events have the same ids. */
  readonly hasLocalIds: boolean;
  readonly saysWhenChanged: boolean;
  /** Whether it tells what somebody else put there, or holds nothing of the kind. */
  readonly tellsInvitations: boolean;
  /** The changed part of a series becomes a new one, which nothing ties to the old one. */
  readonly renamesSplitSeries: boolean;
  /** Whether a cancelled event was called off, or may only have been cleared away. */
  readonly cancelled: 'calledOff' | 'removed';
  /** It holds nothing but shifts. */
  readonly isWorkSchedule: boolean;
  /** An event that it no longer lists is gone. */
  readonly absenceMeansRemoval: boolean;
  /** Its name in error reports, which tell nothing else of it. */
  readonly reportedAs: string;
};

/** The first screen needs this table: what only some screens say or do belongs to them. */
export const CALENDAR_KINDS: Readonly<Record<CalendarProviderId, CalendarKind>> &
  Readonly<Record<Exclude<CalendarProviderId, 'apple'>, { readonly label: string }>> = {
  google: {
    label: 'Google Calendar',
    nameInText: 'Google calendar',
    access: 'signIn',
    isSample: false,
    hasLocalIds: false,
    saysWhenChanged: true,
    tellsInvitations: true,
    renamesSplitSeries: false,
    cancelled: 'removed',
    isWorkSchedule: false,
    absenceMeansRemoval: true,
    reportedAs: 'google',
  },
  // Only stored records name it.
  apple: {
    label: null,
    nameInText: 'Apple calendar',
    access: 'signIn',
    isSample: false,
    hasLocalIds: false,
    saysWhenChanged: true,
    tellsInvitations: false,
    renamesSplitSeries: false,
    cancelled: 'removed',
    isWorkSchedule: false,
    absenceMeansRemoval: false,
    reportedAs: 'unknown',
  },
  outlook: {
    label: 'Outlook Calendar',
    nameInText: 'Outlook calendar',
    access: 'signIn',
    isSample: false,
    hasLocalIds: false,
    saysWhenChanged: true,
    tellsInvitations: true,
    renamesSplitSeries: true,
    cancelled: 'removed',
    isWorkSchedule: false,
    absenceMeansRemoval: true,
    reportedAs: 'outlook',
  },
  demo: {
    label: 'Demo calendar',
    nameInText: 'sample calendar',
    access: 'signIn',
    isSample: true,
    hasLocalIds: false,
    saysWhenChanged: true,
    tellsInvitations: true,
    renamesSplitSeries: false,
    cancelled: 'removed',
    isWorkSchedule: false,
    absenceMeansRemoval: true,
    reportedAs: 'unknown',
  },
  device: {
    label: 'Phone calendar',
    nameInText: 'phone calendar',
    access: 'permission',
    isSample: false,
    hasLocalIds: true,
    saysWhenChanged: false,
    tellsInvitations: false,
    renamesSplitSeries: true,
    cancelled: 'removed',
    isWorkSchedule: false,
    absenceMeansRemoval: true,
    reportedAs: 'device',
  },
  ics: {
    label: 'Schedule feed',
    nameInText: 'schedule feed',
    access: 'link',
    isSample: false,
    hasLocalIds: false,
    saysWhenChanged: true,
    tellsInvitations: true,
    renamesSplitSeries: false,
    cancelled: 'calledOff',
    isWorkSchedule: true,
    absenceMeansRemoval: true,
    reportedAs: 'ics',
  },
};

const KINDS: ReadonlyMap<unknown, CalendarKind> = new Map(Object.entries(CALENDAR_KINDS));

/** The kind of calendar that a record names as its source, if it names one. */
export function calendarKindOf(source: unknown): CalendarKind | undefined {
  return KINDS.get(source);
}

export function providerLabel(id: CalendarProviderId | null): string | null {
  return id && CALENDAR_KINDS[id].label;
}
