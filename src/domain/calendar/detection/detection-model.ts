import { z } from 'zod';
import { CALENDAR_POLICY, type DetectionPolicy } from '../policy';
import { DETECTION_FEATURE, durationBucket } from './event-features';

export const DETECTION_MODEL_VERSION = 1;

/** How much each feature speaks for or against a shift. */
export const DetectionModelSchema = z.object({
  version: z.literal(DETECTION_MODEL_VERSION),
  bias: z.number(),
  /** By feature id; a feature without an entry weighs 0. */
  weights: z.record(z.string(), z.number()),
  /** A probability at or above it makes a candidate. */
  threshold: z.number().min(0).max(1),
  training: z.object({ l2: z.number().min(0), learningRate: z.number().positive() }),
});
export type DetectionModel = z.infer<typeof DetectionModelSchema>;

/** What the detector believes before it has learned anything from the user. */
export function priorDetectionModel(
  detection: DetectionPolicy = CALENDAR_POLICY.detection,
): DetectionModel {
  const { scale, ruleThreshold, weights } = detection.prior;
  return {
    version: DETECTION_MODEL_VERSION,
    bias: -scale * ruleThreshold,
    weights: {
      [DETECTION_FEATURE.includeKeyword]: scale * weights.includeKeyword,
      [DETECTION_FEATURE.placeMatch]: scale * weights.placeMatch,
      [DETECTION_FEATURE.durationFits]: scale * weights.durationFits,
      [`dur:${durationBucket(12)}`]: scale * weights.twelveHours,
      [DETECTION_FEATURE.scheduleFeed]: scale * weights.scheduleFeed,
    },
    threshold: detection.candidateThreshold,
    training: { ...detection.training },
  };
}

export const PRIOR_DETECTION_MODEL = priorDetectionModel();

export function sigmoid(x: number): number {
  return 1 / (1 + Math.exp(-x));
}
