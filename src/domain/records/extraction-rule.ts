import { z } from 'zod';
import { IdSchema } from '../values/id';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';
import { ShiftTypeSchema } from './shift';

/** What a learned rule goes by: one event, its recurring series, or every event titled alike. */
export const ExtractionRuleMatchKindSchema = z.enum(['event', 'series', 'titleKey']);
export type ExtractionRuleMatchKind = z.infer<typeof ExtractionRuleMatchKindSchema>;

/** Which events a learned rule matches. */
export const ExtractionRuleMatchSchema = storedObject({
  kind: ExtractionRuleMatchKindSchema,
  value: z.string().min(1),
});
export type ExtractionRuleMatch = z.infer<typeof ExtractionRuleMatchSchema>;

/** What a learned rule decides about the events it matches. */
export const ExtractionRuleEffectSchema = storedObject({
  isShift: z.boolean().optional(),
  type: ShiftTypeSchema.optional(),
  hospitalId: IdSchema.optional(),
  assignmentId: IdSchema.optional(),
});
export type ExtractionRuleEffect = z.infer<typeof ExtractionRuleEffectSchema>;

/** A rule learned from the user's decisions; there is one for each kind and value it matches. */
export const ExtractionRuleSchema = storedObject({
  id: IdSchema,
  match: ExtractionRuleMatchSchema,
  effect: ExtractionRuleEffectSchema,
  /** How many decisions taught it; absent counts as 1. */
  hits: z.int().min(0).optional(),
  title: z.string().optional(),
  createdAt: TimestampSchema,
  updatedAt: TimestampSchema,
});
export type ExtractionRule = z.infer<typeof ExtractionRuleSchema>;
