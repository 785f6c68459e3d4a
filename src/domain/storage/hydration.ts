import { z } from 'zod';

export const DEFAULT_HYDRATION_POLICY = {
  stepTimeoutMs: 10_000,
  readTimeoutMs: 20_000,
  escapeAfterFailures: 3,
};

const wholeNumber = (least: number, most: number) => z.int().min(least).max(most);

/** How long the stored data may take to load, and when the app offers a way out. */
export const HydrationPolicySchema = z.strictObject({
  /** One storage step: a file read, a secure item read. */
  stepTimeoutMs: wholeNumber(1_000, 120_000).default(DEFAULT_HYDRATION_POLICY.stepTimeoutMs),
  /** The whole read of the store's text. */
  readTimeoutMs: wholeNumber(1_000, 300_000).default(DEFAULT_HYDRATION_POLICY.readTimeoutMs),
  /** Failed loads after which the launch screen offers an export and a fresh start. */
  escapeAfterFailures: wholeNumber(1, 20).default(DEFAULT_HYDRATION_POLICY.escapeAfterFailures),
});
export type HydrationPolicy = z.infer<typeof HydrationPolicySchema>;

export const HydrationErrorClassSchema = z.enum(['timeout', 'error']);
export type HydrationErrorClass = z.infer<typeof HydrationErrorClassSchema>;

export const HydrationStatusSchema = z.enum(['loading', 'ready', 'failed']);
export type HydrationStatus = z.infer<typeof HydrationStatusSchema>;

/** How far the app has come in loading what is stored. */
export const HydrationStateSchema = z.object({
  status: HydrationStatusSchema,
  /** Whether writes reach the store file: not before stored data was merged into the state. */
  writable: z.boolean(),
  attempts: z.int().min(0),
  failures: z.int().min(0),
  error: z.string().optional(),
  errorClass: HydrationErrorClassSchema.optional(),
});
export type HydrationState = Readonly<z.infer<typeof HydrationStateSchema>>;

export const INITIAL_HYDRATION_STATE: HydrationState = {
  status: 'loading',
  writable: false,
  attempts: 0,
  failures: 0,
};

export type HydrationEvent =
  | { readonly type: 'started' }
  | { readonly type: 'merged' }
  | { readonly type: 'finished' }
  | { readonly type: 'failed'; readonly error: string; readonly errorClass: HydrationErrorClass };

/** Gives the very same state when the event changes nothing. "ready" is final. */
export function reduceHydration(state: HydrationState, event: HydrationEvent): HydrationState {
  if (event.type === 'merged') return state.writable ? state : { ...state, writable: true };
  if (state.status === 'ready') return state;

  const { writable, attempts, failures } = state;
  switch (event.type) {
    case 'started':
      return { ...state, status: 'loading', attempts: attempts + 1 };
    case 'finished':
      return { status: 'ready', writable, attempts, failures };
    case 'failed':
      return {
        status: 'failed',
        writable,
        attempts,
        failures: failures + 1,
        error: event.error,
        errorClass: event.errorClass,
      };
  }
}

/** Whether the launch screen offers to export the data and to start fresh. */
export function hydrationEscapeOffered(
  state: HydrationState,
  policy: HydrationPolicy = DEFAULT_HYDRATION_POLICY,
): boolean {
  return state.status === 'failed' && state.failures >= policy.escapeAfterFailures;
}
