/*
 * Checks what a new invoice proposes to bill, which shifts it lists and which doubts it raises.
 * The tests start from the same two weeks of work: the approved first week is worth $5,175.00, the
 * unsigned second week $5,400.00. They then vary the pay, the timesheet, the shifts or the earlier
 * invoices. An earlier invoice is either bare, with just a date and an amount, or goes through
 * withSaved, which notes the work it is for. Many tests turn on that difference, as the noted work
 * decides what a later invoice may still ask for.
 */
import { expect, test } from 'vitest';
import type { Invoice } from '../records/assignment';
import type { PayTerms } from '../records/pay-terms';
import type { Shift } from '../records/shift';
import { OFFER_DRAFT_SHIFT_NOTE } from '../shifts/one-job';
import { allDayShiftOf, assignmentOf, local, shiftOf } from '../shifts/test-records';
import { approvedTimesheetOf, lineOf } from '../timesheets/test-records';
import { findById } from '../values/find-by-id';
import {
  approvedTimesheetAmount,
  approvedTimesheetSummary,
  invoiceNetDays,
  proposedInvoiceCents,
  tickedAtFirst,
  uninvoicedCents,
  withBilledWork,
} from './invoice-amount';
import { invoiceDocumentLines } from './invoice-document';
import { invoiceDoubts, leftOutNotes, unansweredWork } from './invoice-doubts';
import { invoiceOf } from './test-records';

// Three shifts of 12 hours a week at $150.00. Of those of the first week, 11.5 hours were approved.
const FIRST_WEEK = ['02', '03', '04'];
/**
 * The day of the month doubles as the id of the shift, and the timesheet lines below use the same
 * ids to refer to it.
 */
const shifts = [...FIRST_WEEK, '09', '10', '11'].map((day) =>
  shiftOf(day, `2026-03-${day} 07:00`, `2026-03-${day} 19:00`, { assignmentId: 'block' }),
);
/**
 * Each line ends half an hour before its shift does, so 11.5 of 12 hours are approved. The hours
 * on call are per shift: 13 here make 39 for the week.
 */
const signed = (callHours = 0) =>
  approvedTimesheetOf(
    't',
    FIRST_WEEK.map((day) =>
      lineOf(day, `2026-03-${day} 07:00`, `2026-03-${day} 18:30`, { callHours }),
    ),
  );

/**
 * The shifts of both weeks are there whatever the arguments, and the second week has no timesheet
 * unless a test passes one.
 */
const workOf = (invoices: Invoice[] = [], pay: Partial<PayTerms> = {}, timesheet = signed()) => ({
  assignment: assignmentOf('block', {
    pay: { rateCents: 15_000, unit: 'hour', ...pay },
    invoices,
  }),
  shifts,
  timesheets: [timesheet],
});

/**
 * The date of sending is also the id. Two invoices sent on one day therefore need an id of their
 * own, or withSaved would replace the first with the second.
 */
const sent = (sentOn: string, amountCents: number) => invoiceOf(sentOn, { sentOn, amountCents });

// Work counts up to the date of sending, and where nothing is left to bill the answer is undefined
// and not 0. These invoices don't say which shifts they are for, so their amounts have to tell:
// $8,775.00 is $1,800.00 short of both weeks, the price of one unsigned shift.
test.each<[string, Invoice[], string, number | undefined]>([
  ['the first week', [], '2026-03-08', 517_500],
  ['both weeks', [], '2026-03-15', 517_500 + 540_000],
  ['the second week', [sent('2026-03-08', 517_500)], '2026-03-15', 540_000],
  ['no work yet', [], '2026-03-01', undefined],
  ['all work billed', [sent('2026-03-11', 1_057_500)], '2026-03-15', undefined],
  [
    'a shift entered after its week was billed',
    [sent('2026-03-11', 877_500)],
    '2026-03-15',
    180_000,
  ],
  ['the month billed ahead', [sent('2026-03-01', 2_000_000)], '2026-03-15', undefined],
])('a new invoice starts with the sum of its lines: %s', (_, invoices, sentOn, cents) => {
  expect(proposedInvoiceCents(workOf(invoices), sentOn)).toBe(cents);
});

