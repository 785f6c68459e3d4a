/*
 * Checks which shifts an invoice pays for and what is left to ask for after work, rates or
 * invoices change. A case is a list of steps, folded from one starting assignment, so a step sees
 * what the steps before it have left. Invoices are either written the way the editor would save
 * them, with proposed amount and ticked shifts, or put in raw, without that bookkeeping. The tests
 * then read the open cents, the ticked shifts, the rows on offer and the printed lines, which have
 * to agree with one another. Amounts are cents, and days are numbers counted from March 1.
 */
import { expect, test } from 'vitest';
import { formatDateKey } from '../dates/format-dates';
import { formatCents } from '../money/format-cents';
import type { Invoice } from '../records/assignment';
import type { PayTerms } from '../records/pay-terms';
import type { Shift } from '../records/shift';
import { assignmentOf, shiftOf } from '../shifts/test-records';
import { approvedTimesheetOf, lineOf } from '../timesheets/test-records';
import type { AssignmentWork } from './assignment-work';
import {
  billableShifts,
  proposedInvoiceCents,
  tickedAtFirst,
  uninvoicedCents,
  withBilledWork,
} from './invoice-amount';
import { invoiceDocumentLines, invoicesWithLines } from './invoice-document';
import { invoiceDoubts } from './invoice-doubts';
import { tickedForDeposit } from './invoice-for-deposit';
import type { BillingDay } from './invoice-work';
import { invoiceOf } from './test-records';

// What happens to an assignment from March on, at $150.00 an hour.
type Step = (work: AssignmentWork) => AssignmentWork;

/**
 * Shared by the cases here, so a step has to return a new object and leave its input as it is. A
 * step that changed the arrays in place would carry its shifts into the next case.
 */
const START: AssignmentWork = {
  assignment: assignmentOf('block', { pay: { rateCents: 15_000, unit: 'hour' } }),
  shifts: [],
  timesheets: [],
};

/**
 * Applies the steps from left to right, and their order is part of a case: a shift entered after
 * an invoice was not there when that invoice chose its amount and its shifts.
 */
const after = (steps: readonly Step[]) => steps.reduce((work, step) => step(work), START);

/** Shifts that are entered for these days of March, of 12 hours unless said otherwise. */
const entered =
  (days: number[], hours = 12, suffix = ''): Step =>
  (work) => ({
    ...work,
    shifts: [
      ...work.shifts,
      ...days.map((day) => {
        const date = dayOf(day);
        // The end is written as an hour of the same day, so hours can be 16 at most, which ends at
        // 23:00. The default of 12 runs from 07:00 to 19:00 and comes to 180,000 cents at the
        // starting rate.
        const times = [`${date} 07:00`, `${date} ${7 + hours}:00`] as const;
        // The id is the day plus the suffix. Entering a day again therefore needs another suffix,
        // as "3 anew", or two shifts would share an id.
        return shiftOf(`${day}${suffix}`, ...times, { assignmentId: 'block' });
      }),
    ],
  });

const deleted =
  (id: string | number): Step =>
  (work) => ({ ...work, shifts: work.shifts.filter((shift) => shift.id !== String(id)) });

/** The shift of a day that is entered anew with an hour more. */
const longer = (day: number): Step[] => [deleted(day), entered([day], 13, ' anew')];

type Billed = { cents?: number; ticked?: (string | number)[] };

/** As the editor saves an invoice: with what it proposes, unless the user says otherwise. */
const billed =
  (on: number, { cents, ticked }: Billed = {}): Step =>
  (work) => {
    const { invoices = [] } = work.assignment;
    const sentOn = dayOf(on);
    const amountCents = cents ?? proposedInvoiceCents(work, sentOn) ?? 0;
    // The id is left out until the invoice is saved, so that the proposal is made for an invoice
    // the assignment does not have yet. It is numbered by the count of invoices: billing again
    // after one was withdrawn could give an id that is still in use.
    const { id, ...invoice } = invoiceOf(`invoice ${invoices.length}`, { sentOn, amountCents });
    // Ids that a case passes replace the proposal, and an empty list counts as a choice, too: it
    // bills no shift. Left undefined, the amount decides what is ticked.
    const ids = ticked?.map(String) ?? tickedAtFirst(work, invoice);
    const saved = { ...withBilledWork(work, invoice, ids), id };
    return withAssignment(work, { invoices: [...invoices, saved] });
  };

/** An invoice of an earlier version, or of another phone. */
const stored =
  (invoice: Partial<Invoice>): Step =>
  (work) => {
    const { invoices = [] } = work.assignment;
    const id = `invoice ${invoices.length}`;
    // Goes past withBilledWork, so the invoice has a list of shifts only where the case gives one.
    // Without it, the ledger has to work out from day and amount what was paid.
    return withAssignment(work, { invoices: [...invoices, invoiceOf(id, invoice)] });
  };

const withdrawn =
  (at: number): Step =>
  (work) =>
    withAssignment(work, { invoices: work.assignment.invoices!.toSpliced(at, 1) });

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

/** Of March; those beyond 31 are in April. */
function dayOf(day: number): string {
  // Date.UTC carries days past 31 into April, so 36 is April 5. Writing and reading in UTC keeps
  // the date the same in whatever zone the tests run.
  return new Date(Date.UTC(2026, 2, day)).toISOString().slice(0, 10);
}

