import { messageOf } from '@/store/time-limits';
import { runCalendars } from './calendar-run';
import type { ChangeMarker } from './change-marker';

/** The source is connected, but its first sync failed. */
export class CalendarScanError extends Error {
  override readonly name = 'CalendarScanError';

  constructor(cause: unknown) {
    super(messageOf(cause), { cause });
  }
}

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
    return runCalendars(known);
  });
  lastRun = run.catch(() => undefined);
  return run.then((conclude) => conclude());
}

/** The first sync of a source that was connected just now. */
export async function firstScan(): Promise<number> {
  try {
    return await syncCalendar();
  } catch (error) {
    throw new CalendarScanError(error);
  }
}
