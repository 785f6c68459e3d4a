import { eventKey } from '../../records/calendar-event';
import type { Shift } from '../../records/shift';
import { identitiesOf, type EventGroup } from './event-groups';
import { identityOfEvent, identityOfShift } from './event-identity';
import { ownEventKeys } from './event-links';
import { isStanding } from './shift-standing';
import type { SyncRun } from './sync-run';

/**
 * The shifts that another one has taken the place of. An event was deleted and made anew; its shift
 * was cancelled, and the new event accepted as a second one. Then a copy of the old event, in a
 * calendar that lagged behind, brought the first shift back. Once that copy is known to be the
 * second one's event too, the first gives way.
 */
export function doubleShifts(
  { lastSeen, stored }: SyncRun,
  groups: readonly EventGroup[],
): Shift[] {
  const copies = groups.flatMap((group) => group.copies.map((copy) => ({ copy, group })));
  const groupOf = new Map(copies.map(({ copy, group }) => [eventKey(copy), group]));
  const fetched = new Set(copies.map(({ copy }) => identityOfEvent(copy)));

  const hasEvent = (shift: Shift) =>
    fetched.has(identityOfShift(shift) ?? '') ||
    ownEventKeys(shift).some((key) => lastSeen.has(key));
  const isReplaced = (shift: Shift) =>
    shift.sourceLinks
      ?.flatMap((key) => groupOf.get(key) ?? [])
      .flatMap(identitiesOf)
      .map((identity) => stored.shifts.get(identity))
      .some((other) => other !== undefined && other !== shift && isStanding(other));
  return [...stored.shifts.values()].filter(
    (shift) => isStanding(shift) && !hasEvent(shift) && isReplaced(shift),
  );
}
