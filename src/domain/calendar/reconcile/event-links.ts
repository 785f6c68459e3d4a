import type { Shift } from '../../records/shift';
import { compareText } from '../../text/compare-text';
import { eventKey, type EventKey } from '../records';

/** The event keys of all lists, each once, in text order. */
export function mergeLinks(...lists: readonly (readonly EventKey[] | undefined)[]): EventKey[] {
  return [...new Set(lists.flatMap((list) => list ?? []))].sort(compareText);
}

export function withLinks(
  shift: Shift,
  keys: readonly EventKey[],
): Pick<Shift, 'sourceLinks'> & { sourceLinks: EventKey[] } {
  return { sourceLinks: mergeLinks(shift.sourceLinks, keys) };
}

/** The key of the event that the shift was made from; shifts made by hand have none. */
export function ownEventKey(shift: Shift): EventKey | undefined {
  const { source, calendarId, externalId } = shift;
  if (calendarId === undefined || externalId === undefined) return undefined;
  return eventKey({ provider: source, calendarId, externalId });
}

/** Whether the keys name an event that the shift doesn't know yet as its own. */
export function bringsLinks(shift: Shift, keys: readonly EventKey[]): boolean {
  const known = shift.sourceLinks ?? [ownEventKey(shift)];
  return keys.some((key) => !known.includes(key));
}