function pageOf(work: AssignmentWork, at: number): string[] {
  const invoice = work.assignment.invoices!.at(at)!;
  // An absent note drops out of the joined text, while an absent amount is printed as zero.
  return invoiceDocumentLines(work, invoice).map(({ date, description, amountCents = 0, note }) =>
    [formatDateKey(date), description, formatCents(amountCents), note].filter(Boolean).join(' · '),
  );
}

/** The shifts that an invoice may bill. */
function rowsOf(work: AssignmentWork, invoice: BillingDay): string[] {
  // Reads as day, open cents and flags, such as "03 10000 rest". An amount that is zero or absent
  // drops out, which leaves the day and its flags.
  return billableShifts(work, invoice).map(({ date, openCents, isRest, isAhead }) =>
    [date.slice(-2), openCents, isRest && 'rest', isAhead && 'ahead'].filter(Boolean).join(' '),
  );
}

/** What an invoice notes of a shift. */
const noted = (day: number, cents?: number) => {
  // Takes id and times from a shift made by the same step, so that the note matches what
  // entered([day]) puts in the work. Without cents the key is absent rather than undefined, as on
  // a list that was kept without prices.
  const { id, start, end } = after([entered([day])]).shifts[0]!;
  return { id, start, end, ...(cents !== undefined && { cents }) };
};

const PER_SHIFT: PayTerms = { rateCents: 294_000, unit: 'shift' };
const SEVEN = [2, 3, 4, 5, 6, 7, 8];

// What an invoice asks for beyond its shifts must not pay for later ones. Eight times 294,000 is
// 2,352,000, but seven shifts were over by March 9, so the shift of March 10 is still open in
// full. An advance is the exception: 500,000 billed before the first shift goes against the
// 540,000 of three shifts and leaves 40,000. A raise from 15,000 to 16,000 an hour opens 1,000 for
// each of 24 billed hours.
test.each<[string, Step[], cents: number | undefined]>([
  [
    'a guaranteed day beside seven shifts',
    [paid(PER_SHIFT), entered([...SEVEN, 10]), billed(9, { cents: 2_352_000 })],
    294_000,
  ],
  [
    'a cancellation fee, billed alone meanwhile',
    [paid(PER_SHIFT), entered(SEVEN), billed(8, { cents: 588_000 })],
    2_058_000,
  ],
  [
    'a stipend once all is billed, then two shifts',
    [entered([2, 3]), billed(4), billed(5, { cents: 400_000 }), entered([9, 10])],
    360_000,
  ],
  [
    'a raise that is dated back',
    [entered([2, 3]), billed(4), paid({ rateCents: 16_000, unit: 'hour' })],
    24_000,
  ],
  ['an hour that was added since', [entered([2, 3, 4]), billed(9), ...longer(3)], 15_000],
  [
    'one that was billed, too',
    [entered([2, 3, 4]), billed(9), ...longer(3), billed(10)],
    undefined,
  ],
  [
    'the same, and the first invoice deleted',
    [entered([2, 3, 4]), billed(9), ...longer(3), billed(10), withdrawn(0)],
    540_000,
  ],
  [
    'hours that one shift lost and another one gained',
    [entered([2, 3, 4]), billed(9), deleted(2), entered([2], 11, ' anew'), ...longer(3)],
    undefined,
  ],
  [
    'a shift that was called off, and a forgotten one',
    [entered([2, 3, 4]), billed(9), deleted(3), entered([5])],
    180_000,
  ],
  [
    'a shift that was called off, and an hour more on another one',
    [entered([2, 3, 4]), billed(9), deleted(3), ...longer(2)],
    15_000,
  ],
  [
    'an hour that was billed and then struck, and a forgotten shift',
    [
      entered([2]),
      billed(4),
      ...longer(2),
      billed(5),
      deleted('2 anew'),
      entered([2], 12, ' again'),
      entered([3]),
    ],
    180_000,
  ],
  [
    'a part, then the rest',
    [entered([2, 3, 4]), billed(9, { cents: 450_000 }), billed(10)],
    undefined,
  ],
  [
    'a shift ahead that was ticked',
    [entered([2, 10, 11]), billed(9, { cents: 360_000, ticked: [2, 10] })],
    180_000,
  ],
  [
    'work that was billed before it had a rate',
    [
      paid({ rateCents: 0, unit: 'hour' }),
      entered([2, 3]),
      billed(9, { cents: 360_000 }),
      paid({ rateCents: 15_000, unit: 'hour' }),
    ],
    undefined,
  ],
  ['an advance', [billed(1, { cents: 500_000 }), entered([2, 3, 4])], 40_000],
  [
    'an advance, its rest and an added hour',
    [billed(1, { cents: 500_000 }), entered([2, 3, 4]), billed(9), ...longer(2)],
    15_000,
  ],
  ['a flight before the first shift', [billed(1, { cents: 38_000 }), entered([2, 3])], 360_000],
  [
    'a dearer one, a month that was billed since, and a new shift',
    [billed(1, { cents: 100_000 }), entered([2, 3]), billed(4), entered([9])],
    180_000,
  ],
  [
    'the same, and an hour more',
    [billed(1, { cents: 100_000 }), entered([2, 3]), billed(4), ...longer(3)],
    15_000,
  ],
  [
    'a short shift that was billed after long ones, without a list',
    [
      entered([2, 3], 16),
      stored({ sentOn: dayOf(4), amountCents: 480_000 }),
      entered([9], 5),
      stored({ sentOn: dayOf(9), amountCents: 75_000 }),
    ],
    undefined,
  ],
  [
    'shifts that came after their invoice',
    [billed(9, { cents: 360_000 }), entered([2, 3, 10])],
    180_000,
  ],
])('a new invoice asks for what none has asked for: %s', (_name, steps, cents) => {
  const work = after(steps);
  // Day 36 lies after the shifts of these cases, so none is held back as still ahead. With nothing
  // left the proposal is undefined, while the uninvoiced sum is 0.
  expect(proposedInvoiceCents(work, dayOf(36))).toBe(cents);
  expect(uninvoicedCents(work)).toBe(cents ?? 0);
});

