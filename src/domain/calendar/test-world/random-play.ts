import { expect } from 'vitest';

/** Random numbers that are the same for the same seed, so that a failure can be played again. */
export class Random {
  constructor(private state: number) {}

  /** A number from 0 up to 1. */
  next(): number {
    this.state = (this.state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(this.state ^ (this.state >>> 15), 1 | this.state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4_294_967_296;
  }

  below(limit: number): number {
    return Math.floor(this.next() * limit);
  }

  pick<Item>(items: readonly Item[]): Item | undefined {
    return items[this.below(items.length)];
  }

  /** Picks some more often than others. */
  pickByWeight<Item>(items: readonly (readonly [weight: number, item: Item])[]): Item | undefined {
    let drawn = this.next() * items.reduce((sum, [weight]) => sum + weight, 0);
    return items.find(([weight]) => (drawn -= weight) < 0)?.[1];
  }
}

/** What came of a history: its steps, as a reader understands them, and what went wrong. */
export type Played = { readonly faults: readonly string[]; readonly log: readonly string[] };

/**
 * Plays random histories of so many steps, each from a seed of its own, and shows the shortest one
 * that ends in a fault.
 */
export async function playRandomly(
  play: (seeds: readonly number[]) => Played | Promise<Played>,
  { histories, steps }: { readonly histories: number; readonly steps: number },
): Promise<void> {
  const fails = async (seeds: readonly number[]) => (await play(seeds)).faults.length > 0;
  for (let history = 0; history < histories; history += 1) {
    const seeds = Array.from({ length: steps }, (_, step) => history * steps + step);
    if (!(await fails(seeds))) continue;
    const { faults, log } = await play(await shortest(seeds, fails));
    expect(faults, log.join('\n')).toEqual([]);
  }
}

/** Leaves out every step without which the history still fails. */
async function shortest(
  steps: readonly number[],
  fails: (steps: readonly number[]) => Promise<boolean>,
): Promise<readonly number[]> {
  for (const at of steps.keys()) {
    const fewer = steps.toSpliced(at, 1);
    if (await fails(fewer)) return shortest(fewer, fails);
  }
  return steps;
}
