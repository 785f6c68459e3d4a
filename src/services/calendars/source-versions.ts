import { CalendarProviderIdSchema, type CalendarProviderId } from '@/domain/records/calendar-event';

// A source may get another account or another link, or be removed, while a sync waits for its
// answer. What the sync then brings is of the source as it was: taken for news of the new one, it
// would call off shifts.

const versions = new Map<CalendarProviderId, number>();

/** Stays the same until the source is connected, reconnected or removed, or gets a new link. */
export function sourceVersion(provider: CalendarProviderId): number {
  return versions.get(provider) ?? 0;
}

/** To be called together with the change of the store, without a wait in between. */
export function noteSourceChange(provider: CalendarProviderId): void {
  versions.set(provider, sourceVersion(provider) + 1);
}

/** To be called together with whatever deletes or replaces the user's data as a whole. */
export function noteDataReplaced(): void {
  CalendarProviderIdSchema.options.forEach(noteSourceChange);
}
