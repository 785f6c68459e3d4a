/*
 * Lists pairs of a charge and a meal's receipt where the card paid more than the receipt says, and
 * asks whether the difference was a tip. One button passes the pair on to have the tip added; the
 * other links the charge to the receipt and leaves the amount alone. The pairs come from the store
 * through a selector, so no answer is kept here.
 */
import { formatCents as money } from '@/domain/money/format-cents';
import { merchantFromDescription } from '@/domain/statements/merchant-name';
import { mealsWithoutTip } from '@/domain/statements/tipped-meal';
import { selector } from '@/store/selector';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { useCapped } from '@/ui/components/capped-list';
import { Card } from '@/ui/components/card';
import { CATEGORY_META } from '@/ui/format/receipt-categories';
import { addTip } from './add-missing-receipt';
import { StatementLineRow } from './statement-line-row';

/**
 * The search reads the charges, the receipts and the home currency, so all three keys have to be
 * listed.
 */
const selectMealsWithoutTip = selector(
  ['transactions', 'receipts', 'homeCurrency'],
  mealsWithoutTip,
);

/** Asks about the charges that paid more than the receipts of their meals say. */
export function MissingTipsCard() {
  const { shown, toggle } = useCapped(useStore(selectMealsWithoutTip));
  if (shown.length === 0) return null;
  // The tip offered is the charge less the receipt: 5750 cents paid on a receipt of 5000 offers
  // 750. Rows are keyed by the charge alone, so a charge may appear in only one pair.
  return (
    <Card title="Was a tip added on the card?" mode="list">
      {shown.map(({ charge, meal }) => (
        <StatementLineRow
          key={charge.id}
          line={charge}
          icon={CATEGORY_META.meals.icon}
          note={`Receipt of ${money(meal.amountCents)}`}
        >
          <Button
            label={`Add ${money(charge.amountCents - meal.amountCents)} tip`}
            icon="add"
            variant="secondary"
            size="sm"
            onPress={() => addTip(charge, meal)}
          />
          <Button
            label="Ignore"
            accessibilityLabel={`Ignore tip at ${merchantFromDescription(charge.description)}`}
            variant="ghost"
            size="sm"
            // The receipt stays as it is, and is that of the charge.
            onPress={() => useStore.getState().linkTransaction(charge.id, meal.id)}
          />
        </StatementLineRow>
      ))}
      {toggle}
    </Card>
  );
}
