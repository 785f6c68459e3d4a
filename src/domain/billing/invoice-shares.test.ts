/*
 * Plays out the history of an assignment and checks what its next invoice asks for, what stays
 * open beside that and what the page says. A history is a list of steps, each a function from the
 * work so far to a new work, and reducing them over START gives the work to test. Their order is
 * the order of entry, which can differ from the order of the dates, and many cases turn on that
 * difference. Steps copy and never change what they get, so START and HOUR_ADDED can be shared
 * between cases.
 */
import { expect, test } from 'vitest';
import { formatDateKey } from '../dates/format-dates';
import { formatCents } from '../money/format-cents';
import type { PayTerms } from '../records/pay-terms';
import { assignmentOf, shiftOf } from '../shifts/test-records';
import { approvedTimesheetOf, lineOf } from '../timesheets/test-records';
import type { AssignmentWork } from './assignment-work';
import {
  leavesPayOpen,
  listedWork,
  openBesideCents,
  proposedInvoiceCents,
  withBilledWork,
} from './invoice-amount';
import { invoiceDocumentLines } from './invoice-document';
import { invoiceWork } from './invoice-shares';
import { invoiceOf } from './test-records';

// What happens to an assignment from March on, at $150.00 an hour.
type Step = (work: AssignmentWork) => AssignmentWork;

/**
 * At this rate a shift of 12 hours comes to 180,000 cents and one of 13 hours to 195,000; many
 * amounts below are built from these two.
 */
const START: AssignmentWork = {
  assignment: assignmentOf('block', { pay: { rateCents: 15_000, unit: 'hour' } }),
  shifts: [],
  timesheets: [],
};

/** Shifts that are entered for these days, of 12 hours unless said otherwise. */
const entered =
  (days: string[], hours = 12, suffix = ''): Step =>
  (work) => ({
    ...work,
    shifts: [
      ...work.shifts,
      ...days.map((day) =>
        shiftOf(day + suffix, `${day} 07:00`, `${day} ${7 + hours}:00`, { assignmentId: 'block' }),
      ),
    ],
  });

/**
 * The id is the day only for a shift that was entered without a suffix. One entered anew must be
 * named in full, as "2026-03-03 anew"; an id that matches nothing leaves the shifts as they are.
 */
const deleted =
  (day: string): Step =>
  (work) => ({ ...work, shifts: work.shifts.filter(({ id }) => id !== day) });

/** As the editor saves an invoice: with the amount that it proposes, unless said otherwise. */
const billed =
  (sentOn: string, amountCents?: number): Step =>
  (work) => {
    const { invoices = [] } = work.assignment;
    // A given amount wins over the proposal. With neither, the invoice is still added, for 0.
    const cents = amountCents ?? proposedInvoiceCents(work, sentOn) ?? 0;
    const invoice = invoiceOf(`${sentOn} ${invoices.length}`, { sentOn, amountCents: cents });
    // The id is held back, as for an invoice that isn't stored yet, and put back afterwards. What
    // is recorded here can draw only on the work known at this step, not on shifts that later
    // steps enter.
    const added = withBilledWork(work, { ...invoice, id: undefined });
    // Appended whatever its date, so at(-1) finds the invoice that was entered last, not the one
    // with the latest date.
    return withAssignment(work, { invoices: [...invoices, { ...added, id: invoice.id }] });
  };

/**
 * The position counts the invoices in order of entry, as they stand at this step.
 */
const withdrawn =
  (at: number): Step =>
  (work) =>
    withAssignment(work, { invoices: work.assignment.invoices!.toSpliced(at, 1) });

/**
 * The new terms carry no date from which they hold. After a raise, billed shifts must still not
 * come up again: only the new one is asked for, at 12 × 16,000 = 192,000.
 */
const paid =
  (pay: PayTerms): Step =>
  (work) =>
    withAssignment(work, { pay });

function withAssignment(
  work: AssignmentWork,
  changes: Partial<AssignmentWork['assignment']>,
): AssignmentWork {
  return { ...work, assignment: { ...work.assignment, ...changes } };
}

