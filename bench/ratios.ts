const ROUNDS = 9;

/** The clock counts whole milliseconds, and a baseline may take few: it runs so often at a time. */
const BASELINE_RUNS = 4;

type Step = () => unknown;

type Budgeted = { step: Step; budget: number; meaning: string };

/** A step with the most that it may take, in times of the baseline, and what that is for the user. */
export function atMost(budget: number, meaning: string, step: Step): Budgeted {
  return { step, budget, meaning };
}

/** How far a figure may be above its budget: no two runs are alike. */
const TOLERANCE = 1.1;

/**
 * Prints how long each step takes as a multiple of the time of another, measured in the same run:
 * bare times say more about the computer than about the code. Fails where one misses its budget.
 */
export function printRatios(
  title: string,
  baseline: Step,
  steps: Record<string, Step | Budgeted>,
): void {
  const figures = Object.entries(steps).map(([name, step]) =>
    typeof step === 'function'
      ? { name, step, budget: Number.POSITIVE_INFINITY }
      : { ...step, name: `${name} (${step.budget} × is ${step.meaning})` },
  );
  const baselines = () => {
    for (let i = 0; i < BASELINE_RUNS; i += 1) baseline();
  };
  const all = [baselines, ...figures.map(({ step }) => step)];
  const best = all.map(() => Number.POSITIVE_INFINITY);
  // The first round warms up. Taking turns lets a busy moment of the computer hit all alike.
  for (let round = 0; round <= ROUNDS; round += 1) {
    all.forEach((step, i) => {
      const time = timeOf(step);
      if (round > 0) best[i] = Math.min(best[i]!, time);
    });
  }
  console.log(title);
  const missed = figures.filter(({ name, budget }, i) => {
    const ratio = (BASELINE_RUNS * best[i + 1]!) / best[0]!;
    console.log(`  ${ratio.toFixed(1)} × ${name}`);
    return ratio > TOLERANCE * budget;
  });
  if (missed.length > 0) {
    throw new Error(`Above budget: ${missed.map(({ name }) => name).join('; ')}`);
  }
}

function timeOf(step: Step): number {
  const start = Date.now();
  step();
  return Date.now() - start;
}
