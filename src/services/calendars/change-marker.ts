import { CALENDAR_POLICY, type CalendarSyncPolicy } from '@/domain/calendar/policy';
import type { SyncStatusResponse } from '@/domain/server/calendar-channels';
import { useStore } from '@/store/store';
import { api } from '../server/api';

/** The server's time up to which a sync that begins now covers what the calendars said. */
export type ChangeMarker = string | null;

export function changeMarkerFrom(
  { calendarChangedAt, serverNow }: Pick<SyncStatusResponse, 'calendarChangedAt' | 'serverNow'>,
  policy: Pick<CalendarSyncPolicy, 'serverClockToleranceMs'> = CALENDAR_POLICY.sync,
): ChangeMarker {
  if (!serverNow) return calendarChangedAt || null;
  // The server's machines don't agree on the time to the second.
  const now = new Date(Date.parse(serverNow) - policy.serverClockToleranceMs).toISOString();
  return calendarChangedAt && calendarChangedAt > now ? calendarChangedAt : now;
}

/** Never rejects: without a marker, the next check reads the calendars once more. */
export async function fetchChangeMarker(): Promise<ChangeMarker> {
  if (!useStore.getState().account) return null;
  try {
    return changeMarkerFrom(await api.syncStatus());
  } catch {
    return null;
  }
}
