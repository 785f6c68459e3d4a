import { eventKey, type EventKey } from '../../records/calendar-event';
import type { Shift } from '../../records/shift';
import { compareText } from '../../text/compare-text';

/** The event keys of all lists, each once, in text order. */
export function mergeLinks(...lists: readonly (readonly EventKey[] | undefined)[]): EventKey[] {
  return [...new Set(lists.flatMap((list) => list ?? []))].sort(compareText);
}

export function withLinks(
  shift: Shift,
  keys: readonly EventKey[],
): { sourceLinks: EventKey[] } {
  return { sourceLinks: mergeLinks(shift.sourceLinks, keys) };
}

/** The key of the event that the shift was made from; shifts made by hand have none. */
export function ownEventKey(shift: Shift): EventKey | undefined {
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

/** Whether the keys name an event that the shift doesn't know yet as its own. */
export function bringsLinks(shift: Shift, keys: readonly EventKey[]): boolean {
  const known = shift.sourceLinks ?? [ownEventKey(shift)];
  return keys.some((key) => !known.includes(key));
}
