import { identityOf, type CalendarEvent } from '../../records/calendar-event';
import type { Shift } from '../../records/shift';
import type { PlacedEvent } from './sync-records';

/** The same in every calendar of a source, so that an event keeps it when it is dragged. */
export function identityOfEvent(event: Pick<CalendarEvent, 'provider' | 'externalId'>): string {
  return identityOf(event.provider, event.externalId);
}

export function identityOfPlaced({ provider, event }: PlacedEvent): string {
  return identityOf(provider, event.externalId);
}

/** The identity of the event that the shift follows; shifts made by hand have none. */
export function identityOfShift({ source, externalId }: Shift): string | undefined {
  return externalId === undefined ? undefined : identityOf(source, externalId);
}
