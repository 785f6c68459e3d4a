import { z } from 'zod';
import { CentsSchema } from '../values/cents';
import { storedObject } from '../values/stored-object';
import { setAtField } from './setting-stamps';

const amount = CentsSchema.min(0);
const YearSchema = z.string().regex(/^\d{4}$/);

/** What the user did beside the own business in one year. Null is a figure that was taken back. */
const YearFiguresSchema = storedObject({
  /** What went to an employer's plan. */
  otherDeferralsCents: amount.nullable().optional(),
  w2SocialSecurityWagesCents: amount.nullable().optional(),
});

/** What the user tells about themselves to size their retirement contributions. */
export const retirementInputsSchema = storedObject({
  birthYear: z.int().nullable().optional(),
  figuresByYear: z.record(YearSchema, YearFiguresSchema).optional(),
  /** How the employee's share of a Solo 401(k) is taxed. */
  deferralType: z.enum(['pre_tax', 'roth']).optional(),
  /** The user's own figures for Schedule C, by year, in place of the computed ones. */
  netProfitOverrides: z.record(YearSchema, CentsSchema).optional(),
  marginalRatePercent: z.number().min(0).max(70).optional(),
  /** Absent means no. */
  remindDeadlines: z.boolean().optional(),
  ...setAtField,

  // From when there was one of each for all years. They hold until the year has its own.
  ageAtYearEnd: z.int().min(0).max(120).optional(),
  otherDeferralsCents: amount.optional(),
  w2SocialSecurityWagesCents: amount.optional(),
});
export type RetirementInputs = z.infer<typeof retirementInputsSchema>;
