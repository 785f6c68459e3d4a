import { useMemo } from 'react';
import type { CandidateShift } from '@/domain/records/candidate-shift';
import {
  bookingConflicts,
  candidateConflicts,
  entryConflicts,
  type BookingConflict,
  type BookingContext,
  type BookingSpan,
} from '@/domain/shifts/booking-conflicts';
import type { CalendarEntry } from '@/domain/shifts/calendar-entries';
import { isCalledOff } from '@/domain/shifts/confirmation';
import type { Id } from '@/domain/values/id';
import { placedCandidates } from '@/store/placed-candidates';
import { selector } from '@/store/selector';
import { useStore } from '@/store/store';

// What bookings collide with is never stored: a change of the time off or of the travel buffer
// shows everywhere at once.

export type ConflictsById = ReadonlyMap<Id, readonly BookingConflict[]>;

const selectBookingContext = selector(
  ['shifts', 'timeOff', 'assignments', 'hospitals', 'timesheets', 'offers', 'travelBufferHours'],
  (context): BookingContext => ({
    ...context,
    shifts: context.shifts.filter((shift) => !isCalledOff(shift)),
  }),
);

export function useBookingContext(): BookingContext {
  return useStore(selectBookingContext);
}

/** The conflicts of one span, as of a shift being edited. Pass the same object until it changes. */
export function useSpanConflicts(span: BookingSpan): readonly BookingConflict[] {
  const context = useBookingContext();
  return useMemo(() => bookingConflicts(span, context), [context, span]);
}

/** The conflicts of events in review, also with each other. */
export function useCandidateConflicts(candidates: readonly CandidateShift[]): ConflictsById {
  const context = useBookingContext();
  return useMemo(() => candidateConflicts(candidates, context), [candidates, context]);
}

/** The conflicts of calendar entries with the stored shifts and the time off. */
export function useEntryConflicts(entries: readonly CalendarEntry[]): ConflictsById {
  const context = useBookingContext();
  const candidates = useStore((state) => state.candidates);
  return useMemo(() => {
    const ids = new Set(entries.map(({ candidateId }) => candidateId));
    const shown = candidates.filter(({ id }) => ids.has(id));
    return entryConflicts(entries, context, placedCandidates(context, shown));
  }, [candidates, context, entries]);
}
