import type { Correction } from '@/domain/calendar/detection/corrections';
import { learnAll } from '@/domain/calendar/detection/learning';
import { detectionContextOf } from '../../detection-context';
import { minting } from '../../edits/records';
import type { StoreState } from '../../state';

/**
 * What the user's decisions teach detection, to store together with them. `state` is the one in
 * which the user decided: the decision itself must not colour the lesson.
 */
export function lessons(
  state: StoreState,
  corrections: readonly Correction[],
): Partial<Pick<StoreState, 'detectionLearning' | 'extractionRules'>> {
  if (corrections.length === 0) return {};
  const { learning, rules } = learnAll(
    { learning: state.detectionLearning, rules: state.extractionRules },
    corrections,
    detectionContextOf(state),
    minting(),
  );
  return { detectionLearning: learning, extractionRules: rules };
}
