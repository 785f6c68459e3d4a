import type { Shift } from '../records/shift';
import type { Timestamp } from '../values/timestamp';

/** Whether a shift was added without review and the user has yet to say that it is right. */
export function isAwaitingConfirmation(shift: Pick<Shift, 'origin' | 'confirmedAt'>): boolean {
  return shift.origin === 'calendar_auto' && shift.confirmedAt === undefined;
}

export function isConfirmedShift(shift: Pick<Shift, 'origin' | 'confirmedAt'>): boolean {
  return !isAwaitingConfirmation(shift);
}

/** Whether the calendar has called a shift off, and the user hasn't said to keep it. */
export function isCalledOff({
  sourceState,
  keptAt,
}: Pick<Shift, 'sourceState' | 'keptAt'>): boolean {
  return sourceState === 'cancelled' && keptAt === undefined;
}

/** Whether a shift is to take place, or has: also one that the user kept when its event was gone. */
export function takesPlace(shift: Pick<Shift, 'deletedAt' | 'sourceState' | 'keptAt'>): boolean {
  return shift.deletedAt === undefined && !isCalledOff(shift);
}

/**
 * Whether a shift may go to others: nobody is billed for what only the app believes in, or for what
 * was called off.
 */
export function isOutboundShift(shift: Shift): boolean {
  return isConfirmedShift(shift) && !isCalledOff(shift);
}

export function outboundShifts(shifts: readonly Shift[]): Shift[] {
  return shifts.filter(isOutboundShift);
}

export function confirmAutoAddedShift(shift: Shift, now: Timestamp): Shift {
  return isAwaitingConfirmation(shift) ? { ...shift, confirmedAt: now, updatedAt: now } : shift;
}
