import { router } from 'expo-router';
import { formatDateBeside } from '@/domain/dates/format-dates';
import { formatCents as money } from '@/domain/money/format-cents';
import { pathTo, toParam } from '@/domain/paths';
import { allocationsFor } from '@/domain/receipts/matching/allocations';
import { wholeClaim } from '@/domain/receipts/reimbursement/submission';
import type { CardTransaction } from '@/domain/records/card-transaction';
import type { Receipt } from '@/domain/records/receipt';
import { findTippedMeal } from '@/domain/statements/tipped-meal';
import type { Id } from '@/domain/values/id';
import { useStore } from '@/store/store';
import { showDialog } from '@/ui/feedback/dialog';
import { runUndoable } from '@/ui/feedback/undo';

/**
 * Opens a new receipt for a charge. One that may only lack its tip is asked about first, unless it
 * is of a meal that the user has `refused`.
 */
export function addMissingReceipt(charge: CardTransaction, refused: readonly Id[] = []): void {
  const meal = findTippedMeal(charge, useStore.getState(), refused);
  if (!meal) {
    router.push({ pathname: pathTo('receipt', 'new'), params: { transactionId: charge.id } });
    return;
  }
  const { merchant, amountCents, currency, date } = meal;
  const printed = `Your receipt from ${merchant} on ${formatDateBeside(date, charge.date)} says ${money(amountCents, currency)}`;
  showDialog(
    'Was a tip added on the card?',
    `${printed}, and the card paid ${money(charge.amountCents, currency)}.`,
    [
      { text: 'Cancel', style: 'cancel' },
      // It may be one of several at the same place.
      { text: 'Another meal', onPress: () => addMissingReceipt(charge, [...refused, meal.id]) },
      {
        text: `Add ${money(charge.amountCents - amountCents, currency)} tip`,
        onPress() {
          // A sync may have changed the meal while the question was open.
          const isStill = findTippedMeal(charge, useStore.getState(), refused) === meal;
          if (isStill) addTip(charge, meal);
          else addMissingReceipt(charge, refused);
        },
      },
    ],
  );
}

function addTip({ id, amountCents }: CardTransaction, meal: Receipt): void {
  const { allocations, linkTransaction, setReceiptFields } = useStore.getState();
  // What was claimed keeps its amount, or nobody would be asked for the tip.
  if (wholeClaim(meal, allocations)) {
    const [share] = allocationsFor(meal.id, allocations);
    const shift = share && { shiftId: toParam(share.shiftId) };
    router.push({
      pathname: pathTo('receipt', 'new'),
      params: { transactionId: id, tipOf: toParam(meal.id), ...shift },
    });
    return;
  }
  runUndoable({
    message: `${money(amountCents - meal.amountCents, meal.currency)} tip added`,
    apply() {
      setReceiptFields(meal.id, { amountCents });
      // By amount and day, it could also be that of a dinner of the next days.
      linkTransaction(id, meal.id);
    },
  });
}
