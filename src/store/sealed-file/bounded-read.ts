import { DEFAULT_HYDRATION_POLICY } from '@/domain/storage/hydration';
import { clock } from '@/platform/clock';
import { loadingPatience } from '../hydration';
import { reportStoreError } from '../report-store-error';
import { isStepTimeout, withTimeout } from '../time-limits';

/** "read file" for "read velno-state file": reports name the kind of step, not the thing. */
function stepKind(step: string): string {
  const words = step.split(' ');
  return words.length > 2 ? `${words.at(0)} ${words.at(-1)}` : step;
}

/** A read of a file or a secure item that fails when it takes too long. */
export async function boundedRead<T>(step: string, read: () => Promise<T>): Promise<T> {
  const limit = DEFAULT_HYDRATION_POLICY.stepTimeoutMs * loadingPatience();
  try {
    return await withTimeout(read, limit, clock, step);
  } catch (error) {
    if (isStepTimeout(error)) {
      reportStoreError(error, {
        area: 'hydration',
        level: 'warning',
        detail: { event: 'stepTimeout', step: stepKind(step) },
      });
    }
    throw error;
  }
}
