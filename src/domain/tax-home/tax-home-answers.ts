/*
 * Defines the questions about a tax home and their yes-or-no answers as zod schemas with inferred
 * types; a question not yet answered is simply absent from the record.
 */
import { z } from 'zod';

export const taxHomeQuestionIdSchema = z.enum([
  'works_near_home',
  'duplicate_expenses',
  'kept_home_ties',
  'pays_fair_share',
  'returns_home',
]);
export type TaxHomeQuestionId = z.infer<typeof taxHomeQuestionIdSchema>;

export const taxHomeAnswerSchema = z.enum(['yes', 'no']);
export type TaxHomeAnswer = z.infer<typeof taxHomeAnswerSchema>;

/** The answers so far. */
export const taxHomeAnswersSchema = z.partialRecord(taxHomeQuestionIdSchema, taxHomeAnswerSchema);
export type TaxHomeAnswers = z.infer<typeof taxHomeAnswersSchema>;
