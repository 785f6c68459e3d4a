/** The one source of the current time, of one-shot timers and of the phone's time zone. */
export interface Clock {
  now(): Date;
  /** Calls `run` once after the delay. The function it returns cancels that, at any time. */
  after(delayMs: number, run: () => void): () => void;
  timeZone(): string | undefined;
}

export const clock: Clock = {
  now: () => new Date(),
  after(delayMs, run) {
    const timer = setTimeout(run, delayMs);
    return () => clearTimeout(timer);
  },
  timeZone() {
    try {
      return new Intl.DateTimeFormat().resolvedOptions().timeZone || undefined;
    } catch {
      return undefined;
    }
  },
};

/** The current time in the one form of the app's own timestamps. */
export function nowIso(): string {
  return clock.now().toISOString();
}
