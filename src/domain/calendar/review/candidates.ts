import { eventKey, type CalendarEvent } from '../../records/calendar-event';
import type { CandidateShift } from '../../records/candidate-shift';
import type { Shift } from '../../records/shift';
import type { ShiftInference } from '../../records/shift-inference';
import { eventAllDayRange } from '../../shifts/shift-days';
import { confidentShiftFields } from '../auto-add';
import type { Correction } from '../detection/corrections';
import { identityOfEvent, identityOfShift, withLinks } from '../event-links';
import { CALENDAR_KINDS } from '../providers/calendar-kinds';
import type { EventEvaluation, RunContext } from '../sync-records';

export function toCandidate(
  event: CalendarEvent,
  verdict: EventEvaluation,
  context: RunContext,
): CandidateShift {
  return {
    id: context.createId('cand'),
    event,
    score: verdict.score,
    reasons: verdict.reasons,
    ...(verdict.inference !== undefined && { inference: verdict.inference }),
    status: 'pending',
    discoveredAt: context.now,
  };
}

/** The type, hospital and assignment that were inferred without a doubt. */
export function inferredShiftFields(
  inference: ShiftInference | undefined,
): Pick<Shift, 'type' | 'hospitalId' | 'assignmentId'> {
  return confidentShiftFields(inference);
}

/**
 * The id follows from the event, so that one event never becomes two shifts. A phone only numbers
 * its events, and another phone has other events under the same numbers: there, the moment of
 * acceptance tells the shifts apart.
 */
function shiftIdOf(
  { externalId, provider }: Pick<CalendarEvent, 'externalId' | 'provider'>,
  confirmedAt: string,
): string {
  const id = `shift_${provider}_${externalId}`;
  return CALENDAR_KINDS[provider].hasLocalIds ? `${id}_${Date.parse(confirmedAt)}` : id;
}

/** The shift of an accepted candidate; `extra` holds over what the event and detection say. */
export function candidateToShift(
  candidate: CandidateShift,
  confirmedAt: string,
  extra: Partial<Shift> = {},
): Shift {
  const { event } = candidate;
  const dates = eventAllDayRange(event);
  return {
    id: shiftIdOf(event, confirmedAt),
    title: event.title,
    start: event.start,
    end: event.end,
    ...(event.location !== undefined && { location: event.location }),
    source: event.provider,
    externalId: event.externalId,
    calendarId: event.calendarId,
    sourceLinks: [eventKey(event)],
    ...(dates !== undefined && { sourceDates: dates }),
    origin: 'calendar_review',
    confirmedAt,
    createdAt: confirmedAt,
    updatedAt: confirmedAt,
    ...inferredShiftFields(candidate.inference),
    ...extra,
  };
}

export function ignoredByUser(candidate: CandidateShift): CandidateShift {
  return { ...candidate, status: 'ignored', ignoredBy: 'user' };
}

/** Such a candidate comes back by itself once nothing speaks against it any more. */
export function ignoredByDetection(candidate: CandidateShift): CandidateShift {
  return { ...candidate, status: 'ignored', ignoredBy: 'detection' };
}

export function restoredToReview(candidate: CandidateShift): CandidateShift {
  const { ignoredBy: _forgotten, ...rest } = candidate;
  return { ...rest, status: 'pending' };
}

/**
 * The new shifts for the candidates that the user accepted. An event that has a shift, deleted or
 * not, gets no second one.
 */
export function shiftsToAccept(
  candidates: readonly CandidateShift[],
  stored: readonly Shift[],
  confirmedAt: string,
  extra: Partial<Shift> = {},
): Shift[] {
  const storedById = new Map(stored.map((shift) => [shift.id, shift]));
  const taken = new Set(stored.map(identityOfShift));
  const accepted = new Map<string, Shift>();
  for (const candidate of candidates) {
    const identity = identityOfEvent(candidate.event);
    if (taken.has(identity)) continue;
    const shift = candidateToShift(candidate, confirmedAt, extra);
    const earlier = accepted.get(identity);
    if (earlier !== undefined) {
      accepted.set(identity, { ...earlier, ...withLinks(earlier, shift.sourceLinks ?? []) });
      continue;
    }
    const holder = storedById.get(shift.id);
    if (holder === undefined) accepted.set(identity, shift);
    else if (hasLeft(holder, candidate.event)) {
      accepted.set(identity, { ...shift, id: freeId(shift.id, storedById) });
    }
  }
  return [...accepted.values()];
}

