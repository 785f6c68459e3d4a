import type { AssignmentSuggestion } from '../../../records/assignment-suggestion';
import type { CalendarEvent, CalendarProviderId, EventKey } from '../../../records/calendar-event';
import type { MirroredEvent } from '../../../records/calendar-mirror';
import type { CandidateShift } from '../../../records/candidate-shift';
import type { Shift } from '../../../records/shift';
import { compareText } from '../../../text/compare-text';
import type { DateKey } from '../../../values/date-key';
import { mirroredEventOf } from '../../calendar-mirror';
import { endedOf, identityOfEvent, shiftsByIdentity } from '../../event-links';
import { lastKnownEvent } from '../../former-phone';
import type { SourceDedupePolicy } from '../../policy';
import { fieldsOfUser } from '../../review/source-conflicts';
import type { SyncState } from '../../sync-records';
import type { EventLooks } from './alike-events';
import type { IdentityGroups } from './identity-groups';
import type { KnownEvents } from './known-events';

/** What may give a group of copies its name. */
type Anchor = {
  identity: string;
  provider: CalendarProviderId;
  /** A shift comes before a candidate, a suggestion and a fetched event. */
  tier: 0 | 1 | 2 | 3;
  /** Among equals, a record that stands comes before a cancelled and a deleted one. */
  ended: 0 | 1 | 2;
};

/** The stored records of one identity, as one anchor. */
export type AnchorEntry = Anchor & {
  /** The events that its shift is known to be. */
  links: readonly EventKey[];
  shift?: Shift;
  /** The event of its candidate or suggestion. */
  event?: CalendarEvent;
};

/**
 * Orders anchors by who gives the name first. A shift that ended comes before a fetched event, so
 * that this isn't taken for a new one; but not before a record that came up since.
 */
function anchorOrder(a: Anchor, b: Anchor, dedupe: SourceDedupePolicy): number {
  return (
    Number(a.tier === 3) - Number(b.tier === 3) ||
    Math.sign(a.ended) - Math.sign(b.ended) ||
    a.tier - b.tier ||
    a.ended - b.ended ||
    sourceRank(a.provider, dedupe) - sourceRank(b.provider, dedupe) ||
    compareText(a.identity, b.identity)
  );
}

/** Deleted shifts are anchors too: their events must not come back as new ones. */
export function anchorsOf(
  state: Pick<SyncState, 'shifts' | 'candidates' | 'assignmentSuggestions'>,
): Map<string, AnchorEntry> {
  const anchors = new Map<string, AnchorEntry>();
  for (const [identity, shift] of shiftsByIdentity(state.shifts)) {
    const { source, sourceLinks: links = [] } = shift;
    if (source === 'manual') continue;
    anchors.set(identity, {
      identity,
      provider: source,
      tier: 0,
      ended: endedOf(shift),
      links,
      shift,
    });
  }
  const add = (record: CandidateShift | AssignmentSuggestion, tier: 1 | 2) => {
    const { event } = record;
    const identity = identityOfEvent(event);
    const known = anchors.get(identity);
    if (known === undefined) {
      const ended = isWithdrawn(record) ? 1 : 0;
      anchors.set(identity, { identity, provider: event.provider, tier, ended, links: [], event });
      return;
    }
    // A shift alone says whether it stands.
    if (known.tier !== 0 && !isWithdrawn(record)) known.ended = 0;
    known.event = event;
  };
  for (const candidate of state.candidates) add(candidate, 1);
  for (const suggestion of state.assignmentSuggestions ?? []) add(suggestion, 2);
  return anchors;
}

/** What the user ignored stands: else its event would come back under another source's name. */
function isWithdrawn(record: CandidateShift | AssignmentSuggestion): boolean {
  return record.status === 'removed' || ('ignoredBy' in record && record.ignoredBy === 'detection');
}

/** The names of the events' groups, by event. */
export function namesOf(
  groups: IdentityGroups,
  { anchors, fetched, vanished }: KnownEvents,
  dedupe: SourceDedupePolicy,
): Map<string, string> {
  const best = new Map<string, Anchor>();
  const offer = (anchor: Anchor) => {
    const root = groups.rootOf(anchor.identity);
    const other = best.get(root);
    if (other === undefined || anchorOrder(anchor, other, dedupe) < 0) best.set(root, anchor);
  };
  anchors.forEach(offer);
  fetched.forEach(({ provider }, identity) => {
    if (!anchors.has(identity)) offer({ identity, provider, tier: 3, ended: 0 });
  });
  const names = new Map<string, string>();
  const name = (identity: string) => {
    names.set(identity, best.get(groups.rootOf(identity))?.identity ?? identity);
  };
  fetched.forEach((_event, identity) => name(identity));
  vanished.forEach((identity) => {
    // What vanished with a standing shift of its own is that shift's, whichever other one knows it.
    const own = anchors.get(identity);
    if (own?.tier !== 0 || own.ended > 0) name(identity);
  });
  return names;
}

/** By the copies of an event: the one that the mirror names them after. */
export function leadersOf(
  groups: IdentityGroups,
  { present, seen }: KnownEvents,
): Map<string, string> {
  // The user may come back to a source that was left, and what vanished still has its copies.
  const identities = new Set([...present, ...seen.keys()]);
  return new Map([...identities].map((identity) => [identity, groups.leaderOf(identity)]));
}

/**
 * What an event whose records are left alone may be recognised by. A shift that ended before the
 * day `since` is older than any fetched event.
 */
export function looksOf(
  { event, shift }: AnchorEntry,
  lastSeen: MirroredEvent | undefined,
  since: DateKey,
): EventLooks[] {
  if (shift === undefined) {
    const looks = lastSeen ?? (event && mirroredEventOf(event));
    return looks === undefined ? [] : [looks];
  }
  if (shift.end < since) return [];
  // An accepted event is no longer followed: the shift itself says what became of it, unless the user
  // has corrected that.
  const { end, sourceDates, start, title } = shift;
  const own = { title, start, end, ...(sourceDates !== undefined && { dates: sourceDates }) };
  const last = lastSeen ?? (fieldsOfUser(shift).length > 0 && lastKnownEvent(shift, event));
  return last ? [own, last] : [own];
}

/** The better a source, the smaller its rank. */
export function sourceRank(provider: string, { precedence }: SourceDedupePolicy): number {
  const rank = precedence.findIndex((tier) => tier.some((one) => one === provider));
  return rank < 0 ? precedence.length : rank;
}
