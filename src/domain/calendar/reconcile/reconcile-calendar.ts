import type { CalendarEvent, EventKey } from '../../records/calendar-event';
import type { MirroredEvent } from '../../records/calendar-mirror';
import { once } from '../../values/once';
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
import type { HeldCalendars } from './mass-removal';
import { unreadCalendars } from './mirror-diff';
import { lastSeenByKey, mirrorKeyOf } from './mirror-records';
import { defaultPorts, type ReconcilePorts, type RunPorts } from './ports';
import { planRemovals } from './removal-plan';
import { patchOf } from './run-changes';
import { speakingCopies } from './speaking-copy';
import { storedRecordsOf } from './stored-records';
import type { RunContext, SyncPatch, SyncState } from './sync-records';
import { startRun } from './sync-run';
import { cancelShift, settleVanished } from './vanished-records';

// Words of this folder. A copy is an event as one calendar shows it; a group holds all copies of
// one event. An identity names an event within a source, whichever calendar it is dragged to; a
// group goes by the identity of the record that stands for it. The mirror keeps what each calendar
// held when it was last read to its end. An event that was there and is missing has vanished; when
// too many vanish at once, the calendar is held until the user has said what to make of it.

/**
 * Turns the events that one sync fetched into changes of the stored records. `applySyncPatch` then
 * stores them and spares what the user did in the meantime.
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
  const stored = storedRecordsOf(state);

  // What vanished comes first: an event that looks new may be the one that a shift goes on as. All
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

  // Nothing that a held calendar says is believed before the user has answered.
  const believed = events.filter((event) => !plan.held.has(mirrorKeyOf(event)));
  const lastSeen = lastSeenByKey(mirror ?? []);
  const unread = once(() => unreadEvents(state, plan.held));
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
  settleVanished(run, plan, identity);

  const patch = patchOf(run.changes);
  if (mirror !== undefined && snapshot !== undefined) {
    const { held, awaited } = plan;
    patch.mirror = ports.mirror.advance(mirror, events, snapshot, held, now, awaited);
  }
  return patch;
}

/** The events that are taken to be where they were, for want of a calendar that says so or not. */
function unreadEvents(
  { mirror = [], rules, snapshot }: SyncState,
  held: HeldCalendars,
): Map<EventKey, MirroredEvent> {
  const read = snapshot?.calendars.filter((calendar) => !held.has(mirrorKeyOf(calendar))) ?? [];
  return lastSeenByKey(unreadCalendars(mirror, read, rules.calendarIds));
}