test('hours that the approver struck don’t wait to be invoiced', () => {
  // The half hours struck from three shifts would come to $225.00. They must not be added to the
  // $5,400.00 of the second week.
  expect(uninvoicedCents(workOf([sent('2026-03-08', 517_500)]))).toBe(540_000);
  expect(uninvoicedCents(workOf([sent('2026-03-15', 1_057_500)]))).toBe(0);
});

test('what approved timesheets come to names the shifts that none covers', () => {
  const invoice = { sentOn: '2026-03-15' };
  const amountOf = (work: ReturnType<typeof workOf>, asked = invoice) =>
    approvedTimesheetAmount(work, asked, tickedAtFirst(work, asked));
  // The amount covers more than the timesheet: $5,175.00 for the approved hours and $5,400.00 for
  // three shifts at their planned hours, which is why the summary has to name those.
  const amount = amountOf(workOf())!;
  expect(amount.amountCents).toBe(1_057_500);
  expect(approvedTimesheetSummary(amount)).toBe(
    '34.5 h across 3 shifts (week of Mar 1, 2026) and 3 shifts without an approved timesheet',
  );
  // With neither an hourly nor a call rate there is no price at all. The amount must then be
  // absent, since a 0 could be taken for a sum. Four hours on call for each of three shifts make
  // the 12 in the text.
  const unpriced = amountOf(workOf([], { rateCents: 0 }, signed(4)), { sentOn: '2026-03-08' })!;
  expect(unpriced).not.toHaveProperty('amountCents');
  expect(approvedTimesheetSummary(unpriced)).toBe(
    '34.5 h across 3 shifts (week of Mar 1, 2026) · 12 h call, not priced',
  );
  // The weeks are replaced by hand just to test how three of them are listed; the hours and shifts
  // stay those of the first week.
  const weeks = ['2026-03-01', '2026-03-08', '2026-03-15'];
  expect(approvedTimesheetSummary({ ...amount, weeks, unsignedShifts: 0 })).toBe(
    '34.5 h across 3 shifts (weeks of Mar 1, 2026, Mar 8, 2026 and Mar 15, 2026)',
  );
  // The first week is billed, the second not signed.
  const billed = workOf([sent('2026-03-08', 517_500)]);
  // There is still work to bill, but none of it is on an approved timesheet, so no such amount is
  // offered.
  expect(amountOf(billed)).toBeUndefined();
});

test('the first answer sets the days to pay, also when it is 0', () => {
  const profile = { payer: 'Harbor', invoicePrefix: '', nextInvoiceNumber: 1, netDays: 0 };
  const terms = { rateCents: 0, unit: 'hour' } as const;
  const hospital = { ...terms, netDays: 45 };
  expect(invoiceNetDays({ ...terms, netDays: 15 }, profile, hospital)).toBe(15);
  // The terms of the assignment come first, then the profile, then the hospital, and 30 days if
  // none of them answers. The 0 of the profile is an answer; a check for truthiness would skip it
  // and give 45.
  expect(invoiceNetDays(terms, profile, hospital)).toBe(0);
  expect(invoiceNetDays(terms, undefined, hospital)).toBe(45);
  expect(invoiceNetDays()).toBe(30);
});

/** The invoice as the editor saves it, with what its amount is for. */
function withSaved(work: ReturnType<typeof workOf>, invoice: Invoice): ReturnType<typeof workOf> {
  // Saving an invoice again replaces it, so its work isn't billed twice under one id.
  const others = (work.assignment.invoices ?? []).filter(({ id }) => id !== invoice.id);
  const { id, ...unsaved } = invoice;
  // The shifts are chosen from the work as it stood before this save. The result is a copy, so a
  // test can go on using the work it passed in.
  const saved = { id, ...withBilledWork(work, unsaved, tickedAtFirst(work, unsaved)) };
  const invoices = [...others, saved];
  return { ...work, assignment: { ...work.assignment, invoices } };
}
/**
 * Gives the days of the month that an invoice lists, such as "02,03,04". The invoice must be among
 * those of the assignment.
 */
const datesOf = (work: ReturnType<typeof workOf>, id: string) =>
  invoiceDocumentLines(work, findById(work.assignment.invoices ?? [], id)!)
    .map(({ date }) => date.slice(-2))
    .join();

