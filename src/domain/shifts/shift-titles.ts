import { hospitalOfShift } from '../assignments/shift-hospital';
import { hoursBetween } from '../dates/local-dates';
import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { Shift } from '../records/shift';
import type { Timestamp } from '../values/timestamp';
import { inferShiftType, SHIFT_TYPE_LABELS } from './shift-types';

/** What a shift without a title can be named after. */
export type ShiftTitleContext = {
  hospitalName?: string;
  location?: string;
  start: Timestamp;
  end: Timestamp;
  /** The hour on the clock at which it starts. */
  startHour: number;
};

export function shiftTitleOrDefault(title: string, context: ShiftTitleContext): string {
  const { hospitalName = '', location = '', start, end, startHour } = context;
  const names = [title, hospitalName, location.split(',', 1)[0] ?? ''].map((name) => name.trim());
  const name = names.find((each) => each !== '');
  if (name) return name;
  const type = inferShiftType({ allDay: false, hours: hoursBetween(start, end), startHour })?.value;
  return type ? `${SHIFT_TYPE_LABELS[type]} shift` : 'Shift';
}

type Places = { assignments: readonly Assignment[]; hospitals: readonly Hospital[] };

/** The title of a shift to which the user gives none. */
export function defaultShiftTitle(
  shift: Pick<Shift, 'hospitalId' | 'assignmentId' | 'location' | 'start' | 'end'>,
  places: Places,
): string {
  const { location, start, end } = shift;
  const hospitalName = hospitalOfShift(shift, places)?.name;
  const startHour = new Date(start).getHours();
  return shiftTitleOrDefault('', { hospitalName, location, start, end, startHour });
}

/**
 * An edited shift with a title that fits, if the app made the one that it had: that may name the old
 * hours or the old hospital, or the hospital by its old name.
 */
export function withFittingTitle<Edited extends Omit<Shift, 'id' | 'createdAt' | 'updatedAt'>>(
  before: Shift,
  after: Edited,
  places: Places,
  placesAfter = places,
): Edited {
  const isMade =
    before.source === 'manual' &&
    after.title === before.title &&
    before.title === defaultShiftTitle(before, places);
  return isMade ? { ...after, title: defaultShiftTitle(after, placesAfter) } : after;
}
