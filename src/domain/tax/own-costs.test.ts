/*
 * Checks what part of a receipt the user still bears after reimbursements, for single receipts,
 * for a period and for chosen shifts. The table test also builds the expense reports from the same
 * records, so that costs carried and amounts paid back or due are held against each other. Refunds
 * are receipts with negative amounts and go through the same functions.
 */
import { expect, test } from 'vitest';
import { allocationOf, NOW, receiptOf } from '../receipts/test-records';
import { buildReport } from '../reports/expense-report';
import { assignmentOf, shiftOf } from '../shifts/test-records';
import { costsOfShifts, costsWithin, totalOf, unreimbursedCents } from './own-costs';

test('the user carries what nobody has paid back', () => {
  const receipt = receiptOf({ amountCents: 10_000 });
  const paid = allocationOf({ id: 'a', amountCents: 6000, reimbursement: 'reimbursed' });
  const sent = allocationOf({ id: 'b', amountCents: 4000, reimbursement: 'submitted' });
  // Being submitted isn't being paid, so just the 6000 come off the 10,000. Without allocations,
  // as in the next check, the receipt's own status decides.
  expect(unreimbursedCents(receipt, [paid, sent])).toBe(4000);
  expect(unreimbursedCents({ ...receipt, reimbursement: 'reimbursed' })).toBe(0);
});

test.each([
  // The first payer has paid its half of $300, the second hasn't.
  [
    'reimbursable',
    'submitted',
    { carried: [15_000, 0, 15_000], paidBack: [15_000, 0], due: 15_000 },
  ],
  ['tax_deductible', 'none', { carried: [15_000, 0, 15_000], paidBack: [15_000, 0], due: 0 }],
  ['personal', 'none', { carried: [0, 0, 0], paidBack: [15_000, 0], due: 0 }],
  // An invoice asked for all of it, and its payment is income.
  ['tax_deductible', 'reimbursed', { carried: [30_000, 15_000, 15_000], paidBack: [0, 0], due: 0 }],
] as const)(
  'a %s flight, paid back by one payer and %s at the other, is paid back or carried',
  (classification, reimbursement, expected) => {
    // Each id names both an assignment and its shift, which gives each payer a report of its own.
    const ids = ['first', 'second'];
    const shifts = ids.map((id) =>
      shiftOf(id, '2026-03-02 07:00', '2026-03-02 19:00', { assignmentId: id }),
    );
    const records = {
      assignments: ids.map((id) => assignmentOf(id)),
      hospitals: [],
      shifts,
      trips: [],
      receipts: [receiptOf({ date: '2026-03-01', amountCents: 30_000, classification })],
      allocations: [
        allocationOf({ shiftId: 'first', amountCents: 15_000, reimbursement: 'reimbursed' }),
        allocationOf({ id: 'a2', shiftId: 'second', amountCents: 15_000, reimbursement }),
      ],
    };
    const [first, second] = ids.map(
      (assignmentId) => buildReport({ kind: 'assignment', assignmentId }, records, NOW).totals,
    );
    // The order matters for "carried": the whole year first, then each shift alone. In each row
    // the year equals the sum of the two shifts, as 30,000 = 15,000 + 15,000 in the last.
    const costs = [
      costsWithin({ from: '2026-01-01', to: '2026-12-31' }, records),
      ...shifts.map((shift) => costsOfShifts([shift], records)),
    ];
    expect({
      carried: costs.map((each) => totalOf(each.costs)),
      paidBack: [first?.paidBackCents, second?.paidBackCents],
      due: second?.dueCents,
    }).toEqual(expected);
    expect(first?.dueCents).toBe(0);
  },
);

test('a refund lowers what the user carries until it is passed on', () => {
  const refund = receiptOf({ amountCents: -64_000 });
  expect(unreimbursedCents(refund)).toBe(-64_000);
  const passedOn = { ...refund, reimbursement: 'reimbursed' } as const;
  expect(unreimbursedCents(passedOn)).toBe(0);
  // Passing on 40,000 of the 64,000 leaves 24,000 with the user, still negative as it lowers the
  // costs.
  const share = allocationOf({ amountCents: -40_000, reimbursement: 'reimbursed' });
  expect(unreimbursedCents(refund, [share])).toBe(-24_000);
});

test('a refund lowers the costs of the shifts that it was entered for', () => {
  const shifts = ['s1', 's2'].map((id) => shiftOf(id, '2026-03-02 07:00', '2026-03-02 19:00'));
  const records = {
    receipts: [
      receiptOf({ amountCents: 64_001 }),
      receiptOf({ id: 'refund', amountCents: -64_001 }),
    ],
    allocations: [
      allocationOf({ amountCents: 64_001 }),
      allocationOf({ id: 'a2', receiptId: 'refund', amountCents: -32_001 }),
      allocationOf({ id: 'a3', receiptId: 'refund', shiftId: 's2', amountCents: -32_000 }),
    ],
  };
  const costOf = (counted: typeof shifts) => totalOf(costsOfShifts(counted, records).costs);
  // The odd cent of the refund falls to the first shift: 64,001 − 32,001 = 32,000. The second has
  // no cost of its own, so its share stands as −32,000, and both together come to 0.
  expect([costOf(shifts), ...shifts.map((shift) => costOf([shift]))]).toEqual([0, 32_000, -32_000]);
});