test('what two phones billed of the same shifts is asked for once, and both invoices say so', () => {
  // The first phone noted March 3 with twelve hours, 180,000; the second noted it with the
  // thirteen that the shift has now, 195,000. The higher note covers the shift, so nothing is
  // open, although the two invoices add up to far more than the work.
  const [first, second] = [noted(2, 180_000), noted(3, 180_000)];
  const work = after([
    entered([2]),
    entered([3], 13),
    stored({ sentOn: dayOf(9), amountCents: 360_000, billedShifts: [first, second] }),
    stored({
      sentOn: dayOf(9),
      amountCents: 375_000,
      billedShifts: [first, { ...second, cents: 195_000 }],
    }),
  ]);
  expect(uninvoicedCents(work)).toBe(0);
  const [own, others] = work.assignment.invoices!;
  for (const invoice of [own!, others!]) {
    const ticked = tickedAtFirst(work, invoice);
    const doubts = Object.entries(invoiceDoubts(work, invoice, ticked));
    // Keeping the true and non-zero doubts shows that the double billing raises no other one, such
    // as an amount that is too short or goes beyond the shifts.
    expect(doubts.filter(([, value]) => value)).toEqual([['isBilledTwice', true]]);
    // Left out of one, they are on the other alone.
    expect(invoiceDoubts(work, invoice, []).isBilledTwice).toBe(false);
  }
  expect(rowsOf(work, own!)).toEqual(['02 180000', '03 180000']);
  expect(rowsOf(work, others!)).toEqual(['02 180000', '03 195000']);
  // Each shift has its line on the first one, also while that is being edited.
  expect(invoiceDocumentLines(work, { ...own! })).toHaveLength(2);
  // The editor offers both invoices the shared shifts, but a printed line belongs to one of them.
  // The second page is empty because the first invoice has the lines.
  expect(pageOf(work, 1)).toEqual([]);
});

// With no list, a sum below one shift's pay counts for none: 180,000 settles a shift and leaves
// 360,000, while 179,999 leaves the full 540,000. With a list, the money stays with the shifts
// named: the two parts of 90,000 for March 5, which is not among the shifts, pay for nothing else,
// so March 3 and 4 stay open with 360,000.
test.each<[string, Partial<Invoice>[], cents: number]>([
  [
    'shifts without their prices',
    [{ amountCents: 540_000, billedShifts: [2, 3, 4].map((day) => noted(day)) }],
    0,
  ],
  [
    'the same for less than they come to by now',
    [{ amountCents: 450_000, billedShifts: [2, 3, 4].map((day) => noted(day)) }],
    90_000,
  ],
  [
    'the same beside the rest of another one',
    [
      { amountCents: 90_000, billedShifts: [noted(2, 90_000)] },
      { amountCents: 270_000, billedShifts: [noted(3)], addedTo: [noted(2, 90_000)] },
    ],
    180_000,
  ],
  [
    'what an advance has left of a shift',
    [
      { amountCents: 380_000, sentOn: dayOf(1) },
      { amountCents: 160_000, billedShifts: [noted(4, 160_000)] },
    ],
    0,
  ],
  [
    'the rest of a shift that is deleted since',
    [
      { amountCents: 270_000, billedShifts: [noted(2, 180_000), noted(5, 90_000)] },
      { amountCents: 90_000, billedShifts: [], addedTo: [noted(5, 90_000)] },
    ],
    360_000,
  ],
  ['no list', [{ amountCents: 360_000 }], 180_000],
  ['no list, and half of two shifts', [{ amountCents: 180_000 }], 360_000],
  ['no list, and less', [{ amountCents: 179_999 }], 540_000],
])('what was billed stays billed: %s', (_name, invoices, cents) => {
  // The day comes first in the spread, so that a case can override it, as the advance does with
  // March 1. March 9 is after the three shifts.
  const steps = invoices.map((invoice) => stored({ sentOn: dayOf(9), ...invoice }));
  expect(uninvoicedCents(after([entered([2, 3, 4]), ...steps]))).toBe(cents);
});

