/*
 * Checks how the shares of receipts add up to what each payer owes, and how an amount of money
 * leads back to an assignment. Each test builds a few records with the shared helpers, links them
 * by their ids and hands them over as one context. A share goes from its allocation to a shift,
 * and from there to a payer or an assignment, so a broken link or a share wrongly counted shows in
 * a sum, a label or the order.
 */
import { expect, test } from 'vitest';
import type { ReimbursementState } from '../../records/receipt';
import { assignmentOf, hospitalOf } from '../../shifts/test-records';
import { allocationOf, receiptOf, shiftOn } from '../test-records';
import {
  assignmentsByClaim,
  owedBalances,
  owedCurrencyNotes,
  submittedCents,
} from './owed-balances';

test('each payer owes what it has not paid, an agency for all its hospitals', () => {
  // No hospital record has the id 'gone', so its shift ends up under 'Unassigned' instead of being
  // dropped. The hospital 'Northstar' bears the name of an agency, and only the prefix of the
  // payer key keeps their debts apart.
  const shifts = ['A1', 'A2', 'Northstar', 'gone'].map((hospitalId) =>
    shiftOn('2025-03-05', { id: hospitalId, hospitalId }),
  );
  const share = (shiftId: string, amountCents: number, reimbursement?: ReimbursementState) =>
    allocationOf({ shiftId, amountCents, reimbursement });
  const balances = owedBalances({
    shifts: [...shifts, shiftOn('2025-03-05', { id: 'assigned', assignmentId: 'A' })],
    assignments: [assignmentOf('A', { hospitalId: 'A2' })],
    hospitals: [
      hospitalOf('A1', { agency: 'Northstar' }),
      hospitalOf('A2', { agency: 'northstar ' }),
      hospitalOf('Northstar', { name: 'Northstar' }),
    ],
    receipts: [receiptOf(), receiptOf({ id: 'own', classification: 'personal' })],
    allocations: [
      share('gone', 100),
      share('A1', 5000, 'submitted'),
      share('A2', 700, 'reimbursed'),
      share('assigned', 30),
      share('Northstar', 6000),
      allocationOf({ receiptId: 'own', amountCents: 90_000 }),
    ],
  });
  const empty = { submittedCents: 0, reimbursedCents: 0 };
  // The largest debt comes first, though the share of 'gone' leads the input. The agency owes 5000
  // that was sent plus 30 of the shift that finds A2 through its assignment, so 5030; the 700 is
  // paid and no longer owed. Both spellings of the agency make one payer, and the personal 90,000
  // counts nowhere.
  expect(balances).toEqual([
    { ...empty, hospitalId: 'Northstar', label: 'Northstar', owedCents: 6000 },
    {
      hospitalId: 'A1',
      label: 'Northstar',
      owedCents: 5030,
      submittedCents: 5000,
      reimbursedCents: 700,
    },
    { ...empty, hospitalId: 'gone', label: 'Unassigned', owedCents: 100 },
  ]);
});

test('expenses are owed by the agency of their own time', () => {
  const payer = (name: string) => ({ pay: { rateCents: 0, unit: 'hour', payer: name } as const });
  // The first two work at the same hospital, whose agency is Cedar by now. Only the payer named in
  // the pay of 'old' keeps its expenses with Northstar.
  const assignments = [
    assignmentOf('old', { hospitalId: 'alder', ...payer('Northstar') }),
    assignmentOf('new', { hospitalId: 'alder' }),
    // Whoever pays for the work here, the hospital itself pays back.
    assignmentOf('direct', { hospitalId: 'birch', ...payer('Cedar') }),
  ];
  const balances = owedBalances({
    shifts: assignments.map(({ id }) => shiftOn('2025-03-05', { id, assignmentId: id })),
    assignments,
    hospitals: [hospitalOf('alder', { agency: 'Cedar' }), hospitalOf('birch', { name: 'Birch' })],
    receipts: [receiptOf()],
    allocations: [3, 2, 1].map((cents, at) =>
      allocationOf({ shiftId: assignments[at]!.id, amountCents: cents }),
    ),
  });
  // The shares of 3, 2 and 1 cents fix this order, since balances are sorted by debt.
  expect(balances.map(({ label }) => label)).toEqual(['Northstar', 'Cedar', 'Birch']);
});

