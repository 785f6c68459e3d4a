/*
 * Turns a candidate into a shift at once where the policy, the series accepted so far and the
 * frozen past allow it. The accepted series, known ids and occupied times are gathered once per
 * run, and the returned function checks candidates against them one by one. So order counts: of
 * two overlapping candidates, the first one passed in wins.
 */
import type { CalendarEvent } from '../../records/calendar-event';
import type { CandidateShift } from '../../records/candidate-shift';
import type { Shift } from '../../records/shift';
import { acceptedSeriesKeys, qualifiesForAutoAdd } from '../auto-add';
import { isFrozenEvent } from '../frozen-past';
import type { AutoAddPolicy, FrozenPastPolicy } from '../policy';
import { candidateToShift } from '../review/candidates';
import type { SyncState } from '../sync-records';

/** Gives the shift that a new candidate becomes without review, if it may. */
export type AutoAdder = (candidate: CandidateShift) => Shift | undefined;

/** Leaves every candidate to the user. */
const REVIEW_ONLY: AutoAdder = () => undefined;

/** The adder of one run. It remembers what it added, so that no two of its shifts overlap. */
export function autoAdderFor(
  state: Pick<SyncState, 'candidates' | 'shifts'>,
  switchedOn: boolean,
  now: string,
  frozenPast: FrozenPastPolicy,
  policy: AutoAddPolicy,
  ruleAnchor?: (event: CalendarEvent) => boolean,
): AutoAdder {
  if (!switchedOn || !policy.enabled) return REVIEW_ONLY;
  const series = acceptedSeriesKeys(state.candidates, state.shifts);
  // Deleted shifts count here but not in the times below: their ids stay taken, while their hours
  // are free for others.
  const takenIds = new Set(state.shifts.map(({ id }) => id));
  const times = state.shifts.filter(({ deletedAt }) => deletedAt === undefined).map(timesOf);
  return (candidate) => {
    if (!qualifiesForAutoAdd(candidate, series, policy, ruleAnchor)) return undefined;
    if (isFrozenEvent(candidate.event, now, frozenPast)) return undefined;
    const { confirmedAt: _unconfirmed, ...shift } = candidateToShift(candidate, now, {
      origin: 'calendar_auto',
    });
    const own = timesOf(shift);
    if (takenIds.has(shift.id) || times.some((other) => overlap(own, other))) return undefined;
    // Without this, a later candidate of the same run could overlap this one.
    times.push(own);
    return shift;
  };
}

type Times = { startMs: number; endMs: number };

function timesOf({ start, end }: Pick<Shift, 'start' | 'end'>): Times {
  return { startMs: Date.parse(start), endMs: Date.parse(end) };
}

function overlap(a: Times, b: Times): boolean {
  // Ends are exclusive: 08:00–14:00 and 14:00–20:00 don't overlap, but 13:59–20:00 would.
  return a.startMs < b.endMs && b.startMs < a.endMs;
}