// Three shifts are over by March 9 and come to 660,000. An amount near that ticks them, also with
// a fourth day on top, 880,000. Two days' pay, 440,000, ticks none, and neither does 1,320,001,
// one cent above twice the sum. Once 650,000 is billed, just the open 10,000 ticks the shift it
// belongs to, and 9,000 does not.
test.each<[string, cents: number, ticked: number, Step[]?]>([
  ['a guaranteed day on top', 880_000, 3],
  ['a little less', 650_000, 3],
  ['a fee of two days', 440_000, 0],
  ['a flight', 38_000, 0],
  ['a sum of another kind', 1_320_001, 0],
  ['the bonus that the notes name', 750_000, 0],
  ['all with that bonus', 1_410_000, 3],
  ['just all of them, as the notes reckon', 660_000, 3],
  ['the bonus, before there is a rate', 750_000, 0, [paid({ rateCents: 0, unit: 'shift' })]],
  ['the rest of a shift that is billed', 10_000, 1, [billed(9, { cents: 650_000 })]],
  ['a fee beside such a rest', 9_000, 0, [billed(9, { cents: 650_000 })]],
])('an amount ticks the shifts that it is for: %s', (_name, amountCents, ticked, more = []) => {
  // The extra steps run last, so that they can replace the rate or bill shifts that are already
  // entered.
  const work = after([
    paid({ rateCents: 220_000, unit: 'shift' }),
    entered([2, 3, 4, 10]),
    ...more,
  ]);
  // The notes name both the bonus and the sum of the three shifts. An amount found in the notes
  // ticks nothing, unless it is just what is open: 750,000 gives none, 660,000 gives all three.
  // Both together, 1,410,000, tick the shifts as well.
  const noted = withAssignment(work, { notes: 'Gate 4, $6600\nBonus to invoice: $7,500.00' });
  expect(tickedAtFirst(noted, { sentOn: dayOf(9), amountCents })).toHaveLength(ticked);
});

// The limit here is half of the dearest open shift, 110,000 of 220,000, so 109,999 ticks none and
// 180,000 ticks all three. That is looser than for a typed amount, as a deposit may well be a part
// of the pay.
test.each([
  ['pay for some of them', 180_000, 3],
  ['less than half a shift', 109_999, 0],
  ['the bonus that the notes name', 500_000, 0],
  ['just all of them, as the notes reckon', 660_000, 3],
])('an invoice for a deposit bills all that is over: %s', (_name, amountCents, ticked) => {
  const work = after([paid({ rateCents: 220_000, unit: 'shift' }), entered([2, 3, 4, 10])]);
  const noted = withAssignment(work, { notes: 'Bonus: $5000, pay: $6600' });
  expect(tickedForDeposit(noted, { sentOn: dayOf(9), amountCents })).toHaveLength(ticked);
});

// In the first case March 9 has 180,000 and 90,000 of its two shifts, and the invoice of March 8
// asks for the other 90,000. The new six-hour shift is worth just 90,000 and stays with the
// invoice that listed the old one. In the second case equal hours must not let the first invoice
// take over a shift that the other one lists.
test.each<[string, Step[], ids: string[][]]>([
  [
    'one of an earlier day has asked for its rest, and hours were struck',
    [
      entered([2, 3]),
      billed(9, { cents: 270_000 }),
      billed(8),
      deleted(3),
      entered([3], 6, ' new'),
    ],
    [['2', '3 new'], []],
  ],
  [
    'there is no rate, and a shift of the same hours is deleted',
    [
      paid({ rateCents: 0, unit: 'hour' }),
      entered([2]),
      entered([2], 12, ' call'),
      billed(9, { cents: 180_000, ticked: [2] }),
      billed(9, { cents: 180_000, ticked: ['2 call'] }),
      deleted(2),
    ],
    [[], ['2 call']],
  ],
])('a shift stays on the invoice that bills it: %s', (_name, steps, ids) => {
  const work = after(steps);
  expect(work.assignment.invoices!.map((invoice) => tickedAtFirst(work, invoice))).toEqual(ids);
});

test('the editor offers what no other invoice asks for, and says what is left of the rest', () => {
  // Of the 350,000, March 2 takes 180,000 and March 3 the other 170,000, which leaves a rest of
  // 10,000 on the second shift.
  const work = after([entered([2, 3, 10]), billed(4, { cents: 350_000 })]);
  expect(rowsOf(work, { sentOn: dayOf(9) })).toEqual(['03 10000 rest', '10 180000 ahead']);
  // Once another one has asked for that, the first invoice still has the line of its shift.
  const settled = billed(9)(work);
  // The first invoice sees March 3 at the 170,000 it asked for itself, without the 10,000 that the
  // second one has billed. Offering the full 180,000 again would bill that rest twice.
  const rows = ['02 180000', '03 170000', '10 180000 ahead'];
  const [first, second] = settled.assignment.invoices!;
  expect(rowsOf(settled, first!)).toEqual(rows);
  expect(rowsOf(settled, second!)).toEqual(['03 10000 rest', '10 180000 ahead']);
  expect(tickedAtFirst(settled, second!)).toEqual(['3']);
});

test('invoices without a list bill the shifts since the one before, however they are stored', () => {
  // Stored with the later one first on purpose. The invoices have to be taken by their day: March
  // 4 gets the shifts before it, and March 11 those that follow.
  const months = [
    stored({ sentOn: dayOf(11), amountCents: 360_000 }),
    stored({ sentOn: dayOf(4), amountCents: 360_000 }),
  ];
  const work = after([entered([2, 3, 9, 10]), ...months]);
  const ticked = work.assignment.invoices!.map((invoice) => tickedAtFirst(work, invoice));
  expect(ticked).toEqual([
    ['9', '10'],
    ['2', '3'],
  ]);
});

