import { shiftsOf } from '../../assignments/assignment-shifts';
import { hasDay } from '../../assignments/assignments-by-day';
import { laterDay, movedLastDay } from '../../dates/calendar-days';
import type { Assignment } from '../../records/assignment';
import type { CandidateShift } from '../../records/candidate-shift';
import type { Hospital } from '../../records/hospital';
import type { Offer } from '../../records/offer';
import type { Shift } from '../../records/shift';
import type { Timesheet } from '../../records/timesheet';
import { takesPlace } from '../../shifts/confirmation';
import { billingTimeZone, shiftDayInZone } from '../../shifts/hospital-days';
import { draftAgain, isOnCall, isTyped, isUntouchedDraft, jobPartners } from '../../shifts/one-job';
import { isCalendarOwnedAllDay, sameInstant, shiftOwningDay } from '../../shifts/shift-days';
import { withUserEdits } from '../../shifts/user-edits';
import { compareText } from '../../text/compare-text';
import { titleWords } from '../../text/fold-text';
import { findById } from '../../values/find-by-id';
import type { Id } from '../../values/id';
import { presentFields } from '../../values/present-fields';
import type { Timestamp } from '../../values/timestamp';
import { isStreetAddress } from '../detection/hospital-candidates';
import { readsOtherwise } from '../detection/told-place';
import { isStanding } from '../event-links';
import { calendarKindOf } from '../providers/calendar-kinds';
import { reviewedCandidate } from '../review-rules';
import { candidateToShift } from './candidates';

// Work is often planned before a calendar tells of it: typed by the user, or drafted from an offer.
// An event that is accepted later takes the place of what was planned, or the work would count twice.

/** What is planned, and what tells that a draft was worked as it stands. */
export type PlanRecords = {
  readonly shifts: readonly Shift[];
  readonly assignments: readonly Assignment[];
  readonly timesheets?: readonly Timesheet[];
  readonly offers?: readonly Offer[];
  readonly hospitals?: readonly Hospital[];
  /** The user accepts the events without an assignment: none is to be found for them. */
  readonly areUnassigned?: boolean;
};

/**
 * The planned shifts of which accepted events take the place, by the shifts made of the events: all that
 * are stored, or some of them.
 */
export function plannedShifts(
  events: readonly Shift[],
  records: PlanRecords,
  stored: readonly Shift[] = records.shifts,
): ReadonlyMap<Shift, Shift> {
  if (events.length === 0) return new Map();
  const planned = stored.filter((shift) => isTyped(shift) && isStanding(shift));
  const isOtherWork = otherWorkTest([...records.shifts, ...events], records);
  const found = jobPartners(
    events,
    planned,
    (comparison, event, plan) =>
      comparison === 'one' || (isPlanOf(event, plan) && !isOtherWork(event, plan)),
  );
  const taken = new Set(found.values());
  const open = planned.filter((shift) => isUntouchedDraft(shift) && !taken.has(shift));
  if (open.length === 0 || records.areUnassigned) return found;
  const isSettled = settledTest(records);
  const drafts = open.filter((draft) => !isSettled(draft));
  const toldAssignment = assignmentsToldBy(found, records);
  const others = events
    .filter((event) => !found.has(event))
    .map((event) => ({ event, assignmentId: event.assignmentId ?? toldAssignment(event) }))
    .filter(({ event, assignmentId }) => !isAfterOffer(event, assignmentId, records));
  return new Map([...found, ...nearestDrafts(others, drafts)]);
}

/**
 * Finds the assignment of an event that says too little of its hospital: where others of its title and
 * place are what an offer has planned, so is it, as long as that lasts.
 */
function assignmentsToldBy(
  plans: ReadonlyMap<Shift, Shift>,
  { assignments }: PlanRecords,
): (event: Shift) => Id | undefined {
  const wordsOf = ({ title, location = '' }: Shift) =>
    JSON.stringify([title, location].map(titleWords));
  const told = new Map<string, Set<Id>>();
  for (const [event, { assignmentId }] of plans) {
    if (!assignmentId) continue;
    const words = wordsOf(event);
    told.set(words, (told.get(words) ?? new Set()).add(assignmentId));
  }
  return (event) => {
    const day = shiftOwningDay(event);
    const ids = [...(told.get(wordsOf(event)) ?? [])].filter((id) => {
      const assignment = findById(assignments, id);
      return assignment && hasDay(assignment, day);
    });
    return ids.length === 1 ? ids[0] : undefined;
  };
}

