/*
 * Carries what happened to an event into the shift, candidate and suggestion that stand for it.
 * `reconcileGroup` takes a fetched group: a relinked shift follows its new event, existing shifts
 * are updated, and only an event without any shift goes to review. `keepRecord`, `removeEvent` and
 * `tellPastRemoval` deal with events that are missing from a source. All of them read `run.stored`
 * and push to `run.changes`, so a step doesn't find in the stored records what an earlier one
 * pushed. Shifts in the frozen past get notices instead of changes.
 */
import type { CalendarEvent } from '../../records/calendar-event';
import type { CandidateShift } from '../../records/candidate-shift';
import type { Shift } from '../../records/shift';
import { eventKey, identityOf } from '../records';
import {
  opensSuggestion,
  reconcileAssignmentSuggestion,
  toAssignmentSuggestion,
  withdrawnSuggestion,
} from './assignment-suggestions';
import { autoAcceptedCandidate, confidenceDrop } from './auto-adder';
import { reconcileCandidate, withdrawnCandidate } from './candidate-updates';
import { candidateToShift, toCandidate } from './candidates';
import type { EventGroup } from './event-groups';
import { identityOfEvent, identityOfPlaced } from './event-identity';
import { ownEventKey } from './event-links';
import { isFrozen } from './frozen-past';
import type { MirroredEvent } from './mirror-records';
import { cancelledPastNotice, pastChangeNotice, settlesPastNotices } from './past-shift-changes';
import type { Relink } from './removal-plan';
import { isStanding, linkedShift, reconcileShift, tombstone } from './shift-updates';
import type { SpeakingCopy } from './speaking-copy';
import type { MissingEvent, PlacedEvent } from './sync-records';
import type { SyncRun } from './sync-run';

/** Takes one fetched event, with all its copies, into the records that stand for it. */
export function reconcileGroup(
  run: SyncRun,
  group: EventGroup,
  relink: Relink | undefined,
  speakingCopy: SpeakingCopy,
): void {
  const { stored } = run;
  const copies = new Set(group.copies.map(identityOfEvent));
  // The group's name is put in front of the copies below. Left in the set, it would bring its
  // shift twice and withdraw its candidate twice.
  copies.delete(group.identity);
  // A relink settles the whole group: the shift moves to this event, and no candidate of any copy
  // may stay open beside it.
  if (relink !== undefined) {
    followToNewEvent(run, group, relink);
    withdrawCandidates(run, [group.identity, ...copies]);
    return;
  }
  // Two shifts stand for one event when both copies were accepted before they were known as one.
  const shifts = [group.identity, ...copies].flatMap((name) => stored.shifts.get(name) ?? []);
  const standing = shifts.filter(isStanding);
  // What the user deleted doesn't come back through a cancelled shift beside it.
  const ended = shifts.some(({ deletedAt }) => deletedAt !== undefined) ? [] : shifts;
  // Shifts that no longer stand get their turn only when none stands and none was deleted. With
  // one deleted shift and one cancelled shift, the list is empty and neither is touched.
  for (const shift of standing.length > 0 ? standing : ended) {
    updateShift(run, group, shift, speakingCopy);
  }
  // Counts all shifts, not just the standing ones: an event whose shift was deleted must not come
  // up for review again.
  if (shifts.length === 0) reviewEvent(run, group, speakingCopy);
  // Without a shift the group's own candidate stays open, since it was just reviewed, and only
  // those of the other copies go. With a shift, all of them go.
  withdrawCandidates(run, shifts.length === 0 ? copies : [group.identity, ...copies]);
}

function updateShift(
  run: SyncRun,
  group: EventGroup,
  shift: Shift,
  speakingCopy: SpeakingCopy,
): void {
  const { changes, context, policy, stored } = run;
  const { now } = context;
  const event = speakingCopy(shift, group);
  const lastSeen = event && lastSeenOf(run, shift, event);
  // A past shift keeps its data, and the user is at most told of the change. Deleted shifts skip
  // this branch, so they raise no past notice here.
  if (shift.deletedAt === undefined && isFrozen(shift, now, policy.frozenPast)) {
    if (event !== undefined) tellPastChange(run, shift, event, lastSeen);
    return;
  }
  // When no copy speaks to this shift, its content stays and only the group's keys are passed on
  // to be linked.
  const update =
    event === undefined
      ? linkedShift(shift, group.keys, now)
      : reconcileShift(shift, { event, keys: group.keys }, now, policy.frozenPast, lastSeen);
  if (update !== undefined) {
    changes.updatedShifts.push(update.shift);
    if (update.notice !== undefined) changes.notify(shift.id, update.notice);
  }
  // Looked up by the shift's own event, not by the group's name: with two shifts in one group,
  // each has its own candidate.
  const candidate = stored.candidates.get(identityOf(shift.source, shift.externalId ?? ''));
  // Judges the shift as it will be stored, and falls back to the group's event when no copy speaks
  // to the shift.
  dropConfidence(run, update?.shift ?? shift, candidate, event ?? group.event);
}