test('a shift that was forgotten is billed itself, and none that an invoice without a list has', () => {
  // Entered on March 20, after both invoices had gone out. Were it counted among the shifts they
  // paid for, the first invoice would take March 2 and 3, and March 4 would look unpaid instead.
  const createdAt = `${dayOf(20)}T12:00:00.000Z`;
  const forgotten = shiftOf('forgotten', `${dayOf(3)} 07:00`, `${dayOf(3)} 19:00`, {
    assignmentId: 'block',
    createdAt,
  });
  const billedBefore = after([
    entered([2, 4, 9, 10]),
    stored({ sentOn: dayOf(5), amountCents: 360_000 }),
    stored({ sentOn: dayOf(11), amountCents: 360_000 }),
  ]);
  const work = { ...billedBefore, shifts: [...billedBefore.shifts, forgotten] };
  expect(rowsOf(work, { sentOn: dayOf(20) })).toEqual(['03 180000']);
  expect(pageOf(work, 0)).toEqual(pageOf(billedBefore, 0));
});

test('a shift that was entered on the evening of an invoice without a list comes in its turn', () => {
  // Text without a zone is read as local time and then written in UTC, where 21:00 can already be
  // the next date. The shift still has to count as entered on the day of the invoice, so that its
  // 180,000 pays for March 2 and leaves March 4 open.
  const evening = new Date(`${dayOf(5)}T21:00:00`).toISOString();
  const work = after([entered([2, 4]), stored({ sentOn: dayOf(5), amountCents: 180_000 })]);
  const shifts = work.shifts.map((shift, at) =>
    at === 0 ? { ...shift, createdAt: evening } : shift,
  );
  expect(rowsOf({ ...work, shifts }, { sentOn: dayOf(20) })).toEqual(['04 180000']);
});

test('an invoice stays as it was sent until its shifts or its amount change', () => {
  const work = after([entered([2, 3]), billed(4)]);
  const lines = invoiceDocumentLines(work, work.assignment.invoices![0]!);
  const sent = { ...work.assignment.invoices![0]!, lines };
  const later = [...longer(3), entered([1])].reduce(
    (before, step) => step(before),
    withAssignment(work, { invoices: [sent] }),
  );
  const ticked = tickedAtFirst(later, sent);
  // "3 anew" takes the place of the billed shift 3, with 195,000 instead of 180,000. The shift of
  // March 1 was entered later and is not ticked by itself.
  expect(ticked).toEqual(['2', '3 anew']);
  // Same amount and same shifts, so the sent lines and the noted prices stay, although the work
  // comes to 375,000 by now. A changed reference is no reason to reckon anew.
  expect(withBilledWork(later, { ...sent, reference: '7' }, ticked)).toEqual({
    ...sent,
    reference: '7',
  });
  const part = withBilledWork(later, { ...sent, amountCents: 180_000 }, ticked);
  expect(part.billedShifts).toMatchObject([{ id: '2' }]);
  const changed = withBilledWork(later, sent, ['2']);
  expect(changed).toMatchObject({ billedShifts: [{ id: '2', cents: 180_000 }] });
  // Another choice of shifts makes the sent lines wrong. They are removed, so that the page is
  // made from the present work.
  expect(changed).not.toHaveProperty('lines');
  expect(
    withBilledWork(later, { ...sent, amountCents: 375_000 }, ticked).billedShifts,
  ).toMatchObject([{ cents: 180_000 }, { cents: 195_000 }]);
});

test('an invoice without a list still pays for its shifts once its day is put right', () => {
  const lines = [{ date: dayOf(2), description: 'ED shift', basis: '', amountCents: 360_000 }];
  const work = after([entered([2, 6]), stored({ sentOn: dayOf(9), amountCents: 360_000, lines })]);
  const [invoice] = work.assignment.invoices!;
  const moved = { ...invoice!, sentOn: dayOf(4) };
  // The ticks are read from the invoice as it was, on March 9. Taken for March 4, they would miss
  // the shift of March 6, and half of the 360,000 would lose its work.
  const saved = withBilledWork(work, moved, tickedAtFirst(work, invoice!));
  expect(uninvoicedCents(withAssignment(work, { invoices: [saved] }))).toBe(0);
  expect(saved.lines).toEqual(lines);
});

test('the rest of a shift stays asked for when that is entered anew and its invoice corrected', () => {
  const billedTwice = after([entered([2]), billed(3), ...longer(2), billed(4)]);
  const anew = [deleted('2 anew'), entered([2], 13, ' again')];
  const work = anew.reduce((before, step) => step(before), billedTwice);
  const [first, second] = work.assignment.invoices!;
  // The second invoice has asked for the added hour, 15,000, so the first can note 180,000 of the
  // 195,000 at most. The other 38,000 of its new amount belongs to no shift.
  const corrected = withBilledWork(work, { ...first!, amountCents: 218_000 }, ['2 again']);
  expect(corrected.billedShifts).toMatchObject([{ id: '2 again', cents: 180_000 }]);
  expect(uninvoicedCents(withAssignment(work, { invoices: [corrected, second!] }))).toBe(0);
});

test('an advance that gets another amount stays one', () => {
  const work = after([billed(1, { cents: 500_000 }), entered([2, 3])]);
  const advance = { ...work.assignment.invoices![0]!, amountCents: 550_000 };
  const changed = withBilledWork(work, advance, tickedAtFirst(work, advance));
  // The shifts come to 540,000, which the advance of 550,000 covers. Had the correction tied it to
  // the two shifts entered by then, the third would be open with 180,000.
  const next = entered([4])(withAssignment(work, { invoices: [changed] }));
  expect(uninvoicedCents(next)).toBe(0);
});

