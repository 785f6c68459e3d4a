import {
  followingEvent,
  inPlaceOfDraft,
  plannedShifts,
  replacedDraft,
} from '@/domain/calendar/review/planned-shifts';
import type { Shift } from '@/domain/records/shift';
import { isCalledOff } from '@/domain/shifts/confirmation';
import { isUntouchedDraft, jobPartners, withoutEvent } from '@/domain/shifts/one-job';
import type { Id } from '@/domain/values/id';
import type { Timestamp } from '@/domain/values/timestamp';
import { withMovedToShifts } from '../../edits/moved-to-shifts';
import { edited, withReplaced } from '../../edits/records';
import type { StoreState } from '../../state';

/** The shifts of accepted events: those that were deleted and come back, and new ones. */
type AcceptedEvents = {
  returning: readonly Shift[];
  added: readonly Shift[];
  areUnassigned?: boolean;
};

/**
 * The change that makes shifts of accepted events, each in the place of the one that was planned for
 * it, if that is among the stored ones given; and the ids of the shifts that took over something.
 */
export function withAcceptedEvents(
  state: StoreState,
  { returning, added, areUnassigned }: AcceptedEvents,
  now: Timestamp,
  stored: readonly Shift[] = state.shifts,
): { change: Partial<StoreState>; shiftIds: Id[] } {
  const plans = plannedShifts([...returning, ...added], { ...state, areUnassigned }, stored);
  const changed: Shift[] = [];
  const newIds = new Map<Id, Id>();
  const standing = (events: readonly Shift[]) =>
    events.flatMap((event) => {
      const planned = plans.get(event);
      if (!planned) return [event];
      if (!isUntouchedDraft(planned)) {
        changed.push(edited(followingEvent(planned, event), now));
        return [];
      }
      changed.push(replacedDraft(planned, event, now));
      newIds.set(planned.id, event.id);
      return [inPlaceOfDraft(event, planned)];
    });
  const [back, fresh] = [standing(returning), standing(added)];
  const twins = replacedTwins(state.shifts, [...back, ...fresh], now);
  const shifts = [...withReplaced(state.shifts, [...back, ...changed, ...twins]), ...fresh];
  const moved = withMovedToShifts(state, newIds);
  const shiftIds = [...changed, ...back, ...fresh].map(({ id }) => id);
  const asked = changed.flatMap(({ id, sourceState }) => (sourceState === 'changed' ? id : []));
  const changedShiftIds = [...new Set([...state.changedShiftIds, ...asked])];
  return { change: { ...moved, shifts, ...(asked.length > 0 && { changedShiftIds }) }, shiftIds };
}

/**
 * The shifts that were called off and go on as one of these: some schedules give an event another id
 * with its new name. Who kept such a shift would be paid twice, so the user is asked to remove it.
 */
function replacedTwins(
  stored: readonly Shift[],
  accepted: readonly Shift[],
  now: Timestamp,
): Shift[] {
  const calledOff = stored.filter((shift) => !shift.deletedAt && isCalledOff(shift));
  const partners = jobPartners(accepted, calledOff.map(withoutEvent));
  const goingOnAs = new Map([...partners].map(([{ id }, twin]) => [twin.id, id]));
  return calledOff
    .filter(({ id }) => goingOnAs.has(id))
    .map((shift) => ({ ...shift, sameJobAs: goingOnAs.get(shift.id), updatedAt: now }));
}
