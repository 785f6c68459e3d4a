const ROUNDS = 9;

type Step = () => unknown;

/**
 * Prints how long each step takes as a multiple of the time of another, measured in the same run:
 * bare times say more about the computer than about the code.
 */
export function printRatios(title: string, baseline: Step, steps: Record<string, Step>): void {
  const all = [baseline, ...Object.values(steps)];
  const best = all.map(() => Number.POSITIVE_INFINITY);
  // The first round warms up. Taking turns lets a busy moment of the computer hit all alike.
  for (let round = 0; round <= ROUNDS; round += 1) {
    all.forEach((step, i) => {
      const time = timeOf(step);
      if (round > 0) best[i] = Math.min(best[i]!, time);
    });
  }
  console.log(title);
  Object.keys(steps).forEach((name, i) => {
    console.log(`  ${(best[i + 1]! / best[0]!).toFixed(1)} × ${name}`);
  });
}

function timeOf(step: Step): number {
  const start = Date.now();
  step();
  return Date.now() - start;
}
