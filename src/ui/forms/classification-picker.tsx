/*
 * Lets the user pick the class of an expense from one chip per option of the schema. It keeps no
 * state: a tap goes to `onChange`, and the parent passes the pick back as `value`.
 */
import { ExpenseClassSchema, type ExpenseClass } from '@/domain/records/receipt-category';
import { Chip } from '../components/chip';
import { CLASS_META } from '../format/badges';
import type { FieldReview } from './field-review';
import { PickerField } from './picker-field';

export type ClassificationPickerProps = {
  value: ExpenseClass | null | undefined;
  onChange: (value: ExpenseClass) => void;
  hint?: string;
  review?: FieldReview;
  note?: string;
  /** What the record counts as while none is chosen. */
  resolved?: ExpenseClass;
};

export function ClassificationPicker({
  value,
  onChange,
  hint,
  review,
  note,
  resolved,
}: ClassificationPickerProps) {
  // Null and undefined both fall back to `resolved`. That only marks a chip and reports nothing to
  // the parent; with neither given, no chip is selected.
  const shown = value ?? resolved;
  return (
    <PickerField label={hint ? `Type · ${hint}` : 'Type'} review={review} note={note}>
      {ExpenseClassSchema.options.map((option) => (
        <Chip
          key={option}
          label={CLASS_META[option].label}
          selected={option === shown}
          onPress={() => onChange(option)}
        />
      ))}
    </PickerField>
  );
}
