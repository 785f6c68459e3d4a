import type { Assignment } from '../records/assignment';
import type { Hospital } from '../records/hospital';
import type { Receipt } from '../records/receipt';
import type {
  ExpenseClass,
  ReceiptCategory,
  ReimbursementRules,
} from '../records/receipt-category';

export const GLOBAL_DEFAULT_RULES: ReimbursementRules = {
  reimbursableCategories: ['lodging', 'airfare', 'ground', 'rental_car', 'fuel', 'parking'],
  taxDeductibleCategories: ['licensing', 'supplies', 'meals'],
};

/**
 * The most specific rules win as a whole. Of a hospital, only what it pays back counts: no screen
 * shows or changes the rest of its rules.
 */
export function effectiveRules(
  assignment: Pick<Assignment, 'rules'> | undefined,
  hospital: Pick<Hospital, 'rules'> | undefined,
  globalRules: ReimbursementRules = GLOBAL_DEFAULT_RULES,
): ReimbursementRules {
  if (assignment?.rules) return assignment.rules;
  return hospital?.rules
    ? withReimbursedCategories(globalRules, hospital.rules.reimbursableCategories)
    : globalRules;
}

/**
 * The rules with other reimbursable categories. A payer decides what is paid back, not what is
 * deducted: what leaves the list is a cost of the work that the user carries.
 */
export function withReimbursedCategories(
  rules: ReimbursementRules,
  reimbursable: readonly ReceiptCategory[],
): ReimbursementRules {
  const ofWork = new Set([...rules.taxDeductibleCategories, ...rules.reimbursableCategories]);
  return {
    reimbursableCategories: [...reimbursable],
    taxDeductibleCategories: [...ofWork].filter((category) => !reimbursable.includes(category)),
  };
}

export function classifyCategory(
  category: ReceiptCategory,
  rules: ReimbursementRules,
): ExpenseClass {
  if (rules.reimbursableCategories.includes(category)) return 'reimbursable';
  if (rules.taxDeductibleCategories.includes(category)) return 'tax_deductible';
  return 'personal';
}

/** Nobody has said that the cost is private, and it is not deducted. */
export function isPersonalByRule({
  classification,
  classificationSetByUser,
}: Pick<Receipt, 'classification' | 'classificationSetByUser'>): boolean {
  return classification === 'personal' && !classificationSetByUser;
}
