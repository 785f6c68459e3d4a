import { z } from 'zod';
import { CentsSchema } from '../values/cents';
import { DateKeySchema } from '../values/date-key';
import { FilledTextSchema } from '../values/filled-text';
import { IdSchema } from '../values/id';
import { AttachmentSchema } from './attachment';
import { TrackedSchema } from './tracked';

/** The topics that state boards ask for, in display order. */
export const CME_TOPICS = [
  'controlled_substances',
  'pain_management',
  'end_of_life',
  'implicit_bias',
  'health_equity',
  'ethics',
  'medical_errors',
  'patient_safety',
  'domestic_violence',
  'human_trafficking',
  'child_abuse',
  'infection_control',
  'suicide_prevention',
  'hiv_aids',
  'cultural_competency',
  'forensic_evidence',
  'sbirt',
  'bioterrorism',
  'dementia',
  'substance_use_disorder',
] as const;
export const CmeTopicSchema = z.enum(CME_TOPICS);
export type CmeTopic = z.infer<typeof CmeTopicSchema>;

export const CME_CATEGORIES = [
  'ama_pra_1',
  'ama_pra_2',
  'aoa_1a',
  'aoa_1b',
  'aoa_2',
  'other',
] as const;
export const CmeCategorySchema = z.enum(CME_CATEGORIES);
export type CmeCategory = z.infer<typeof CmeCategorySchema>;

const CmeActivityFieldsSchema = z.object({
  title: FilledTextSchema,
  provider: FilledTextSchema.optional(),
  /** The day on which the credit was earned. */
  completedOn: DateKeySchema,
  /** Credit hours. */
  credits: z.number().positive().max(500),
  category: CmeCategorySchema,
  topics: z.array(CmeTopicSchema),
  feeCents: CentsSchema.nonnegative().optional(),
  /** The receipt made for the fee. */
  receiptId: IdSchema.optional(),
  certificate: AttachmentSchema.optional(),
  notes: FilledTextSchema.optional(),
});

/** A course, conference or review for which the physician earned education credit. */
export const CmeActivitySchema = TrackedSchema.extend(CmeActivityFieldsSchema.shape);
export type CmeActivity = z.infer<typeof CmeActivitySchema>;

/** An activity as the user enters it; without an id it is a new one. */
export const CmeActivityInputSchema = z.object({
  id: IdSchema.optional(),
  ...CmeActivityFieldsSchema.shape,
});
export type CmeActivityInput = z.infer<typeof CmeActivityInputSchema>;