/**
 * The deleted shifts that the user accepted again, as they come back in their places. They read as
 * the calendar has them now, with the user's own notes.
 */
export function deletedShiftsToAccept(
  candidates: readonly CandidateShift[],
  stored: readonly Shift[],
  confirmedAt: string,
  extra: Partial<Shift> = {},
): Shift[] {
  const living = stored.filter(({ deletedAt }) => deletedAt === undefined);
  const taken = new Set(living.map(identityOfShift));
  const deleted = new Map(
    stored
      .filter((shift) => !taken.has(identityOfShift(shift)))
      .map((shift) => [identityOfShift(shift), shift]),
  );
  return shiftsToAccept(candidates, [], confirmedAt, extra).flatMap((shift) => {
    const earlier = deleted.get(identityOfShift(shift));
    if (earlier === undefined) return [];
    const { id, createdAt, notes } = earlier;
    // An edit, or the deletion would win on other phones, but of nothing that the calendar says.
    const edit = { userEditedAt: confirmedAt, userEditedFields: [] };
    return [{ ...shift, ...edit, id, createdAt, ...(notes !== undefined && { notes }) }];
  });
}

/** A shift that followed its event to a new one keeps its id, though the old event may return. */
function hasLeft({ externalId }: Shift, event: CalendarEvent): boolean {
  return externalId !== undefined && externalId !== event.externalId;
}

function freeId(id: string, taken: ReadonlyMap<string, Shift>): string {
  let number = 2;
  while (taken.has(`${id}_${number}`)) number += 1;
  return `${id}_${number}`;
}

type AutoAddStep = { candidates: CandidateShift[]; corrections: Correction[] };

/** The candidates after the user undid an automatically added shift. */
export function recordAutoAddUndo(
  candidates: readonly CandidateShift[],
  shift: Shift,
  undoneAt: string,
): CandidateShift[] {
  return candidates.map((candidate) => {
    const { autoAdded } = candidate;
    if (autoAdded === undefined || autoAdded.undoneAt !== undefined) return candidate;
    if (!isOf(shift, candidate)) return candidate;
    return { ...ignoredByUser(candidate), autoAdded: { ...autoAdded, undoneAt } };
  });
}

/** The candidates after the user took the undo back. */
export function reinstateAutoAdd(
  candidates: readonly CandidateShift[],
  shift: Shift,
): CandidateShift[] {
  return candidates.map((candidate) => {
    if (candidate.autoAdded?.undoneAt === undefined || !isOf(shift, candidate)) return candidate;
    const { ignoredBy: _forgotten, ...rest } = candidate;
    return { ...rest, status: 'accepted', autoAdded: { at: candidate.autoAdded.at } };
  });
}

/** The undo together with what detection learns from it. */
export function undoAutoAddStep(
  candidates: readonly CandidateShift[],
  shift: Shift,
  undoneAt: string,
): AutoAddStep {
  return stepTo(recordAutoAddUndo(candidates, shift, undoneAt), candidates, 'undoneAutoAdd');
}

export function reinstateAutoAddStep(
  candidates: readonly CandidateShift[],
  shift: Shift,
): AutoAddStep {
  return stepTo(reinstateAutoAdd(candidates, shift), candidates, 'accepted');
}

function stepTo(
  after: CandidateShift[],
  before: readonly CandidateShift[],
  kind: 'undoneAutoAdd' | 'accepted',
): AutoAddStep {
  const changed = after.filter((candidate, index) => candidate !== before[index]);
  return { candidates: after, corrections: changed.map(({ event }) => ({ kind, event })) };
}

function isOf(shift: Shift, { event }: CandidateShift): boolean {
  return event.provider === shift.source && event.externalId === shift.externalId;
}
