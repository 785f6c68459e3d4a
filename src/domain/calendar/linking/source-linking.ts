import { addDays, isValidDateKey } from '../../dates/calendar-days';
import { identityOf, type CalendarEvent } from '../../records/calendar-event';
import type { CalendarSnapshot, SnapshotCalendar } from '../../records/calendar-mirror';
import type { DateKey } from '../../values/date-key';
import { CALENDAR_POLICY, type SourceDedupePolicy } from '../policy';
import { identityOfPlaced } from '../reconcile/event-identity';
import type { IdentityPort } from '../reconcile/ports';
import type { SyncState } from '../reconcile/sync-records';
import { copiesOf } from './event-copies';
import { namesOf } from './group-names';
import { sourceRank } from './source-rank';
import { anchorsOf } from './stored-anchors';
import { vanishedEvents } from './vanished-events';

/** `connected` lists every calendar that the user reads, also those that this run didn't. */
type LinkedState = SyncState & { connected?: readonly SnapshotCalendar[] };

/**
 * Recognises the copies of one event in several sources. All copies get one name: the identity of
 * the stored record that already stands for the event, or else that of the best copy.
 */
export function linkSources(
  events: readonly CalendarEvent[],
  state: LinkedState,
  dedupe: SourceDedupePolicy = CALENDAR_POLICY.sync.dedupe,
): IdentityPort {
  const anchors = anchorsOf(state, firstDayOf(events, state.snapshot), dedupe);
  const copies = copiesOf(events, dedupe);
  const names = namesOf(events, copies, anchors, dedupe);
  const vanished = vanishedEvents(state, events, copies, anchors, dedupe);
  return {
    identityOf: (provider, externalId) => {
      const identity = identityOf(provider, externalId);
      return names.get(identity) ?? vanished.nameOf(identity) ?? identity;
    },
    rank: ({ provider }) => sourceRank(provider, dedupe),
    heldElsewhere: (provider, externalId) =>
      vanished.copiesOf(identityOf(provider, externalId)).length > 0,
    unreadCopiesOf: (provider, externalId) =>
      vanished
        .copiesOf(identityOf(provider, externalId))
        .filter((copy) => !copies.has(identityOfPlaced(copy))),
  };
}

/** Safely before every event of the run, in whichever zone it is written. */
function firstDayOf(
  events: readonly CalendarEvent[],
  snapshot: CalendarSnapshot | undefined,
): DateKey {
  const starts = events.map(({ start }) => start.slice(0, 10));
  if (snapshot !== undefined) starts.push(snapshot.window.from.slice(0, 10));
  const first = starts.reduce((earliest, day) => (day < earliest ? day : earliest), '9999-12-31');
  return isValidDateKey(first) ? addDays(first, -3) : '';
}