const THREE = ['2026-03-02', '2026-03-03', '2026-03-04'];
const IN_MARCH = ['2026-03-10', '2026-03-11', '2026-03-12'];
const perShift: PayTerms = { rateCents: 100_000, unit: 'shift' };

/**
 * Three shifts are billed at 540,000, then the middle one comes back under another id with 13
 * hours. The work is now worth 555,000, so 15,000 is open although no shift of that id was ever
 * billed.
 */
const HOUR_ADDED = [
  entered(THREE),
  billed('2026-03-09'),
  deleted(THREE[1]!),
  entered([THREE[1]!], 13, ' anew'),
];

// Each row gives the steps, what the next invoice proposes and what stays open beside it, 0 if
// left out. A surplus that could pay a whole shift is an advance: 540,000 billed with one shift
// known leaves 360,000, which the next two use up. A smaller one is a cost: of 221,235 beside one
// shift, 41,235 remain, and the next shift is still asked for in full. An advance of 500,000 for
// three shifts leaves 40,000, proposed alone or, once a fourth shift is there, kept beside its
// 180,000.
test.each<[string, Step[], cents: number | undefined, besideCents?: number]>([
  [
    'shifts that come after their invoice',
    [
      paid(perShift),
      billed('2026-03-31', 200_000),
      entered(['2026-03-10', '2026-03-11', '2026-04-01']),
    ],
    100_000,
  ],
  [
    'shifts of which one was known',
    [entered(THREE.slice(0, 1)), billed('2026-03-09', 540_000), entered(THREE.slice(1))],
    undefined,
  ],
  [
    'the same, and a forgotten one',
    [
      entered(THREE.slice(0, 1)),
      billed('2026-03-09', 540_000),
      entered([...THREE.slice(1), '2026-03-05']),
    ],
    180_000,
  ],
  [
    'the same, and an hour that was added to the first',
    [
      entered(THREE.slice(0, 1)),
      billed('2026-03-09', 540_000),
      entered(THREE.slice(1)),
      deleted(THREE[0]!),
      entered([THREE[0]!], 13, ' anew'),
    ],
    15_000,
  ],
  [
    'a flight beside a shift, then a forgotten one',
    [entered(THREE.slice(0, 1)), billed('2026-03-09', 221_235), entered(THREE.slice(1, 2))],
    180_000,
  ],
  ['a shift entered anew with an hour more', HOUR_ADDED, 15_000],
  [
    'an advance before the first shift',
    [billed('2026-03-01', 540_000), entered([...THREE, '2026-03-05'])],
    180_000,
  ],
  [
    'an advance on the day of the first shift',
    [billed('2026-03-01', 540_000), entered(['2026-03-01', ...THREE])],
    180_000,
  ],
  [
    'an advance on the first day, whose shift is known',
    [entered(['2026-03-01', ...THREE]), billed('2026-03-01', 500_000)],
    180_000,
    40_000,
  ],
  [
    'a flight on the first day',
    [entered(['2026-03-01', ...THREE]), billed('2026-03-01', 221_235)],
    540_000,
  ],
  [
    'an advance that doesn’t cover the last one',
    [billed('2026-03-01', 500_000), entered(THREE)],
    40_000,
  ],
  [
    'the same with the shift after it',
    [billed('2026-03-01', 500_000), entered([...THREE, '2026-03-05'])],
    180_000,
    40_000,
  ],
  [
    'an advance for booked shifts, of which one is called off and another one worked',
    [
      entered(THREE),
      billed('2026-03-01', 540_000),
      deleted(THREE[1]!),
      entered(['2026-03-05', '2026-03-06']),
    ],
    180_000,
  ],
  [
    'an advance in the middle, then a forgotten shift',
    [
      entered(THREE.slice(1)),
      billed('2026-03-05'),
      billed('2026-03-06', 500_000),
      entered([THREE[0]!, ...IN_MARCH]),
    ],
    180_000,
    40_000,
  ],
  [
    'shifts that were billed ahead, and a forgotten one',
    [entered(IN_MARCH), billed('2026-03-05', 540_000), entered(THREE.slice(0, 1))],
    180_000,
  ],
  [
    'a raise after the invoice',
    [
      entered(THREE),
      billed('2026-03-09'),
      paid({ rateCents: 16_000, unit: 'hour' }),
      entered(['2026-03-10']),
    ],
    192_000,
  ],
  ['shifts that never come', [billed('2026-03-09', 540_000), entered(IN_MARCH)], 540_000],
  ['half of it billed', [entered(THREE), billed('2026-03-09', 270_000)], 270_000],
  [
    'the other half, too',
    [entered(THREE), billed('2026-03-09', 270_000), billed('2026-03-09')],
    undefined,
  ],
  [
    'an added hour that was asked for with the next shift',
    [...HOUR_ADDED, entered(['2026-03-10']), billed('2026-03-10', 195_000)],
    undefined,
  ],
  [
    'the same, and the first invoice deleted',
    [...HOUR_ADDED, entered(['2026-03-10']), billed('2026-03-10', 195_000), withdrawn(0)],
    360_000,
    180_000,
  ],
  [
    'the invoice deleted whose added hour was billed',
    [...HOUR_ADDED, billed('2026-03-10'), withdrawn(0)],
    360_000,
    180_000,
  ],
  ['a flight while three shifts wait', [entered(THREE), billed('2026-03-09', 38_000)], 540_000],
  ['a flight before the first shift', [entered(THREE), billed('2026-03-01', 38_000)], 540_000],
  [
    'a flight before the first shift is known',
    [billed('2026-03-01', 38_000), entered(THREE)],
    540_000,
  ],
  [
    'a flight home once all is billed, then an added hour',
    [
      entered(THREE),
      billed('2026-03-09'),
      billed('2026-03-10', 38_000),
      deleted(THREE[0]!),
      entered([THREE[0]!], 13, ' anew'),
    ],
    15_000,
  ],
  [
    'less than a shift for a month without any, then two shifts',
    [billed('2026-03-31', 150_000), entered(THREE.slice(1))],
    360_000,
  ],
  [
    'an hour that was added to shifts beside which a flight was billed',
    [
      entered(THREE),
      billed('2026-03-09', 578_000),
      deleted(THREE[0]!),
      entered([THREE[0]!], 13, ' anew'),
    ],
    15_000,
  ],
  [
    'an hour that was billed before it was entered',
    [
      entered(THREE),
      billed('2026-03-09', 555_000),
      deleted(THREE[0]!),
      entered([THREE[0]!], 13, ' anew'),
    ],
    undefined,
  ],
  ['half of one shift', [entered(THREE.slice(0, 1)), billed('2026-03-09', 90_000)], 90_000],
  ['one shift for less', [entered(THREE.slice(0, 1)), billed('2026-03-09', 170_000)], 10_000],
  [
    'an added hour that was billed and then struck, and a forgotten shift',
    [
      ...HOUR_ADDED,
      billed('2026-03-10'),
      deleted(`${THREE[1]} anew`),
      entered([THREE[1]!, '2026-03-05']),
    ],
    180_000,
  ],
  [
    'an added hour, with a backdated invoice for a forgotten shift',
    [...HOUR_ADDED, billed('2026-03-10'), entered(['2026-03-05']), billed('2026-03-06')],
    undefined,
  ],
])('a new invoice asks for what none has asked for: %s', (_name, steps, cents, besideCents = 0) => {
  const work = steps.reduce((before, step) => step(before), START);
  // This day lies after all shifts in the table, so none is held back as still ahead. Nothing to
  // ask for is undefined, not 0.
  expect(proposedInvoiceCents(work, '2026-04-05')).toBe(cents);
  expect(openBesideCents(work, { sentOn: '2026-04-05', amountCents: cents ?? 0 })).toBe(
    besideCents,
  );
  // The proposal is then billed for real, and the lines on its page must add up to exactly the
  // amount asked for. With nothing to propose, an invoice for 0 must have lines that come to 0.
  const proposed = billed('2026-04-05')(work);
  const lines = invoiceDocumentLines(proposed, proposed.assignment.invoices!.at(-1)!);
  const sum = lines.reduce((total, { amountCents = 0 }) => total + amountCents, 0);
  expect(sum).toBe(cents ?? 0);
});

