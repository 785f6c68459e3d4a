import { useMemo, useState } from 'react';
import type { ReceiptView } from '@/domain/receipts/receipt-views';
import type { Id } from '@/domain/values/id';
import { haptic } from '@/ui/feedback/haptic';

const NONE: ReadonlySet<Id> = new Set();

/** The receipts that the user picks for one action on all of them, also those that a filter hides. */
export function useReceiptSelection(all: readonly ReceiptView[]) {
  const [started, setStarted] = useState(false);
  const [ids, setIds] = useState(NONE);
  // One that is deleted elsewhere is no longer picked.
  const receipts = useMemo(
    () => (ids.size === 0 ? [] : all.filter(({ id }) => ids.has(id))),
    [all, ids],
  );
  return {
    /** Picked with a long press, the last receipt ends it again; "Select" lasts until "Done". */
    isOn: started || receipts.length > 0,
    ids,
    receipts,
    start: () => setStarted(true),
    end() {
      setStarted(false);
      setIds(NONE);
    },
    toggle(receiptId: Id) {
      haptic('selection');
      const next = new Set(ids);
      if (!next.delete(receiptId)) next.add(receiptId);
      setIds(next);
    },
  };
}