function tellPastChange(
  { changes, context, policy }: SyncRun,
  shift: Shift,
  event: CalendarEvent,
  lastSeen: MirroredEvent | undefined,
): void {
  const { now } = context;
  // A notice goes before settling: whether older notices are settled is asked only when this
  // change gives no new one.
  const notice = pastChangeNotice(shift, event, lastSeen, now, policy.pastChangeNotice);
  if (notice !== undefined) changes.pastNotices.push(notice);
  else if (settlesPastNotices(shift, event, lastSeen, policy.pastChangeNotice)) {
    changes.settledPastShifts.push({ shiftId: shift.id, at: now });
  }
}

function followToNewEvent(run: SyncRun, group: EventGroup, { shift, from, to }: Relink): void {
  const { changes, context, policy, stored } = run;
  const { now } = context;
  // The old event takes the place of what was last seen, so that the new one is compared with the
  // event the shift followed until now.
  const update = reconcileShift(shift, group, now, policy.frozenPast, from.event);
  // The shift from the relink is written even when nothing else changed. The user then hears
  // 'moved', unless the update brings a notice of its own.
  const followed = update?.shift ?? { ...shift, updatedAt: now };
  changes.updatedShifts.push(followed);
  changes.notify(shift.id, update?.notice ?? 'moved');

  // The candidate goes along, so that an undo still finds it and its old event may come back.
  const accepted = stored.candidates.get(identityOfPlaced(from));
  if (accepted?.status !== 'accepted') return;
  const candidate = { ...accepted, event: to };
  changes.updatedCandidates.push(candidate);
  // Gets the candidate with the new event; the stored one still holds the old event.
  dropConfidence(run, followed, candidate, group.event);
}

function dropConfidence(
  run: SyncRun,
  shift: Shift,
  candidate: CandidateShift | undefined,
  event: CalendarEvent,
): void {
  const { changes, context, evaluate, policy } = run;
  const dropped = confidenceDrop(shift, candidate, event, evaluate, context.now, policy.autoAdd);
  // Nothing dropped means no write and no notice. Otherwise the candidate is what changes, while
  // the notice goes to its shift.
  if (dropped === undefined) return;
  changes.updatedCandidates.push(dropped);
  changes.notify(shift.id, 'changed');
}

/**
 * What the shift last saw of the event. A copy that is new to the shift has told it nothing yet; an
 * event that was dragged to another calendar was last seen in the old one.
 */
function lastSeenOf(
  { lastSeen }: SyncRun,
  shift: Shift,
  event: CalendarEvent,
): MirroredEvent | undefined {
  const key = eventKey(event);
  // For an event other than the shift's own, the last sight counts only if the shift already links
  // to that key.
  if (shift.source !== event.provider || shift.externalId !== event.externalId) {
    return shift.sourceLinks?.includes(key) === true ? lastSeen.get(key) : undefined;
  }
  // Say the shift was made in calendar A and its event now lies in B: the key for B may find
  // nothing, and the shift's own key then finds what was seen in A.
  return lastSeen.get(key) ?? lastSeen.get(ownEventKey(shift) ?? key);
}

/** Accepting the candidate of another copy would make a second shift of one event. */
export function withdrawCandidates(run: SyncRun, identities: Iterable<string>): void {
  for (const identity of identities) {
    const candidate = run.stored.candidates.get(identity);
    // An accepted candidate belongs to its shift and must survive; removed ones need no second
    // write.
    if (candidate?.status !== 'pending') continue;
    run.changes.updatedCandidates.push({ ...candidate, status: 'removed' });
  }
}

/** An event without a shift: it may wait for review, or look like a whole assignment. */
function reviewEvent(run: SyncRun, group: EventGroup, speakingCopy: SpeakingCopy): void {
  const { changes, context, evaluate, policy, readBlock, stored } = run;
  const { identity } = group;
  const known = stored.candidates.get(identity);
  const event = known === undefined ? group.event : eventFor(run, known, group, speakingCopy);
  // None of the copies speaks to the candidate and its own event wasn't fetched, so its suggestion
  // isn't touched either.
  if (event === undefined) return;
  const updated =
    known && reconcileCandidate(known, event, context.now, policy.frozenPast, evaluate);
  if (updated !== undefined) changes.updatedCandidates.push(updated);
  // Only an unknown event is discovered, which keeps a second candidate from being made for this
  // identity. A known one without an update goes on as stored.
  const candidate = known === undefined ? discover(run, event) : (updated ?? known);

  const suggestion = stored.suggestions.get(identity);
  // A known suggestion is followed whatever the candidate says, also when the event was cancelled.
  // A new one needs a living event, a candidate state that allows it and a readable block.
  if (suggestion !== undefined) {
    const followed = reconcileAssignmentSuggestion(
      suggestion,
      event,
      context.now,
      policy.frozenPast,
      readBlock,
      stored.assignmentById,
    );
    if (followed !== undefined) changes.updatedSuggestions.push(followed);
  } else if (event.status !== 'cancelled' && opensSuggestion(candidate)) {
    const block = readBlock(event);
    if (block !== undefined) {
      changes.newSuggestions.push(toAssignmentSuggestion(event, block, context));
    }
  }
}