test('a shift entered after its days were billed is on the next invoice, and on no other', () => {
  const first = withSaved(workOf(), sent('2026-03-08', 517_500));
  const late = shiftOf('late', '2026-03-05 07:00', '2026-03-05 19:00', {
    assignmentId: 'block',
    createdAt: '2026-03-12T08:00:00.000Z',
  });
  // The shift of March 10 was deleted and entered again under another id before the second invoice
  // is made.
  const anew = { ...shifts[4]!, id: 'anew' };
  const remaining = shifts.filter(({ id }) => id !== '10');
  const work = { ...first, shifts: [...remaining, anew, late] };
  // The three shifts of the second week come to $5,400.00, and the late one of March 5 adds
  // $1,800.00, though its date lies before the first invoice.
  expect(proposedInvoiceCents(work, '2026-03-15')).toBe(720_000);
  const both = withSaved(work, sent('2026-03-15', 720_000));
  expect(datesOf(both, '2026-03-08')).toBe('02,03,04');
  expect(datesOf(both, '2026-03-15')).toBe('05,09,10,11');

  // This time the shift of March 10 changes its id after it was billed. Were billed shifts known
  // by their id alone, it would be offered a second time and vanish from the lines of its invoice.
  const enteredAgain = { ...both, shifts: [...remaining, { ...anew, id: 'again' }, late] };
  expect(proposedInvoiceCents(enteredAgain, '2026-03-22')).toBeUndefined();
  expect(datesOf(enteredAgain, '2026-03-15')).toBe('05,09,10,11');
});

test('an invoice whose day was mistyped bills its shifts once that is put right', () => {
  const onMistypedDay = (amountCents: number) => {
    // The mistyped date lies a year before the first shift, so there is no work that the invoice
    // could be for when it is saved.
    const work = withSaved(workOf(), { ...sent('bill', amountCents), sentOn: '2025-03-15' });
    return tickedAtFirst(work, { ...sent('bill', amountCents), sentOn: '2026-03-08' });
  };
  // Once the date is right, the amount equals the price of the first week, so all three shifts are
  // ticked. The $380.00 below is less than a single shift costs.
  expect(onMistypedDay(517_500)).toEqual(FIRST_WEEK);
  // A flight is still none of them.
  expect(onMistypedDay(38_000)).toEqual([]);
});

test('the user hears what an invoice leaves open, and what it asks for beyond its work', () => {
  const doubtsOf = (work: ReturnType<typeof workOf>, amountCents: number, id?: string) => {
    const invoice = { id, sentOn: '2026-03-08', amountCents };
    const doubts = invoiceDoubts(work, invoice, tickedAtFirst(work, invoice));
    // Doubts that don't apply are dropped, so an empty object means that none was raised, and
    // toEqual also fails on a doubt that wasn't expected.
    return Object.fromEntries(Object.entries(doubts).filter(([, value]) => value));
  };
  expect(doubtsOf(workOf(), 0)).toEqual({});
  expect(doubtsOf(workOf(), 517_500)).toEqual({});
  // The first week is worth $5,175.00: asking for $5,000.00 falls $175.00 short, and $5,600.00 is
  // $425.00 too much. An amount of 0 raises no doubt.
  expect(doubtsOf(workOf(), 500_000)).toEqual({ shortCents: 17_500 });
  expect(doubtsOf(workOf(), 560_000)).toEqual({ beyondCents: 42_500 });
  expect(doubtsOf(workOf(), 38_000)).toEqual({ listsNoShifts: true, beyondCents: 38_000 });
  const { assignment, shifts, timesheets } = workOf();
  // The manual source, this note and the lack of edited fields together are what the drafted
  // shifts have in common here.
  const guess = { source: 'manual' as const, notes: OFFER_DRAFT_SHIFT_NOTE, userEditedFields: [] };
  const drafted = { assignment, shifts: shifts.map((shift) => ({ ...shift, ...guess })) };
  expect(doubtsOf({ ...drafted, timesheets: [] }, 540_000)).toEqual({ draftShifts: 3 });
  // In a signed week, they are no guess any more.
  expect(doubtsOf({ ...drafted, timesheets }, 517_500)).toEqual({});
  // The assignment ends on March 3, so the shift of March 4 comes too late. An approved timesheet
  // settles that doubt as well.
  const isOverEarly = { assignment: { ...assignment, endDate: '2026-03-03' }, shifts };
  expect(doubtsOf({ ...isOverEarly, timesheets: [] }, 540_000)).toEqual({ laterShifts: 1 });
  expect(doubtsOf({ ...isOverEarly, timesheets }, 517_500)).toEqual({});
  // The end is exclusive, so the entry spans March 2 and 3, yet it is one shift and is paid per
  // shift. The user is asked about it unless another shift that isn't deleted covers the second
  // day.
  const sourceDates = { startDate: '2026-03-02', endDateExclusive: '2026-03-04' };
  const twoDays = {
    assignment: { ...assignment, pay: { rateCents: 190_000, unit: 'shift' as const } },
    shifts: [{ ...shifts[0]!, title: 'ED', sourceDates }],
    timesheets: [],
  };
  expect(doubtsOf(twoDays, 190_000)).toEqual({ billedOnce: 'ED' });
  const withSecond = (second: Shift) => ({ ...twoDays, shifts: [...twoDays.shifts, second] });
  expect(doubtsOf(withSecond(shifts[1]!), 380_000)).toEqual({});
  const deleted = { ...shifts[1]!, deletedAt: '2026-03-04T08:00:00.000Z' };
  expect(doubtsOf(withSecond(deleted), 190_000)).toEqual({ billedOnce: 'ED' });
  // The assignment begins on the day of the invoice and has no shifts yet. The amount then counts
  // as an advance and not as a sum beyond the work.
  const isNew = {
    assignment: { ...assignment, startDate: '2026-03-08' },
    shifts: [],
    timesheets: [],
  };
  expect(doubtsOf(isNew, 540_000)).toEqual({ isAdvance: true });
  // What was sent is settled.
  const hotel = { ...sent('2026-03-08', 560_000), lines: [] };
  expect(doubtsOf(workOf([hotel]), 560_000, hotel.id)).toEqual({});
});

