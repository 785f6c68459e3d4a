import { z } from 'zod';
import { IdSchema } from '../values/id';
import { storedObject } from '../values/stored-object';
import { ShiftTypeSchema } from './shift';

const inferredFieldSchema = <Value extends z.ZodType>(value: Value) =>
  storedObject({
    value,
    confidence: z.number().min(0).max(1),
    needsReview: z.boolean(),
    reason: z.string(),
  });

/** A value that detection inferred, with the reason the user reads. */
export type InferredField<Value> = {
  value: Value;
  confidence: number;
  needsReview: boolean;
  reason: string;
};

/** What detection inferred about an event; a field is absent when nothing was inferred for it. */
export const ShiftInferenceSchema = storedObject({
  type: inferredFieldSchema(ShiftTypeSchema).optional(),
  hospitalId: inferredFieldSchema(IdSchema).optional(),
  assignmentId: inferredFieldSchema(IdSchema).optional(),
  /** The event covers so many days that it looks like an assignment and not like a shift. */
  assignmentBlock: z.boolean().optional(),
});
export type ShiftInference = z.infer<typeof ShiftInferenceSchema>;

/** The inferred values that the user confirmed; each counts while the inference still says so. */
export const ConfirmedInferenceSchema = storedObject({
  type: ShiftTypeSchema.optional(),
  hospitalId: IdSchema.optional(),
  assignmentId: IdSchema.optional(),
});
export type ConfirmedInference = z.infer<typeof ConfirmedInferenceSchema>;