test('a payer stays when no rate tells what it owes, and a note says what is missing', () => {
  const context = {
    shifts: [shiftOn('2025-03-05', { id: 'S', hospitalId: 'A1' })],
    assignments: [],
    hospitals: [hospitalOf('A1', { name: 'Charité' })],
    receipts: [receiptOf({ currency: 'EUR', date: '2025-03-05' })],
    allocations: [allocationOf({ shiftId: 'S', amountCents: 5000 })],
  };
  // A reimbursable share marks its shift as owed before its rate is looked up, so the payer is
  // listed with 0 rather than missing.
  expect(owedBalances(context)).toMatchObject([{ label: 'Charité', owedCents: 0 }]);
  expect(owedCurrencyNotes(context)).toEqual([expect.stringContaining('EUR 2025')]);
  expect(owedBalances(context, { usdRates: { EUR: 1.1 } })).toMatchObject([{ owedCents: 5500 }]);
});

test('an assignment is known by what was asked for of its expenses, paid back or not', () => {
  const shifts = ['first', 'second'].map((id) => shiftOn('2025-03-05', { id, assignmentId: 'A' }));
  const share = (shiftId: string, amountCents: number, reimbursement?: ReimbursementState) =>
    allocationOf({ shiftId, amountCents, reimbursement });
  const assignments = [assignmentOf('A'), assignmentOf('without expenses')];
  // Asked for are 5000 sent, 700 paid and the 4000 paid of the flight, which makes 9700; the 30
  // was never sent. Only the 5000 is still awaited. An assignment whose sum is 0 gets no entry.
  const claims = assignmentsByClaim({
    shifts,
    assignments,
    hospitals: [],
    receipts: [
      receiptOf(),
      receiptOf({ id: 'own', classification: 'personal' }),
      // One payer has paid its half. The other half is deducted.
      receiptOf({ id: 'flight', classification: 'tax_deductible', amountCents: 8000 }),
    ],
    allocations: [
      share('first', 5000, 'submitted'),
      share('second', 700, 'reimbursed'),
      share('second', 30),
      allocationOf({ receiptId: 'own', shiftId: 'first', amountCents: 90_000 }),
      { ...share('first', 4000, 'reimbursed'), receiptId: 'flight' },
    ],
  });
  // All of it, and what is still awaited.
  expect([...claims]).toEqual([
    [9700, assignments[0]],
    [5000, assignments[0]],
  ]);
});

// Later entries of the map replace earlier ones with the same sum. All claims go in first, in
// order, so 'last' wins if nobody waits. Those awaited follow in reverse, so 'second' is replaced
// by 'first' if both wait.
test.each([
  ['first', ['first', 'second']],
  ['second', ['second']],
  ['last', []],
])('of claims that came to the same, %s is meant while %j wait for the money', (meant, waiting) => {
  const ids = ['paid', 'first', 'second', 'last'];
  const claims = assignmentsByClaim({
    shifts: ids.map((id) => shiftOn('2025-03-05', { id, assignmentId: id })),
    assignments: ids.map((id) => assignmentOf(id)),
    hospitals: [],
    receipts: ids.map((id) => receiptOf({ id, amountCents: 5000 })),
    allocations: ids.map((id) => {
      const reimbursement = waiting.includes(id) ? 'submitted' : 'reimbursed';
      return allocationOf({ id, receiptId: id, shiftId: id, amountCents: 5000, reimbursement });
    }),
  });
  expect(claims.get(5000)?.id).toBe(meant);
});

test('what was sent and is filed as deductible since waits for no money', () => {
  const meal = { amountCents: 4000, reimbursement: 'submitted' } as const;
  const deducted = { ...meal, classification: 'tax_deductible' } as const;
  const receipts = [
    receiptOf({ ...meal, id: 'linked' }),
    receiptOf({ ...meal, id: 'loose', amountCents: 300 }),
    receiptOf({ ...deducted, id: 'linked since' }),
    receiptOf({ ...deducted, id: 'loose since' }),
  ];
  // The shares are given no state of their own, so that of their receipt has to count.
  const allocations = ['linked', 'linked since'].map((id) =>
    allocationOf({ id, receiptId: id, shiftId: 's', amountCents: 4000 }),
  );
  const shifts = [shiftOn('2025-03-05', { id: 's' })];
  const records = { shifts, assignments: [], hospitals: [], receipts, allocations };
  // The shift holds 4000 of 'linked', and no shift holds the 300 of 'loose'. The two deductible
  // receipts are passed over on both ways, once within the balance and once among the loose ones.
  expect(submittedCents(owedBalances(records), records)).toBe(4300);
});
