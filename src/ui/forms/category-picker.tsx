/*
 * Lets the user pick one receipt category from chips, with a shortlist first and the rest behind a
 * toggle. The parent holds the picked value; only whether the list is expanded is kept here.
 */
import { useState } from 'react';
import type { ReceiptCategory } from '@/domain/records/receipt-category';
import { Chip } from '../components/chip';
import { CATEGORIES, CATEGORY_META } from '../format/receipt-categories';
import type { FieldReview } from './field-review';
import { PickerField } from './picker-field';

export type CategoryPickerProps = {
  value: ReceiptCategory | null | undefined;
  onChange: (value: ReceiptCategory) => void;
  review?: FieldReview;
  label?: string;
  /** Shown first; the rest waits behind "More". */
  shortlist?: readonly ReceiptCategory[];
};

export function CategoryPicker({
  value,
  onChange,
  review,
  label = 'Category',
  shortlist = CATEGORIES.slice(0, 4),
}: CategoryPickerProps) {
  const [expanded, setExpanded] = useState(false);
  // Leaving the shortlist out of the rest keeps a category from appearing twice, which would also
  // give two chips the same key.
  const all = [...shortlist, ...CATEGORIES.filter((category) => !shortlist.includes(category))];
  // A picked category stays in sight while the list is folded. With ten categories and the default
  // four, a value outside those four makes five chips and leaves five hidden.
  const first = all.filter((category) => shortlist.includes(category) || category === value);
  // Counted against the folded list even while expanded, so the toggle remains to fold it again.
  // At 0 there is no toggle.
  const hidden = all.length - first.length;

  return (
    <PickerField label={label} review={review}>
      {(expanded ? all : first).map((category) => (
        <Chip
          key={category}
          {...CATEGORY_META[category]}
          selected={category === value}
          onPress={() => onChange(category)}
        />
      ))}
      {hidden > 0 ? (
        <Chip
          label={expanded ? 'Less' : 'More'}
          accessibilityLabel={expanded ? 'Show fewer categories' : `Show ${hidden} more categories`}
          trailingIcon={expanded ? 'chevron-up' : 'chevron-down'}
          expanded={expanded}
          onPress={() => setExpanded(!expanded)}
        />
      ) : null}
    </PickerField>
  );
}
