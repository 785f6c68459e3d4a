/*
 * Lets the user pick several receipt categories, either in a labelled field or in a fold that
 * opens. Both draw the same checkbox chips and keep no picks themselves: a tap builds a new list
 * from `value` and hands it to `onChange`, and the chips change once the parent passes that list
 * back.
 */
import { View } from 'react-native';
import type { ReceiptCategory } from '@/domain/records/receipt-category';
import { Chip } from '../components/chip';
import { ChipRow } from '../components/chip-row';
import { Fold } from '../components/fold';
import { CATEGORIES, CATEGORY_META } from '../format/receipt-categories';
import { PickerField } from './picker-field';

type Props = {
  label: string;
  /** In the order in which they were picked. */
  value: readonly ReceiptCategory[];
  onChange: (value: ReceiptCategory[]) => void;
};

export function CategoryMultiPicker(props: Props) {
  return (
    <PickerField label={props.label} multiple>
      <CategoryChips {...props} />
    </PickerField>
  );
}

/** The same as a row that says how many are picked, until it is opened. */
export function CategoryFold(props: Props) {
  const { label, value } = props;
  return (
    <Fold label={label} value={`${value.length} of ${CATEGORIES.length}`}>
      <View role="group" accessibilityLabel={label}>
        <ChipRow>
          <CategoryChips {...props} />
        </ChipRow>
      </View>
    </Fold>
  );
}

function CategoryChips({ value, onChange }: Props) {
  // Removing keeps the order of the rest, and adding puts the category last: with meals and fuel
  // picked, a tap on meals leaves fuel, and another tap gives fuel, meals. The list in `value` is
  // not altered.
  const toggle = (category: ReceiptCategory) =>
    onChange(
      value.includes(category) ? value.filter((other) => other !== category) : [...value, category],
    );
  return CATEGORIES.map((category) => (
    <Chip
      key={category}
      {...CATEGORY_META[category]}
      role="checkbox"
      selected={value.includes(category)}
      onPress={() => toggle(category)}
    />
  ));
}
