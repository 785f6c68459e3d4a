/*
 * Connects the pickers for category, currency and expense class to a form. In each, `useFormPick`
 * reads the bound value, and a pick goes back through its `change`; the review state is handed on
 * for the mark. Category and currency also get a shortlist worked out from the current value.
 */
import type { FieldValues } from 'react-hook-form';
import type { CurrencyCode } from '@/domain/money/currencies';
import type { ExpenseClass, ReceiptCategory } from '@/domain/records/receipt-category';
import { CategoryPicker, type CategoryPickerProps } from './category-picker';
import { ClassificationPicker, type ClassificationPickerProps } from './classification-picker';
import { CurrencyPicker, type CurrencyPickerProps } from './currency-picker';
import type { FieldBinding } from './field-binding';
import { useFormPick } from './use-form-pick';
import { useCategoryShortlist, useCurrencyShortlist } from './use-shortlists';

/**
 * The binding supplies these three props, so a caller can't pass its own and bypass the form.
 */
type Bound<Props> = Omit<Props, 'onChange' | 'review' | 'value'>;

export function FormCategoryPicker<Values extends FieldValues, Output>({
  control,
  name,
  onChange,
  ...rest
}: FieldBinding<Values, Output, ReceiptCategory | null | undefined, ReceiptCategory> &
  Bound<CategoryPickerProps>) {
  const { value, change, review } = useFormPick({ control, name, onChange });
  // Handed over before the rest of the props, so a shortlist given by the caller takes its place.
  const shortlist = useCategoryShortlist(value);
  return (
    <CategoryPicker
      shortlist={shortlist}
      {...rest}
      value={value}
      onChange={change}
      review={review}
    />
  );
}

export function FormCurrencyPicker<Values extends FieldValues, Output>({
  control,
  name,
  onChange,
  label,
}: FieldBinding<Values, Output, string, CurrencyCode> & Pick<CurrencyPickerProps, 'label'>) {
  // The form may hold any string here, but a pick hands on a `CurrencyCode`.
  const { value, change, review } = useFormPick({ control, name, onChange });
  const shortlist = useCurrencyShortlist(value);
  return (
    <CurrencyPicker
      shortlist={shortlist}
      label={label}
      value={value}
      onChange={change}
      review={review}
    />
  );
}

export function FormClassificationPicker<Values extends FieldValues, Output>({
  control,
  name,
  onChange,
  ...rest
}: FieldBinding<Values, Output, ExpenseClass | null | undefined, ExpenseClass> &
  Bound<ClassificationPickerProps>) {
  const { value, change, review } = useFormPick({ control, name, onChange });
  return <ClassificationPicker {...rest} value={value} onChange={change} review={review} />;
}
