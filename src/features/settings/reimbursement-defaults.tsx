import type { ComponentProps } from 'react';
import { useStore } from '@/store/store';
import { Fold } from '@/ui/components/fold';
import { SectionRows } from '@/ui/components/section';
import { SectionRow } from '@/ui/components/section-row';
import { CATEGORIES } from '@/ui/format/receipt-categories';
import { CategoryMultiPicker } from '@/ui/forms/category-multi-picker';

/** What is paid back, and what can be deducted, where no assignment or hospital says otherwise. */
export function ReimbursementDefaults() {
  const rules = useStore((state) => state.globalRules);
  const setGlobalRules = useStore((state) => state.setGlobalRules);
  return (
    <SectionRows>
      <SectionRow
        label="Default reimbursement rules"
        detail="Assignments and hospitals can override these."
        tone="heading"
      />
      <Categories
        label="Reimbursable categories"
        value={rules.reimbursableCategories}
        onChange={(reimbursableCategories) => setGlobalRules({ ...rules, reimbursableCategories })}
      />
      <Categories
        label="Tax-deductible categories"
        value={rules.taxDeductibleCategories}
        onChange={(taxDeductibleCategories) =>
          setGlobalRules({ ...rules, taxDeductibleCategories })
        }
      />
    </SectionRows>
  );
}

function Categories(props: ComponentProps<typeof CategoryMultiPicker>) {
  const { label, value } = props;
  return (
    <Fold label={label} value={`${value.length} of ${CATEGORIES.length}`}>
      <CategoryMultiPicker {...props} />
    </Fold>
  );
}