// The amounts are those of the lines, not of the invoice: half of one shift, billed at 90,000,
// still lists the shift at its full $1,800.00. A rest from one shift is dated on that shift, while
// the rest of three takes the day of the invoice and names their days in a note. Once the invoice
// that billed the shift is gone, the added hour's invoice lists the whole shift, 13 × $150.00.
test.each<[string, Step[], string[]]>([
  ['a flight', [entered(THREE), billed('2026-03-09', 38_000)], []],
  [
    'half of one shift',
    [entered(THREE.slice(0, 1)), billed('2026-03-09', 90_000)],
    ['Mar 2, 2026 · ED shift · $1,800.00'],
  ],
  [
    'an added hour',
    [...HOUR_ADDED, billed('2026-03-10')],
    ['Mar 3, 2026 · Open for earlier shifts · $150.00'],
  ],
  [
    'an added hour, once the first invoice is deleted',
    [...HOUR_ADDED, billed('2026-03-10'), withdrawn(0)],
    ['Mar 3, 2026 · ED shift · $1,950.00'],
  ],
  [
    'an added hour after an advance, once the invoice of its shift is deleted',
    [billed('2026-03-01', 180_000), ...HOUR_ADDED, billed('2026-03-10'), withdrawn(1)],
    ['Mar 3, 2026 · ED shift · $1,950.00'],
  ],
  [
    'the other half of three shifts',
    [entered(THREE), billed('2026-03-09', 270_000), billed('2026-03-09')],
    ['Mar 9, 2026 · Open for earlier shifts · $2,700.00 · Mar 2, Mar 3 and Mar 4'],
  ],
])('the page says what an invoice is for: %s', (_name, steps, page) => {
  const work = steps.reduce((before, step) => step(before), START);
  const lines = invoiceDocumentLines(work, work.assignment.invoices!.at(-1)!);
  // A line without a note ends after its amount, as the filter drops what is missing.
  const texts = lines.map(({ date, description, amountCents = 0, note }) =>
    [formatDateKey(date), description, formatCents(amountCents), note].filter(Boolean).join(' · '),
  );
  expect(texts).toEqual(page);
});

