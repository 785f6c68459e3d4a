/*
 * Checks how the shares of a receipt follow a new amount, and how stored shares that do not fit
 * are mended. Tables give shares before and after in cents, and a random run covers the limits
 * that hold for any amounts. Many checks use toBe, because callers get the very same list or
 * record back when nothing changes.
 */
import { describe, expect, it } from 'vitest';
import { randomNumbers } from '../../../../tests/random-numbers';
import { sumCents } from '../../money/sums';
import type { Allocation } from '../../records/allocation';
import type { Receipt } from '../../records/receipt';
import { allocationOf, receiptOf } from '../test-records';
import { healAllocations, rescaleAllocations } from './rescale-allocations';

/**
 * Without an id of its own such a receipt is r1, which is why the shares below that should follow
 * it are made for r1.
 */
const receipt = (amountCents: number, fields: Partial<Receipt> = {}) =>
  receiptOf({ amountCents, ...fields });

const shares = (receiptId: string, ...amounts: number[]) =>
  amounts.map((amountCents, i) =>
    allocationOf({ id: `${receiptId}-${i}`, receiptId, shiftId: `s${i}`, amountCents }),
  );

const amounts = (allocations: readonly Allocation[]) => allocations.map((a) => a.amountCents);

describe('changing the amount of a receipt', () => {
  // Wrong-signed shares weigh 0, and the rest is split by weight. Cutting 200 and 100 to 101 gives
  // 67.33 and 33.67, so the cent left over goes to the second share. With shares of 100 below zero
  // and 1100, the 1100 alone covers the 1000, so the split is full and takes all of the 2000.
  it.each([
    ['a full split stays full', [6000, 4000], 10000, 9000, [5400, 3600]],
    ['a part stays when the rest is taken off', [15000], 25000, 15000, [15000]],
    ['a part stays when the amount rises', [2000, 1000], 10000, 20000, [2000, 1000]],
    ['a part that no longer fits is cut', [200, 100], 400, 101, [67, 34]],
    ['a charge turns out to be a refund', [600, 400], 1000, -200, [-120, -80]],
    ['a refund turns out to be a charge', [-600, -400], -1000, 200, [120, 80]],
    ['a part of a refund stays', [-3000], -10000, -5000, [-3000]],
    ['shares at zero come back evenly', [0, 0], 0, 1001, [501, 500]],
    ['a negative share weighs nothing', [-100, 1100], 1000, 2000, [0, 2000]],
  ])('%s', (_what, before, from, to, after) => {
    const other = shares('r2', 700);
    const rescaled = rescaleAllocations(receipt(from), receipt(to), [
      ...other,
      ...shares('r1', ...before),
    ]);
    expect(amounts(rescaled)).toEqual([700, ...after]);
    // The share of another receipt keeps its place and is the same object, not an equal copy.
    expect(rescaled[0]).toBe(other[0]);
  });

  // Lowered to exactly the part, the share equals the whole bill and would look like a full split
  // at the next change. The uncut amount is noted in that case too, so the claim stays at 15,000
  // when the bill goes back to 25,000.
  it.each([
    ['mistyped and put right', [15_000], [25_000, 2500, 18_000, 25_000], [2500, 15_000, 15_000]],
    ['lowered to the part itself', [15_000], [25_000, 15_000, 25_000], [15_000, 15_000]],
    ['of a refund', [-15_000], [-25_000, -2500, -25_000], [-2500, -15_000]],
    ['that turns out to be a refund', [15_000], [25_000, 2500, -25_000], [2500, -15_000]],
    ['all of which is claimed', [25_000], [25_000, 2500, 30_000], [2500, 30_000]],
  ])('a part of a bill %s never claims the private rest', (_what, before, bills, claimed) => {
    let allocations = shares('r1', ...before);
    // Position i is the bill before the change, as the list starts from the second one. The shares
    // are carried from step to step, since the note of what a cut part held lives in them.
    const claims = bills.slice(1).map((to, i) => {
      allocations = rescaleAllocations(receipt(bills[i]!), receipt(to), allocations);
      return sumCents(amounts(allocations));
    });
    expect(claims).toEqual(claimed);
    // In each row the last bill is larger than a part or the split is full, so no note may be left
    // behind.
    expect(allocations[0]).not.toHaveProperty('uncutCents');
  });

  it('returns the very same list when no share changes', () => {
    const allocations = shares('r1', 500, 500);
    expect(rescaleAllocations(receipt(1000), receipt(1000), allocations)).toBe(allocations);
    const elsewhere = shares('r2', 500);
    // With no share of r1 in the list there is nothing to fit, even though the amount changes.
    expect(rescaleAllocations(receipt(1000), receipt(1), elsewhere)).toBe(elsewhere);
  });

  it('never gives out more than the receipt holds, nor a share across zero from it', () => {
    const random = randomNumbers(11);
    for (let round = 0; round < 3000; round += 1) {
      // Taking 1000 off lets some amounts fall below zero, so refunds and changes of sign come up
      // as well.
      const from = random(100_000) - 1000;
      const to = random(100_000) - 1000;
      const sign = from < 0 ? -1 : 1;
      // Taking off 100 puts a few shares on the wrong side of zero for their receipt.
      const before = Array.from({ length: 1 + random(5) }, () => sign * (random(40_000) - 100));
      const after = amounts(
        rescaleAllocations(receipt(from), receipt(to), shares('r1', ...before)),
      );
      expect(Math.abs(sumCents(after))).toBeLessThanOrEqual(Math.abs(to));
      // Shares that cover the old amount are a full split, so they must come to the new amount to
      // the cent. Wrong-signed shares only lower this sum, so the condition never takes a part for
      // a full split.
      if (sign * sumCents(before) >= Math.abs(from)) expect(sumCents(after)).toBe(to);
      // An unchanged amount still mends shares that were wrong before.
      expect(after.every((cents) => cents === 0 || cents < 0 === to < 0)).toBe(true);
    }
  });
});

