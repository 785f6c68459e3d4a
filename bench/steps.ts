// Times work that pauses for the screen, which can't answer before a step ends: so the longest one
// counts.

let stepFrom = 0;
let longest = 0;

function endStep(): void {
  longest = Math.max(longest, Date.now() - stepFrom);
}

// Takes the place of the pauses.
Object.assign(globalThis, {
  setTimeout(resume: () => void) {
    endStep();
    void Promise.resolve().then(() => {
      stepFrom = Date.now();
      resume();
    });
  },
});

const ROUNDS = 5;

/** The least that the work took, as a whole and at a time. It gets a value made beside the clock. */
async function timesOf<Value>(make: () => Value, work: (value: Value) => Promise<unknown>) {
  const least = { all: Number.POSITIVE_INFINITY, atATime: Number.POSITIVE_INFINITY };
  for (let round = 0; round < ROUNDS; round += 1) {
    const value = make();
    longest = 0;
    const from = Date.now();
    stepFrom = from;
    await work(value);
    endStep();
    least.all = Math.min(least.all, Date.now() - from);
    least.atATime = Math.min(least.atATime, longest);
  }
  return least;
}

/** Gives what prints the times of a work as multiples of that of a synchronous baseline. */
export async function stepPrinter(title: string, baseline: () => unknown) {
  const unit = await timesOf(
    () => undefined,
    async () => baseline(),
  );
  console.log(title);
  return async <Value>(
    name: string,
    make: () => Value,
    work: (value: Value) => Promise<unknown>,
  ) => {
    const { all, atATime } = await timesOf(make, work);
    const [whole, most] = [all, atATime].map((time) => (time / unit.all).toFixed(1));
    console.log(`  ${whole} × ${name}, ${most} × at a time`);
  };
}
