import type { CalendarEvent } from '../../records/calendar-event';
import {
  CALENDAR_POLICY,
  DEFAULT_FROZEN_PAST_POLICY,
  DEFAULT_PAST_CHANGE_NOTICE_POLICY,
  type AutoAddPolicy,
  type CalendarPolicy,
  type FrozenPastPolicy,
  type PastChangeNoticePolicy,
} from '../policy';
import { doubleShifts } from './double-shifts';
import { groupEvents, PLAIN_IDENTITY } from './event-groups';
import { reconcileGroup } from './group-updates';
import { unreadCalendars } from './mirror-diff';
import { lastSeenByKey, mirrorKeyOf, type SnapshotCalendar } from './mirror-records';
import { once } from './once';
import { defaultPorts, type ReconcilePorts, type RunPorts } from './ports';
import { planRemovals } from './removal-plan';
import { patchOf } from './run-changes';
import { speakingCopies } from './speaking-copy';
import { storedRecordsOf } from './stored-records';
import type { RunContext, SyncPatch, SyncState } from './sync-records';
import { startRun } from './sync-run';
import { cancelShift, settleVanished } from './vanished-records';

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
  const { mirror, rules, snapshot } = state;
  const identity = ports.identity ?? PLAIN_IDENTITY;
  const stored = storedRecordsOf(state);

  // What vanished comes first: an event that looks new may be the one that a shift went on as. All
  // events count here, also those of calendars that are then held.
  const plan = planRemovals(
    ports.mirror,
    state,
    groupEvents(events, identity),
    (name) => stored.shifts.get(name),
    now,
    frozenPast,
    identity,
  );

  // A held calendar counts as not read: nothing it says is believed before the user has answered.
  const isBelieved = (calendar: SnapshotCalendar) => !plan.held.has(mirrorKeyOf(calendar));
  const believed = events.filter(isBelieved);
  const read = snapshot?.calendars.filter(isBelieved) ?? [];
  const lastSeen = lastSeenByKey(mirror ?? []);
  const unread = once(() =>
    lastSeenByKey(unreadCalendars(mirror ?? [], read, rules.calendarIds)),
  );
  const run = startRun(state, context, ports, { frozenPast, pastChangeNotice, autoAdd }, {
    stored,
    lastSeen,
    speakingCopy: speakingCopies(believed, lastSeen, unread, identity.rank),
  });

  const groups = groupEvents(believed, identity);
  for (const group of groups) {
    if (plan.deferred.has(group.identity)) continue;
    reconcileGroup(run, group, plan.relinks.get(group.identity));
  }
  for (const shift of doubleShifts(run, groups)) cancelShift(run, shift);
  // Last, so that of a record which both change the removal holds.
  settleVanished(run, plan, identity);

  const patch = patchOf(run.changes);
  if (mirror !== undefined && snapshot !== undefined) {
    const { held, awaited } = plan;
    patch.mirror = ports.mirror.advance(mirror, events, snapshot, held, now, awaited);
  }
  return patch;
}
