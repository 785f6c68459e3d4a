import { expect, test } from 'vitest';
import { launchPhase, shouldHideSplash } from './launch-phase';

test.each([
  [{ hydrated: false, elapsedMs: 3_999 }, 'splash'],
  [{ hydrated: false, elapsedMs: 4_000 }, 'stalled'],
  [{ hydrated: false, elapsedMs: 200, failed: true }, 'stalled'],
  [{ hydrated: false, elapsedMs: 200, timeoutMs: 100 }, 'stalled'],
  [{ hydrated: true, elapsedMs: 9_000, failed: true }, 'ready'],
] as const)('for %j it is %s', (launch, phase) => {
  expect(launchPhase(launch)).toBe(phase);
  expect(shouldHideSplash(launch)).toBe(phase !== 'splash');
});