/**
 * Whether the event came with an extension of its assignment. An offer only counts the shifts of its own
 * days: a draft that was worked would go unpaid if later work took its place.
 */
function isAfterOffer(
  event: Shift,
  assignmentId: Id | undefined,
  { assignments, offers = [] }: PlanRecords,
): boolean {
  const offer = offers.find((one) => one.assignmentId === assignmentId);
  const assignment = findById(assignments, assignmentId);
  if (!offer || !assignment) return false;
  const lastDay = laterDay(offer.endDate, movedLastDay(assignment.startDate, offer));
  const day = shiftOwningDay(event);
  return lastDay < day && day <= assignment.endDate;
}

/**
 * Tells the shifts that were signed or billed. A draft is no guess any more then: were work of another
 * day to take its place, that would pass for paid.
 */
function settledTest({ assignments, timesheets = [] }: PlanRecords): (shift: Shift) => boolean {
  const signed = new Set(timesheets.flatMap(({ lines }) => lines.map(({ shiftId }) => shiftId)));
  return (shift) => {
    const { invoices = [] } = findById(assignments, shift.assignmentId) ?? {};
    const isBilled = invoices.some(({ billedShifts, sentOn }) =>
      billedShifts
        ? billedShifts.some(({ id }) => id === shift.id)
        : shiftOwningDay(shift) <= sentOn,
    );
    return isBilled || signed.has(shift.id);
  };
}

/**
 * The draft of an offer that a calendar's shift takes the place of once the user gives it to the
 * assignment: none where one has made way for it already, or where the offer came later and counted it.
 */
export function draftToReplace(
  shift: Shift,
  before: Shift,
  records: PlanRecords,
): Shift | undefined {
  const { assignmentId, createdAt, id } = shift;
  if (!assignmentId || assignmentId === before.assignmentId) return undefined;
  if (isTyped(shift) || !takesPlace(shift)) return undefined;
  const drafts = records.shifts.filter(
    (draft) => draft.assignmentId === assignmentId && isUntouchedDraft(draft),
  );
  if (drafts.some(({ sameJobAs }) => sameJobAs === id)) return undefined;
  // One that comes from another assignment was more likely given to that by mistake.
  const wasCounted = !before.assignmentId && before.userEditedFields?.includes('assignmentId');
  // What was brought back has stood for it before.
  const open = drafts.filter(
    (draft) => !wasCounted || draft.createdAt < createdAt || draft.userEditedFields !== undefined,
  );
  return plannedShifts([shift], records, open).get(shift);
}

/**
 * The draft that made way for a shift of the assignment to which the user had given that, as it stands
 * again once the shift is taken out: it may well be work that no calendar tells of. None comes back on a
 * day that the assignment has left since, nor for a shift that was signed or billed there: the payer
 * would be billed for both.
 */
export function draftBroughtBack(
  shift: Shift,
  before: Shift,
  records: PlanRecords & { readonly hospitals: readonly Hospital[] },
): Shift | undefined {
  const { assignments, hospitals, shifts } = records;
  const { assignmentId, id, userEditedFields } = before;
  const wasGiven = assignmentId !== undefined && userEditedFields?.includes('assignmentId');
  if (!wasGiven || assignmentId === shift.assignmentId) return undefined;
  const draft = shifts.find(
    (other) =>
      other.sameJobAs === id && other.assignmentId === assignmentId && isUntouchedDraft(other),
  );
  const assignment = findById(assignments, assignmentId);
  if (!draft || !assignment || settledTest(records)(before)) return undefined;
  const day = shiftDayInZone(draft, billingTimeZone(findById(hospitals, draft.hospitalId)));
  if (!hasDay(assignment, day)) return undefined;
  return draftAgain(draft);
}

/** What accepting events in review will take the place of, by the ids of the candidates. */
export function plansOfCandidates(
  candidates: readonly CandidateShift[],
  records: PlanRecords,
): ReadonlyMap<Id, Shift> {
  const events = new Map(candidates.map((candidate) => [shiftInReview(candidate), candidate.id]));
  const plans = plannedShifts([...events.keys()], records);
  return new Map([...plans].map(([event, planned]) => [events.get(event)!, planned]));
}

/** The shift that an event in review would become. */
export function shiftInReview(candidate: CandidateShift): Shift {
  return candidateToShift(reviewedCandidate(candidate), candidate.discoveredAt);
}

/** The user has ticked the event, and a typed shift has no hospital until it joins an assignment. */
function isPlanOf(event: Shift, planned: Shift): boolean {
  const isOpen = event.hospitalId === undefined || planned.hospitalId === undefined;
  return isOpen && (isUntouchedDraft(planned) || (!isOnCall(event) && !isOnCall(planned)));
}

