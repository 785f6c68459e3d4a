import type { ReceiptCategory } from '@/domain/records/receipt-category';
import { Chip } from '../components/chip';
import { CATEGORIES, CATEGORY_META } from '../format/receipt-categories';
import { PickerField } from './picker-field';

type Props = {
  label: string;
  /** In the order in which they were picked. */
  value: readonly ReceiptCategory[];
  onChange: (value: ReceiptCategory[]) => void;
};

export function CategoryMultiPicker({ label, value, onChange }: Props) {
  const toggle = (category: ReceiptCategory) =>
    onChange(
      value.includes(category)
        ? value.filter((other) => other !== category)
        : [...value, category],
    );
  return (
    <PickerField label={label} multiple>
      {CATEGORIES.map((category) => (
        <Chip
          key={category}
          {...CATEGORY_META[category]}
          role="checkbox"
          selected={value.includes(category)}
          onPress={() => toggle(category)}
        />
      ))}
    </PickerField>
  );
}
