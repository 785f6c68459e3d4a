import { formatDateBeside, formatDateKey, formatShortDateKey } from '../dates/format-dates';
import { keepTogether } from '../text/phrases';
import type { DateKey } from '../values/date-key';
import { shiftOwningDay, type DaySubject } from './shift-days';

type LabelledShift = DaySubject & { title: string };

/**
 * One line that names a shift: its title, its hospital and the day it starts. A shift without a title
 * of its own is called after its hospital, which is named once. Beside a date of another year the day
 * has its year.
 */
export function shiftLabelText(shift: LabelledShift, hospitalName = '', beside?: DateKey): string {
  const day = beside ? formatDateBeside(shiftOwningDay(shift), beside) : startDay(shift);
  const parts = new Set([shift.title, hospitalName, day]);
  return [...parts].filter((part) => part !== '').join(' · ');
}

/** What a search for a shift looks in: the words of its label, and always the year. */
export function shiftSearchText(shift: LabelledShift, hospitalName = ''): string {
  return [shift.title, hospitalName, formatDateKey(shiftOwningDay(shift))].join(' · ');
}

/** One line that says which shift a thing belongs to: the day, then the place or the title. */
export function shiftTargetText(shift: LabelledShift, place = ''): string {
  return `${keepTogether(`For ${startDay(shift)}`)} · ${place.trim() || shift.title}`;
}

function startDay(shift: LabelledShift): string {
  return formatShortDateKey(shiftOwningDay(shift));
}
