import type { CalendarEvent } from '../../records/calendar-event';
import type { CalendarMirror } from '../../records/calendar-mirror';
import type { Shift } from '../../records/shift';
import { compareText } from '../../text/compare-text';
import type { EventGroup } from './event-groups';
import { identityOfPlaced, identityOfShift } from './event-identity';
import { mergeLinks } from './event-links';
import type { HeldCalendars } from './mass-removal';
import { mirrorKeyOf } from './mirror-records';
import { moveTargets, type MoveTarget } from './move-targets';
import { endedOf, isStanding } from './shift-standing';
import type { MissingEvent } from './sync-records';

/** A vanished event that goes on as another one, as when a calendar was written anew. */
export type Move = MoveTarget & { from: MissingEvent; shift: Shift };

/** Finds the new events that vanished ones with shifts went on as. */
export function findMoves(
  missing: readonly MissingEvent[],
  groups: readonly EventGroup[],
  nameOf: (missing: MissingEvent) => string,
  shiftOf: (name: string) => Shift | undefined,
  mirror: readonly CalendarMirror[],
): Move[] {
  const followed = missing.flatMap((from) => {
    const shift = shiftOf(nameOf(from));
    return shift !== undefined && isStanding(shift) ? [{ from, shift }] : [];
  });
  // Most runs lose no event, and making the search takes a while.
  if (followed.length === 0) return [];

  const targetsOf = moveTargets(
    missing,
    groups,
    ({ identity }) => isOpen(shiftOf(identity)),
    mirror,
  );
  const claimed = new Set<EventGroup>();
  const movedShifts = new Set<string>();
  const moves: Move[] = [];
  for (const { from, shift } of followed.sort((a, b) => compareText(a.from.key, b.from.key))) {
    if (movedShifts.has(shift.id)) continue;
    const target = targetsOf(from).find(({ to }) => !claimed.has(to));
    if (target === undefined) continue;
    claimed.add(target.to);
    movedShifts.add(shift.id);
    moves.push({ ...target, from, shift });
  }
  return moves;
}

/** A cancelled shift must not come back in place of the one that followed it. */
function isOpen(own: Shift | undefined): boolean {
  return own === undefined || endedOf(own) === 1;
}

/** A shift as it follows its vanished event to a new one. */
export type Relink = { shift: Shift; from: MissingEvent; to: CalendarEvent };

/** What the moves mean for a run: a move from or to a held calendar waits for the user's answer. */
export function planMoves(
  moves: readonly Move[],
  held: HeldCalendars,
  groupOf: (missing: MissingEvent) => EventGroup | undefined,
): { relinks: Map<string, Relink>; deferred: Set<string>; awaited: MissingEvent[] } {
  const relinks = new Map<string, Relink>();
  const deferred = new Set<string>();
  const awaited: MissingEvent[] = [];
  for (const move of moves) {
    const { from, to, copy } = move;
    const fromHeld = held.has(mirrorKeyOf(from));
    if (fromHeld || held.has(mirrorKeyOf(copy))) {
      deferred.add(to.identity);
      if (!fromHeld) awaited.push(from);
      continue;
    }
    const formerCopies = groupOf(from);
    // What other sources still say of the old event is out of date.
    if (formerCopies !== undefined && formerCopies !== to) deferred.add(formerCopies.identity);
    relinks.set(to.identity, { shift: relinked(move, formerCopies), from, to: copy });
  }
  return { relinks, deferred, awaited };
}

/** When only a copy in another source moved, the shift keeps the event that it was made of. */
function relinked({ from, shift, to, copy }: Move, formerCopies: EventGroup | undefined): Shift {
  const isOwnEvent = identityOfShift(shift) === identityOfPlaced(from);
  return {
    ...shift,
    ...(isOwnEvent && { externalId: copy.externalId, calendarId: copy.calendarId }),
    sourceLinks: mergeLinks(shift.sourceLinks, to.keys, formerCopies?.keys),
  };
}
