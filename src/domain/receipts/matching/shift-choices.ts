import { monthCount } from '../../dates/weeks-and-months';
import type { Shift } from '../../records/shift';
import { shiftsOnDate } from '../../shifts/shifts-around';
import type { DateKey } from '../../values/date-key';
import type { Id } from '../../values/id';

/**
 * The shifts that a receipt of this date can be given to, each once: the suggested ones, those of
 * its days, then all others by month, the nearest month first. A flight booked weeks ahead finds
 * its shift without a search, also among the shifts of ten years. `shifts` are in order of their
 * start.
 */
export function shiftChoices(
  date: DateKey,
  suggested: readonly Id[],
  shifts: readonly Shift[],
): Id[] {
  const month = monthCount(date);
  const others = shifts
    .map(({ id, start }) => ({ id, place: nearness(startMonthCount(start) - month) }))
    .sort((a, b) => a.place - b.place);
  const all = [...shiftsOnDate(date, shifts), ...others].map(({ id }) => id);
  return [...new Set([...suggested, ...all])];
}

function startMonthCount(start: string): number {
  const day = new Date(start);
  return day.getFullYear() * 12 + day.getMonth();
}

/** Of two months as far away, the later one comes first: more is paid ahead than afterwards. */
function nearness(monthsOff: number): number {
  return monthsOff > 0 ? 2 * monthsOff - 1 : -2 * monthsOff;
}