test('pay stays open beside a cost, and is not told of before an amount is typed', () => {
  const work = entered(THREE)(START);
  // The three shifts are worth 540,000 and begin after this invoice's day. An amount of 0 counts
  // as not typed yet, 38,000 pays for none of them, and 540,000 covers them all.
  const isLeftOpen = (amountCents: number) =>
    leavesPayOpen(work, { sentOn: '2026-03-01', amountCents });
  expect([0, 38_000, 540_000].map(isLeftOpen)).toEqual([false, true, false]);
});

test('an invoice that gets another amount keeps its rate, unless that is the reason', () => {
  const raised: PayTerms = { rateCents: 16_000, unit: 'hour' };
  const work = [entered(THREE), billed('2026-03-09'), paid(raised)].reduce(
    (before, step) => step(before),
    START,
  );
  const stored = work.assignment.invoices![0]!;
  // The id stays in place here, unlike in billed, so this is a change to a stored invoice.
  const rateFor = (amountCents: number) => withBilledWork(work, { ...stored, amountCents }).rate;
  // 500,000 is a reduced amount and says nothing of the raise, but 576,000 is exactly 36 hours at
  // the new 16,000, so that invoice takes the new rate.
  expect(rateFor(500_000)).toEqual({ rateCents: 15_000, unit: 'hour' });
  expect(rateFor(576_000)).toEqual(raised);
});

test('an advance that gets another amount stays one', () => {
  const work = [
    entered(THREE.slice(1)),
    billed('2026-03-05'),
    billed('2026-03-06', 500_000),
    entered([THREE[0]!, ...IN_MARCH]),
  ].reduce((before, step) => step(before), START);
  // The first invoice had already billed both known shifts, so the second paid for work to come.
  const [first, advance] = work.assignment.invoices!;
  const changed = withBilledWork(work, { ...advance!, amountCents: 550_000 });
  const after = withAssignment(work, { invoices: [first!, changed] });
  // The four shifts entered since are worth 720,000, of which 550,000 are now paid ahead. If the
  // change had made it an invoice for something else, all four would be open again.
  expect(proposedInvoiceCents(after, '2026-04-05')).toBe(170_000);
});

