/*
 * Follows an assignment from its last day to its payment: when it can be closed out, what its
 * receipts come to, which claims are still awaited, and what its row says. Records are built in
 * memory and passed in together with the day or time, so no result depends on the clock. Sums are
 * in cents. The row tests run in two steps, as `reimbursementRowStatus` gives the row that the
 * label and value are then made from.
 */
import { expect, test } from 'vitest';
import { allocationOf, receiptOf, shiftOn } from '../receipts/test-records';
import type { AssignmentStatus } from '../records/assignment';
import type { Shift } from '../records/shift';
import { assignmentOf } from '../shifts/test-records';
import {
  assignmentsAwaitingPayment,
  closeoutCandidates,
  closeoutStanding,
  closeoutSummary,
  previousStatus,
  sentAlreadyText,
} from './close-out';
import {
  reimbursementRowLabel,
  reimbursementRowStatus,
  reimbursementRowValue,
  type LeftOpen,
} from './reimbursement-row';

test('an assignment can be closed out from its last day on, the latest first', () => {
  const assignments = [
    assignmentOf('first', { endDate: '2026-03-01' }),
    assignmentOf('today', { endDate: '2026-03-05' }),
    assignmentOf('tomorrow', { endDate: '2026-03-06' }),
    assignmentOf('sent', { endDate: '2026-03-01', status: 'submitted' }),
    assignmentOf('yesterday', { endDate: '2026-03-04' }),
    assignmentOf('second', { endDate: '2026-03-01' }),
  ];
  // "tomorrow" isn't over yet and "sent" is no longer active, so both drop out. "first" and
  // "second" end on the same day and keep their order in the input.
  const candidates = closeoutCandidates({ assignments, shifts: [] }, '2026-03-05');
  expect(candidates.map(({ id }) => id)).toEqual(['today', 'yesterday', 'first', 'second']);
});

test('an assignment isn’t over before a shift that its calendar moved past its last day', () => {
  const assignments = [assignmentOf('moved', { endDate: '2026-03-01' })];
  // The shift lies five days after the assignment's own last day, so the later of the two decides.
  const shift = shiftOn('2026-03-06', { assignmentId: 'moved' });
  const on = (today: string, last: Shift) =>
    closeoutCandidates({ assignments, shifts: [last] }, today);
  expect(on('2026-03-05', shift)).toEqual([]);
  // The later day is used only to filter and sort. What comes back is the assignment as it was
  // given, still ending on 2026-03-01.
  expect(on('2026-03-06', shift)).toEqual(assignments);
  // A cancelled shift doesn't take place, so the assignment's own last day counts again and it is
  // a candidate a day sooner.
  expect(on('2026-03-05', { ...shift, sourceState: 'cancelled' })).toHaveLength(1);
  // The end of the source dates is exclusive: 2026-03-07 makes 2026-03-06 the last day, so on the
  // 5th the work still isn't over.
  const days = {
    ...shift,
    sourceDates: { startDate: '2026-03-01', endDateExclusive: '2026-03-07' },
  };
  expect(on('2026-03-05', days)).toEqual([]);
});

test('a receipt that came after its claim was paid is awaited like any other, or still to be sent', () => {
  const statuses = ['active', 'submitted', 'approved', 'closed'] as const;
  // "unsent" stands before "late" here, so the expected order below shows that claims under way
  // are moved ahead of closed ones, not just left in place.
  const late = ['unsent', 'late', 'paid', 'own'];
  // Each late id names an assignment, its one shift, its receipt and the allocation that joins
  // them, so a result can be traced to a single receipt. The plain "closed" assignment has no
  // shift, and so nothing to claim.
  const records = {
    assignments: [
      ...statuses.map((status) => assignmentOf(status, { status })),
      ...late.map((id) => assignmentOf(id, { status: 'closed' })),
    ],
    hospitals: [],
    shifts: late.map((id) => shiftOn('2026-03-02', { id, assignmentId: id })),
    receipts: [
      receiptOf({ id: 'late', reimbursement: 'submitted' }),
      receiptOf({ id: 'paid', reimbursement: 'reimbursed' }),
      receiptOf({ id: 'unsent' }),
      receiptOf({ id: 'own', reimbursement: 'submitted', classification: 'tax_deductible' }),
    ],
    allocations: late.map((id) => allocationOf({ id, receiptId: id, shiftId: id })),
  };
  // "late" is listed as submitted although its record says closed, as its receipt is on its way.
  // "paid" has nothing left to ask for, and "own" is tax deductible, so no payer owes it even
  // though it is marked submitted.
  const awaited = assignmentsAwaitingPayment(records).map(({ id, status }) => [id, status]);
  expect(awaited).toEqual([
    ['submitted', 'submitted'],
    ['approved', 'approved'],
    ['late', 'submitted'],
    ['unsent', 'closed'],
  ]);
});

