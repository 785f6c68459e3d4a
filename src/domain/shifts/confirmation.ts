import type { Shift } from '../records/shift';
import type { Timestamp } from '../values/timestamp';

/** Whether a shift was added without review and the user has yet to say that it is right. */
export function isAwaitingConfirmation(shift: Pick<Shift, 'origin' | 'confirmedAt'>): boolean {
  return shift.origin === 'calendar_auto' && shift.confirmedAt === undefined;
}

export function isConfirmedShift(shift: Pick<Shift, 'origin' | 'confirmedAt'>): boolean {
  return !isAwaitingConfirmation(shift);
}

/** The shifts that may go to others: nobody is billed for what only the app believes in. */
export function outboundShifts(shifts: readonly Shift[]): Shift[] {
  return shifts.filter(isConfirmedShift);
}

export function confirmAutoAddedShift(shift: Shift, now: Timestamp): Shift {
  return isAwaitingConfirmation(shift) ? { ...shift, confirmedAt: now, updatedAt: now } : shift;
}
