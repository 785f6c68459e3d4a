import { useRouter } from 'expo-router';
import { useMemo } from 'react';
import { View } from 'react-native';
import { formatCents as money } from '@/domain/money/format-cents';
import { pathTo } from '@/domain/paths';
import type { Assignment } from '@/domain/records/assignment';
import type { CardTransaction } from '@/domain/records/card-transaction';
import { unmatchedTransactions } from '@/domain/statements/match-transactions';
import { categoryFromDescription, merchantFromDescription } from '@/domain/statements/merchant-name';
import { missingReceiptCandidates } from '@/domain/statements/missing-receipts';
import { Text } from '@/platform/text';
import { selector } from '@/store/selector';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Card } from '@/ui/components/card';
import { ListRow } from '@/ui/components/list-row';
import { LEADING_SIZE, ROW_INSET } from '@/ui/components/row-size';
import { shortDate } from '@/ui/format/dates';
import { CATEGORY_META } from '@/ui/format/receipt-categories';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { useLargeText, useSecondaryLines } from '@/ui/theme/use-text-scale';

const selectUnmatchedCharges = selector(
  ['transactions', 'receipts'],
  ({ transactions, receipts }): readonly CardTransaction[] =>
    unmatchedTransactions(transactions, receipts),
);

type MissingReceipts = {
  readonly assignment: Assignment;
  readonly candidates: readonly CardTransaction[];
};

/** For each assignment, the charges of imported statements that it explains and no receipt shows. */
export function useMissingReceipts(assignments: readonly Assignment[]): readonly MissingReceipts[] {
  const unmatched = useStore(selectUnmatchedCharges);
  return useMemo(
    () =>
      assignments.map((assignment) => ({
        assignment,
        candidates: missingReceiptCandidates(unmatched, assignment),
      })),
    [assignments, unmatched],
  );
}

type CardProps = { title: string; candidates: readonly CardTransaction[] };

/** Charges whose receipts the user still has to add, or to do without. */
export function MissingReceiptsCard({ title, candidates }: CardProps) {
  if (candidates.length === 0) return null;
  return (
    <Card title={title} mode="list">
      {candidates.map((charge) => (
        <MissingReceipt key={charge.id} charge={charge} />
      ))}
    </Card>
  );
}

function MissingReceipt({ charge }: { charge: CardTransaction }) {
  const { id, date, description, amountCents } = charge;
  const router = useRouter();
  const large = useLargeText();
  const lines = useSecondaryLines(1);
  const merchant = merchantFromDescription(description);
  const add = () =>
    router.push({ pathname: pathTo('receipt', 'new'), params: { transactionId: id } });
  return (
    <View>
      <ListRow
        icon={CATEGORY_META[categoryFromDescription(description)].icon}
        title={merchant}
        value={money(amountCents)}
        footer={
          <Text numberOfLines={lines} style={type.small}>
            {shortDate(date)} · {description}
          </Text>
        }
      />
      <View style={[styles.actions, !large && styles.indented]}>
        <Button
          label="Add receipt"
          accessibilityLabel={`Add receipt for ${merchant}`}
          icon="add"
          variant="secondary"
          size="sm"
          onPress={add}
        />
        <Button
          label="Ignore"
          accessibilityLabel={`Ignore ${merchant}`}
          variant="ghost"
          size="sm"
          onPress={() => useStore.getState().ignoreTransaction(id)}
        />
      </View>
    </View>
  );
}

const styles = themedStyles(() => ({
  actions: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: space.sm,
    paddingHorizontal: ROW_INSET,
    paddingBottom: space.md,
  },
  // In line with the texts above.
  indented: { marginLeft: LEADING_SIZE + space.md },
}));
