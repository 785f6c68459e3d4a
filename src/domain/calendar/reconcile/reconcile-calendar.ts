import type { CalendarEvent } from '../../records/calendar-event';
import { withStoredEvent } from '../../records/stored-event';
import {
  CALENDAR_POLICY,
  DEFAULT_FROZEN_PAST_POLICY,
  DEFAULT_PAST_CHANGE_NOTICE_POLICY,
  type AutoAddPolicy,
  type CalendarPolicy,
  type FrozenPastPolicy,
  type PastChangeNoticePolicy,
} from '../policy';
import type { SyncNotice } from '../records';
import { unreadCalendars } from './calendar-mirror';
import { groupEvents, PLAIN_IDENTITY } from './event-groups';
import { doubleShifts } from './double-shifts';
import {
  cancelShift,
  keepRecord,
  reconcileGroup,
  removeEvent,
  tellPastRemoval,
  withdrawCandidates,
} from './group-updates';
import { lastById } from './last-by-id';
import { lastSeenByKey, mirrorKeyOf, type SnapshotCalendar } from './mirror-records';
import { once } from './once';
import { mergePastNotices } from './past-shift-changes';
import { defaultPorts, type IdentityPort, type ReconcilePorts, type RunPorts } from './ports';
import { planRemovals, type RemovalPlan } from './removal-plan';
import { speakingCopies } from './speaking-copy';
import type { MissingEvent, RunContext, SyncPatch, SyncState } from './sync-records';
import { startRun, type RunChanges, type SyncRun } from './sync-run';

/**
 * Turns the events that one sync fetched into changes of the stored records. The state must be the
 * one that the patch is then applied to: anything the user does in between would be undone.
 */
export function reconcileCalendar(
  events: readonly CalendarEvent[],
  state: SyncState,
  context: RunContext,
  ports: ReconcilePorts = {},
  policy: CalendarPolicy = CALENDAR_POLICY,
): SyncPatch {
  return reconcileWithPorts(
    events,
    state,
    context,
    { ...defaultPorts(policy), ...ports },
    policy.sync.frozenPast,
    policy.sync.pastChangeNotice,
    policy.autoAdd,
  );
}

export function reconcileWithPorts(
  events: readonly CalendarEvent[],
  state: SyncState,
  context: RunContext,
  ports: RunPorts,
  frozenPast: FrozenPastPolicy = DEFAULT_FROZEN_PAST_POLICY,
  pastChangeNotice: PastChangeNoticePolicy = DEFAULT_PAST_CHANGE_NOTICE_POLICY,
  autoAdd: AutoAddPolicy = CALENDAR_POLICY.autoAdd,
): SyncPatch {
  const { now } = context;
  const { mirror, snapshot } = state;
  const identity = ports.identity ?? PLAIN_IDENTITY;
  const run = startRun(state, context, ports, { frozenPast, pastChangeNotice, autoAdd });

  // Every event counts when removals are looked for, also those of calendars that are then held.
  const plan = planRemovals(
    ports.mirror,
    state,
    groupEvents(events, identity),
    (name) => run.stored.shifts.get(name),
    now,
    frozenPast,
    identity,
  );
  const isHeld = (calendar: SnapshotCalendar) => plan.held.has(mirrorKeyOf(calendar));
  const followed = events.filter((event) => !isHeld(event));
  const unread = once(() => {
    const known = mirror ?? [];
    const { calendarIds } = state.rules;
    return lastSeenByKey([
      ...unreadCalendars(known, snapshot, calendarIds),
      ...known.filter(isHeld),
    ]);
  });
  const speakingCopy = speakingCopies(followed, run.lastSeen, unread, ({ provider }) =>
    identity.rank({ provider }),
  );
  const followedGroups = groupEvents(followed, identity);
  for (const group of followedGroups) {
    if (plan.deferred.has(group.identity)) continue;
    reconcileGroup(run, group, plan.relinks.get(group.identity), speakingCopy);
  }
  for (const shift of doubleShifts(run, followedGroups)) cancelShift(run, shift);
  settleMissing(run, plan, identity);

  const patch = patchOf(run.changes);
  if (mirror !== undefined && snapshot !== undefined) {
    const { held, awaited } = plan;
    patch.mirror = ports.mirror.advance(mirror, events, snapshot, held, now, awaited);
  }
  return patch;
}

function settleMissing(run: SyncRun, plan: RemovalPlan, identity: IdentityPort): void {
  const nameOf = ({ provider, event }: MissingEvent) =>
    identity.identityOf(provider, event.externalId);
  for (const missing of plan.tombstones) removeEvent(run, missing, nameOf(missing));
  for (const missing of plan.pastRemovals) tellPastRemoval(run, nameOf(missing));
  for (const missing of plan.kept) {
    const copies = identity.unreadCopiesOf?.(missing.provider, missing.event.externalId) ?? [];
    keepRecord(run, missing, nameOf(missing), copies);
  }
  withdrawCandidates(run, plan.outlived);
}

function patchOf(changes: RunChanges): SyncPatch {
  const { autoAddedShifts, newSuggestions, settledPastShifts } = changes;
  const updatedSuggestions = lastById(changes.updatedSuggestions);
  const pastNotices = mergePastNotices([], changes.pastNotices);
  return {
    newCandidates: changes.newCandidates.map(withStoredEvent),
    updatedCandidates: lastById(changes.updatedCandidates).map(withStoredEvent),
    updatedShifts: lastById(changes.updatedShifts),
    notices: lastByShift(changes.notices),
    ...(newSuggestions.length > 0 && {
      newAssignmentSuggestions: newSuggestions.map(withStoredEvent),
    }),
    ...(updatedSuggestions.length > 0 && {
      updatedAssignmentSuggestions: updatedSuggestions.map(withStoredEvent),
    }),
    ...(pastNotices.length > 0 && { pastNotices }),
    ...(settledPastShifts.length > 0 && { settledPastShifts }),
    ...(autoAddedShifts.length > 0 && { autoAddedShifts }),
  };
}

function lastByShift(notices: readonly SyncNotice[]): SyncNotice[] {
  return [...new Map(notices.map((notice) => [notice.shiftId, notice])).values()];
}
