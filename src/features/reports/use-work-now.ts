import { useMemo } from 'react';
import type { Shift } from '@/domain/records/shift';
import type { Timestamp } from '@/domain/values/timestamp';
import { useNow, useNowMovesAt } from '@/ui/now';

/** Now, for figures on work: it moves on as soon as a shift ends, since that is earned then. */
export function useWorkNow(shifts: readonly Shift[]): Timestamp {
  const now = useNow().toISOString();
  useNowMovesAt(useMemo(() => nextEnd(shifts, now), [now, shifts]));
  return now;
}

function nextEnd(shifts: readonly Shift[], now: Timestamp): Timestamp | undefined {
  let next: Timestamp | undefined;
  for (const { end } of shifts) if (end > now && (!next || end < next)) next = end;
  return next;
}
