import {
  DEFAULT_HYDRATION_POLICY,
  INITIAL_HYDRATION_STATE,
  reduceHydration,
  type HydrationEvent,
  type HydrationState,
} from '@/domain';
import { clock } from '@/platform/clock';
import { reportStoreError } from './report-store-error';
import { classifyHydrationError, messageOf, withTimeout } from './time-limits';

/**
 * A text to save, or the way to make it. Saves wait for a quiet moment and only the last one is
 * written, so a text that is dear to make is better made then.
 */
export type SavedText = string | (() => string | Promise<string>);

/** Where the store keeps its text. */
export interface TextStorage {
  /** Null when nothing is stored; rejects when it can't be read now. */
  getItem(name: string): Promise<string | null>;
  setItem(name: string, text: SavedText): void;
  removeItem(name: string): Promise<void>;
}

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

let stallReported = false;

function reportHeldWrite(): void {
  const { status, attempts, errorClass } = held;
  if (status !== 'failed' || stallReported) return;
  stallReported = true;
  reportStoreError(new Error('Writes held after a failed read'), {
    area: 'hydration',
    level: 'warning',
    detail: { event: 'writeGateStall', attempts, errorClass },
  });
}

/**
 * Lets no write through until stored data was merged into the state: before that, the state holds
 * defaults, and writing them would replace what the user has stored. Such writes are dropped, not
 * queued; the next one that passes carries the whole state.
 */
export function gatedStorage(storage: TextStorage): TextStorage {
  return {
    getItem: (name) =>
      withTimeout(
        () => storage.getItem(name),
        DEFAULT_HYDRATION_POLICY.readTimeoutMs,
        clock,
        `read ${name}`,
      ),
    setItem(name, text) {
      if (held.writable) storage.setItem(name, text);
      else reportHeldWrite();
    },
    removeItem: (name) => storage.removeItem(name),
  };
}
