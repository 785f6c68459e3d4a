import type { CalendarEvent } from '../../records/calendar-event';
import { identityOf } from '../records';
import type { PlacedEvent } from './sync-records';

/** The same in every calendar of a source, so that an event keeps it when it is dragged. */
export function identityOfEvent(event: Pick<CalendarEvent, 'provider' | 'externalId'>): string {
  return identityOf(event.provider, event.externalId);
}

export function identityOfPlaced({ provider, event }: PlacedEvent): string {
  return identityOf(provider, event.externalId);
}
