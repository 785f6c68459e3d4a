import type { TimeZone } from '../places/time-zones';
import type { Shift } from '../records/shift';
import { takesPlace } from '../shifts/confirmation';
import { shiftDayInZone } from '../shifts/hospital-days';
import { isGoneDraft } from '../shifts/one-job';
import type { Timestamp } from '../values/timestamp';

/**
 * Those of some shifts that are drafts which went with their days, and may be there again: no other shift
 * has taken their day, and it didn't come while they were gone, when nobody would have worked it. With
 * those that join the job, they are no more than what was offered for these days.
 */
export function draftsToReturn(
  some: readonly Shift[],
  shifts: readonly Shift[],
  zone: TimeZone | undefined,
  now: Timestamp,
  joining: readonly Shift[] = [],
): Shift[] {
  const gone = some.filter(isGoneDraft);
  if (gone.length === 0) return gone;
  const taken = new Set(shifts.filter(takesPlace).map((shift) => shiftDayInZone(shift, zone)));
  const free = gone.filter((draft) => {
    const day = shiftDayInZone(draft, zone);
    const isFree = !taken.has(day);
    taken.add(day);
    return isFree && !startedWhileGone(draft, now);
  });
  return free.slice(0, Math.max(0, gone.length - joining.length));
}

function startedWhileGone({ deletedAt, start }: Shift, now: Timestamp): boolean {
  const startMs = Date.parse(start);
  return deletedAt !== undefined && Date.parse(deletedAt) < startMs && startMs <= Date.parse(now);
}
