/*
 * Checks the split form's rules without drawing it: which messages a split gives against a fixed
 * receipt total, and which differences count as a change.
 */
import { expect, test } from 'vitest';
import { formIssues } from '@/ui/forms/form-issues';
import { splitFormChanged, splitFormSchema } from './split-form';

/**
 * Numbers the shifts by position: split(6000, null) gives s0 with 6000 and s1 without an amount.
 */
const split = (...amounts: (number | null)[]) => ({
  shares: amounts.map((amountCents, i) => ({ shiftId: `s${i}`, amountCents })),
});

const NOT_POSITIVE = 'Each share must be more than $0 to save.';

// The empty share stands beside 60_000, itself above the total, yet only the missing amount is
// reported. A single zero share is expected to give its message twice.
test.each([
  ['no shift at all', split(), []],
  ['a part of the receipt', split(6000, 3000), []],
  ['too much', split(6000, 5000), ['Shares are $10.00 over the receipt total.']],
  ['an empty share', split(60_000, null), ['Enter an amount for each shift to save.']],
  ['a share of nothing', split(6000, 0), [NOT_POSITIVE, NOT_POSITIVE]],
])('a split with %s', (_what, form, messages) => {
  // The total is 10_000 cents, so 6000 and 5000 are 1000 over, the $10.00 in the message.
  expect(formIssues(splitFormSchema(10_000), form)).toEqual(
    messages.map((message) => ({ field: 'shares', message })),
  );
});

test('a split has changed when a shift has another share', () => {
  const before = split(500, 500);
  const [first, second] = before.shares;
  expect(splitFormChanged(before, { shares: [second!, first!] })).toBe(false);
  expect(splitFormChanged(before, split(500, 400))).toBe(true);
  expect(splitFormChanged(before, split(500))).toBe(true);
  // Same number of shares and same amounts as before, so only the lookup by shift id can tell the
  // difference.
  const other = { shiftId: 'other', amountCents: 500 };
  expect(splitFormChanged(before, { shares: [first!, other] })).toBe(true);
});