// Four shifts are over by March 9 and come to 1,120,000. A corrected typing error still finds
// them, as from 112,000. What the user chose outweighs the new amount: an invoice saved with no
// ticks stays without shifts, even at exactly 1,120,000, and one with March 5 left out keeps its
// three. The last number is what stays open, 220,000 after an invoice for 900,000.
test.each<[string, Billed, cents: number, listed: number[], open?: number]>([
  ['three days, to all four', { cents: 840_000 }, 1_120_000, [2, 3, 4, 5]],
  ['a lost digit', { cents: 112_000 }, 1_120_000, [2, 3, 4, 5]],
  ['a lost digit, to most of the pay', { cents: 90_000 }, 900_000, [2, 3, 4, 5], 220_000],
  ['a digit too many, to most of it', { cents: 9_000_000 }, 900_000, [2, 3, 4, 5], 220_000],
  ['a digit too many', { cents: 11_200_000 }, 1_120_000, [2, 3, 4, 5]],
  ['a lost digit, and a guaranteed day', { cents: 112_000 }, 1_400_000, [2, 3, 4, 5]],
  [
    'a day left out, to a guaranteed one and overtime',
    { cents: 840_000, ticked: [2, 3, 4] },
    1_160_000,
    [2, 3, 4],
    280_000,
  ],
  ['a flight', { cents: 38_000 }, 58_000, [], 1_120_000],
  ['a stipend far above all pay', { cents: 2_500_000 }, 1_500_000, [], 1_120_000],
  ['a cost above all pay', { cents: 1_500_000, ticked: [] }, 1_120_000, [], 1_120_000],
  ['a cost near all pay', { cents: 800_000, ticked: [] }, 1_150_000, [], 1_120_000],
])(
  'an invoice that gets another amount is for the shifts that this tells: %s',
  (_name, first, amountCents, listed, open = 0) => {
    const work = after([
      paid({ rateCents: 280_000, unit: 'shift' }),
      entered([2, 3, 4, 5, 12]),
      billed(9, first),
    ]);
    const changed = { ...work.assignment.invoices![0]!, amountCents };
    const ticked = tickedAtFirst(work, changed);
    expect(ticked).toEqual(listed.map(String));
    const corrected = withAssignment(work, { invoices: [withBilledWork(work, changed, ticked)] });
    expect(pageOf(corrected, 0)).toHaveLength(listed.length);
    // Asked for March 10, so the shift of March 12 is not in the open sum.
    expect(proposedInvoiceCents(corrected, dayOf(10)) ?? 0).toBe(open);
  },
);

test('the page says what an invoice is for', () => {
  const shift = (day: number, cents: string) => `Mar ${day}, 2026 · ED shift · ${cents}`;
  // The first invoice leaves 90,000 of March 4 open, and the added hour on March 2 brings 15,000.
  // The second asks for both, $1,050.00, in a single line, because the shifts themselves are
  // printed on the first page with their present pay.
  const work = after([entered([2, 3, 4]), billed(9, { cents: 450_000 }), ...longer(2), billed(10)]);
  expect(pageOf(work, 0)).toEqual([
    shift(2, '$1,950.00'),
    shift(3, '$1,800.00'),
    shift(4, '$1,800.00'),
  ]);
  expect(pageOf(work, 1)).toEqual([
    'Mar 10, 2026 · Open for earlier shifts · $1,050.00 · Mar 2 and Mar 4',
  ]);
  expect(pageOf(after([entered([2]), billed(9, { cents: 38_000 })]), 0)).toEqual([]);
});

test('a shift that is called off takes no line from another one that it overlaps', () => {
  // The short shift lies within the hours of the one that is deleted. The first invoice must not
  // take it as a replacement, or the second would lose its line of $750.00.
  const both = [entered([2]), billed(3), entered([2], 5, ' beside'), billed(4)];
  const work = after([...both, deleted(2)]);
  expect(pageOf(work, 1)).toEqual(['Mar 2, 2026 · ED shift · $750.00']);
});

test('a raise changes nothing about what an invoice was written with', () => {
  const work = after([entered([2, 3]), billed(4)]);
  // Has to run while the work still has the old rate: it prices the lines from the present terms,
  // and lines that are stored are not reckoned again.
  const invoices = invoicesWithLines(work);
  expect(invoices).toMatchObject([{ lines: [{ amountCents: 180_000 }, { amountCents: 180_000 }] }]);
});

// A clinic from 8 to 17 and the call after it, on three days, at $1,800 a day.
const onDay = (day: number, kind: 'clinic' | 'call', id = `${kind} ${day}`): Shift => {
  // Call ends at 08:00 on the next day but is counted to the day it starts on. The id can be given
  // apart from kind and day, so that a shift can move and stay the same record.
  const [start, end] =
    kind === 'clinic'
      ? [`${dayOf(day)} 08:00`, `${dayOf(day)} 17:00`]
      : [`${dayOf(day)} 17:00`, `${dayOf(day + 1)} 08:00`];
  return shiftOf(id, start, end, {
    assignmentId: 'block',
    ...(kind === 'call' && { type: 'call' }),
  });
};
const DAILY: PayTerms = { rateCents: 180_000, unit: 'day' };
const withShifts =
  (shifts: Shift[]): Step =>
  (work) => ({ ...work, shifts });
