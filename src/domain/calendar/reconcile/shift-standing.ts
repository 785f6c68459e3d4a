import type { Shift } from '../../records/shift';

/** Of several shifts of one event, one that stands comes first, and a deleted one last. */
export function endedOf({ deletedAt, sourceState }: Shift): 0 | 1 | 2 {
  if (deletedAt !== undefined) return 2;
  return sourceState === 'cancelled' ? 1 : 0;
}

/** Whether the shift is to take place, as far as the user and the calendar said. */
export function isStanding(shift: Shift): boolean {
  return endedOf(shift) === 0;
}
