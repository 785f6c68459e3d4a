import { z } from 'zod';
import { HsaCoverageSchema, type TaxAdjustmentsByYear } from '@/domain/records/tax-adjustments';
import { CentsSchema } from '@/domain/values/cents';
import { isSame } from '@/domain/values/is-same';
import { presentFields } from '@/domain/values/present-fields';
import { parsedText } from '@/ui/forms/schema-fields';

const amount = CentsSchema.min(0, 'Enter an amount of 0 or more.')
  .nullable()
  .transform((cents) => cents ?? undefined);

const months = parsedText(
  (text) => (/^\d+$/.test(text) && Number(text) <= 12 ? Number(text) : undefined),
  'Enter 0 to 12 months.',
);

/** One year's adjustments to income. */
export const taxAdjustmentsFormSchema = z.object({
  seHealthPremiumsCents: amount,
  employerPlanEligibleMonths: months,
  retirementContributionsCents: amount,
  hsaCoverage: HsaCoverageSchema,
  hsaContributionsCents: amount,
  hsaEmployerContributionsCents: amount,
  hsaEligibleMonths: months,
  hsaCatchUp: z.boolean(),
});
export type TaxAdjustmentsForm = z.input<typeof taxAdjustmentsFormSchema>;

export function taxAdjustmentsFormDefaults(
  byYear: TaxAdjustmentsByYear | undefined,
  year: number,
): TaxAdjustmentsForm {
  const stored = byYear?.[year];
  return {
    seHealthPremiumsCents: stored?.seHealthPremiumsCents ?? null,
    employerPlanEligibleMonths: String(stored?.employerPlanEligibleMonths ?? ''),
    retirementContributionsCents: stored?.retirementContributionsCents ?? null,
    hsaCoverage: stored?.hsaCoverage ?? 'self_only',
    hsaContributionsCents: stored?.hsaContributionsCents ?? null,
    hsaEmployerContributionsCents: stored?.hsaEmployerContributionsCents ?? null,
    hsaEligibleMonths: String(stored?.hsaEligibleMonths ?? ''),
    hsaCatchUp: stored?.hsaCatchUp ?? false,
  };
}

/**
 * The adjustments with what was changed in the form of a year; a year without any figure goes. What
 * changes nothing gives back what it got: a new record would count as an edit, and outdo a real one
 * from another phone.
 */
export function withTaxAdjustmentsForm(
  byYear: TaxAdjustmentsByYear | undefined,
  year: number,
  changes: Partial<z.output<typeof taxAdjustmentsFormSchema>>,
): TaxAdjustmentsByYear | undefined {
  const stored = taxAdjustmentsFormSchema.parse(taxAdjustmentsFormDefaults(byYear, year));
  const form = { ...stored, ...changes };
  if (isSame(stored, form)) return byYear;

  const { [year]: earlier, ...others } = byYear ?? {};
  const { hsaCoverage, hsaCatchUp, ...figures } = form;
  const hasFigures = Object.values(figures).some((figure) => figure !== undefined);
  if (!hasFigures && hsaCoverage === 'self_only' && !hsaCatchUp) return others;
  // What only a newer version of the app knows stays.
  return { ...others, [year]: presentFields({ ...earlier, ...form }) };
}
