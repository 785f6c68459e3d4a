/*
 * Decides what becomes of a fetched event that no shift stands for. `reviewEvent` picks the copy
 * to read, follows the known candidate or discovers a new one, and hands the result to the
 * assignment step, which may follow or open a suggestion. Stored records are only read; results
 * are pushed to `run.changes`. The candidate has to come first, because a new suggestion depends
 * on it.
 */
import { eventKey, type CalendarEvent } from '../../records/calendar-event';
import type { CandidateShift } from '../../records/candidate-shift';
import {
  opensSuggestion,
  reconcileAssignmentSuggestion,
  toAssignmentSuggestion,
} from './assignment-suggestions';
import { autoAcceptedCandidate } from './auto-adder';
import { reconcileCandidate } from './candidate-updates';
import { toCandidate } from './candidates';
import type { EventGroup } from './event-groups';
import type { SyncRun } from './sync-run';

/** An event without a shift: it may wait for review, or look like a whole assignment. */
export function reviewEvent(run: SyncRun, group: EventGroup): void {
  // A new event is read from the copy that speaks for the group, a known candidate from the copy
  // that `eventFor` picks. If that finds none, candidate and suggestion both stay as they are.
  const known = run.stored.candidates.get(group.identity);
  const event = known === undefined ? group.event : eventFor(run, known, group);
  if (event === undefined) return;
  const candidate = known === undefined ? discover(run, event) : followEvent(run, known, event);
  reviewAssignment(run, group.identity, event, candidate);
}

/** A candidate keeps to its own event until another copy has news. */
function eventFor(
  { speakingCopy }: SyncRun,
  candidate: CandidateShift,
  group: EventGroup,
): CalendarEvent | undefined {
  // The candidate's own key is its only link here, so the other copies count as unknown to it.
  // When no copy speaks, its own event is used, if it was fetched.
  const own = eventKey(candidate.event);
  return (
    speakingCopy({ sourceLinks: [own] }, group) ??
    group.copies.find((copy) => eventKey(copy) === own)
  );
}

function followEvent(
  { changes, context, evaluate, policy }: SyncRun,
  known: CandidateShift,
  event: CalendarEvent,
): CandidateShift {
  const updated = reconcileCandidate(known, event, context.now, policy.frozenPast, evaluate);
  if (updated !== undefined) changes.updatedCandidates.push(updated);
  // No update means nothing to write, but the assignment step still needs the current candidate.
  return updated ?? known;
}

function discover(run: SyncRun, event: CalendarEvent): CandidateShift | undefined {
  const { addAutomatically, changes, context, evaluate } = run;
  const verdict = evaluate(event);
  if (!verdict.isCandidate) return undefined;
  const found = toCandidate(event, verdict, context);
  const shift = addAutomatically(found);
  // A candidate whose shift was added automatically is recorded as accepted, so that it doesn't
  // wait for review beside that shift.
  const candidate = shift === undefined ? found : autoAcceptedCandidate(found, context.now);
  if (shift !== undefined) changes.autoAddedShifts.push(shift);
  changes.newCandidates.push(candidate);
  return candidate;
}

function reviewAssignment(
  { changes, context, policy, readBlock, stored }: SyncRun,
  identity: string,
  event: CalendarEvent,
  candidate: CandidateShift | undefined,
): void {
  const known = stored.suggestions.get(identity);
  if (known !== undefined) {
    const updated = reconcileAssignmentSuggestion(
      known,
      event,
      context.now,
      policy.frozenPast,
      readBlock,
      stored.assignmentById,
    );
    if (updated !== undefined) changes.updatedSuggestions.push(updated);
    // A known suggestion is only followed. Returning here, even without an update, keeps a second
    // one from being opened for the same identity.
    return;
  }
  if (event.status === 'cancelled' || !opensSuggestion(candidate)) return;
  const block = readBlock(event);
  if (block === undefined) return;
  changes.newSuggestions.push(toAssignmentSuggestion(event, block, context));
}

/** Accepting the candidate of another copy would make a second shift of one event. */
export function withdrawCandidates(run: SyncRun, identities: Iterable<string>): void {
  for (const identity of identities) {
    const candidate = run.stored.candidates.get(identity);
    // Accepted and removed candidates stay untouched; only a pending one could still be turned
    // into a second shift.
    if (candidate?.status !== 'pending') continue;
    run.changes.updatedCandidates.push({ ...candidate, status: 'removed' });
  }
}
