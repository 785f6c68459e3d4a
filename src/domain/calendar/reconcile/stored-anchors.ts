import type { CalendarEvent, CalendarProviderId } from '../../records/calendar-event';
import type { Shift } from '../../records/shift';
import { compareText } from '../../text/compare-text';
import type { SourceDedupePolicy } from '../policy';
import { eventKey, identityOf, type EventKey } from '../records';
import { copyOf, type EventCopy } from './event-copies';
import { lastSeenByKey, mirroredEventOf } from './mirror-records';
import { once } from './once';
import type { SyncState } from './sync-records';

/** What may give a group of copies its name. */
export type Anchor = {
  identity: string;
  provider: CalendarProviderId;
  /** A shift comes before a candidate, a suggestion and a fetched event. */
  tier: 0 | 1 | 2 | 3;
  deleted?: boolean;
};

/** The stored records of one identity, as one anchor. */
export type StoredAnchor = Anchor & {
  /** The events that its shift is known to be. */
  links: readonly EventKey[];
  /** What its event may be recognised by; made when first asked for. */
  copies: () => readonly EventCopy[];
};

/** Orders anchors by who gives the name first. */
export function anchorOrder(
  rankOf: (provider: string) => number,
): (a: Anchor, b: Anchor) => number {
  return (a, b) =>
    a.tier - b.tier ||
    Number(a.deleted === true) - Number(b.deleted === true) ||
    rankOf(a.provider) - rankOf(b.provider) ||
    compareText(a.identity, b.identity);
}

/** Deleted shifts are anchors too: their events must not come back as new ones. */
export function storedAnchorsOf(
  state: Pick<SyncState, 'shifts' | 'candidates' | 'assignmentSuggestions' | 'mirror'>,
  dedupe: SourceDedupePolicy,
): Map<string, StoredAnchor> {
  const anchors = new Map<string, StoredAnchor>();
  const lastSeen = once(() => lastSeenByKey(state.mirror ?? []));
  for (const shift of state.shifts) {
    const { source, externalId } = shift;
    if (externalId === undefined || source === 'manual') continue;
    const identity = identityOf(source, externalId);
    const other = anchors.get(identity);
    if (other?.deleted === false && shift.deletedAt !== undefined) continue;
    anchors.set(identity, {
      identity,
      provider: source,
      tier: 0,
      deleted: shift.deletedAt !== undefined,
      links: shift.sourceLinks ?? [],
      copies: once(() => [copyOf(identity, source, eventValuesOf(shift), dedupe)]),
    });
  }
  const addRecord = ({ event }: { event: CalendarEvent }, tier: 1 | 2) => {
    const { provider, externalId } = event;
    const identity = identityOf(provider, externalId);
    const other = anchors.get(identity);
    // Once there is a shift, the record's event is outdated: only the mirror knows the event.
    const values = () =>
      other?.tier === 0 ? lastSeen().get(eventKey(event)) : mirroredEventOf(event);
    const copies = once(() => {
      const seen = values();
      const known = other?.copies() ?? [];
      return seen === undefined ? known : [...known, copyOf(identity, provider, seen, dedupe)];
    });
    anchors.set(identity, { ...(other ?? { identity, provider, tier, links: [] }), copies });
  };
  for (const candidate of state.candidates) addRecord(candidate, 1);
  for (const suggestion of state.assignmentSuggestions ?? []) addRecord(suggestion, 2);
  return anchors;
}

function eventValuesOf({ title, start, end, sourceDates }: Shift) {
  return { title, start, end, ...(sourceDates !== undefined && { dates: sourceDates }) };
}
