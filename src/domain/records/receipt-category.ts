import { z } from 'zod';
import { storedObject } from '../values/stored-object';

/** What a receipt was spent on. Pickers keep this order, and rankings break ties by it. */
export const ReceiptCategorySchema = z.enum([
  'meals',
  'lodging',
  'airfare',
  'ground',
  'rental_car',
  'fuel',
  'parking',
  'licensing',
  'supplies',
  'other',
]);
export type ReceiptCategory = z.infer<typeof ReceiptCategorySchema>;

export const EXPENSE_CATEGORY_LABELS: Readonly<Record<ReceiptCategory, string>> = {
  meals: 'Meals',
  lodging: 'Lodging',
  airfare: 'Airfare',
  ground: 'Rideshare / Taxi',
  rental_car: 'Rental car',
  fuel: 'Fuel',
  parking: 'Parking',
  licensing: 'Licensing',
  supplies: 'Supplies',
  other: 'Other',
};

/** How a receipt counts: paid back by agency or hospital, neither, or deducted by the user. */
export const ExpenseClassSchema = z.enum(['reimbursable', 'personal', 'tax_deductible']);
export type ExpenseClass = z.infer<typeof ExpenseClassSchema>;

/** How receipts count by category. One in neither list is personal, one in both reimbursable. */
export const ReimbursementRulesSchema = storedObject({
  reimbursableCategories: z.array(ReceiptCategorySchema),
  taxDeductibleCategories: z.array(ReceiptCategorySchema),
});
export type ReimbursementRules = z.infer<typeof ReimbursementRulesSchema>;
