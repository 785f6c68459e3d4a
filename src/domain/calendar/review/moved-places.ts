import { hospitalPlace, liesElsewhere, placeOf } from '../../places/city-and-state';
import type { Shift } from '../../records/shift';
import { isCalendarOwnedAllDay } from '../../shifts/shift-days';
import { findById } from '../../values/find-by-id';
import { confidentShiftFields } from '../auto-add';
import type { DetectionContext, DetectionHospital } from '../detection/detection-context';
import { matchWords } from '../detection/event-words';
import { matchHospital } from '../detection/hospital-match';
import { inferShift } from '../detection/infer-shift';
import { CALENDAR_POLICY } from '../policy';

/**
 * A shift whose location the calendar changed, at the hospital that the new one points to, if the
 * old one had pointed to the hospital that it was at. Its pay is then that of its assignment there.
 */
export function followPlace(before: Shift, after: Shift, context: DetectionContext): Shift {
  if (!after.location?.trim() || after.location === before.location) return after;
  const { hospitals, assignments } = context;
  const assigned = findById(assignments, before.assignmentId)?.hospitalId;
  const hospitalId = before.hospitalId ?? assigned;
  // A hospital that came with the assignment goes with it.
  const isChosen = before.userEditedFields?.includes('hospitalId') && assigned !== hospitalId;
  // A short name may be unsure, or followed by a suburb: the user has settled what it means.
  const named = matchHospital({ title: '', location: before.location }, hospitals)?.hospital.id;
  const pointedThere = placeAt(before, context).hospitalId === hospitalId || named === hospitalId;
  if (isChosen || !pointedThere) return after;

  const place = placeAt(after, context);
  if (place.hospitalId === hospitalId) return after;
  const hospital = findById(hospitals, hospitalId);
  if (!place.hospitalId && !namesOtherPlace(after.location, before.location, hospital)) {
    return after;
  }
  const { hospitalId: _left, assignmentId: _over, userEditedFields, ...rest } = after;
  const edited = userEditedFields?.filter(
    (field) => field !== 'hospitalId' && field !== 'assignmentId',
  );
  return { ...rest, ...place, ...(edited && { userEditedFields: edited }) };
}

/** The hospital, and the assignment there on that day, that the shift's location alone tells of. */
function placeAt(
  shift: Shift,
  context: DetectionContext,
): Pick<Shift, 'hospitalId' | 'assignmentId'> {
  const { start, end, location = '', sourceDates } = shift;
  const days = isCalendarOwnedAllDay(shift) ? { dates: sourceDates } : {};
  const event = { title: '', location, start, end, allDay: 'dates' in days, ...days };
  const { type: _type, ...place } = confidentShiftFields(inferShift(event, context));
  return place;
}

/** Whether a location that is none of the user's hospitals says more than a ward or the old town. */
function namesOtherPlace(
  location: string,
  before: string | undefined,
  hospital: DetectionHospital | undefined,
): boolean {
  if (hospital === undefined) return false;
  const place = { ...hospitalPlace(hospital), ...placeOf(before) };
  // Where an address is added to its name, it may be that of a suburb.
  const isNamed = matchHospital({ title: '', location }, [hospital]) !== undefined;
  if (liesElsewhere(location, isNamed ? { state: place.state } : place)) return true;

  const known = new Set([
    ...matchWords(`${hospital.name} ${hospital.location ?? ''} ${before ?? ''}`),
    ...CALENDAR_POLICY.inference.placement.genericWords,
    ...WARD_WORDS,
  ]);
  return location.split(',').some((part) => {
    const words = matchWords(part);
    const name = words.slice(0, words.findLastIndex((word) => FACILITIES.has(word)) + 1);
    return name.some((word) => !known.has(word) && !/\d/.test(word));
  });
}

const FACILITIES = new Set('center centre clinic health healthcare hospital hospitals'.split(' '));

/** What parts of a hospital are called: the "Heart Center" is none of its own. */
const WARD_WORDS = (
  'ambulatory behavioral birth burn cancer cardiac care children critical day east endoscopy eye ' +
  'family heart imaging infusion inpatient intensive main maternity mental new north old ' +
  'outpatient pain pediatric pediatrics primary rehab rehabilitation sleep south specialty spine ' +
  'stroke surgery surgical trauma urgent vascular walk wellness west women wound'
).split(' ');
