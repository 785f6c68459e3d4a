import type { AssignmentSuggestion } from '../../records/assignment-suggestion';
import { identityOf, type CalendarProviderId, type EventKey } from '../../records/calendar-event';
import type { CalendarMirror, MirroredEvent } from '../../records/calendar-mirror';
import type { CandidateShift } from '../../records/candidate-shift';
import type { Shift } from '../../records/shift';
import { compareText } from '../../text/compare-text';
import type { DateKey } from '../../values/date-key';
import { once } from '../../values/once';
import { mirroredEventOf } from '../calendar-mirror';
import { endedOf, identityOfEvent } from '../event-links';
import type { SourceDedupePolicy } from '../policy';
import type { SyncState } from '../sync-records';
import { copyOf, sourceRank, type EventCopy } from './event-copies';
import { shiftsByIdentity } from './sync-run';

/** What may give a group of copies its name. */
export type Anchor = {
  identity: string;
  provider: CalendarProviderId;
  /** A shift comes before a candidate, a suggestion and a fetched event. */
  tier: 0 | 1 | 2 | 3;
  /** Among equals, a record that stands comes before a cancelled and a deleted one. */
  ended: 0 | 1 | 2;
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
    Math.sign(a.ended) - Math.sign(b.ended) ||
    a.tier - b.tier ||
    a.ended - b.ended ||
    sourceRank(a.provider, dedupe) - sourceRank(b.provider, dedupe) ||
    compareText(a.identity, b.identity)
  );
}

/**
 * Deleted shifts are anchors too: their events must not come back as new ones. Shifts that ended
 * before the day `since` are known by their links alone: most are years older than any fetched
 * event.
 */
export function anchorsOf(
  state: Pick<SyncState, 'shifts' | 'candidates' | 'assignmentSuggestions' | 'mirror'>,
  since: DateKey,
  dedupe: SourceDedupePolicy,
): Map<string, StoredAnchor> {
  const anchors = new Map<string, StoredAnchor>();
  for (const [identity, shift] of shiftsByIdentity(state.shifts)) {
    const { end, source, sourceLinks = [] } = shift;
    if (source === 'manual') continue;
    const copies = () => [copyOf(identity, source, eventValuesOf(shift), dedupe)];
    anchors.set(identity, {
      identity,
      provider: source,
      tier: 0,
      ended: endedOf(shift),
      links: sourceLinks,
      copies: end < since ? () => [] : once(copies),
    });
  }
  const lastSeen = once(() => lastSeenByIdentity(state.mirror ?? []));
  const add = (record: CandidateShift | AssignmentSuggestion, tier: 1 | 2) => {
    const identity = identityOfEvent(record.event);
    const seen = () => lastSeen().get(identity);
    anchors.set(identity, withRecord(anchors.get(identity), record, tier, seen, dedupe));
  };
  for (const candidate of state.candidates) add(candidate, 1);
  for (const suggestion of state.assignmentSuggestions ?? []) add(suggestion, 2);
  return anchors;
}

/** The anchor of an event with one more of its records; a shift alone says whether it stands. */
function withRecord(
  known: StoredAnchor | undefined,
  { event, status }: CandidateShift | AssignmentSuggestion,
  tier: 1 | 2,
  lastSeen: () => MirroredEvent | undefined,
  dedupe: SourceDedupePolicy,
): StoredAnchor {
  const { provider } = event;
  const identity = identityOfEvent(event);
  const isOver = status === 'removed' || status === 'ignored';
  const anchor = known ?? { identity, provider, tier, ended: isOver ? 1 : 0, links: [] };
  const copies = () => {
    // An accepted event is no longer followed, and the shift itself says what became of it.
    const values = lastSeen() ?? (known?.tier === 0 ? undefined : mirroredEventOf(event));
    const others = known?.copies() ?? [];
    return values === undefined ? others : [...others, copyOf(identity, provider, values, dedupe)];
  };
  return {
    ...anchor,
    ended: anchor.tier === 0 || isOver ? anchor.ended : 0,
    copies: once(copies),
  };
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
