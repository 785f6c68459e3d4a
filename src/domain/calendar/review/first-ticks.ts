import type { CandidateShift } from '../../records/candidate-shift';
import type { Shift } from '../../records/shift';
import { takesPlace } from '../../shifts/confirmation';
import { compareInReview, isTyped, isUntouchedDraft, nearbySearch } from '../../shifts/one-job';
import type { Id } from '../../values/id';
import { tellsOnlyTimeOff } from '../detection/event-words';
import { shiftInReview } from './planned-shifts';

/**
 * The events that are ticked when a review begins: not those that may be a job which is there or
 * ticked already, or whoever accepts all would have it twice. Of two such events, the likelier one is
 * ticked. What the user has typed goes on as its event, and a draft makes way, which does no harm. Nor
 * is time off ticked, which schedules list among the shifts.
 */
export function firstTicks(
  candidates: readonly CandidateShift[],
  stored: readonly Shift[],
): ReadonlySet<Id> {
  const events = new Map(candidates.map((candidate) => [shiftInReview(candidate), candidate]));
  const nearbyOf = nearbySearch([...stored.filter(takesPlace), ...events.keys()]);
  const ticked = new Set<Shift>();
  const byScore = [...events].sort(([, a], [, b]) => b.score - a.score);
  for (const [event] of byScore) {
    if (tellsOnlyTimeOff(event.title)) continue;
    const isThere = nearbyOf(event).some((other) => {
      if (events.has(other) && !ticked.has(other)) return false;
      const comparison = compareInReview(event, other);
      if (comparison === 'perhaps') return !isUntouchedDraft(other);
      return comparison === 'one' && !isTyped(other);
    });
    if (!isThere) ticked.add(event);
  }
  return new Set([...ticked].map((event) => events.get(event)!.id));
}
