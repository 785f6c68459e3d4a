import type { HydrationErrorClass } from '@/domain/storage/hydration';
import { messageOf } from '@/domain/values/message-of';
import { err, ok, type Result } from '@/domain/values/result';
import type { Clock } from '@/platform/clock';

/** Why a storage step gave no value: it took too long, or it failed. */
export type StepFailure =
  | { readonly kind: 'timeout'; readonly step: string; readonly ms: number }
  | { readonly kind: 'error'; readonly step: string; readonly message: string };

export function describeStepFailure(failure: StepFailure): string {
  return failure.kind === 'timeout'
    ? `${failure.step} timed out after ${failure.ms} ms`
    : `${failure.step} failed: ${failure.message}`;
}

export class HydrationStepError extends Error {
  override readonly name = 'HydrationStepError';

  constructor(readonly failure: StepFailure) {
    super(describeStepFailure(failure));
  }
}

/** A step that timed out says nothing about the data: it may only be a slow phone. */
export function isStepTimeout(error: unknown): boolean {
  return error instanceof HydrationStepError && error.failure.kind === 'timeout';
}

export function classifyHydrationError(error: unknown): HydrationErrorClass {
  return isStepTimeout(error) ? 'timeout' : 'error';
}

/** Never rejects. A step that runs over its limit goes on, and what comes of it is ignored. */
export function settleWithin<T>(
  run: () => Promise<T>,
  ms: number,
  clock: Clock,
  step: string,
): Promise<Result<T, StepFailure>> {
  return new Promise((resolve) => {
    const cancel = clock.after(ms, () => resolve(err({ kind: 'timeout', step, ms })));
    const settle = (result: Result<T, StepFailure>) => {
      cancel();
      resolve(result);
    };
    // The async function also turns a step that throws at once into one that fails.
    (async () => run())().then(
      (value) => settle(ok(value)),
      (error: unknown) => settle(err({ kind: 'error', step, message: messageOf(error) })),
    );
  });
}

export async function withTimeout<T>(
  run: () => Promise<T>,
  ms: number,
  clock: Clock,
  step: string,
): Promise<T> {
  const result = await settleWithin(run, ms, clock, step);
  if (!result.ok) throw new HydrationStepError(result.error);
  return result.value;
}

/** The answer itself, or its own error; rejects with `late` when none has come in time. */
export async function inTime<T>(
  answer: Promise<T>,
  ms: number,
  clock: Clock,
  late: Error,
): Promise<T> {
  let cancel = () => {};
  const limit = new Promise<never>((_resolve, reject) => {
    cancel = clock.after(ms, () => reject(late));
  });
  return Promise.race([answer, limit]).finally(() => cancel());
}
