import type { ShiftStartingLead } from '../records/notification-preferences';
import type { Shift } from '../records/shift';
import { wholeDays } from '../shifts/shift-days';
import { toTimestamp } from '../values/timestamp';

/** A shift that moves is announced anew, and so it is when the user wants a later reminder. */
export function shiftStartingKey(shift: Shift, lead: ShiftStartingLead): string {
  // Whole days begin when the phone's day does, which changes on a flight.
  const start = wholeDays(shift)?.from ?? toTimestamp(new Date(shift.start));
  return `shift_starting:${shift.id}:${start}:${lead}`;
}

/** Finds the part that names the shift, and in it the one that names its start as well. */
const KEY = /^(shift_starting:.+:)\d{4}-\d{2}-\d{2}(?:T[\d:.]+Z)?:(?=\w+$)/;

/** Whether both remind of the same shift, whatever its start. */
export function isOfSameShift(key: string, other: string): boolean {
  const shift = KEY.exec(key)?.[1];
  return shift !== undefined && shift === KEY.exec(other)?.[1];
}

/** Whether both remind of the same shift, which has moved in between. */
export function isOfOtherStart(key: string, other: string): boolean {
  return isOfSameShift(key, other) && KEY.exec(key)![0] !== KEY.exec(other)![0];
}

/** Whether it reminds of a start that no shift has any more. `keys` are those of all reminders now. */
export function isOutdatedReminder(key: string, keys: readonly string[]): boolean {
  const start = KEY.exec(key)?.[0];
  return start !== undefined && !keys.some((each) => each.startsWith(start));
}
