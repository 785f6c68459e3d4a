import { z } from 'zod';
import type { MerchantRule } from '@/domain/records/merchant-rule';
import { ExpenseClassSchema, ReceiptCategorySchema } from '@/domain/records/receipt-category';
import { requiredValue } from '@/ui/forms/schema-fields';

export const merchantRuleFormSchema = z.object({
  category: requiredValue(ReceiptCategorySchema, 'category'),
  // Null, since the form library shows an undefined value as the one it began with.
  classification: ExpenseClassSchema.nullable().transform((chosen) => chosen ?? undefined),
});

export function merchantRuleFormDefaults(
  rule: MerchantRule,
): z.input<typeof merchantRuleFormSchema> {
  return { category: rule.category, classification: rule.classification ?? null };
}
