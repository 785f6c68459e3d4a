/*
 * Gathers the pickers and chip groups, some bound to a form and some controlled by plain state.
 * The bound ones read and write through the form's control, and the others get a value and a
 * setter. The text at the end prints the form's values together with the paid-back categories.
 */
import { useState } from 'react';
import { useForm, useWatch } from 'react-hook-form';
import { ScrollView } from 'react-native';
import type { ExpenseClass, ReceiptCategory } from '@/domain/records/receipt-category';
import { Text } from '@/platform/text';
import { CategoryMultiPicker } from '@/ui/forms/category-multi-picker';
import { ClassificationPicker } from '@/ui/forms/classification-picker';
import { FormChoiceChips, FormMultiChips } from '@/ui/forms/form-choices';
import { FormCategoryPicker, FormCurrencyPicker } from '@/ui/forms/form-pickers';
import { type } from '@/ui/theme/text-styles';
import { space } from '@/ui/theme/tokens';

/**
 * Value and label are the same text, so '8h' becomes { value: '8h', label: '8h' }.
 */
const LENGTHS = ['8h', '10h', '12h', '24h'].map((value) => ({ value, label: value }));

/**
 * Null is the category not yet chosen. Currency and board are plain strings, so the type does not
 * limit them to the options on offer.
 */
type Values = {
  category: ReceiptCategory | null;
  currency: string;
  board: string;
  lengths: string[];
};

export default function PickersPage() {
  const { control } = useForm<Values>({
    defaultValues: { category: 'fuel', currency: 'EURO', board: 'certified', lengths: ['24h'] },
  });
  // Subscribes to the whole form, so the printed values follow each change.
  const values = useWatch({ control });
  // Kept outside the form and merged in only for the printed text.
  const [paidBack, setPaidBack] = useState<ReceiptCategory[]>(['lodging']);
  // Undefined until a class is picked. Meanwhile the picker still gets "personal" as the resolved
  // one, and the choice is not part of the printed text.
  const [kind, setKind] = useState<ExpenseClass>();
  return (
    <ScrollView contentContainerStyle={{ padding: space.lg, gap: space.xl }}>
      <FormCategoryPicker control={control} name="category" />
      <FormCurrencyPicker control={control} name="currency" />
      <ClassificationPicker
        value={kind}
        onChange={setKind}
        resolved="personal"
        hint="from your default rules"
        note="Meals at home are personal."
      />
      <FormChoiceChips
        control={control}
        name="board"
        label="Board status"
        options={[
          { value: 'certified', label: 'Board certified' },
          { value: 'eligible', label: 'Board eligible' },
        ]}
      />
      <FormMultiChips control={control} name="lengths" label="Shift length" options={LENGTHS} />
      <CategoryMultiPicker label="Paid back to you" value={paidBack} onChange={setPaidBack} />
      <Text style={type.small} testID="values">
        {JSON.stringify({ ...values, paidBack })}
      </Text>
    </ScrollView>
  );
}