/**
 * Six shifts on three days come to 540,000, not to six times 180,000, since clinic and call share
 * the rate of their day.
 */
const THREE_DAYS: Step[] = [
  paid(DAILY),
  withShifts([2, 3, 4].flatMap((day) => [onDay(day, 'clinic'), onDay(day, 'call')])),
];
const moved: Step = (work) => ({
  ...work,
  shifts: work.shifts.map((shift) =>
    shift.id === 'clinic 2' ? onDay(6, 'clinic', 'clinic 2') : shift,
  ),
});
const leftOut: Step = (work) => {
  // Leaves out the first shift, "clinic 2", and signs the others. The times given to lineOf are
  // there to make a line; the shift's own start and end replace them.
  const lines = work.shifts.slice(1).map(({ id, start, end }) => ({
    ...lineOf(id, `${dayOf(2)} 07:00`, `${dayOf(2)} 08:00`),
    start,
    end,
  }));
  return { ...work, timesheets: [approvedTimesheetOf('t', lines)] };
};

// The call of March 2 keeps that day paid when its clinic is deleted or unsigned. If the clinic
// moves to March 6, it opens a new day at the full 180,000, as the old day still has its call.
// With $2,000 from March 3 on, two days are short by 20,000, and March 2 keeps its earlier rate.
test.each<[string, Step[], open: string[], lines: number]>([
  ['nothing else', [], [], 6],
  ['the first clinic is deleted', [deleted('clinic 2')], [], 5],
  ['the first clinic is left out of its signed week', [leftOut], [], 5],
  ['the first clinic moves to March 6', [moved], ['06 180000'], 5],
  [
    '$2,000 from March 3 on',
    [paid({ rateCents: 200_000, unit: 'day', earlier: [{ before: dayOf(3), ...DAILY }] })],
    ['03 20000 rest', '04 20000 rest'],
    6,
  ],
])(
  'a day rate is asked for once a day, also after its invoice: %s',
  (_name, steps, open, lines) => {
    const billedDays = after([...THREE_DAYS, billed(5)]);
    expect(billedDays.assignment.invoices).toMatchObject([{ amountCents: 540_000 }]);
    const work = steps.reduce((before, step) => step(before), billedDays);
    expect(rowsOf(work, { sentOn: dayOf(9) })).toEqual(open);
    expect(pageOf(work, 0)).toHaveLength(lines);
  },
);

test('a billed shift that moves to the day of another one has paid for that day', () => {
  const billedCall = after([
    paid(DAILY),
    (work) => ({ ...work, shifts: [onDay(2, 'call')] }),
    billed(5),
  ]);
  // The billed call now shares March 6 with a clinic that no invoice lists. Its 180,000 has to
  // count for the day, although the clinic comes first in it.
  const shifts = [onDay(6, 'clinic'), onDay(6, 'call', 'call 2')];
  expect(uninvoicedCents({ ...billedCall, shifts })).toBe(0);
});

test('a day that was billed in two parts stays paid when the clinic of the second one is deleted', () => {
  const work = after([
    paid(DAILY),
    withShifts([onDay(2, 'call')]),
    billed(3, { cents: 100_000, ticked: ['call 2'] }),
    withShifts([onDay(2, 'clinic'), onDay(2, 'call')]),
    billed(4),
    deleted('clinic 2'),
  ]);
  // The second invoice asks for the 80,000 that the first left open of the day. It is noted as
  // added to a shift billed elsewhere, so it does not vanish with the clinic, and 100,000 and
  // 80,000 still make up the day.
  expect(work.assignment.invoices).toMatchObject([
    { amountCents: 100_000 },
    { billedShifts: [], addedTo: [{ cents: 80_000 }] },
  ]);
  expect(uninvoicedCents(work)).toBe(0);
});

test('work ahead stays billed when another shift of its invoice moves to a day that is paid', () => {
  const ids = ['first', 'clinic 3', 'clinic 9'];
  const work = after([
    paid(DAILY),
    withShifts([onDay(2, 'clinic', 'first'), onDay(3, 'clinic'), onDay(9, 'clinic')]),
    billed(5, { cents: 540_000, ticked: ids }),
    withShifts([onDay(3, 'clinic'), onDay(3, 'call', 'first'), onDay(9, 'clinic')]),
  ]);
  expect(uninvoicedCents(work)).toBe(0);
});

test('two billed shifts that move stay paid, also where one takes the day that the other has left', () => {
  const work = after([
    paid(DAILY),
    withShifts([onDay(4, 'clinic', 'first')]),
    billed(5),
    (before) => ({ ...before, shifts: [...before.shifts, onDay(9, 'clinic', 'second')] }),
    billed(10),
    withShifts([onDay(3, 'clinic', 'first'), onDay(4, 'clinic', 'second')]),
  ]);
  expect(uninvoicedCents(work)).toBe(0);
  const { invoices = [] } = work.assignment;
  expect(invoices.map((invoice) => tickedAtFirst(work, invoice))).toEqual([['first'], ['second']]);
});

