/*
 * Finds the imported charges that lack a receipt, groups them by assignment, and shows them with
 * buttons to add a receipt or to ignore the charge. Charges that no receipt matches are picked out
 * first, and each assignment then takes its candidates from that one list. The cards keep no copy
 * of the charges, so they follow the store when a receipt is added or a charge ignored.
 */
import { useMemo } from 'react';
import type { Assignment } from '@/domain/records/assignment';
import type { CardTransaction } from '@/domain/records/card-transaction';
import { unmatchedTransactions } from '@/domain/statements/match-transactions';
import {
  categoryFromDescription,
  merchantFromDescription,
} from '@/domain/statements/merchant-name';
import { missingReceiptCandidates } from '@/domain/statements/missing-receipts';
import { selector } from '@/store/selector';
import { selectMatchContext } from '@/store/selectors';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { useCapped } from '@/ui/components/capped-list';
import { Card } from '@/ui/components/card';
import { useDeferredMount } from '@/ui/components/use-deferred-mount';
import { CATEGORY_META } from '@/ui/format/receipt-categories';
import { addMissingReceipt } from './add-missing-receipt';
import { StatementLineRow } from './statement-line-row';

/**
 * Matching against the receipts happens here once for all assignments, not once for each. The keys
 * must name every part of the state that the function reads.
 */
const selectUnmatchedCharges = selector(
  ['transactions', 'receipts'],
  ({ transactions, receipts }): readonly CardTransaction[] =>
    unmatchedTransactions(transactions, receipts),
);

type MissingReceipts = {
  readonly assignment: Assignment;
  readonly candidates: readonly CardTransaction[];
};

/**
 * For each assignment, the charges of imported statements that it explains and no receipt shows.
 * Null in the first frame of a screen: to match the charges of ten years would hold it up.
 */
export function useMissingReceipts(
  assignments: readonly Assignment[],
): readonly MissingReceipts[] | null {
  // Until this turns true the selector is not called at all, which is what puts the costly
  // matching off.
  const isReady = useDeferredMount();
  const unmatched = useStore((state) => (isReady ? selectUnmatchedCharges(state) : null));
  const context = useStore(selectMatchContext);
  // An empty array is truthy, so only null stops here and reaches the caller as “not known yet”.
  // Otherwise the result has one entry for each assignment, even if its candidates are none. Each
  // gets the full unmatched list, and nothing here takes a charge away from the next one.
  return useMemo(
    () =>
      unmatched &&
      assignments.map((assignment) => ({
        assignment,
        candidates: missingReceiptCandidates(unmatched, assignment, context),
      })),
    [assignments, context, unmatched],
  );
}

type CardProps = { title: string; candidates: readonly CardTransaction[] };

/** Charges whose receipts the user still has to add, or to do without. */
export function MissingReceiptsCard({ title, candidates }: CardProps) {
  const { shown, toggle } = useCapped(candidates);
  // Callers can pass an empty list without a test of their own, and no bare title is left on the
  // screen.
  if (candidates.length === 0) return null;
  return (
    <Card title={title} mode="list">
      {shown.map((charge) => (
        <MissingReceipt key={charge.id} charge={charge} />
      ))}
      {toggle}
    </Card>
  );
}

/** Asks for the receipts that one assignment lacks. */
export function MissingReceiptsOf({ assignment }: { assignment: Assignment }) {
  // The hook's memo compares the array by identity. A literal written into the call would be new
  // on each render and have the candidates worked out again every time.
  const own = useMemo(() => [assignment], [assignment]);
  const missing = useMissingReceipts(own)?.[0];
  // While the result is still null the card gets an empty list and stays hidden, so this place
  // shows no skeleton.
  return <MissingReceiptsCard title="Missing receipt?" candidates={missing?.candidates ?? []} />;
}

function MissingReceipt({ charge }: { charge: CardTransaction }) {
  const { id, description } = charge;
  // The visible labels are the same in each row, so the merchant goes into the accessibility
  // labels to tell a screen reader's user which charge a button is for.
  const merchant = merchantFromDescription(description);
  return (
    <StatementLineRow line={charge} icon={CATEGORY_META[categoryFromDescription(description)].icon}>
      <Button
        label="Add receipt"
        accessibilityLabel={`Add receipt for ${merchant}`}
        icon="add"
        variant="secondary"
        size="sm"
        onPress={() => addMissingReceipt(charge)}
      />
      <Button
        label="Ignore"
        accessibilityLabel={`Ignore ${merchant}`}
        variant="ghost"
        size="sm"
        onPress={() => useStore.getState().ignoreTransaction(id)}
      />
    </StatementLineRow>
  );
}
