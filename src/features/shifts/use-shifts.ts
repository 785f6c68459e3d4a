import { sharesByShift, type ShiftShare } from '@/domain/receipts/shift-shares';
import type { Shift } from '@/domain/records/shift';
import { shiftLabelText, shiftTargetText } from '@/domain/shifts/shift-labels';
import type { Id } from '@/domain/values/id';
import { remembered } from '@/domain/values/remembered';
import { selectActiveShifts, selectRunLabels, selectShiftNamer } from '@/store/selectors';
import { useStore } from '@/store/store';

/** The shifts that are not deleted, in order. */
export function useActiveShifts(): readonly Shift[] {
  return useStore(selectActiveShifts);
}

type Namer = ReturnType<typeof selectShiftNamer>;

const labelWith = remembered((nameShift: Namer) => (id: Id) => nameShift(id, shiftLabelText));
const targetWith = remembered((nameShift: Namer) => (id: Id) => nameShift(id, shiftTargetText));

/** Gives the line that names a shift, by its id: "ED night · Alder · Mar 5". */
export function useShiftLabel(): (id: Id) => string {
  return labelWith(useStore(selectShiftNamer));
}

/** Gives the line that says which shift a thing belongs to: "For Mar 5 · Alder". */
export function useShiftTargetLabel(): (id: Id) => string {
  return targetWith(useStore(selectShiftNamer));
}

const NO_SHARES: readonly ShiftShare[] = [];

/** What the shift holds of receipts, each share with its receipt. */
export function useShiftReceipts(shiftId: Id): readonly ShiftShare[] {
  return useStore((state) => sharesByShift(state).get(shiftId) ?? NO_SHARES);
}

/** Where the shift stands in its run, as "Night 2 of 4"; nothing when it stands alone. */
export function useShiftRunLabel(shiftId: Id): string | undefined {
  return useStore((state) => selectRunLabels(state).get(shiftId));
}
