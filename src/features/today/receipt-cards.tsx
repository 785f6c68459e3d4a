/*
 * Two cards about receipts: one for those without a shift, one for what is owed for expenses. Each
 * takes its data from hooks and draws nothing when there is nothing to tell, with the early
 * returns placed after the hooks.
 */
import { useRouter } from 'expo-router';
import { pathTo } from '@/domain/paths';
import { useStore } from '@/store/store';
import { AmountLine } from '@/ui/components/amount-line';
import { Card } from '@/ui/components/card';
import { EmptyState } from '@/ui/components/empty-state';
import { ReceiptRow } from '../receipts/receipt-row';
import {
  useOwedBalances,
  useOwedCurrencyNotes,
  useUnmatchedReceipts,
} from '../receipts/use-receipts';

const SHOWN = 4;

/** The newest receipts that have yet to find their shift. */
export function UnmatchedReceipts() {
  const router = useRouter();
  const hasReceipts = useStore(({ receipts }) => receipts.length > 0);
  const unmatched = useUnmatchedReceipts();
  // Without a single receipt the unmatched list is empty too, and the card below would claim that
  // all are matched.
  if (!hasReceipts) return null;
  const all = { label: 'All', onPress: () => router.navigate(pathTo('receipts')) };
  if (unmatched.length === 0) {
    return (
      <Card title="Unmatched receipts" action={all}>
        <EmptyState
          size="inline"
          icon="checkmark-done-outline"
          title="All receipts matched"
          message="Every receipt counts toward a shift’s report."
        />
      </Card>
    );
  }
  // The title counts all unmatched receipts, the rows stop at four: six receipts give a 6 above
  // four rows.
  return (
    <Card title={`Unmatched receipts · ${unmatched.length}`} action={all}>
      {unmatched.slice(0, SHOWN).map((receipt) => (
        <ReceiptRow
          key={receipt.id}
          receipt={receipt}
          onPress={() => router.push(pathTo('receipt', receipt.id))}
        />
      ))}
    </Card>
  );
}

export function OwedByPayer() {
  const balances = useOwedBalances();
  const notes = useOwedCurrencyNotes();
  const router = useRouter();
  if (balances.length === 0) return null;
  // A negative balance is told in words and loses its sign: -1250 reads “You owe” and the label,
  // with 1250 cents. The position in the key keeps two balances with the same label apart.
  return (
    <Card
      title="Expenses owed by hospital / agency"
      action={{ label: 'Reports', onPress: () => router.navigate(pathTo('reports')) }}
      footer={notes.join(' ')}
    >
      {balances.map(({ label, owedCents }, position) => (
        <AmountLine
          key={`${label} ${position}`}
          // What this payer has paid for was refunded since.
          label={owedCents < 0 ? `You owe ${label}` : label}
          cents={Math.abs(owedCents)}
        />
      ))}
    </Card>
  );
}
