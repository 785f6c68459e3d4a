/*
 * Lays out the fields of a receipt and the warnings that depend on them. Values, review flags and
 * duplicates come from one form handle, passed down whole, while the warnings also read saved
 * receipts, allocations and rules. Each note works out for itself whether it applies and renders
 * nothing otherwise. Less common fields sit in a section that can be closed, but opens when
 * something inside needs attention.
 */
import { StyleSheet, View } from 'react-native';
import { normalizeCurrency } from '@/domain/money/currencies';
import { currencyPrefix } from '@/domain/money/currency-picks';
import { formatCents } from '@/domain/money/format-cents';
import { wholeClaim } from '@/domain/receipts/reimbursement/submission';
import { plural } from '@/domain/text/phrases';
import { findById } from '@/domain/values/find-by-id';
import { keyboard } from '@/platform/keyboard';
import { useStore } from '@/store/store';
import { Callout } from '@/ui/components/callout';
import { Disclosure } from '@/ui/components/disclosure';
import { FormReviewProvider } from '@/ui/forms/field-review';
import { FormDateField } from '@/ui/forms/form-date-field';
import { FormMoneyField } from '@/ui/forms/form-money-field';
import {
  FormCategoryPicker,
  FormClassificationPicker,
  FormCurrencyPicker,
} from '@/ui/forms/form-pickers';
import { FormTextField } from '@/ui/forms/form-text-field';
import { useIsUnreadable } from '@/ui/forms/unreadable-amounts';
import { space } from '@/ui/theme/tokens';
import { ReceiptCapWarning, ReceiptPerDiemNote } from '../../reports/receipt-notes';
import { PossibleDuplicate } from '../possible-duplicate';
import { useRuleClassification } from '../use-receipts';
import { ReceiptPhotoField } from './receipt-photo-field';
import type { ReceiptFormHandle } from './use-receipt-form';

type Props = {
  form: ReceiptFormHandle;
  /** For fast entry: what few receipts need is closed, and the amount waits for the keyboard. */
  quick?: boolean;
};

/** The fields of a receipt, however it comes in. */
export function ReceiptForm({ form, quick = false }: Props) {
  const { control, values, unconfirmedCount, fromRule } = form;
  // Both money fields carry `resets` in their key, so a change of that number mounts them afresh
  // instead of keeping their inner state. The amount takes the focus just in quick entry with no
  // amount yet; a zero isn't `null` and counts as one.
  return (
    <FormReviewProvider review={form.review}>
      {unconfirmedCount > 0 ? (
        <Callout
          tone="warn"
          title={`Check ${plural(unconfirmedCount, 'highlighted field')}: edit it, or tap “confirm” if it’s right.`}
        />
      ) : null}
      <FormMoneyField
        key={`amount-${form.resets}`}
        control={control}
        name="amountCents"
        label="Amount"
        // It may be a refund.
        keyboardType={keyboard.withMinus}
        size="hero"
        prefix={currencyPrefix(values.currency)}
        autoFocus={quick && values.amountCents === null}
      />
      <RaisedAfterClaim form={form} />
      <FormCurrencyPicker control={control} name="currency" />
      <FormTextField
        control={control}
        name="merchant"
        label="Merchant"
        placeholder="Uber, Marriott, Starbucks…"
        autoCapitalize="words"
        onChange={form.applyDefaultRule}
      />
      <FormDateField control={control} name="date" label="Date" />
      <FormCategoryPicker
        control={control}
        name="category"
        label={fromRule.category ? 'Category · from past receipts' : 'Category'}
      />
      <AssignmentNotes form={form} />
      <Details form={form} quick={quick} />
      <ReceiptPhotoField control={control} name="photo" photos={form.photos} />
      <PossibleDuplicate receipts={form.duplicates} beside={values.date} />
    </FormReviewProvider>
  );
}

