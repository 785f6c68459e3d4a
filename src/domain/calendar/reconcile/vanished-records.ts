/*
 * Carries out a removal plan by reading the run's stored records and pushing updates and notices
 * to its `changes`. Each missing event is looked up under the record name that the identity port
 * gives, and where candidates are concerned also under the event's own name. Tombstones cancel or
 * withdraw, past removals only notify, and kept events hand their record on to copies in unread
 * calendars.
 */
import type { Shift } from '../../records/shift';
import { withdrawnSuggestion } from './assignment-suggestions';
import { withdrawnCandidate } from './candidate-updates';
import { identityOfPlaced } from './event-identity';
import { withdrawCandidates } from './event-review';
import { isFrozen } from './frozen-past';
import { cancelledPastNotice } from './past-shift-changes';
import type { IdentityPort } from './ports';
import type { RemovalPlan } from './removal-plan';
import { linkedShift, tombstone } from './shift-updates';
import type { MissingEvent, PlacedEvent } from './sync-records';
import type { SyncRun } from './sync-run';

/** Settles the records whose events vanished, as was planned. */
export function settleVanished(run: SyncRun, plan: RemovalPlan, identity: IdentityPort): void {
  const nameOf = ({ provider, event }: MissingEvent) =>
    identity.identityOf(provider, event.externalId);
  for (const missing of plan.tombstones) removeEvent(run, missing, nameOf(missing));
  for (const missing of plan.pastRemovals) tellPastRemoval(run, nameOf(missing));
  for (const missing of plan.kept) {
    // A port without `unreadCopiesOf` counts as having no copies; `keepInReview` then changes
    // nothing.
    const copies = identity.unreadCopiesOf?.(missing.provider, missing.event.externalId) ?? [];
    const shift = run.stored.shifts.get(nameOf(missing));
    if (shift === undefined) keepInReview(run, missing, copies);
    else keepShift(run, shift, missing, copies);
  }
  withdrawCandidates(run, plan.outlived);
}

export function cancelShift({ changes, context, policy }: SyncRun, shift: Shift | undefined): void {
  const cancelled = tombstone(shift, context.now, policy.frozenPast);
  // Undefined means there is nothing to cancel, so no notice goes out without an updated shift.
  if (cancelled === undefined) return;
  changes.updatedShifts.push(cancelled);
  changes.notify(cancelled.id, 'cancelled');
}

/** Takes back what stood for an event that is gone from its calendar. */
function removeEvent(run: SyncRun, missing: MissingEvent, identity: string): void {
  const { changes, context, policy, stored } = run;
  const { now } = context;
  cancelShift(run, stored.shifts.get(identity));
  // The record's name and the event's own can differ, and a candidate or suggestion may sit under
  // either. When they are equal the set checks them once, so no update is pushed twice.
  for (const name of new Set([identity, identityOfPlaced(missing)])) {
    // A name that has a shift was dealt with by the shift; its candidate and suggestion stay as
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
function tellPastRemoval({ changes, context, policy, stored }: SyncRun, identity: string): void {
  const shift = stored.shifts.get(identity);
  // Only a frozen shift is reported here; for one that isn't, nothing happens.
  if (shift === undefined || !isFrozen(shift, context.now, policy.frozenPast)) return;
  const notice = cancelledPastNotice(shift, context.now);
  if (notice !== undefined) changes.pastNotices.push(notice);
}

/** The shift goes on with the copies, and must know them should they be all that is left. */
function keepShift(
  run: SyncRun,
  shift: Shift,
  missing: MissingEvent,
  copies: readonly PlacedEvent[],
): void {
  const { changes, context, policy } = run;
  // This comes before the frozen check, so a candidate under the event's own name is withdrawn
  // even when the shift is past and may not change.
  withdrawCandidates(run, [identityOfPlaced(missing)]);
  if (isFrozen(shift, context.now, policy.frozenPast)) return;
  const keys = copies.map(({ key }) => key);
  const update = linkedShift(shift, keys, context.now);
  if (update !== undefined) changes.updatedShifts.push(update.shift);
}

/** The candidate goes on as a copy. */
function keepInReview(
  { changes, stored }: SyncRun,
  missing: MissingEvent,
  [copy]: readonly PlacedEvent[],
): void {
  const candidate = stored.candidates.get(identityOfPlaced(missing));
  // Only the first copy is used. Without one, or when the candidate is no longer pending, the
  // candidate stays untouched.
  if (candidate?.status !== 'pending' || copy === undefined) return;
  const { provider, calendarId, event } = copy;
  // Status and update time stay those of the candidate's earlier event, while the other event
  // fields come from the copy. They are written after the spread so that the copy's values can't
  // replace them.
  const { status, updated } = candidate.event;
  // An event counts as all-day exactly when it carries `dates`.
  const allDay = event.dates !== undefined;
  changes.updatedCandidates.push({
    ...candidate,
    event: { ...event, provider, calendarId, allDay, status, updated },
  });
}
