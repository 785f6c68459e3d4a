import { useEffect, useState, useSyncExternalStore } from 'react';
import { LAUNCH_SPLASH_TIMEOUT_MS, launchPhase, type LaunchPhase } from '@/domain/launch-phase';
import { clock } from '@/platform/clock';
import { hydrationState, subscribeHydration } from '@/store/hydration';

const launchedAt = clock.now().getTime();

function elapsedNow(): number {
  return clock.now().getTime() - launchedAt;
}

/** What to show while the stored data loads. For the root layout. */
export function useLaunchPhase(): LaunchPhase {
  const { status } = useSyncExternalStore(subscribeHydration, hydrationState);
  const [elapsedMs, setElapsedMs] = useState(elapsedNow);
  // A retry shows on the screen that it was started from, which must not go away under the finger.
  const [hasStalled, setHasStalled] = useState(false);
  const phase = launchPhase({
    hydrated: status === 'ready',
    failed: hasStalled || status === 'failed',
    elapsedMs,
  });
  if (phase === 'stalled' && !hasStalled) setHasStalled(true);

  useEffect(() => {
    if (phase !== 'splash') return;
    const wait = Math.max(0, LAUNCH_SPLASH_TIMEOUT_MS - elapsedMs);
    return clock.after(wait, () => setElapsedMs(elapsedNow()));
  }, [phase, elapsedMs]);

  return phase;
}
