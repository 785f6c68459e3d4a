/*
 * Finds the shifts that still need an assignment and offers a list row that opens the first of
 * them. The hook and the row are separate, so the caller passes the shifts in and decides whether
 * the row is shown.
 */
import { useMemo } from 'react';
import { shiftsToAssign } from '@/domain/assignments/shifts-to-assign';
import type { Shift } from '@/domain/records/shift';
import { plural } from '@/domain/text/phrases';
import { useStore } from '@/store/store';
import { ListRow } from '@/ui/components/list-row';
import { registerListRow } from '@/ui/components/list-row-types';
import { useNow } from '@/ui/now';
import { openToAssign } from './open-assignment';

export function useShiftsToAssign(): readonly Shift[] {
  const assignments = useStore((state) => state.assignments);
  const shifts = useStore((state) => state.shifts);
  const now = useNow();
  // The time is a dependency too, so the result is worked out again when the clock value moves on,
  // even if no record changed.
  return useMemo(
    () => shiftsToAssign({ assignments, shifts }, now.toISOString()),
    [assignments, now, shifts],
  );
}

/** Leads to where the first of them gets an assignment. */
export const ShiftsToAssign = registerListRow(function ShiftsToAssign({
  shifts,
}: {
  shifts: readonly Shift[];
}) {
  // With an empty list the row is still drawn, but a press does nothing.
  return (
    <ListRow
      icon="cash-outline"
      title={`${plural(shifts.length, 'shift')} to assign`}
      subtitle="Without an assignment, no pay is counted"
      onPress={() => shifts[0] && openToAssign(shifts[0])}
    />
  );
});