test('an invoice without a list pays for no day when it asks for less than one', () => {
  const hotel = { amountCents: 100_000 };
  const work = after([...THREE_DAYS, stored({ ...hotel, sentOn: dayOf(5) })]);
  expect(uninvoicedCents(work)).toBe(540_000);
  const raise = paid({ ...DAILY, rateCents: 200_000 });
  // Here the hotel comes before the work, where a larger sum could be an advance. At 100,000 it is
  // less than a day, so it covers nothing of the raise: three days at 20,000 more leave 60,000.
  const before = after([stored({ ...hotel, sentOn: dayOf(1) }), ...THREE_DAYS, billed(5), raise]);
  expect(uninvoicedCents(before)).toBe(60_000);
});

test('call with a rate of its own is paid beside the clinic of its day, and pays for none', () => {
  const apart = paid({ ...DAILY, callRateCents: 5_000 });
  // Three clinic days make 540,000, and three calls of 15 hours at 5,000 make 225,000.
  expect(uninvoicedCents(after([...THREE_DAYS, apart]))).toBe(765_000);
  const billedCall = after([apart, (work) => ({ ...work, shifts: [onDay(2, 'call')] }), billed(5)]);
  const clinic = onDay(2, 'clinic');
  const work = { ...billedCall, shifts: [clinic, ...billedCall.shifts] };
  expect(rowsOf(work, { sentOn: dayOf(9) })).toEqual(['02 180000']);
  const [call] = billedCall.shifts;
  // The call stays in the records, marked as deleted. Its 75,000 must not go over to the clinic of
  // the same day, which has its own pay.
  const calledOff = { ...billedCall, shifts: [clinic, { ...call!, deletedAt: dayOf(6) }] };
  expect(rowsOf(calledOff, { sentOn: dayOf(9) })).toEqual(['02 180000']);
});

test('a shift of 30 hours is billed with its second day, also once a clinic stands for that', () => {
  const long = shiftOf('long', `${dayOf(2)} 08:00`, `${dayOf(3)} 14:00`, { assignmentId: 'block' });
  const clinic = onDay(3, 'clinic');
  // The long shift covers March 2 and 3, and the clinic adds no third day, hence 360,000. The
  // other way round, the billed clinic has paid for March 3, and the long shift opens March 2
  // alone.
  const billedLong = after([paid(DAILY), withShifts([long, clinic]), billed(5)]);
  expect(billedLong.assignment.invoices).toMatchObject([{ amountCents: 360_000 }]);
  expect(uninvoicedCents(withShifts([clinic])(billedLong))).toBe(0);
  const billedClinic = after([paid(DAILY), withShifts([clinic]), billed(5)]);
  expect(uninvoicedCents(withShifts([long, clinic])(billedClinic))).toBe(180_000);
});

/** Called in for two of the 15 hours. */
const signed: Step = (work) => {
  const call = lineOf('call 2', `${dayOf(2)} 17:00`, `${dayOf(3)} 08:00`);
  const lines = [
    lineOf('clinic 2', `${dayOf(2)} 08:00`, `${dayOf(2)} 17:00`),
    { ...call, callHours: 13, breakMinutes: 13 * 60 },
  ];
  return { ...work, timesheets: [approvedTimesheetOf('t', lines)] };
};
const longShift = (id: string, day: number, hour: number) => {
  // Ends 30 hours after the start. The hour can be 17 at most, so that the end is still written as
  // an hour of the next day.
  const end = `${dayOf(day + 1)} ${hour + 6}:00`;
  return shiftOf(id, `${dayOf(day)} ${hour}:00`, end, { assignmentId: 'block' });
};

// The call of the first case runs into March 3, so the invoice of March 2 has the clinic alone. In
// the last one "call 4" is on both invoices: the first asks for two days, 360,000, and the day
// rate of March 4 is asked for with its clinic on the second.
test.each<[string, Step[], ids: string[][]]>([
  [
    'a clinic, and call that was signed since',
    [
      paid({ ...DAILY, callRateCents: 5_000 }),
      withShifts([onDay(2, 'clinic'), onDay(2, 'call')]),
      billed(2),
      signed,
    ],
    [['clinic 2'], ['call 2']],
  ],
  [
    'of two long shifts in a row, first the second one',
    [
      paid(DAILY),
      withShifts([longShift('first', 2, 10), longShift('second', 3, 17)]),
      billed(5, { cents: 180_000, ticked: ['second'] }),
    ],
    [['second'], ['first']],
  ],
  [
    'a day without the clinic that stands for it',
    [...THREE_DAYS, billed(5, { cents: 360_000, ticked: ['clinic 2', 'clinic 3', 'call 4'] })],
    [
      ['clinic 2', 'call 2', 'clinic 3', 'call 3', 'call 4'],
      ['clinic 4', 'call 4'],
    ],
  ],
])('work of one day stays on its own invoice: %s', (_name, steps, ids) => {
  // The last invoice takes what the steps have left open, so that nothing remains and the split
  // between the two can be compared.
  const work = after([...steps, billed(9)]);
  const { invoices = [] } = work.assignment;
  expect(invoices.map((invoice) => tickedAtFirst(work, invoice))).toEqual(ids);
  const doubts = invoices.map((invoice, at) => invoiceDoubts(work, invoice, ids[at]!));
  // A call listed twice is no double billing where the clinic carries the day's pay, since it asks
  // for nothing itself.
  expect(doubts).toMatchObject(ids.map(() => ({ shortCents: 0, isBilledTwice: false })));
  expect(uninvoicedCents(work)).toBe(0);
});
