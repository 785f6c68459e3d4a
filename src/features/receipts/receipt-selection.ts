import { useMemo, useState } from 'react';
import type { ReceiptView } from '@/domain/receipts/receipt-views';
import type { Id } from '@/domain/values/id';
import { haptic } from '@/ui/feedback/haptic';

const NONE: ReadonlySet<Id> = new Set();

export type ReceiptSelection = ReturnType<typeof useReceiptSelection>;

/**
 * The receipts that the user picks for one action on all of them, also those that a filter hides.
 */
export function useReceiptSelection(all: readonly ReceiptView[], shown: readonly ReceiptView[]) {
  const [started, setStarted] = useState(false);
  const [ids, setIds] = useState(NONE);
  // One that is deleted elsewhere is no longer picked.
  const receipts = useMemo(
    () => (ids.size === 0 ? [] : all.filter(({ id }) => ids.has(id))),
    [all, ids],
  );
  const hidden = useMemo(() => {
    if (receipts.length === 0) return 0;
    const inSight = new Set(shown);
    return receipts.filter((receipt) => !inSight.has(receipt)).length;
  }, [receipts, shown]);
  return {
    /** Picked with a long press, the last receipt ends it again; "Select" lasts until "Done". */
    isOn: started || receipts.length > 0,
    ids,
    receipts,
    /** How many of them the list doesn't show. */
    hidden,
    start: () => setStarted(true),
    end() {
      setStarted(false);
      setIds(NONE);
    },
    toggle(receiptId: Id) {
      haptic('selection');
      setIds((picked) => {
        const next = new Set(picked);
        if (!next.delete(receiptId)) next.add(receiptId);
        return next;
      });
    },
  };
}
