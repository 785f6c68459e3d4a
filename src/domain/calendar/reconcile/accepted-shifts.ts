import { eventKey, type CalendarEvent } from '../../records/calendar-event';
import type { CandidateShift } from '../../records/candidate-shift';
import type { Shift } from '../../records/shift';
import { candidateToShift } from './candidates';
import { identityOfEvent, identityOfShift } from './event-identity';
import { withLinks } from './event-links';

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
    return [{ ...shift, id, createdAt, ...(notes !== undefined && { notes }) }];
  });
}

/** A shift that followed its event to a new one keeps its id, though the old event may return. */
function hasLeft(shift: Shift, event: CalendarEvent): boolean {
  return (
    shift.externalId !== undefined &&
    shift.externalId !== event.externalId &&
    shift.sourceLinks?.includes(eventKey(event)) === true
  );
}

function freeId(id: string, taken: ReadonlyMap<string, Shift>): string {
  let number = 2;
  while (taken.has(`${id}_${number}`)) number += 1;
  return `${id}_${number}`;
}