test('the row of an assignment sums up its receipts as its report does', () => {
  const assignment = assignmentOf('a', { startDate: '2026-03-01', endDate: '2026-03-05' });
  // Each allocated receipt gets its own power of ten, once per shift, so the digits of the total
  // tell which receipts were counted. "loose" has no allocation and can only be unmatched.
  const records = {
    assignments: [assignment],
    hospitals: [],
    shifts: ['s1', 's2'].map((id) => shiftOn('2026-03-02', { id, assignmentId: 'a' })),
    receipts: [
      receiptOf({ id: 'due' }),
      receiptOf({ id: 'sent', reimbursement: 'submitted' }),
      receiptOf({ id: 'paid', reimbursement: 'reimbursed' }),
      receiptOf({ id: 'own', classification: 'personal' }),
      receiptOf({ id: 'foreign', currency: 'EUR' }),
      receiptOf({ id: 'rated', currency: 'GBP' }),
      receiptOf({ id: 'loose', date: '2026-03-03' }),
    ],
    allocations: ['due', 'sent', 'paid', 'own', 'foreign', 'rated'].flatMap((receiptId, i) =>
      ['s1', 's2'].map((shiftId) =>
        allocationOf({ id: receiptId + shiftId, receiptId, shiftId, amountCents: 10 ** i }),
      ),
    ),
    rates: { usdRates: { GBP: 1.25 } },
  };
  const { report } = closeoutSummary(assignment, records, '2026-03-05T12:00:00.000Z');
  // 2 for "due", 20 for "sent" and 200,000 × 1.25 = 250,000 for "rated". What is paid, personal or
  // in a currency without a rate adds nothing.
  expect(report.totals.dueCents).toBe(250_022);
  // `closeoutStanding` adds up the shares of each shift without building a report, so its figures
  // have to be held against those of `buildReport`.
  expect(closeoutStanding(assignment, records)).toEqual({
    status: 'active',
    matchedCount: report.rows.length,
    unmatchedCount: report.unmatched.length,
    dueCents: report.totals.dueCents,
  });
});

// The first pattern is the fallback of `sentAlreadyText`, for a report with nothing sent before.
// The others match only the start of the text, including "was" or "were" by number.
test.each([
  [['none', 'none'], /^If this report has gone out, mark it submitted\.$/],
  [['submitted', 'none', 'none'], /^1 of 3 lines was submitted before\. Sending it would/],
  [['submitted', 'none', 'submitted'], /^2 of 3 lines were submitted before\. Sending them would/],
  [['submitted', 'reimbursed'], /^All of it was submitted before\./],
] as const)('before a report goes out with lines that are %j', (states, text) => {
  // The index makes the ids unique even where a state occurs twice, and each receipt is joined to
  // the one shift by an allocation of the same id.
  const ids = states.map((_, i) => `r${i}`);
  const records = {
    assignments: [],
    hospitals: [],
    shifts: [shiftOn('2026-03-02', { id: 's', assignmentId: 'a' })],
    receipts: states.map((reimbursement, i) => receiptOf({ id: `r${i}`, reimbursement })),
    allocations: ids.map((id) => allocationOf({ id, receiptId: id, shiftId: 's' })),
  };
  const { report } = closeoutSummary(assignmentOf('a'), records, '2026-03-05T12:00:00.000Z');
  expect(sentAlreadyText(report)).toMatch(text);
});

test('each step has one before it', () => {
  const statuses = ['active', 'submitted', 'approved', 'closed'] as const;
  // "active" is at index 0, and reading index -1 of an array gives undefined, so the first step
  // needs no case of its own.
  expect(statuses.map(previousStatus)).toEqual([undefined, 'active', 'submitted', 'approved']);
});

// Loose receipts change the label and add "matched" to the value only while the assignment is
// active. Once it is submitted, two loose ones leave both as they are.
test.each([
  ['active', 5, 2, '2 receipts to match', '$12.00 matched'],
  ['active', 5, 1, '1 receipt to match', '$12.00 matched'],
  ['active', 1, 0, 'All matched · ready to close out', '$12.00'],
  ['active', 0, 0, 'No receipts · ready to close out', '$12.00'],
  ['submitted', 0, 2, 'Submitted · awaiting approval', '$12.00'],
  ['approved', 0, 0, 'Approved · awaiting payment', '$12.00'],
  ['closed', 0, 0, 'Paid', '$12.00'],
] as const)('%s with %i lines and %i loose receipts: %s', (status, lines, loose, label, value) => {
  const row = reimbursementRowStatus({ status, matchedCount: lines, unmatchedCount: loose });
  expect(reimbursementRowLabel(row, loose)).toBe(label);
  expect(reimbursementRowValue(row, 1200)).toBe(value);
});

// With something left open, the label no longer says "ready to close out". A closed assignment
// reads "Closed" instead of "Paid" while shifts or an invoice are open, but stays "Paid" where
// only receipts are unsent. Where amounts are named, an unsent invoice isn't mentioned as well.
test.each<[string, AssignmentStatus, number, LeftOpen]>([
  ['No receipts · $4,200.00 not invoiced', 'active', 0, { uninvoicedCents: 420_000 }],
  ['2 receipts to match · $4,200.00 not invoiced', 'active', 2, { uninvoicedCents: 420_000 }],
  [
    'Submitted · $32.00 not sent · $4,200.00 not invoiced',
    'submitted',
    0,
    { unsentCents: 3200, uninvoicedCents: 420_000, hasUnsentInvoice: true },
  ],
  ['No receipts · 4 shifts to confirm', 'active', 0, { unconfirmedShifts: 4 }],
  [
    '4 shifts to confirm · $8,500.00 not invoiced',
    'active',
    0,
    { unconfirmedShifts: 4, uninvoicedCents: 850_000 },
  ],
  ['No receipts · invoice not sent', 'active', 0, { hasUnsentInvoice: true }],
  ['Closed · $26,460.00 not invoiced', 'closed', 0, { uninvoicedCents: 2_646_000 }],
  ['Closed · 1 shift to confirm', 'closed', 0, { unconfirmedShifts: 1 }],
  ['Closed · invoice not sent', 'closed', 0, { hasUnsentInvoice: true }],
  ['Paid · $32.00 not sent', 'closed', 0, { unsentCents: 3200 }],
])('what is left open comes before closing out: %s', (label, status, unmatchedCount, leftOpen) => {
  // The open items go into both calls, as the row and its label each depend on them.
  const row = reimbursementRowStatus({ status, matchedCount: 0, unmatchedCount }, leftOpen);
  expect(reimbursementRowLabel(row, unmatchedCount, leftOpen)).toBe(label);
});
