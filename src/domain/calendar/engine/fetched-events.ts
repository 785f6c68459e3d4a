import { eventKey, type CalendarEvent } from '../../records/calendar-event';
import type { MirroredEvent } from '../../records/calendar-mirror';
import type { CandidateShift } from '../../records/candidate-shift';
import type { Shift } from '../../records/shift';
import { followType } from '../../shifts/one-job';
import {
  identityOfEvent,
  identityOfShift,
  isDroppedByBoth,
  isStanding,
  ownEventKeys,
} from '../event-links';
import { isFrozen } from '../frozen-past';
import { followPlace, isOnlyReworded } from '../review/moved-places';
import { pastChangeNotice, settledPastChanges } from '../review/past-notices';
import { identitiesOf, type EventGroup } from './copies/event-groups';
import { confidenceDrop, reviewAgain, reviewEvent, withdrawFromReview } from './event-review';
import { linkedShift, reconcileShift } from './shift-updates';
import type { SyncRun } from './sync-run';
import type { TwinShift } from './twin-shifts';

/** Takes one fetched event, with all its copies, into the records that stand for it. */
export function reconcileGroup(run: SyncRun, group: EventGroup): void {
  const identities = identitiesOf(group);
  const shifts = identities.flatMap((identity) => run.stored.shifts.get(identity) ?? []);
  const isBackOn = isBack(run, group, shifts);
  if (shifts.length === 0 || isBackOn) {
    if (isBackOn) reviewAgain(run, group);
    else reviewEvent(run, group);
    withdrawFromReview(
      run,
      identities.filter((identity) => identity !== group.identity),
    );
    return;
  }
  for (const shift of followersAmong(shifts)) updateShift(run, group, shift);
  withdrawFromReview(run, identities);
}

/**
 * Whether the calendar has put back what it had called off, and the user had removed for that. The
 * user believes to be free, so it is up for review once more, and stays there.
 */
function isBack(
  { lastSeen, stored }: SyncRun,
  { copies, identity }: EventGroup,
  shifts: readonly Shift[],
): boolean {
  if (shifts.length === 0 || !shifts.every(isDroppedByBoth)) return false;
  if (stored.candidates.get(identity)?.status === 'pending') return true;
  // A copy of it in another calendar may only lag behind.
  const own = new Set(shifts.map(identityOfShift));
  return copies.some(
    (copy) =>
      own.has(identityOfEvent(copy)) &&
      copy.status !== 'cancelled' &&
      !lastSeen.has(eventKey(copy)),
  );
}

/** Several shifts follow one event when its copies were accepted before they were known as one. */
function followersAmong(shifts: readonly Shift[]): readonly Shift[] {
  const standing = shifts.filter(isStanding);
  if (standing.length > 0) return standing;
  // What the user deleted must not come back through a cancelled shift beside it.
  return shifts.some(({ deletedAt }) => deletedAt !== undefined) ? [] : shifts;
}

function updateShift(run: SyncRun, group: EventGroup, shift: Shift): void {
  const { changes, context, detection, policy, speakingCopy, stored } = run;
  const { now } = context;
  const event = speakingCopy(shift, group);
  const lastSeen = event && lastSeenOf(run, shift, event);
  if (isFrozen(shift, now, policy.frozenPast)) {
    if (event !== undefined) tellPastChange(run, shift, event, lastSeen);
    // Its looks tell only once that a new source shows it, too.
    const linked = linkedShift(shift, group.keys, now);
    if (linked !== undefined) changes.updatedShifts.push(linked.shift);
    return;
  }
  const update =
    event === undefined
      ? linkedShift(shift, group.keys, now)
      : reconcileShift(shift, { event, keys: group.keys }, now, policy.frozenPast, lastSeen);
  if (update !== undefined) {
    const followed = followPlace(shift, followType(shift, update.shift), detection);
    changes.updatedShifts.push(followed);
    const isNews = update.notice !== 'moved' || !isOnlyReworded(shift, followed, detection);
    if (update.notice !== undefined && isNews) changes.notify(shift.id, update.notice);
  }
  const candidate = stored.candidates.get(identityOfShift(shift) ?? '');
  dropConfidence(run, update?.shift ?? shift, candidate, event ?? group.event);
}

function tellPastChange(
  { changes, context, policy }: SyncRun,
  shift: Shift,
  event: CalendarEvent,
  lastSeen: MirroredEvent | undefined,
): void {
  const { now } = context;
  const notice = pastChangeNotice(shift, event, lastSeen, now, policy.pastChangeNotice);
  if (notice !== undefined) {
    changes.pastNotices.push(notice);
    return;
  }
  for (const change of settledPastChanges(shift, event, lastSeen, policy.pastChangeNotice)) {
    changes.settledPastShifts.push({ shiftId: shift.id, change });
  }
}

function dropConfidence(
  run: SyncRun,
  shift: Shift,
  candidate: CandidateShift | undefined,
  event: CalendarEvent,
): void {
  const { changes, context, evaluateShift, policy } = run;
  const dropped = confidenceDrop(
    shift,
    candidate,
    event,
    evaluateShift,
    context.now,
    policy.autoAdd,
  );
  if (dropped === undefined) return;
  changes.updatedCandidates.push(dropped);
  changes.notify(shift.id, 'changed');
}

/** What the shift last saw of the event; a copy that is new to it has told it nothing yet. */
function lastSeenOf(
  { lastSeen }: SyncRun,
  shift: Shift,
  event: CalendarEvent,
): MirroredEvent | undefined {
  const key = eventKey(event);
  const isKnown =
    identityOfShift(shift) === identityOfEvent(event) || shift.sourceLinks?.includes(key) === true;
  return isKnown ? lastSeen.get(key) : undefined;
}

/**
 * The shifts that another one has taken the place of. An event was deleted and made anew; its shift
 * was cancelled, and the new event accepted as a second one. Then a copy of the old event, in a
 * calendar that lagged behind, brought the first shift back. Once that copy is known to be the
 * second one's event too, the first gives way.
 */
export function doubleShifts(
  { lastSeen, stored }: SyncRun,
  groups: readonly EventGroup[],
): TwinShift[] {
  // Most shifts know no other event than their own.
  const linked = [...stored.shifts.values()].filter(
    (shift) => isStanding(shift) && (shift.sourceLinks?.length ?? 0) > 1,
  );
  if (linked.length === 0) return [];
  const groupOf = new Map(groups.flatMap((group) => group.keys.map((key) => [key, group])));
  const fetched = new Set(groups.flatMap(({ copies }) => copies.map(identityOfEvent)));
  const hasEvent = (shift: Shift) =>
    fetched.has(identityOfShift(shift) ?? '') ||
    ownEventKeys(shift).some((key) => lastSeen.has(key));
  const successorOf = (shift: Shift) =>
    shift.sourceLinks
      ?.flatMap((key) => groupOf.get(key) ?? [])
      .flatMap(identitiesOf)
      .map((identity) => stored.shifts.get(identity))
      .find((other) => other !== undefined && other !== shift && isStanding(other));
  return linked.flatMap((twin) => {
    const kept = hasEvent(twin) ? undefined : successorOf(twin);
    return kept ? [{ twin, kept }] : [];
  });
}