/** A candidate keeps to its own event until another copy has news. */
function eventFor(
  { context }: SyncRun,
  candidate: CandidateShift,
  group: EventGroup,
  speakingCopy: SpeakingCopy,
): CalendarEvent | undefined {
  // `speakingCopy` asks for a shift, so the candidate is turned into one for this question only;
  // that shift is never stored.
  return (
    speakingCopy(candidateToShift(candidate, context.now), group) ??
    group.copies.find((copy) => eventKey(copy) === eventKey(candidate.event))
  );
}

function discover(run: SyncRun, event: CalendarEvent): CandidateShift | undefined {
  const { addAutomatically, changes, context, evaluate } = run;
  const verdict = evaluate(event);
  if (!verdict.isCandidate) return undefined;
  const found = toCandidate(event, verdict, context);
  const shift = addAutomatically(found);
  // The candidate is kept either way, but marked as accepted if its shift was added at once, so
  // that the two don't compete.
  const candidate = shift === undefined ? found : autoAcceptedCandidate(found, context.now);
  if (shift !== undefined) changes.autoAddedShifts.push(shift);
  changes.newCandidates.push(candidate);
  return candidate;
}

/** What stood for an event that one source lost goes on with the copies in others. */
export function keepRecord(
  run: SyncRun,
  missing: MissingEvent,
  identity: string,
  copies: readonly PlacedEvent[],
): void {
  const { changes, context, policy, stored } = run;
  const shift = stored.shifts.get(identity);
  if (shift !== undefined) {
    // Comes before the check for the frozen past: even beside a past shift, the lost event's
    // pending candidate could still be accepted as a second one.
    withdrawCandidates(run, [identityOfPlaced(missing)]);
    if (isFrozen(shift, context.now, policy.frozenPast)) return;
    const keys = copies.map(({ key }) => key);
    const update = linkedShift(shift, keys, context.now);
    if (update !== undefined) changes.updatedShifts.push(update.shift);
    return;
  }
  const candidate = stored.candidates.get(identityOfPlaced(missing));
  const [copy] = copies;
  // Only a candidate still waiting for review is carried over, and only if there is a copy to
  // carry it to; the first copy is taken.
  if (candidate?.status !== 'pending' || copy === undefined) return;
  const { provider, calendarId, event } = copy;
  const { status, updated } = candidate.event;
  // A copy with `dates` fills whole days; one without them has clock times.
  const allDay = event.dates !== undefined;
  // If the copy has a candidate already, whatever its status, this one gives way. Otherwise it
  // takes on the copy's content and place, but keeps the status and update time of the event it
  // had.
  changes.updatedCandidates.push(
    stored.candidates.has(identityOfPlaced(copy))
      ? { ...candidate, status: 'removed' }
      : { ...candidate, event: { ...event, provider, calendarId, allDay, status, updated } },
  );
}

export function cancelShift({ changes, context, policy }: SyncRun, shift: Shift | undefined): void {
  const cancelled = tombstone(shift, context.now, policy.frozenPast);
  // No tombstone, no notice: the user hears of a cancellation only when one is written.
  if (cancelled === undefined) return;
  changes.updatedShifts.push(cancelled);
  changes.notify(cancelled.id, 'cancelled');
}

/** Takes back what stood for an event that is gone from its calendar. */
export function removeEvent(run: SyncRun, missing: MissingEvent, identity: string): void {
  const { changes, context, policy, stored } = run;
  const { now } = context;
  cancelShift(run, stored.shifts.get(identity));
  // The record may go by another name than the missing event, so both are cleared. The set lets
  // equal names count once, which avoids writing the same record twice.
  for (const name of new Set([identity, identityOfPlaced(missing)])) {
    // Where a shift is stored, even one cancelled just above, its candidate and suggestion stay as
    // they are.
    if (stored.shifts.has(name)) continue;
    const candidate = stored.candidates.get(name);
    const suggestion = stored.suggestions.get(name);
    const withdrawn = candidate && withdrawnCandidate(candidate, now, policy.frozenPast);
    const dismissed = suggestion && withdrawnSuggestion(suggestion, now, policy.frozenPast);
    if (withdrawn !== undefined) changes.updatedCandidates.push(withdrawn);
    if (dismissed !== undefined) changes.updatedSuggestions.push(dismissed);
  }
}

/** Tells that the event of a past shift is gone; the shift itself is history and stays. */
export function tellPastRemoval(run: SyncRun, identity: string): void {
  const { changes, context, policy, stored } = run;
  const shift = stored.shifts.get(identity);
  // Shifts outside the frozen past are not reported here; `cancelShift` has its own notice for
  // those it cancels.
  if (shift === undefined || !isFrozen(shift, context.now, policy.frozenPast)) return;
  const notice = cancelledPastNotice(shift, context.now);
  if (notice !== undefined) changes.pastNotices.push(notice);
}
