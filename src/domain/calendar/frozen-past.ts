import type { AllDayRange, CalendarEvent } from '../records/calendar-event';
import type { CandidateShift } from '../records/candidate-shift';
import { compareText } from '../text/compare-text';
import { eventEndMs, mirroredEventOf } from './calendar-mirror';
import { DEFAULT_FROZEN_PAST_POLICY, type FrozenPastPolicy } from './policy';

export const FROZEN_AFTER_MS = DEFAULT_FROZEN_PAST_POLICY.frozenAfterMs;

/** Whether an event or shift ended so long ago that the calendar no longer changes anything. */
export function isFrozen(
  record: { end: string; dates?: AllDayRange | undefined },
  now: string,
  policy: FrozenPastPolicy,
): boolean {
  return eventEndMs(record) < Date.parse(now) - policy.frozenAfterMs;
}

/** The same for an event as its calendar gives it. */
export function isFrozenEvent(
  event: CalendarEvent,
  now: string,
  policy: FrozenPastPolicy,
): boolean {
  return isFrozen(mirroredEventOf(event), now, policy);
}

/** The candidates that wait for review, in order of time, the long past ones apart. */
export function splitPastCandidates(
  candidates: readonly CandidateShift[],
  now: string,
  policy: FrozenPastPolicy = DEFAULT_FROZEN_PAST_POLICY,
): { current: CandidateShift[]; past: CandidateShift[] } {
  const pending = candidates
    .filter(({ status }) => status === 'pending')
    .sort((a, b) => compareText(a.event.start, b.event.start));
  const past = new Set(pending.filter(({ event }) => isFrozenEvent(event, now, policy)));
  return {
    current: pending.filter((candidate) => !past.has(candidate)),
    past: [...past],
  };
}
