import { z } from 'zod';
import { CentsSchema } from '../values/cents';
import { DateKeySchema } from '../values/date-key';
import { storedObject } from '../values/stored-object';

/** What a pay rate is paid per; a "day" is each started 24 hours of a shift. */
export const PayUnitSchema = z.enum(['hour', 'shift', 'day']);
export type PayUnit = z.infer<typeof PayUnitSchema>;

const payFields = {
  /** 0 means no rate of its own. */
  rateCents: CentsSchema,
  unit: PayUnitSchema,
  /** Per hour of approved on-call time. */
  callRateCents: CentsSchema.optional(),
};

/** What the work before a day is paid, whatever is paid since. */
export const EarlierRateSchema = storedObject({ before: DateKeySchema, ...payFields });
export type EarlierRate = z.infer<typeof EarlierRateSchema>;

/** The days from sending an invoice to its due date. */
const netDays = z.number().optional();

/** What an assignment pays; where it says nothing, the hospital's default pay holds. */
export const PayTermsSchema = storedObject({
  ...payFields,
  /** In order of their days; from the last one on, the present rate holds. */
  earlier: z.array(EarlierRateSchema).optional(),
  /** The agency, hospital or group that pays. */
  payer: z.string().optional(),
  netDays,
  /** The payer reports this income on a 1099-NEC form. */
  issues1099: z.boolean().optional(),
});
export type PayTerms = z.infer<typeof PayTermsSchema>;

/** What assignments at a hospital pay unless they say otherwise. */
export const DefaultPayTermsSchema = storedObject({ ...payFields, netDays });
export type DefaultPayTerms = z.infer<typeof DefaultPayTermsSchema>;
