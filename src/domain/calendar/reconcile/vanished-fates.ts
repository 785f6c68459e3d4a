import type { Shift } from '../../records/shift';
import type { EventGroup } from './event-groups';
import { identityOfPlaced } from './event-identity';
import type { Move } from './moved-events';
import type { IdentityPort } from './ports';
import type { MissingEvent } from './sync-records';

/**
 * What became of a vanished event:
 * - "gone": nothing is left of it;
 * - "followed": its record goes on with a copy that was fetched;
 * - "kept": its record goes on with a copy in a source that wasn't read;
 * - "outlived": another record already stands for what is left of it.
 */
export type Fate = 'gone' | 'followed' | 'kept' | 'outlived';

export function fatesOf(
  groups: readonly EventGroup[],
  moves: readonly Move[],
  shiftOf: (identity: string) => Shift | undefined,
  identity: IdentityPort,
): (missing: MissingEvent) => Fate {
  const present = new Set(groups.map((group) => group.identity));
  const movedShifts = new Set(moves.map(({ shift }) => shift.id));
  return (missing) => {
    const { provider, event } = missing;
    const name = identity.identityOf(provider, event.externalId);
    const shift = shiftOf(name);
    if (shift !== undefined && movedShifts.has(shift.id)) return 'outlived';
    if (present.has(name)) return name === identityOfPlaced(missing) ? 'followed' : 'outlived';
    if (!identity.heldElsewhere(provider, event.externalId)) return 'gone';
    const unread = identity.unreadCopiesOf?.(provider, event.externalId);
    if (unread?.length !== 0) return 'kept';
    // What is left was fetched, and another record follows it: this shift has no event any more.
    return shift === undefined ? 'outlived' : 'gone';
  };
}
