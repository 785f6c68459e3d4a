import { CalendarScanError } from '@/domain/calendar/providers/source-failures';
import type { SyncStatusResponse } from '@/domain/server/calendar-channels';
import { useStore } from '@/store/store';
import { api } from '../server/api';
import { syncCalendarSources } from './calendar-run';
import { changeMarkerFrom, type ChangeMarker } from './change-marker';

/** The end of the last run that was asked for: the next one begins then. */
let lastRun: Promise<unknown> = Promise.resolve();

/** The run that waits for its turn. */
let waiting: Promise<number> | undefined;
let marker: ChangeMarker | undefined;

/**
 * Reads all calendars that are due, and gives the number of new candidates. Runs follow each other.
 * Whoever asks while one waits shares it; the one under way may have read the store too early for
 * them. `knownMarker` spares asking the server again.
 */
export function syncCalendar(knownMarker?: ChangeMarker): Promise<number> {
  marker = knownMarker ?? marker;
  waiting ??= enqueue();
  return waiting;
}

function enqueue(): Promise<number> {
  const run = lastRun.then(() => {
    const known = marker;
    waiting = undefined;
    marker = undefined;
    return syncCalendarSources(known);
  });
  lastRun = run.catch(() => undefined);
  return run.then((conclude) => conclude());
}

/** Syncs when the server has heard of a change that this phone has not read. */
export async function syncIfCalendarChanged(known?: SyncStatusResponse): Promise<number> {
  if (!useStore.getState().calendar.provider) return 0;
  const status = known ?? (await api.syncStatus());
  const { changesSyncedThrough = '' } = useStore.getState().calendar;
  const isNews = status.calendarChangedAt && status.calendarChangedAt > changesSyncedThrough;
  return isNews ? syncCalendar(changeMarkerFrom(status)) : 0;
}

/** The first sync of a source that was connected just now. */
export async function firstScan(): Promise<number> {
  try {
    return await syncCalendar();
  } catch (error) {
    throw new CalendarScanError(error);
  }
}