/**
 * Tells an event that is no work of the offer that a draft on its day is from: nobody knows its hospital,
 * and it reads otherwise than the shifts of that assignment in its calendar, which have an address that
 * it doesn't have. Else a second hospital's work would be billed to the first one.
 */
function otherWorkTest(
  shifts: readonly Shift[],
  { hospitals = [] }: PlanRecords,
): (event: Shift, draft: Shift) => boolean {
  return (event, draft) => {
    const isPlaced = event.hospitalId !== undefined || event.assignmentId !== undefined;
    if (isPlaced || !draft.assignmentId || !isUntouchedDraft(draft)) return false;
    const hospital = findById(hospitals, draft.hospitalId);
    const known = shiftsOf(draft.assignmentId, shifts).filter(
      ({ calendarId, source }) => source === event.source && calendarId === event.calendarId,
    );
    // Wards of one hospital read otherwise, too.
    const isElsewhere = ({ location = '' }: Shift) =>
      isStreetAddress(location) && location !== event.location;
    if (!hospital || known.length === 0 || !known.every(isElsewhere)) return false;
    return readsOtherwise(known, hospital)(event);
  };
}

/** An offer says how many shifts there are, and its drafts only guess the days. */
function nearestDrafts(
  events: readonly { event: Shift; assignmentId: Id | undefined }[],
  drafts: readonly Shift[],
): Map<Shift, Shift> {
  const pairs = events.flatMap(({ event, assignmentId }) =>
    drafts
      .filter((draft) => draft.assignmentId && draft.assignmentId === assignmentId)
      .map((draft) => ({ event, draft, apartMs: apartMs(event, draft) })),
  );
  pairs.sort((a, b) => a.apartMs - b.apartMs || compareText(a.draft.id, b.draft.id));
  const found = new Map<Shift, Shift>();
  const taken = new Set<Shift>();
  for (const { event, draft } of pairs) {
    if (found.has(event) || taken.has(draft) || calendarKindOf(event.source)?.isSample) continue;
    found.set(event, draft);
    taken.add(draft);
  }
  return found;
}

function apartMs(a: Shift, b: Shift): number {
  return Math.abs(Date.parse(a.start) - Date.parse(b.start));
}

/** What a shift knows of its event. */
const OF_EVENT = [
  'source',
  'calendarId',
  'externalId',
  'origin',
  'sourceLinks',
  'sourceDates',
  'sourceState',
  'sourceConflicts',
  'userEditedFields',
] as const satisfies readonly (keyof Shift)[];

/** What an event may tell of a shift where the user has said nothing. */
const TOLD_BESIDE = ['location', 'hospitalId', 'assignmentId', 'type'] as const;

/**
 * A typed shift that goes on as an event, under its own id. It keeps the user's words, which count as
 * edited where the event says otherwise, and confirm what was added without review. Other hours than
 * the calendar's may be a slip: the user is asked which ones hold.
 */
export function followingEvent(planned: Shift, event: Shift): Shift {
  const told = TOLD_BESIDE.filter((field) => !planned.userEditedFields?.includes(field));
  const valuesOf = (fields: readonly (keyof Shift)[]) =>
    Object.fromEntries(fields.map((field) => [field, event[field]]));
  const confirmedAt = event.confirmedAt ?? planned.userEditedAt ?? planned.createdAt;
  const known = { ...presentFields(planned), ...valuesOf(OF_EVENT), confirmedAt };
  const following = withUserEdits(event, presentFields({ ...valuesOf(told), ...known }));
  const retimed = (['start', 'end'] as const).filter(
    (field) => !isCalendarOwnedAllDay(event) && !sameInstant(planned[field], event[field]),
  );
  if (retimed.length === 0) return following;
  const sourceConflicts = retimed.map((field) => ({ field, calendar: event[field] }));
  return { ...following, sourceState: 'changed', sourceConflicts };
}

/** A draft that makes way for an event, as a guess does for what is known: any edit goes before that. */
export function replacedDraft(draft: Shift, event: Pick<Shift, 'id'>, now: Timestamp): Shift {
  return { ...draft, deletedAt: draft.createdAt, updatedAt: now, sameJobAs: event.id };
}

/** The shift of an event that takes the place of a draft. */
export function inPlaceOfDraft(event: Shift, { assignmentId, hospitalId }: Shift): Shift {
  return { ...event, ...presentFields({ assignmentId, hospitalId }) };
}
