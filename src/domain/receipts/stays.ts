import type { ReceiptCategory } from '../records/receipt-category';

const STAYS: readonly (ReceiptCategory | null | undefined)[] = ['lodging', 'rental_car'];

/** Whether one bill pays for many days, and is dated on any of them. */
export function isStay({ category }: { category?: ReceiptCategory | null | undefined }): boolean {
  return STAYS.includes(category);
}
