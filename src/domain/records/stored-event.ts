import { isSnapshotRecord, type Snapshot } from '../values/snapshot';
import type { CalendarEvent } from './calendar-event';

// An event's description may hold anything, patients included, so the app never keeps one.

export function storedEvent(event: CalendarEvent): CalendarEvent {
  const { description: _description, ...stored } = event;
  return stored;
}

export function withStoredEvent<Item extends { event: CalendarEvent }>(item: Item): Item {
  return { ...item, event: storedEvent(item.event) };
}

const COLLECTIONS_WITH_EVENTS = ['candidates', 'assignmentSuggestions'];

/**
 * Takes the descriptions that older versions kept out of a stored state. It runs before anything
 * is checked, so whatever doesn't look like a record with an event passes unchanged.
 */
export function withoutStoredEventDescriptions<State>(state: State): State {
  if (!isSnapshotRecord(state)) return state;
  const cleaned = cleanedCollections(state);
  const { deletedRecords } = state;
  if (isSnapshotRecord(deletedRecords)) {
    cleaned.deletedRecords = { ...deletedRecords, ...cleanedCollections(deletedRecords) };
  }
  return { ...state, ...cleaned };
}

function cleanedCollections(collections: Snapshot): Record<string, unknown> {
  const cleaned: Record<string, unknown> = {};
  for (const name of COLLECTIONS_WITH_EVENTS) {
    const items = collections[name];
    if (Array.isArray(items)) cleaned[name] = items.map(withoutDescription);
  }
  return cleaned;
}

function withoutDescription(item: unknown): unknown {
  if (!isSnapshotRecord(item) || !isSnapshotRecord(item.event)) return item;
  if (!('description' in item.event)) return item;
  const { description: _description, ...event } = item.event;
  return { ...item, event };
}
