import { z } from 'zod';
import { addMonths } from '../dates/weeks-and-months';
import { UsStateSchema } from '../places/us-states';
import { CmeTopicSchema } from '../records/cme-activity';
import { DEFAULT_LICENSE_TYPE, LicenseTypeSchema } from '../records/credential';
import { DateKeySchema, type DateKey } from '../values/date-key';
import { FilledTextSchema } from '../values/filled-text';

// What a board asks of who renews a licence. An hour count of null is one that nobody knows for
// sure: the user has to ask the board. Zero hours are a requirement that everybody meets.

/** Something of the kind is asked for, but no number of hours. */
export const CME_HOURS_NONE_SET = 'none_set';

export const CmeHoursSchema = z.number().positive().or(z.literal(CME_HOURS_NONE_SET)).nullable();
export type CmeHours = z.infer<typeof CmeHoursSchema>;

export const CmeMinimumHoursSchema = z
  .number()
  .nonnegative()
  .or(z.literal(CME_HOURS_NONE_SET))
  .nullable();
export type CmeMinimumHours = z.infer<typeof CmeMinimumHoursSchema>;

/** Which activities count: those of the renewal cycle, of any time, or of the last years of it. */
export const CmeRecurrenceSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('cycle') }),
  z.object({ kind: z.literal('once') }),
  z.object({ kind: z.literal('years'), years: z.int().min(1) }),
]);
export type CmeRecurrence = z.infer<typeof CmeRecurrenceSchema>;

/** Hours on one topic. */
export const CmeMandateSchema = z.object({
  topic: CmeTopicSchema,
  hours: CmeHoursSchema,
  recurrence: CmeRecurrenceSchema,
  note: FilledTextSchema.optional(),
});
export type CmeMandate = z.infer<typeof CmeMandateSchema>;

const SourceFieldsSchema = z.object({
  /** The official page, once somebody has opened it. */
  sourceUrl: z.url().optional(),
  mandates: z.array(CmeMandateSchema),
  notes: z.array(FilledTextSchema),
  /** Somebody has held the rule against its source, on that day. */
  verified: z.boolean(),
  verifiedAt: DateKeySchema.optional(),
});

/** What a state asks of the holders of one or both types of licence. */
export const StateCmeRuleSchema = SourceFieldsSchema.extend({
  state: UsStateSchema,
  licenseTypes: z.array(LicenseTypeSchema).min(1).default([DEFAULT_LICENSE_TYPE]),
  board: FilledTextSchema,
  cycleYears: z.int().min(1).nullable(),
  /** Where the licence renews more often than that, so that its hours aren't due each time. */
  renewalYears: z.int().min(1).optional(),
  hours: z.number().nonnegative().nullable(),
  category1Hours: CmeMinimumHoursSchema,
});
export type StateCmeRule = z.infer<typeof StateCmeRuleSchema>;

/** What a federal registration asks of its holders, beside the state's rule. */
export const FederalCmeRuleSchema = SourceFieldsSchema.extend({
  credential: z.literal('dea'),
  authority: FilledTextSchema,
});
export type FederalCmeRule = z.infer<typeof FederalCmeRuleSchema>;

export type CmeHoursRequirement =
  | { readonly kind: 'hours'; readonly hours: number }
  | { readonly kind: 'none_set' }
  | { readonly kind: 'unconfirmed' };

export function cmeHoursStatus(hours: CmeMinimumHours): CmeHoursRequirement {
  if (hours === null) return { kind: 'unconfirmed' };
  return hours === CME_HOURS_NONE_SET ? { kind: 'none_set' } : { kind: 'hours', hours };
}

/** Boards change their rules: one that was checked longer ago may no longer hold. */
export const CME_RULE_STALE_MONTHS = 12;

export function isCmeRuleStale(
  { verifiedAt }: Pick<StateCmeRule, 'verifiedAt'>,
  today: DateKey,
): boolean {
  if (!verifiedAt) return true;
  const month = addMonths(verifiedAt, CME_RULE_STALE_MONTHS).slice(0, 7);
  // Compared as texts: it need not be a date, as a year after February 29 isn't.
  return today > `${month}${verifiedAt.slice(7)}`;
}
