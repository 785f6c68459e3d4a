import { hasOwnSource, sourceConnectionsOf } from '@/domain/calendar/connection/source-connections';
import { CALENDAR_KINDS, calendarKindOf } from '@/domain/calendar/providers/calendar-kinds';
import type { CalendarSourceConnection } from '@/domain/records/calendar-connection';
import { useStore } from '@/store/store';
import { leaveCalendarSource } from './leave-calendar';

/** Takes the invented shifts away with their calendar, wherever that stands among the sources. */
export async function removeSampleCalendar(): Promise<void> {
  const sample = sampleIn(sourceConnectionsOf(useStore.getState().calendar));
  if (!sample) return;
  await leaveCalendarSource(sample.provider);
  useStore.getState().removeSampleFindings();
}

/**
 * The sample calendar, if one of the user's own stands beside it: its shifts would be taken for
 * real ones. The review demo asks about its sample when it is left.
 */
export function sampleAmongOwn(): CalendarSourceConnection | undefined {
  const { calendar, session } = useStore.getState();
  if (!hasOwnSource(calendar) || session?.provider === 'demo') return undefined;
  return sampleIn(sourceConnectionsOf(calendar));
}

/** Leaves the sample once a calendar of the user's own is connected, unless they made use of it. */
export async function leaveSample(): Promise<void> {
  if (sampleAmongOwn() && !isSampleUsed()) await removeSampleCalendar();
}

/** Whether the user edited a sample shift, or gave it an assignment or a receipt. */
function isSampleUsed(): boolean {
  const { allocations, shifts } = useStore.getState();
  const samples = shifts.filter(
    ({ deletedAt, source }) => !deletedAt && calendarKindOf(source)?.isSample,
  );
  const withReceipt = new Set(allocations.map(({ shiftId }) => shiftId));
  return samples.some(
    ({ id, assignmentId, userEditedAt }) => assignmentId ?? userEditedAt ?? withReceipt.has(id),
  );
}

function sampleIn(
  sources: readonly CalendarSourceConnection[],
): CalendarSourceConnection | undefined {
  return sources.find(({ provider }) => CALENDAR_KINDS[provider].isSample);
}
