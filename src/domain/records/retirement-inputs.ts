import { z } from 'zod';
import { CentsSchema } from '../values/cents';
import { storedObject } from '../values/stored-object';

/** What the user tells about themselves to size their retirement contributions. */
export const retirementInputsSchema = storedObject({
  ageAtYearEnd: z.int().min(0).max(120).optional(),
  /** What went to an employer's plan this year. */
  otherDeferralsCents: CentsSchema.min(0).optional(),
  /** How the employee's share of a Solo 401(k) is taxed. */
  deferralType: z.enum(['pre_tax', 'roth']).optional(),
  w2SocialSecurityWagesCents: CentsSchema.min(0).optional(),
  /** The user's own figures for Schedule C, by year, in place of the computed ones. */
  netProfitOverrides: z.record(z.string().regex(/^\d{4}$/), CentsSchema).optional(),
  marginalRatePercent: z.number().min(0).max(70).optional(),
  /** Absent means no. */
  remindDeadlines: z.boolean().optional(),
});
export type RetirementInputs = z.infer<typeof retirementInputsSchema>;
