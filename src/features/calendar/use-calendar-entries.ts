import { useMemo } from 'react';
import type { TimeZone } from '@/domain/places/time-zones';
import type { Hospital } from '@/domain/records/hospital';
import type { Shift } from '@/domain/records/shift';
import { pressingChanges, type CalendarEntry } from '@/domain/shifts/calendar-entries';
import { upcomingGlance, type GlanceHero } from '@/domain/shifts/next-shift';
import { placeBadges, type PlaceBadge } from '@/domain/shifts/place-badges';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { remembered } from '@/domain/values/remembered';
import { selectCalendarEntries, selectEntriesWithIgnored } from '@/store/selectors';
import { useStore } from '@/store/store';
import { useNow, useNowMovesAt } from '@/ui/now';

/** Every shift and every event that may be one, in order of time. */
export function useCalendarEntries(includeIgnored = false): readonly CalendarEntry[] {
  return useStore(includeIgnored ? selectEntriesWithIgnored : selectCalendarEntries);
}

/** A shift as the calendar shows it; of a deleted one only while its change waits for the user. */
export function useShiftEntry(shiftId: Id): CalendarEntry | undefined {
  return findById(useCalendarEntries(), shiftId);
}

/** The zone of the hospital of a shift, or of an event that may be one. */
export function useZoneThere(entryId: Id): TimeZone | undefined {
  return useStore((state) => findById(selectCalendarEntries(state), entryId)?.zone);
}

/** Made once for all that a screen shows of the same entries. */
const badgesOf = remembered((entries: readonly CalendarEntry[]) => {
  // Showing ignored events gives no other place a new colour.
  const isIgnored = ({ verification }: CalendarEntry) => verification === 'ignored';
  const ignored = entries.filter(isIgnored);
  const others = entries.filter((entry) => !isIgnored(entry));
  return remembered((hospitals: readonly Hospital[]) => placeBadges(others, hospitals, ignored));
});

/** The colour and the short code of each entry's place, by the entry's id. */
export function usePlaceBadges(entries: readonly CalendarEntry[]): ReadonlyMap<Id, PlaceBadge> {
  return badgesOf(entries)(useStore((state) => state.hospitals));
}

/** The shifts that changed in the calendar and wait for the user's word. */
export function usePressingChanges(): readonly CalendarEntry[] {
  const entries = useCalendarEntries();
  const now = useNow();
  return useMemo(() => pressingChanges(entries, now.toISOString()), [entries, now]);
}

export type UpcomingShifts = { readonly hero?: GlanceHero; readonly upcoming: readonly Shift[] };

/** What comes next, at every moment: it moves on when that begins and when it ends. */
export function useUpcomingGlance(limit: number): UpcomingShifts {
  const entries = useCalendarEntries();
  const shifts = useStore((state) => state.shifts);
  const now = useNow();
  const glance = useMemo(() => {
    const { hero, upcoming } = upcomingGlance(entries, now.toISOString(), limit);
    const stored = upcoming.flatMap(({ shiftId }) => findById(shifts, shiftId) ?? []);
    return { ...(hero && { hero }), upcoming: stored };
  }, [entries, limit, now, shifts]);
  // Of two shifts at a time, the one that began later can end first.
  const ends = glance.upcoming.map(({ end }) => end);
  useNowMovesAt(glance.hero?.entry.start, glance.hero?.entry.end, ...ends);
  return glance;
}
