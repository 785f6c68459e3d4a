/** What the app shows while its stored data loads: nothing, a way out, or its screens. */
export type LaunchPhase = 'splash' | 'stalled' | 'ready';

/** How long a load may take before the user is told about it. */
export const LAUNCH_SPLASH_TIMEOUT_MS = 4_000;

type Launch = {
  readonly hydrated: boolean;
  readonly failed?: boolean;
  readonly elapsedMs: number;
  readonly timeoutMs?: number;
};

export function launchPhase({
  hydrated,
  failed = false,
  elapsedMs,
  timeoutMs = LAUNCH_SPLASH_TIMEOUT_MS,
}: Launch): LaunchPhase {
  if (hydrated) return 'ready';
  return failed || elapsedMs >= timeoutMs ? 'stalled' : 'splash';
}

export function shouldHideSplash(launch: Launch): boolean {
  return launchPhase(launch) !== 'splash';
}