test('an invoice lists in the editor what it bills, whatever was entered since', () => {
  // Beside the shift's 180,000 this bills another 100,000, too little for the second shift, which
  // must therefore not show up in the list once it is entered.
  const flightAndShift = [entered(THREE.slice(0, 1)), billed('2026-03-09', 280_000)];
  const work = [...flightAndShift, entered(THREE.slice(1, 2))].reduce(
    (before, step) => step(before),
    START,
  );
  const { id, sentOn, amountCents } = work.assignment.invoices![0]!;
  const listed = listedWork(work, { id, sentOn, amountCents });
  expect(listed.map((item) => item.id)).toEqual([THREE[0]]);
});

test.each([
  ['less', 10_000, 5_000],
  ['more, as with a taxi', 18_000, undefined],
])('an invoice for an added hour stays one when it asks for %s', (_, amountCents, nextCents) => {
  const work = [...HOUR_ADDED, billed('2026-03-10')].reduce((before, step) => step(before), START);
  const [first, added] = work.assignment.invoices!;
  const changed = withBilledWork(work, { ...added!, amountCents });
  const after = withAssignment(work, { invoices: [first!, changed] });
  // The added hour is worth 15,000. Asking for 10,000 leaves 5,000 open; asking for 18,000 covers
  // it, and the 3,000 beyond must not make the hour count as unbilled.
  expect(proposedInvoiceCents(after, '2026-04-05')).toBe(nextCents);
});

test('an hour that is added to a shift ahead is asked for after that shift', () => {
  // Gives two steps, to be spread into a history: the 12-hour shift goes, and one of 13 hours
  // takes its day under a new id.
  const anew = (day: string): Step[] => [deleted(day), entered([day], 13, ' anew')];
  const work = [
    entered([THREE[0]!, '2026-03-20']),
    billed('2026-03-05', 360_000),
    entered([THREE[1]!]),
    billed('2026-03-06'),
    ...anew('2026-03-20'),
    ...anew(THREE[1]!),
    billed('2026-03-07'),
  ].reduce((before, step) => step(before), START);
  // By the third invoice both shifts have grown by an hour, yet it proposes only the 15,000 for
  // March 3, as March 20 is still ahead.
  expect(work.assignment.invoices!.map(({ amountCents }) => amountCents)).toEqual([
    360_000, 180_000, 15_000,
  ]);
  // The hour on March 20 is open all along but is proposed only from the day of its shift on, not
  // on March 8.
  expect(proposedInvoiceCents(work, '2026-03-08')).toBeUndefined();
  expect(proposedInvoiceCents(work, '2026-03-20')).toBe(15_000);
});

test('two payers with a signed week each are billed for their own shifts, and together for all', () => {
  const assignmentIds = ['harbor', 'mercy'];
  // The days alternate between the two assignments, so each has shifts in the signed week and in
  // the unsigned one.
  const shifts = THREE.concat(IN_MARCH).map((day, at) =>
    shiftOf(day, `${day} 07:00`, `${day} 19:00`, { assignmentId: assignmentIds[at % 2]! }),
  );
  // Of the first week; the second isn't signed yet.
  const timesheets = assignmentIds.map((assignmentId) => {
    const lines = shifts
      .filter((shift) => shift.assignmentId === assignmentId && THREE.includes(shift.id))
      .map(({ id }) => lineOf(id, `${id} 07:00`, `${id} 18:30`));
    return approvedTimesheetOf(assignmentId, lines, { assignmentId });
  });
  const billedShifts = assignmentIds.map((id) => {
    // Both works get the same full lists of shifts and timesheets; only the assignment's id
    // differs, so the choice has to be made by that id.
    const work = { ...START, assignment: { ...START.assignment, id }, shifts, timesheets };
    return invoiceWork(work, { sentOn: '2026-03-31' }).map((item) => item.id);
  });
  // Signed lines and unsigned shifts stand side by side here, and each of the six days turns up
  // exactly once across both lists: none is billed twice or left out.
  expect(billedShifts).toEqual([
    ['2026-03-02', '2026-03-04', '2026-03-11'],
    ['2026-03-03', '2026-03-10', '2026-03-12'],
  ]);
});
