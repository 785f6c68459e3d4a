import {
  INITIAL_HYDRATION_STATE,
  reduceHydration,
  type HydrationEvent,
  type HydrationState,
} from '@/domain/storage/hydration';
import { messageOf } from '@/domain/values/message-of';
import { classifyHydrationError } from './time-limits';

let held = INITIAL_HYDRATION_STATE;
const listeners = new Set<() => void>();

/** The same object until something changes, so that a screen can take it as a snapshot. */
export function hydrationState(): HydrationState {
  return held;
}

export function subscribeHydration(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

const MOST_PATIENCE = 4;

/**
 * How many times its usual limit a step of loading may take. What is only slow would fail at every
 * try, until the user is offered to go on without it: so each try has twice as long as the last.
 */
export function loadingPatience(): number {
  return Math.min(2 ** held.failures, MOST_PATIENCE);
}

export function recordHydration(event: HydrationEvent): void {
  const next = reduceHydration(held, event);
  if (next === held) return;
  held = next;
  for (const listener of listeners) listener();
}

/** Called at the start of every attempt to load; the function it gives, at the attempt's end. */
export function onRehydrateStorage(): (state?: unknown, error?: unknown) => void {
  recordHydration({ type: 'started' });
  return (state, error) => {
    if (state && !error) {
      recordHydration({ type: 'finished' });
      return;
    }
    recordHydration({
      type: 'failed',
      error: messageOf(error),
      errorClass: classifyHydrationError(error),
    });
  };
}
