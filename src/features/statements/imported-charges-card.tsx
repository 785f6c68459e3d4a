/*
 * Lists the stored charges that the user has ignored, each with a button to restore it, and offers
 * to clear the imported charges after a dialog. The list is derived from the store on each render,
 * so restoring or clearing needs no state here. With no charges stored, the card is left out.
 */
import { merchantFromDescription } from '@/domain/statements/merchant-name';
import { compareText } from '@/domain/text/compare-text';
import { plural } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { useCapped } from '@/ui/components/capped-list';
import { Card } from '@/ui/components/card';
import { ROW_INSET } from '@/ui/components/row-size';
import { showDialog } from '@/ui/feedback/dialog';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { StatementLineRow } from './statement-line-row';

/** The charges of earlier imports: those that the user ignored, and a way to forget all. */
export function ImportedChargesCard() {
  const charges = useStore((state) => state.transactions);
  // The filter makes a new array, so sorting in place does not reorder the store's own list.
  // Passing b before a puts the latest date first, and comparing dates as text relies on their
  // being written year first.
  const ignored = charges
    .filter(({ ignoredAt }) => ignoredAt)
    .sort((a, b) => compareText(b.date, a.date));
  const { shown, toggle } = useCapped(ignored);
  // Tests all charges, not the ignored ones: with 12 imported and none ignored the card still
  // shows, as the way to clear them. It has to follow the hooks above.
  if (charges.length === 0) return null;

  // Counts every stored charge and not just the listed ones, since clearing is not limited to
  // those ignored. The same words label the button and title the dialog.
  const clearing = `Clear ${plural(charges.length, 'imported charge')}`;
  return (
    <Card title="Imported charges" mode="list">
      {ignored.length === 0 ? (
        <Text style={styles.text}>{plural(charges.length, 'charge')} imported, none ignored.</Text>
      ) : (
        shown.map((charge) => (
          <StatementLineRow key={charge.id} line={charge} note="Ignored">
            <Button
              label="Restore"
              accessibilityLabel={`Restore ${merchantFromDescription(charge.description)}`}
              variant="secondary"
              size="sm"
              onPress={() => useStore.getState().restoreTransaction(charge.id)}
            />
          </StatementLineRow>
        ))
      )}
      {toggle}
      <Button
        label={clearing}
        icon="trash-outline"
        variant="dangerGhost"
        size="md"
        onPress={() =>
          showDialog(
            `${clearing}?`,
            'Missing-receipt reminders and ignores are removed. Receipts you created stay.',
            [
              { text: 'Cancel', style: 'cancel' },
              {
                text: 'Clear',
                style: 'destructive',
                // The store changes only from this button of the dialog; Cancel has no handler.
                onPress: () => useStore.getState().clearTransactions(),
              },
            ],
          )
        }
      />
    </Card>
  );
}

const styles = themedStyles(() => ({
  text: { ...type.small, paddingHorizontal: ROW_INSET, paddingVertical: space.sm },
}));
