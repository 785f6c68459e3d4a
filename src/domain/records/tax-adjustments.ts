import { z } from 'zod';
import { CentsSchema } from '../values/cents';
import { storedObject } from '../values/stored-object';

/** Whom a health savings account's insurance covers. */
export const HsaCoverageSchema = z.enum(['self_only', 'family']);
export type HsaCoverage = z.infer<typeof HsaCoverageSchema>;

const amount = CentsSchema.min(0).optional();
const months = z.int().min(0).max(12).optional();

/** What the user enters for one year's adjustments to income. */
export const TaxAdjustmentInputsSchema = storedObject({
  seHealthPremiumsCents: amount,
  /** Months in which the user could have joined an employer's subsidized health plan. */
  employerPlanEligibleMonths: months,
  retirementContributionsCents: amount,
  hsaCoverage: HsaCoverageSchema.optional(),
  hsaContributionsCents: amount,
  hsaEmployerContributionsCents: amount,
  hsaEligibleMonths: months,
  /** The extra contribution allowed from age 55. */
  hsaCatchUp: z.boolean().optional(),
});
export type TaxAdjustmentInputs = z.infer<typeof TaxAdjustmentInputsSchema>;

/** The adjustments of every year, by year as four digits. */
export const TaxAdjustmentsByYearSchema = z.record(
  z.string().regex(/^\d{4}$/),
  TaxAdjustmentInputsSchema,
);
export type TaxAdjustmentsByYear = z.infer<typeof TaxAdjustmentsByYearSchema>;
