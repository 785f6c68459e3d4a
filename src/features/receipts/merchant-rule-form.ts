/*
 * Describes a merchant rule's editable part: a required category and a classification checked just
 * as the record's schema does, with defaults copied straight from the rule.
 */
import { z } from 'zod';
import { MerchantRuleSchema, type MerchantRule } from '@/domain/records/merchant-rule';
import { requiredValue } from '@/ui/forms/schema-fields';

const { category, classification } = MerchantRuleSchema.shape;

export const merchantRuleFormSchema = z.object({
  category: requiredValue(category, 'category'),
  classification,
});

export function merchantRuleFormDefaults(
  rule: MerchantRule,
): z.input<typeof merchantRuleFormSchema> {
  return { category: rule.category, classification: rule.classification };
}