test('what the user has yet to answer for is told of, and billed once it is kept', () => {
  const off = shiftOf('off', '2026-03-05 07:00', '2026-03-05 19:00', {
    assignmentId: 'block',
    sourceState: 'cancelled',
  });
  // These are copies of the cancelled shift with a detail or two changed. The first two and
  // "elsewhere" must not be counted: one repeats a job, one comes after the invoice, one is of
  // another assignment. "waiting" is the unconfirmed one, and the last is missing from the
  // approved timesheet of its week.
  const others = [
    { ...off, id: 'listed twice', sameJobAs: shifts[0]!.id },
    { ...off, id: 'ahead', start: local('2026-03-09 07:00'), end: local('2026-03-09 19:00') },
    { ...off, id: 'waiting', sourceState: undefined, origin: 'calendar_auto' as const },
    { ...off, id: 'elsewhere', assignmentId: 'other' },
    { ...off, id: 'left out of its signed week', sourceState: undefined },
  ];
  const work = { ...workOf(), shifts: [...shifts, off, ...others] };
  const unanswered = { calledOff: 1, unconfirmed: 1, unsigned: 1 };
  expect(unansweredWork(work, { sentOn: '2026-03-08' })).toEqual(unanswered);
  expect(proposedInvoiceCents(work, '2026-03-08')).toBe(517_500);
  const kept = {
    ...work,
    shifts: [...shifts, { ...off, keptAt: '2026-03-12T08:00:00.000Z' }, ...others],
  };
  expect(unansweredWork(kept, { sentOn: '2026-03-08' })).toEqual({ ...unanswered, calledOff: 0 });
  // Keeping the cancelled shift adds its 12 hours at $150.00, although the timesheet of that week
  // doesn't list it.
  expect(proposedInvoiceCents(kept, '2026-03-08')).toBe(517_500 + 180_000);
});

test('a shift without hours waits for the invoice after they are entered', () => {
  const days = allDayShiftOf('days', ['2026-03-05', '2026-03-06'], '-06:00');
  const entered = { assignmentId: 'block', createdAt: '2026-03-12T08:00:00.000Z' };
  const invoice = sent('2026-03-08', 517_500);
  const work = { ...workOf(), shifts: [...shifts, { ...days, ...entered }] };
  const note = '1 shift without hours not included';
  // The note is the same whether one invoice is asked about or all the work.
  expect([leftOutNotes(work, invoice), leftOutNotes(work)]).toEqual([[note], [note]]);
  const saved = withSaved(work, invoice);
  expect(datesOf(saved, invoice.id)).toBe('02,03,04');
  // The same shift, by its id, now has hours. Had the first invoice noted it as billed, these
  // $1,800.00 would never be asked for.
  const timed = shiftOf('days', '2026-03-05 07:00', '2026-03-05 19:00', entered);
  const next = { ...saved, shifts: [...shifts, timed] };
  expect(proposedInvoiceCents(next, '2026-03-15')).toBe(720_000);
});

