import { useRouter } from 'expo-router';
import { useMemo } from 'react';
import { hospitalOfShift } from '@/domain/assignments/shift-hospital';
import { hasAssignmentToJoin, shiftsToAssign } from '@/domain/assignments/shifts-to-assign';
import { pathTo } from '@/domain/paths';
import type { Shift } from '@/domain/records/shift';
import { shiftDayInZone, workTimeZone } from '@/domain/shifts/hospital-days';
import { plural } from '@/domain/text/phrases';
import { useStore } from '@/store/store';
import { ListRow } from '@/ui/components/list-row';
import { registerListRow } from '@/ui/components/list-row-types';
import { useNow } from '@/ui/now';
import { openNewAssignment } from './new-assignment';

export function useShiftsToAssign(): readonly Shift[] {
  const assignments = useStore((state) => state.assignments);
  const shifts = useStore((state) => state.shifts);
  const now = useNow();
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
  const router = useRouter();
  const assign = (shift: Shift) => {
    const records = useStore.getState();
    const zone = workTimeZone(hospitalOfShift(shift, records), shift.location);
    const day = shiftDayInZone(shift, zone);
    if (hasAssignmentToJoin(shift, day, records)) router.push(pathTo('shift', shift.id, 'edit'));
    else openNewAssignment(day, shift.id);
  };
  return (
    <ListRow
      icon="cash-outline"
      title={`${plural(shifts.length, 'shift')} to assign`}
      subtitle="Without an assignment, no pay is counted"
      onPress={() => shifts[0] && assign(shifts[0])}
    />
  );
});