/** What is added to a receipt after it was claimed would be neither owed nor deducted. */
function RaisedAfterClaim({ form }: { form: ReceiptFormHandle }) {
  const { amountCents, currency } = form.values;
  const receipt = useStore(({ receipts }) => findById(receipts, form.editingId));
  const allocations = useStore((state) => state.allocations);
  // Ends here for a receipt that isn't saved yet, an amount that is empty or zero, and a changed
  // currency. A difference between two currencies would mean nothing, so the saved code is
  // normalized before it is compared.
  if (!receipt || !amountCents || normalizeCurrency(receipt.currency) !== currency) return null;
  const raisedCents = amountCents - receipt.amountCents;
  // Saved at 4000 cents and now 5500, the receipt is raised by 1500. If all of it was claimed, the
  // warning names 4000 as sent or paid back and 1500 as the part to enter separately. A lowered
  // amount, or a saved one of zero or below, never gets as far as `wholeClaim`.
  const claim = receipt.amountCents > 0 && raisedCents > 0 && wholeClaim(receipt, allocations);
  if (!claim) return null;
  const claimed = `${claim === 'reimbursed' ? 'paid back' : 'sent'} with ${formatCents(receipt.amountCents, currency)}`;
  return (
    <Callout
      tone="warn"
      title={`This receipt was ${claimed}. To claim the other ${formatCents(raisedCents, currency)}, enter it as a receipt of its own.`}
    />
  );
}

/** What the assignment of that day says: its spending caps, and the meals that it pays for. */
function AssignmentNotes({ form }: { form: ReceiptFormHandle }) {
  const { amountCents, currency, date, category, classification } = form.values;
  const ruleClass = useRuleClassification(form.editingId, category);
  // Stays below the hook, which has to run on each render. Both notes need a day and a category.
  if (!date || !category) return null;
  // The cap needs an amount as well, the per diem note doesn't. For the cap, the user's own type
  // comes first, then what the rules say, then "reimbursable".
  return (
    <>
      {amountCents ? (
        <ReceiptCapWarning
          receipt={{
            id: form.editingId ?? '',
            date,
            category,
            amountCents,
            currency,
            classification: classification ?? ruleClass ?? 'reimbursable',
          }}
        />
      ) : null}
      <ReceiptPerDiemNote receipt={{ date, category }} />
    </>
  );
}

/**
 * `Required` because `ReceiptForm` has already filled in the default of `quick`.
 */
function Details({ form, quick }: Required<Props>) {
  const { control, values, review } = form;
  const ruleClass = useRuleClassification(form.editingId, values.category);
  // True while the tax or the type is flagged and not yet confirmed. The callout at the top may
  // count these fields, so they mustn't stay hidden in a closed section.
  const asksForLook = ['taxCents', 'classification'].some((name) => {
    const flag = review.flag(name);
    return flag?.needsReview && !flag.confirmed;
  });
  // A tax that can't be read also forces the section open, so the user can see which entry is
  // meant.
  const isUnreadable = useIsUnreadable(control, 'taxCents');
  // Past receipts are named before rules. Rules are credited just while the form has no type of
  // its own, so the hint goes away once the user picks one.
  const typeHint = form.fromRule.classification
    ? 'from past receipts'
    : !values.classification && ruleClass
      ? 'from rules'
      : undefined;
  // Outside quick entry the section starts open. In quick entry it does so when there are notes or
  // a tax, and a tax of 0 counts, as it isn't `null`. `forced` is separate, because the need for
  // it can arise after the form has opened.
  return (
    <Disclosure
      label="More details"
      openLabel="Fewer details"
      detail="Tax, type, notes"
      hint="Tax, type and notes"
      startsOpen={!quick || values.taxCents !== null || values.notes !== ''}
      forced={asksForLook || isUnreadable}
    >
      <View style={styles.details}>
        <FormMoneyField
          key={`tax-${form.resets}`}
          control={control}
          name="taxCents"
          label="Tax (optional)"
          keyboardType={keyboard.withMinus}
          prefix={currencyPrefix(values.currency)}
        />
        <FormClassificationPicker
          control={control}
          name="classification"
          resolved={ruleClass}
          hint={typeHint}
        />
        <FormTextField control={control} name="notes" label="Notes" multiline />
      </View>
    </Disclosure>
  );
}

const styles = StyleSheet.create({ details: { gap: space.lg } });
