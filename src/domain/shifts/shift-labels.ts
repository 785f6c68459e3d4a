import { shiftOwningDay, type DaySubject } from '../calendar/shift-days';
import { formatShortDateKey } from '../dates/format-dates';
import { keepTogether } from '../text/phrases';

type LabelledShift = DaySubject & { title: string };

/** One line that names a shift: its title, its hospital and the day it starts. */
export function shiftLabelText(shift: LabelledShift, hospitalName = ''): string {
  return [shift.title, hospitalName, startDay(shift)].filter((part) => part !== '').join(' · ');
}

/** One line that says which shift a thing belongs to: the day, then the place or the title. */
export function shiftTargetText(shift: LabelledShift, place = ''): string {
  return `${keepTogether(`For ${startDay(shift)}`)} · ${place.trim() || shift.title}`;
}

function startDay(shift: LabelledShift): string {
  return formatShortDateKey(shiftOwningDay(shift));
}
