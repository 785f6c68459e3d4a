import { z } from 'zod';
import { storedObject } from '../values/stored-object';

export const DETECTION_LEARNING_VERSION = 1;

/** What detection learned from the user, as changes to the weights it started with. */
export const DetectionLearningSchema = storedObject({
  version: z.literal(DETECTION_LEARNING_VERSION),
  bias: z.number(),
  weights: z.record(z.string(), z.number()),
  steps: z.int().min(0),
});
export type DetectionLearning = z.infer<typeof DetectionLearningSchema>;

export const EMPTY_DETECTION_LEARNING: DetectionLearning = {
  version: DETECTION_LEARNING_VERSION,
  bias: 0,
  weights: {},
  steps: 0,
};
