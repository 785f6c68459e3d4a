import { hasSource } from '@/domain/calendar/connection/source-connections';
import type { Shift } from '@/domain/records/shift';
import { sampleRecordsToRemove } from '@/domain/sample-removal';
import { useStore } from '@/store/store';
import { demoCalendarProvider } from '../calendars/demo-calendar';
import { leaveCalendarSource } from '../calendars/leave-calendar';
import { reportHandledAs } from '../error-reports/reporter';

const SAMPLE = demoCalendarProvider.id;

/** Whether the user is in the store-review demo, with something of its sample left to remove. */
export function hasSampleToRemove(): boolean {
  const state = useStore.getState();
  const { session, sampleSeed } = state;
  if (session?.provider !== 'demo' || !sampleSeed) return false;
  const plan = sampleRecordsToRemove(state, sampleSeed);
  return Object.keys(plan).length > 0 || isSampleCalendarLeft();
}

/** Takes away what the demo added. What the user has added or changed stays. */
export async function removeSample(): Promise<void> {
  if (isSampleCalendarLeft()) {
    const detail = { event: 'connect', operation: 'leaveDemo' };
    await leaveCalendarSource(SAMPLE).catch(reportHandledAs('calendarSync', { detail }));
  }
  const state = useStore.getState();
  const { shifts, sampleSeed, removeSampleFindings, removeSampleRecords } = state;
  if (!sampleSeed) return;
  const plan = sampleRecordsToRemove(state, sampleSeed);
  const removed = new Set(plan.shifts);
  // Else whoever tries the sample calendar later would miss the shifts that were removed.
  if (!shifts.some((shift) => isLiveSample(shift) && !removed.has(shift.id))) {
    removeSampleFindings();
  }
  removeSampleRecords(plan);
}

function isSampleCalendarLeft(): boolean {
  const { sampleSeed, calendar } = useStore.getState();
  return sampleSeed?.calendar === true && hasSource(calendar, SAMPLE);
}

function isLiveSample({ source, deletedAt }: Shift): boolean {
  return source === SAMPLE && !deletedAt;
}