describe('healing stored shares', () => {
  // Shares of 100 below zero and 500 come to 400, and that total is kept while the wrong one goes
  // to zero. A refund whose shares hold nothing, or lie above zero, is given out in full: two
  // zeros under a refund of 500 become 250 each, below zero.
  it.each([
    [1000, [300, 900], [250, 750]],
    [1000, [-100, 50], [0, 0]],
    [1000, [-100, 500], [0, 400]],
    [-500, [200], [-500]],
    [-500, [0, 0], [-250, -250]],
    [-500, [-400, -300], [-286, -214]],
    [-500, [-100, -200], [-100, -200]],
    [1000, [300, 300], [300, 300]],
  ])('a receipt of %i with shares %j', (amount, before, after) => {
    expect(amounts(healAllocations([receipt(amount)], shares('r1', ...before)))).toEqual(after);
  });

  it('leaves a refund with no shift that was dismissed', () => {
    // Without the dismissal these two zeros would be raised to the whole refund.
    const refund = receipt(-500, { dismissedAt: '2026-03-01T00:00:00.000Z' });
    const nothing = shares('r1', 0, 0);
    expect(healAllocations([refund], nothing)).toBe(nothing);
  });

  it('leaves sound shares, and shares without a receipt, as the records they are', () => {
    // Healing goes through the receipts, so shares whose receipt is not among them are not looked
    // at, whatever they hold.
    const sound = [...shares('r1', 400, 600), ...shares('gone', 99_999)];
    expect(healAllocations([receipt(1000)], sound)).toBe(sound);
    // Shares of a refund are below zero, so they are worked out again even when sound; the list
    // stays the same because the result equals what was stored.
    const refunded = shares('r1', -400, -600);
    expect(healAllocations([receipt(-1000)], refunded)).toBe(refunded);

    const healed = healAllocations(
      [receipt(1000), receipt(100, { id: 'r2' })],
      [...sound, ...shares('r2', 101)],
    );
    expect(amounts(healed)).toEqual([400, 600, 99_999, 100]);
    expect(healed.slice(0, 3)).toEqual(sound);
    // One share of r2 is cut, so the list is new, but the records beside it must still be the old
    // ones.
    expect(healed[0]).toBe(sound[0]);
  });
});
