/*
 * Lets the user set amounts, category and dates for the receipt list in a sheet. The filter itself
 * lives in the parent and every readable change goes there at once, so "Done" only closes and
 * there is nothing to apply or to cancel. Only the amounts pass through a form, because half-typed
 * money has no place in the filter.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { z } from 'zod';
import { dateKeyToDate, toDateKey } from '@/domain/dates/local-dates';
import { clearFilterKey, type ReceiptFilter } from '@/domain/receipts/receipt-filter';
import { CentsSchema } from '@/domain/values/cents';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { Sheet } from '@/ui/components/sheet';
import { SheetBody } from '@/ui/components/sheet-body';
import { CategoryPicker } from '@/ui/forms/category-picker';
import { DateField } from '@/ui/forms/date-field';
import { FormMoneyField } from '@/ui/forms/form-money-field';
import { useSchemaForm } from '@/ui/forms/use-schema-form';
import { space } from '@/ui/theme/tokens';
import { useLargeText } from '@/ui/theme/use-text-scale';
import { withoutSheetFilters } from './receipt-filter-chips';

/**
 * Null is an empty field, which is valid: it means no limit on that side.
 */
const receiptAmountFilterFormSchema = z.object({
  minCents: CentsSchema.nullable(),
  maxCents: CentsSchema.nullable(),
});

/**
 * Turns a missing limit into null, the form's word for empty. With "??" a limit of 0 stays 0.
 */
const receiptAmountFilterFormValues = ({ minCents, maxCents }: ReceiptFilter) => ({
  minCents: minCents ?? null,
  maxCents: maxCents ?? null,
});

type Change = { filter: ReceiptFilter; onChange: (filter: ReceiptFilter) => void };

type Props = Change & { visible: boolean; onClose: () => void };

/** Narrows the list of receipts, which follows at once. */
export function ReceiptFilterSheet({ visible, onClose, filter, onChange }: Props) {
  /** Also takes away typed amounts that can't be read, of which the filter knows nothing. */
  const [clearings, setClearings] = useState(0);
  // The raised count is the key of the fields, so React throws them away and mounts new ones that
  // start from the cleared filter. Search words and status are not touched, as they aren't set
  // here.
  const clear = () => {
    onChange(withoutSheetFilters(filter));
    setClearings(clearings + 1);
  };
  return (
    <Sheet visible={visible} title="Filters" detents={['medium', 'large']} onClose={onClose}>
      <SheetBody
        footer={
          <ButtonRow>
            <Button label="Clear" variant="secondary" width="fill" onPress={clear} />
            <Button label="Done" width="fill" onPress={onClose} />
          </ButtonRow>
        }
      >
        <Fields key={clearings} filter={filter} onChange={onChange} />
      </SheetBody>
    </Sheet>
  );
}

/**
 * A component of its own so that the key above can renew the form along with its inputs.
 */
function Fields({ filter, onChange }: Change) {
  const large = useLargeText();
  const { control } = useSchemaForm(receiptAmountFilterFormSchema, {
    values: receiptAmountFilterFormValues(filter),
  });

  // Null or undefined takes the key out of the filter, and anything else is set. The test is "==
  // null" and not falsiness, so a minimum of 0 is kept as a condition. Choosing the current
  // category again sends null and so removes it.
  const set = <Key extends keyof ReceiptFilter>(key: Key, value: ReceiptFilter[Key] | null) =>
    onChange(value == null ? clearFilterKey(filter, key) : { ...filter, [key]: value });
  // A plain function that is called, not a component: a component defined in here would be a new
  // type on each draw, and React would mount the date field again every time.
  const dateField = (key: 'from' | 'to', label: string) => (
    <DateField
      label={label}
      value={filter[key] ? dateKeyToDate(filter[key]) : undefined}
      onChange={(date) => set(key, toDateKey(date))}
    />
  );
  // With large text the amounts stand below each other at full width; otherwise they share a row,
  // half each.
  const pair = large ? styles.stack : styles.pair;
  return (
    <>
      <View style={pair}>
        <View style={!large && styles.half}>
          <FormMoneyField
            control={control}
            name="minCents"
            label="Min amount"
            onChange={(cents) => set('minCents', cents)}
          />
        </View>
        <View style={!large && styles.half}>
          <FormMoneyField
            control={control}
            name="maxCents"
            label="Max amount"
            onChange={(cents) => set('maxCents', cents)}
          />
        </View>
      </View>
      <CategoryPicker
        value={filter.category}
        onChange={(category) => set('category', category === filter.category ? null : category)}
      />
      {dateField('from', 'From')}
      {dateField('to', 'To')}
    </>
  );
}

const styles = StyleSheet.create({
  pair: { flexDirection: 'row', gap: space.md },
  stack: { gap: space.lg },
  half: { flex: 1 },
});
