import { useMemo } from 'react';
import type { PayFor } from '@/domain/shifts/month-summary';
import { findById } from '@/domain/values/find-by-id';
import { selectShiftPricing } from '@/store/income-selectors';
import { useStore } from '@/store/store';

/** Gives what an entry is expected to pay; nothing for an event that isn't a shift yet. */
export function useExpectedPay(): PayFor {
  const shifts = useStore((state) => state.shifts);
  const priced = useStore(selectShiftPricing);
  return useMemo(
    () =>
      ({ shiftId }) => {
        const shift = findById(shifts, shiftId);
        return shift && priced(shift).payCents;
      },
    [priced, shifts],
  );
}
