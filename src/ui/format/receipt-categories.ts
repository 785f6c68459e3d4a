/*
 * Gives each receipt category a label and an icon, so that chips can be drawn from the category
 * alone. The order comes from the schema and the wording from the domain's labels; only the icons
 * are chosen here.
 */
import {
  EXPENSE_CATEGORY_LABELS,
  ReceiptCategorySchema,
  type ReceiptCategory,
} from '@/domain/records/receipt-category';
import type { IconName } from '../theme/icon-name';

export type CategoryMeta = { readonly label: string; readonly icon: IconName };

/** In the order in which pickers list them. */
export const CATEGORIES: readonly ReceiptCategory[] = ReceiptCategorySchema.options;

const of = (category: ReceiptCategory, icon: IconName): CategoryMeta => ({
  label: EXPENSE_CATEGORY_LABELS[category],
  icon,
});

/**
 * The `Record` type makes the compiler reject a category without an entry. It does not compare a
 * key with the argument of `of`, so the two must be kept the same by hand.
 */
export const CATEGORY_META: Readonly<Record<ReceiptCategory, CategoryMeta>> = {
  meals: of('meals', 'restaurant-outline'),
  lodging: of('lodging', 'bed-outline'),
  airfare: of('airfare', 'airplane-outline'),
  ground: of('ground', 'car-outline'),
  rental_car: of('rental_car', 'key-outline'),
  fuel: of('fuel', 'speedometer-outline'),
  parking: of('parking', 'business-outline'),
  licensing: of('licensing', 'ribbon-outline'),
  supplies: of('supplies', 'medkit-outline'),
  other: of('other', 'ellipsis-horizontal-circle-outline'),
};
