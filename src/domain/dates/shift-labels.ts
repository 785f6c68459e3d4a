import { keepTogether } from '../text/phrases';
import type { Timestamp } from '../values/timestamp';
import { formatShortDateKey } from './format-dates';
import { timestampToDateKey } from './local-dates';

type LabelledShift = { title: string; start: Timestamp; end: Timestamp };

/** One line that names a shift: its title, its hospital and the day it starts. */
export function shiftLabelText(shift: LabelledShift, hospitalName = ''): string {
  return [shift.title, hospitalName, startDay(shift)].filter((part) => part !== '').join(' · ');
}

/** One line that says which shift a thing belongs to: the day, then the place or the title. */
export function shiftTargetText(shift: LabelledShift, place = ''): string {
  return `${keepTogether(`For ${startDay(shift)}`)} · ${place.trim() || shift.title}`;
}

function startDay(shift: LabelledShift): string {
  return formatShortDateKey(timestampToDateKey(shift.start));
}
