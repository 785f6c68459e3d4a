import type { Assignment } from '../../records/assignment';
import type { Hospital } from '../../records/hospital';
import type { Receipt } from '../../records/receipt';
import {
  ReceiptCategorySchema,
  type ReceiptCategory,
  type ReimbursementRules,
} from '../../records/receipt-category';
import { rememberedByText } from '../../values/remembered';

/** Whether receipts of a category are mostly for one shift, or for the work as a whole. */
const SPENT_FOR: Readonly<Record<ReceiptCategory, 'shift' | 'work'>> = {
  meals: 'shift',
  lodging: 'shift',
  airfare: 'shift',
  ground: 'shift',
  rental_car: 'shift',
  fuel: 'shift',
  parking: 'shift',
  licensing: 'work',
  supplies: 'work',
  other: 'work',
};

/** Only these costs come back every month or year: those of shifts may seem to. */
export const SHIFTLESS = ReceiptCategorySchema.options.filter(
  (category) => SPENT_FOR[category] === 'work',
);

/** The categories that somebody pays back. */
export type PaidBack = ReadonlySet<string>;

/** The same set for the same categories: lists of thousands are made anew when it is another. */
const paidBackOf = rememberedByText((names): PaidBack => new Set(names.split(' ')));

/** Whoever may have rules of their own, and those of the user. */
export type RuleOwners = {
  readonly assignments: readonly Pick<Assignment, 'rules'>[];
  readonly hospitals: readonly Pick<Hospital, 'rules'>[];
  readonly globalRules: ReimbursementRules;
};

export function paidBackCategories({ assignments, hospitals, globalRules }: RuleOwners): PaidBack {
  const all = [globalRules, ...[...assignments, ...hospitals].flatMap(({ rules }) => rules ?? [])];
  const paid = ReceiptCategorySchema.options.filter((category) =>
    all.some(({ reimbursableCategories }) => reimbursableCategories.includes(category)),
  );
  return paidBackOf(paid.join(' '));
}

export type ClassedReceipt = Pick<
  Receipt,
  'category' | 'classification' | 'classificationSetByUser'
>;

/** Whether some shift may bring the money back. A class that the user chose stays at every shift. */
export function mayBePaidBack(
  { category, classification, classificationSetByUser }: ClassedReceipt,
  paidBack: PaidBack,
): boolean {
  if (classification === 'reimbursable') return true;
  return !classificationSetByUser && paidBack.has(category);
}

/**
 * Whether the receipt is for a shift that the user should name. The fee for a licence is for none,
 * unless it may be paid back there.
 */
export function needsShift(receipt: ClassedReceipt, paidBack: PaidBack): boolean {
  return !SHIFTLESS.includes(receipt.category) || mayBePaidBack(receipt, paidBack);
}