test('hours on call that were billed on their own take no shift off the next invoice', () => {
  // This invoice is saved before any hours on call are signed, so it stands for the regular hours
  // alone.
  const first = withSaved(workOf(), sent('2026-03-08', 517_500));
  // Then 13 hours on call are signed for each shift. That of whole days has no price.
  const onCall = workOf(first.assignment.invoices, { callRateCents: 5_000 }, signed(13));
  const days = allDayShiftOf('days', ['2026-03-05', '2026-03-06'], '-06:00');
  const work = {
    ...onCall,
    shifts: [...shifts.slice(0, 4), { ...days, assignmentId: 'block', createdAt: '2026-03-12' }],
  };
  // Three times 13 hours on call at $50.00 make $1,950.00. The all-day shift has no hours and adds
  // nothing.
  expect(proposedInvoiceCents(work, '2026-03-08')).toBe(195_000);
  // The first invoice was sent on the same day and has that date as its id, so this one needs
  // another to stand beside it.
  const billed = withSaved(work, { ...sent('2026-03-08', 195_000), id: 'call' });
  // Just the shift of March 9 is left, at its full price. If the invoice for call had been set
  // against whole shifts, it would be missing here.
  expect(proposedInvoiceCents(billed, '2026-03-15')).toBe(180_000);
  expect(uninvoicedCents(billed)).toBe(180_000);

  // They had no pay before the contract gave them one.
  const before = { before: '2026-03-04', rateCents: 15_000, unit: 'hour' } as const;
  // Work before March 4 falls under the earlier terms, which have no call rate. So 13 hours of one
  // shift are priced, which gives $650.00.
  const pay = { callRateCents: 5_000, earlier: [before] };
  const sinceMarch4 = workOf(first.assignment.invoices, pay, signed(13));
  expect(proposedInvoiceCents(sinceMarch4, '2026-03-08')).toBe(65_000);
});

test('who is only paid for call bills that, and the difference after a raise for all of it', () => {
  const callOnly = { rateCents: 0, callRateCents: 5_000 };
  const work = workOf([], callOnly, signed(13));
  expect(proposedInvoiceCents(work, '2026-03-08')).toBe(195_000);
  const { assignment } = withSaved(work, sent('2026-03-08', 195_000));
  const raised = { ...callOnly, callRateCents: 6_000 };
  const later = workOf(assignment.invoices, raised, signed(13));
  // The 39 hours come to $2,340.00 at the new rate, and $1,950.00 of that is billed, so $390.00
  // remains.
  expect(proposedInvoiceCents(later, '2026-03-15')).toBe(39_000);
});

test.each([
  ['noted', true],
  ['untold', false],
])(
  'call that was billed at the full rate pays for no later shift: its work is %s',
  (_, isNoted) => {
    const unsigned = { ...workOf([], { callRateCents: 5_000 }), timesheets: [] };
    const invoice = sent('2026-03-08', 540_000);
    // The noted invoice records its shifts, and the untold one has just a date and an amount. Both
    // must lead to the same result.
    const { assignment } = isNoted ? withSaved(unsigned, invoice) : workOf([invoice]);
    // The shift of March 3 turns out to be call after it was billed at the full rate. The old
    // invoice now asks for more than its work is worth, and the surplus must not be set against
    // the second week.
    const work = {
      assignment: { ...unsigned.assignment, invoices: assignment.invoices },
      timesheets: [],
      shifts: shifts.map((shift) =>
        shift.id === '03' ? { ...shift, type: 'call' as const } : shift,
      ),
    };
    expect(datesOf(work, invoice.id)).toBe('02,03,04');
    expect(proposedInvoiceCents(work, '2026-03-15')).toBe(540_000);
    expect(uninvoicedCents(work)).toBe(540_000);
  },
);
