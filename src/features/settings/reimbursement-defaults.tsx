/*
 * Edits the global reimbursement rules through two category pickers. Both start from the rules now
 * in the store and hand a complete new object to `setGlobalRules`, so whatever a change doesn't
 * concern has to be carried along.
 */
import { withReimbursedCategories } from '@/domain/receipts/classification';
import { useStore } from '@/store/store';
import { SectionRows } from '@/ui/components/section';
import { SectionRow } from '@/ui/components/section-row';
import { CategoryFold } from '@/ui/forms/category-multi-picker';

/** What is paid back, and what can be deducted, where no assignment or hospital says otherwise. */
export function ReimbursementDefaults() {
  const rules = useStore((state) => state.globalRules);
  // The deductible list is replaced alone, with the other rules copied. The reimbursable one goes
  // through `withReimbursedCategories`, which gets the old rules as well as the choice.
  const setGlobalRules = useStore((state) => state.setGlobalRules);
  return (
    <SectionRows>
      <SectionRow
        label="Default reimbursement rules"
        detail="New assignments start with these, then keep their own."
        tone="heading"
      />
      <CategoryFold
        label="Reimbursable categories"
        value={rules.reimbursableCategories}
        onChange={(categories) => setGlobalRules(withReimbursedCategories(rules, categories))}
      />
      <CategoryFold
        label="Tax-deductible categories"
        value={rules.taxDeductibleCategories}
        onChange={(taxDeductibleCategories) =>
          setGlobalRules({ ...rules, taxDeductibleCategories })
        }
      />
    </SectionRows>
  );
}
