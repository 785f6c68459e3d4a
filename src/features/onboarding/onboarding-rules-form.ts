import { z } from 'zod';
import { ReceiptCategorySchema, type ReceiptCategory } from '@/domain/records/receipt-category';

/** What the first steps ask about the user's shifts and expenses. */
export const onboardingRulesFormSchema = z.object({
  /** Words in the titles of shifts. */
  keywords: z.array(z.string()),
  /** The shortest shift. */
  minHours: z.string(),
  hospitals: z.array(z.string()),
  /** What these hospitals pay back. */
  reimbursed: z.array(ReceiptCategorySchema),
});
export type OnboardingRulesForm = z.infer<typeof onboardingRulesFormSchema>;

export function onboardingRulesFormDefaults(
  minHours: number,
  reimbursed: readonly ReceiptCategory[],
): OnboardingRulesForm {
  return { keywords: [], minHours: String(minHours), hospitals: [], reimbursed: [...reimbursed] };
}

/** The whole hours a text begins with. */
export function hoursFromText(text: string, fallback: number): number {
  const hours = Number.parseInt(text, 10);
  return Number.isNaN(hours) ? fallback : hours;
}
