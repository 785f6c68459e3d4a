import type { Shift } from '../../records/shift';
import { eventKey, type EventKey } from '../records';
import { identitiesOf, type EventGroup } from './event-groups';
import { isStanding } from './shift-standing';
import type { SyncRun } from './sync-run';

/**
 * The shifts that another one has taken the place of. A shift whose event was made anew is
 * cancelled, and the new event is accepted as a second one; a copy that lags behind may then bring
 * the first back. Once the copy is known to be the second one's event too, the first gives way.
 */
export function doubleShifts(
  { lastSeen, stored }: SyncRun,
  groups: readonly EventGroup[],
): Shift[] {
  const groupOf = new Map<EventKey, EventGroup>();
  for (const group of groups) {
    for (const copy of group.copies) groupOf.set(eventKey(copy), group);
  }
  const hasEvent = ({ externalId, source, sourceLinks = [] }: Shift) =>
    sourceLinks.some(
      (key) =>
        key.startsWith(`${source}:`) &&
        key.endsWith(`:${externalId}`) &&
        (groupOf.has(key) || lastSeen.has(key)),
    );

  const doubles = new Set<Shift>();
  for (const shift of stored.shifts.values()) {
    if (!isStanding(shift)) continue;
    const isReplaced = (key: EventKey) => {
      const group = groupOf.get(key);
      if (group === undefined) return false;
      return identitiesOf(group).some((identity) => {
        const other = stored.shifts.get(identity);
        return other && other !== shift && isStanding(other) && !doubles.has(other);
      });
    };
    if (shift.sourceLinks?.some(isReplaced) && !hasEvent(shift)) doubles.add(shift);
  }
  return [...doubles];
}
