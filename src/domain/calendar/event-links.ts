import { eventKey, identityOf, type CalendarEvent, type EventKey } from '../records/calendar-event';
import type { Shift } from '../records/shift';
import { compareText } from '../text/compare-text';
import type { PlacedEvent } from './sync-records';

/** The same in every calendar of a source, so that an event keeps it when it is dragged. */
export function identityOfEvent(event: Pick<CalendarEvent, 'provider' | 'externalId'>): string {
  return identityOf(event.provider, event.externalId);
}

/** The source is the first part of an identity. */
export function sourceOf(identity: string): string {
  return identity.slice(0, identity.indexOf(':') + 1);
}

export function identityOfPlaced({ provider, event }: PlacedEvent): string {
  return identityOf(provider, event.externalId);
}

/** The identity of the event that the shift follows; shifts made by hand have none. */
export function identityOfShift({ source, externalId }: Shift): string | undefined {
  return externalId === undefined ? undefined : identityOf(source, externalId);
}

/** The event keys of all lists, each once, in text order. */
export function mergeLinks(...lists: readonly (readonly EventKey[] | undefined)[]): EventKey[] {
  return [...new Set(lists.flatMap((list) => list ?? []))].sort(compareText);
}

export function withLinks(shift: Shift, keys: readonly EventKey[]): { sourceLinks: EventKey[] } {
  return { sourceLinks: mergeLinks(shift.sourceLinks, keys) };
}

/** The key of the event that the shift was made from; shifts made by hand have none. */
function ownEventKey(shift: Shift): EventKey | undefined {
  const { source, calendarId, externalId } = shift;
  if (calendarId === undefined || externalId === undefined) return undefined;
  return eventKey({ provider: source, calendarId, externalId });
}

/** The keys of that event in every calendar that it was dragged to. */
export function ownEventKeys({ externalId, source, sourceLinks = [] }: Shift): EventKey[] {
  return sourceLinks.filter((key) => isOfSource(key, source) && key.endsWith(`:${externalId}`));
}

export function isOfSource(key: EventKey, source: Shift['source']): boolean {
  return key.startsWith(`${source}:`);
}

/** The events that the shift is known to be: without links, the one that it was made from. */
export function linksOf(shift: Shift): readonly EventKey[] {
  const own = ownEventKey(shift);
  return shift.sourceLinks ?? (own === undefined ? [] : [own]);
}

/** Whether the keys name an event that the shift doesn't know yet as its own. */
export function bringsLinks(shift: Shift, keys: readonly EventKey[]): boolean {
  const known = linksOf(shift);
  return keys.some((key) => !known.includes(key));
}

/** Of several shifts of one event, one that stands comes first, and a deleted one last. */
export function endedOf({ deletedAt, sourceState }: Shift): 0 | 1 | 2 {
  if (deletedAt !== undefined) return 2;
  return sourceState === 'cancelled' ? 1 : 0;
}

/**
 * Whether nobody has deleted the shift, and its calendar hasn't called it off. Unlike `takesPlace`, it
 * says no of a shift that the user keeps against its calendar.
 */
export function isStanding(shift: Shift): boolean {
  return endedOf(shift) === 0;
}

/** Whether the user removed a shift after its calendar had called it off. */
export function isDroppedByBoth(shift: Shift): boolean {
  return shift.deletedAt !== undefined && shift.sourceState === 'cancelled';
}

/** A shift may go on as an event of which a cancelled one was made: the one that stands counts. */
export function shiftsByIdentity(shifts: readonly Shift[]): Map<string, Shift> {
  const byIdentity = new Map<string, Shift>();
  for (const shift of shifts) {
    const identity = identityOfShift(shift);
    if (identity === undefined) continue;
    const other = byIdentity.get(identity);
    if (other === undefined || endedOf(shift) <= endedOf(other)) byIdentity.set(identity, shift);
  }
  return byIdentity;
}
