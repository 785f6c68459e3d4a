import type { AssignmentSuggestion } from '../../records/assignment-suggestion';
import type { CalendarProviderId } from '../../records/calendar-event';
import type { CandidateShift } from '../../records/candidate-shift';
import type { Shift } from '../../records/shift';
import { compareText } from '../../text/compare-text';
import type { DateKey } from '../../values/date-key';
import type { SourceDedupePolicy } from '../policy';
import { identityOf, type EventKey } from '../records';
import { copyOf, type EventCopy } from './event-copies';
import { mirroredEventOf, type CalendarMirror, type MirroredEvent } from './mirror-records';
import { once } from './once';
import { endedOf } from './shift-standing';
import { sourceRank } from './source-rank';
import type { SyncState } from './sync-records';

/** What may give a group of copies its name. */
export type Anchor = {
  identity: string;
  provider: CalendarProviderId;
  /** A shift comes before a candidate, a suggestion and a fetched event. */
  tier: 0 | 1 | 2 | 3;
  /** Among equals, a record that stands comes before a cancelled and a deleted one. */
  ended?: 0 | 1 | 2;
};

/** The stored records of one identity, as one anchor. */
export type StoredAnchor = Anchor & {
  /** The events that its shift is known to be. */
  links: readonly EventKey[];
  /** What its event may be recognised by; made when first asked for. */
  copies: () => readonly EventCopy[];
};

/**
 * Orders anchors by who gives the name first. A shift that ended comes before a fetched event, so
 * that this isn't taken for a new one; but not before a record that came up since.
 */
export function anchorOrder(a: Anchor, b: Anchor, dedupe: SourceDedupePolicy): number {
  return (
    Number(a.tier === 3) - Number(b.tier === 3) ||
    Math.sign(a.ended ?? 0) - Math.sign(b.ended ?? 0) ||
    a.tier - b.tier ||
    (a.ended ?? 0) - (b.ended ?? 0) ||
    sourceRank(a.provider, dedupe) - sourceRank(b.provider, dedupe) ||
    compareText(a.identity, b.identity)
  );
}

/**
 * Deleted shifts are anchors too: their events must not come back as new ones. Shifts that ended
 * before the day `since` are known by their links alone: most are years older than any fetched
 * event.
 */
export function storedAnchorsOf(
  state: Pick<SyncState, 'shifts' | 'candidates' | 'assignmentSuggestions' | 'mirror'>,
  since: DateKey,
  dedupe: SourceDedupePolicy,
): Map<string, StoredAnchor> {
  const anchors = new Map<string, StoredAnchor>();
  const lastSeen = once(() => lastSeenByIdentity(state.mirror ?? []));
  for (const shift of state.shifts) {
    const { source, externalId } = shift;
    if (externalId === undefined || source === 'manual') continue;
    const identity = identityOf(source, externalId);
    const other = anchors.get(identity);
    const ended = endedOf(shift);
    if (other !== undefined && (other.ended ?? 0) < ended) continue;
    anchors.set(identity, {
      identity,
      provider: source,
      tier: 0,
      ended,
      links: shift.sourceLinks ?? [],
      copies:
        shift.end < since
          ? () => []
          : once(() => [copyOf(identity, source, eventValuesOf(shift), dedupe)]),
    });
  }
  const addRecord = ({ event, status }: CandidateShift | AssignmentSuggestion, tier: 1 | 2) => {
    const { provider, externalId } = event;
    const identity = identityOf(provider, externalId);
    const other = anchors.get(identity);
    // A record that was decided about no longer follows its event, but the mirror knows that.
    const values = () =>
      lastSeen().get(identity) ?? (other?.tier === 0 ? undefined : mirroredEventOf(event));
    const copies = once(() => {
      const seen = values();
      const known = other?.copies() ?? [];
      return seen === undefined ? known : [...known, copyOf(identity, provider, seen, dedupe)];
    });
    const ended = status === 'removed' || status === 'ignored' ? 1 : 0;
    const anchor = other ?? { identity, provider, tier, ended, links: [] };
    const isOpen = anchor.tier !== 0 && ended === 0;
    anchors.set(identity, { ...anchor, ...(isOpen && { ended }), copies });
  };
  for (const candidate of state.candidates) addRecord(candidate, 1);
  for (const suggestion of state.assignmentSuggestions ?? []) addRecord(suggestion, 2);
  return anchors;
}

/** An event that was dragged to another calendar is known from there. */
function lastSeenByIdentity(mirror: readonly CalendarMirror[]): Map<string, MirroredEvent> {
  return new Map(
    mirror.flatMap(({ provider, events }) =>
      events.map((event) => [identityOf(provider, event.externalId), event] as const),
    ),
  );
}

function eventValuesOf({ title, start, end, sourceDates }: Shift) {
  return { title, start, end, ...(sourceDates !== undefined && { dates: sourceDates }) };
}
