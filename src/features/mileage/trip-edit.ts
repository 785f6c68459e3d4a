import type { z } from 'zod';
import type { Shift } from '@/domain/records/shift';
import { suggestShiftForTrip, tripShiftCandidates } from '@/domain/tax/mileage';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { useStore } from '@/store/store';
import { settleUndo } from '@/ui/feedback/undo';
import type { TripForm, tripFormSchema } from './trip-form';

/**
 * The shift that a trip was driven for, and those to choose from; null stands for none. The stored
 * one stays among them, so that another choice can be taken back.
 */
export function tripShiftChoices(
  { date, shiftChoice }: Pick<TripForm, 'date' | 'shiftChoice'>,
  shifts: readonly Shift[],
  stored?: Id,
): { chosen: Id | null; isSuggested: boolean; offered: (Id | null)[] } {
  const suggested = shiftChoice === undefined && suggestShiftForTrip(date, shifts)?.id;
  const chosen = suggested || (shiftChoice ?? null);
  const near = [null, ...tripShiftCandidates(date, shifts).map(({ id }) => id)];
  const others = [stored ?? null, chosen].filter((id) => !near.includes(id));
  return {
    chosen,
    isSuggested: Boolean(suggested),
    offered: [...new Set([...others, ...near])],
  };
}

type TripFields = z.output<typeof tripFormSchema>;

/** Saves what was changed in the form; of a new trip, which has no id yet, everything is. */
export function saveTripEdit(
  id: Id | undefined,
  changes: Partial<TripFields>,
  all: TripFields,
  shiftId: Id | null,
): void {
  // The trip may have been made of a drive a moment ago: "Undo" would take this edit with it.
  settleUndo();
  const { trips, saveTrip } = useStore.getState();
  const { shiftChoice: _choice, ...trip } = { ...all, ...findById(trips, id), ...changes };
  saveTrip({ ...trip, id, shiftId: shiftId ?? undefined });
}
