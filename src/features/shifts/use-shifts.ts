import { sharesByShift, type ShiftReceipt } from '@/domain/receipts/matching/shift-shares';
import type { Shift } from '@/domain/records/shift';
import { shiftLabelText, shiftSearchText, shiftTargetText } from '@/domain/shifts/shift-labels';
import { foldText } from '@/domain/text/fold-text';
import type { DateKey } from '@/domain/values/date-key';
import type { Id } from '@/domain/values/id';
import { once } from '@/domain/values/once';
import { remembered } from '@/domain/values/remembered';
import { selectActiveShifts, selectRunLabels, selectShiftNamer } from '@/store/selectors';
import { useStore } from '@/store/store';

/** The shifts that are not deleted, in order. */
export function useActiveShifts(): readonly Shift[] {
  return useStore(selectActiveShifts);
}

type Namer = ReturnType<typeof selectShiftNamer>;

const labelWith = remembered(
  (nameShift: Namer) => (id: Id, beside?: DateKey) =>
    nameShift(id, (shift, hospital) => shiftLabelText(shift, hospital, beside)),
);
const targetWith = remembered((nameShift: Namer) => (id: Id) => nameShift(id, shiftTargetText));

/**
 * Gives the line that names a shift, by its id: "ED night · Alder · Mar 5". Beside the date of a
 * receipt, a day of another year has its year.
 */
export function useShiftLabel(): (id: Id, beside?: DateKey) => string {
  return labelWith(useStore(selectShiftNamer));
}

/** Gives the line that says which shift a thing belongs to: "For Mar 5 · Alder". */
export function useShiftTargetLabel(): (id: Id) => string {
  return targetWith(useStore(selectShiftNamer));
}

const searchWith = remembered((nameShift: Namer) =>
  remembered((shifts: readonly Shift[]) => {
    // Ten years have 2,500 shifts, which are named with the first letter typed and not before.
    const texts = once(() =>
      shifts.map(({ id }) => ({ id, text: foldText(nameShift(id, shiftSearchText)) })),
    );
    return (searched: string): ReadonlySet<Id> => {
      const words = foldText(searched.trim());
      const found = texts().filter(({ text }) => text.includes(words));
      return new Set(found.map(({ id }) => id));
    };
  }),
);

/** Finds shifts by their title, hospital and date. */
export function useShiftSearch(): (searched: string) => ReadonlySet<Id> {
  const search = searchWith(useStore(selectShiftNamer));
  return search(useActiveShifts());
}

const NO_SHARES: readonly ShiftReceipt[] = [];

/** What the shift holds of receipts, each share with its receipt. */
export function useShiftReceipts(shiftId: Id): readonly ShiftReceipt[] {
  return useStore((state) => sharesByShift(state).get(shiftId) ?? NO_SHARES);
}

/** Where the shift stands in its run, as "Night 2 of 4"; nothing when it stands alone. */
export function useShiftRunLabel(shiftId: Id): string | undefined {
  return useStore((state) => selectRunLabels(state).get(shiftId));
}
