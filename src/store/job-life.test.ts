/*
 * Plays one assignment through its life in a store: schedule events become shifts, shifts are
 * invoiced, receipts are claimed, and the assignment is then closed, extended or made to share its
 * shifts with another. The helpers write to the store and read it back, and selectors and billing
 * functions tell what is still open. All of them work on the same store, so order counts: an
 * assignment has to stand before events are inferred, and a shift before a hotel is allocated.
 * Amounts are in cents and build on the pay of one twelve-hour shift.
 */
import { expect, test } from 'vitest';
import { closeoutCandidates, closeoutSummary } from '@/domain/assignments/close-out';
import { workOfAssignment, type AssignmentWork } from '@/domain/billing/assignment-work';
import {
  proposedInvoiceCents,
  tickedAtFirst,
  uninvoicedCents,
  withBilledWork,
} from '@/domain/billing/invoice-amount';
import { invoiceDocumentLines } from '@/domain/billing/invoice-document';
import { linesTotalCents } from '@/domain/billing/invoice-lines';
import { invoiceDueOn } from '@/domain/billing/invoices';
import { invoiceOf } from '@/domain/billing/test-records';
import { inferShift } from '@/domain/calendar/detection/infer-shift';
import { fullAllocation } from '@/domain/receipts/matching/splits';
import type { Invoice } from '@/domain/records/assignment';
import { dueRows } from '@/domain/reports/expense-report';
import { assignmentOf, candidateOf, hospitalOf } from '@/domain/shifts/test-records';
import { timesheetLinesFromShifts } from '@/domain/timesheets/lines';
import { dueTimesheetNudges } from '@/domain/timesheets/reminders';
import { approvedTimesheetOf, lineOf } from '@/domain/timesheets/test-records';
import type { DateKey } from '@/domain/values/date-key';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { detectionContextOf } from './detection-context';
import { selectOpenPay } from './income-selectors';
import { selectOverWithOpenPay } from './pay-left-open';
import { selectReportContext } from './selectors';
import { useStore } from './store';
import { setClock, startFresh, state } from './test-store';
import { at, inBothOrders, offer } from './test-world/two-phones';

startFresh();

const PAY = { rateCents: 15_000, unit: 'hour' } as const;
/**
 * 12 hours at 15,000 cents make 180,000. The 12 has to match the 07:00 to 19:00 of the events that
 * `find` makes, or the expected amounts no longer fit.
 */
const SHIFT_CENTS = 12 * PAY.rateCents;

/**
 * 18:00 UTC falls on the same calendar date throughout the Americas, so the day that goes in is
 * also the local day there.
 */
const noonOf = (day: DateKey) => `${day}T18:00:00.000Z`;
/**
 * Looked up anew on each call. The tests spread the result into `saveAssignment`, and a copy from
 * before an earlier action would write old fields back.
 */
const job = () => findById(state().assignments, 'job')!;

/** A job from Monday, March 2, to Friday the 13th. */
function startJob(): void {
  // Sets the state directly, so no action runs on the way. Cedar has no assignment yet; it is
  // there for the tests that need a second hospital.
  useStore.setState({
    hospitals: [hospitalOf('mercy', { name: 'Mercy' }), hospitalOf('cedar', { name: 'Cedar' })],
    assignments: [
      assignmentOf('job', {
        hospitalId: 'mercy',
        startDate: '2026-03-02',
        endDate: '2026-03-13',
        pay: PAY,
      }),
    ],
  });
}

/** Finds a day's event in the schedule, which then waits in the review. */
function find(day: DateKey, title = 'Mercy ED shift'): Id {
  const found = candidateOf(`${title} ${day}`, `${day} 07:00`, `${day} 19:00`, { title });
  // The inference is made from the state of this moment, so the assignment that should be
  // recognized must already be in the store.
  const inference = inferShift(found.event, detectionContextOf(state()));
  useStore.setState({ candidates: [...state().candidates, { ...found, inference }] });
  return found.id;
}

/** Accepts a day's event from the schedule, and tells to which assignment the shift belongs. */
function accept(day: DateKey, title?: string): Id | undefined {
  state().acceptCandidates([find(day, title)]);
  // Takes the last shift of the list for the accepted one, so it answers for one event at a time.
  // Undefined means that the shift belongs to no assignment.
  return state().shifts.at(-1)?.assignmentId;
}

/**
 * Allocates the whole receipt to the last shift, whatever the date of the stay: the hotel of March
 * 9 goes to the shift of March 10. Without an earlier `accept` there is no shift, and reading its
 * id throws.
 */
function addHotel(date: DateKey, amountCents: number): Id {
  const shift = state().shifts.at(-1)!;
  const stay = { merchant: 'Inn', category: 'lodging', source: 'manual' } as const;
  const id = state().saveReceipt({ ...stay, date, amountCents });
  state().setAllocations(id, fullAllocation({ amountCents }, [shift.id]));
  return id;
}

/** Invoices all that is over, or one amount of it, as the editor proposes it, and gives the amount. */
function invoiceAll(
  sentOn: DateKey,
  amountCents = proposedInvoiceCents(workOfAssignment(state(), 'job')!, sentOn),
): number | undefined {
  // With nothing to ask for, no invoice is saved, so an amount of zero also comes back as
  // undefined.
  if (!amountCents) return undefined;
  const work = workOfAssignment(state(), 'job')!;
  const invoice = invoiceOf(sentOn, { sentOn, dueOn: invoiceDueOn(sentOn), amountCents });
  // The work that is ticked is recorded with the invoice. Later tests rely on that record when
  // shifts change their assignment or the amount is corrected.
  const billed = withBilledWork(work, invoice, tickedAtFirst(work, { sentOn }));
  state().saveAssignment({ ...job(), invoices: [...(job().invoices ?? []), billed] });
  return amountCents;
}

function send({ id }: Invoice): void {
  state().logInvoiceContact({ invoiceId: id, kind: 'invoice', subject: 'Invoice' });
}

/** What the close-out of the job asks for on that day; nothing while there is none. */
function claimedOn(day: DateKey): Id[] | undefined {
  // Looks at the first candidate alone, which is enough while a test has a single job to close
  // out.
  const [candidate] = closeoutCandidates(state(), day);
  if (!candidate) return undefined;
  const { report } = closeoutSummary(candidate, selectReportContext(state()), noonOf(day));
  return dueRows(report).map(({ receiptId }) => receiptId);
}

// Runs two full rounds of shift, hotel, invoice and claim on one assignment. The second round must
// count only what came after the first, so neither the paid shift nor the reimbursed hotel may
// turn up again.
test('a job that was paid and goes on pays its new shifts, and claims new receipts alone', () => {
  startJob();
  expect(accept('2026-03-10')).toBe('job');
  const first = addHotel('2026-03-09', 18_000);
  setClock(noonOf('2026-03-16'));
  expect(invoiceAll('2026-03-16')).toBe(SHIFT_CENTS);
  expect(claimedOn('2026-03-16')).toEqual([first]);
  state().setAssignmentStatus('job', 'submitted');
  // Closing is what marks the claimed receipt as reimbursed, which is checked after the extension
  // below.
  state().setAssignmentStatus('job', 'closed');

  // Its dates are only put right.
  state().saveAssignment({ ...job(), endDate: '2026-03-15' });
  expect(job().status).toBe('closed');
  // The clock stands at March 16. An end on the 15th is already past and leaves the job closed,
  // while April 10 is still to come and makes it active again.
  state().saveAssignment({ ...job(), endDate: '2026-04-10' });
  expect(job().status).toBe('active');
  expect(findById(state().receipts, first)?.reimbursement).toBe('reimbursed');

  const days = ['2026-03-24', '2026-03-25'];
  expect(days.map((day) => accept(day))).toEqual(['job', 'job']);
  const second = addHotel('2026-03-24', 21_000);
  const week = { from: '2026-03-22', to: '2026-03-28' };
  const lines = timesheetLinesFromShifts(workOfAssignment(state(), 'job')!, week);
  expect(lines).toHaveLength(2);
  // Three shifts exist by now, but the one of March 10 is invoiced, so 2 × 180,000 = 360,000 cents
  // are open.
  expect(selectOpenPay(state(), noonOf('2026-03-30'))).toBe(2 * SHIFT_CENTS);
  expect(invoiceAll('2026-03-30')).toBe(2 * SHIFT_CENTS);

  expect(claimedOn('2026-04-10')).toEqual([second]);
  state().setAssignmentStatus('job', 'submitted');
  state().setAssignmentStatus('job', 'closed');
  expect(state().receipts.map(({ reimbursement }) => reimbursement)).toEqual([
    'reimbursed',
    'reimbursed',
  ]);
});

// Follows the open pay through partial invoices, an extension and a late find. The number of open
// shifts and the mention of the job are separate matters: a job can be told of with nothing left
// to invoice.
test('a closed job that is invoiced in parts, and goes on, is asked for once', () => {
  startJob();
  ['2026-03-03', '2026-03-10', '2026-03-11'].forEach((day) => accept(day));
  setClock(noonOf('2026-03-16'));
  state().setAssignmentStatus('job', 'closed');
  /** The shifts that Income, Today and the assignment's own page have as not invoiced. */
  const openOn = (day: DateKey) => {
    const told = selectOverWithOpenPay(state(), noonOf(day)).map(({ id }) => id);
    const cents = selectOpenPay(state(), noonOf(day));
    // Two ways to the same sum, one over the whole store and one for the job's work, have to agree
    // on each day that is asked about.
    expect(uninvoicedCents(workOfAssignment(state(), 'job')!)).toBe(cents);
    // The first entry is the open pay counted in shifts, and the ids that are told of follow: [2,
    // 'job'] stands for 360,000 cents and a mention of the job.
    return [cents / SHIFT_CENTS, ...told];
  };
  expect(openOn('2026-03-16')).toEqual([3, 'job']);
  invoiceAll('2026-03-16', SHIFT_CENTS);
  expect(openOn('2026-03-16')).toEqual([2, 'job']);

  state().saveAssignment({ ...job(), endDate: '2026-04-10' });
  expect(accept('2026-03-24')).toBe('job');
  // Two shifts left over and one new make three. The job is not told of, since it now runs until
  // April 10.
  expect(openOn('2026-03-25')).toEqual([3]);
  expect(invoiceAll('2026-04-10')).toBe(3 * SHIFT_CENTS);
  state().setAssignmentStatus('job', 'closed');
  // It stays in sight until its payer has got both invoices.
  expect(openOn('2026-04-11')).toEqual([0, 'job']);
  send(job().invoices![0]!);
  expect(openOn('2026-04-11')).toEqual([0, 'job']);
  send(job().invoices![1]!);
  expect(openOn('2026-04-11')).toEqual([0]);

  // An event that only waits in the review adds no pay, yet it brings the job back into sight.
  // Once accepted, it counts as one open shift.
  const missed = find('2026-04-08');
  expect(openOn('2026-04-11')).toEqual([0, 'job']);
  state().acceptCandidates([missed]);
  expect(openOn('2026-04-11')).toEqual([1, 'job']);
  expect(invoiceAll('2026-04-11')).toBe(SHIFT_CENTS);
  // Overdue, it is told of among the others.
  expect(openOn('2026-05-11')).toEqual([0, 'job']);
  // One day later the mention ends, though this third invoice was never logged as sent.
  expect(openOn('2026-05-12')).toEqual([0]);
});

// Accepts shifts while the job is active, submitted and closed in turn. The state of the expense
// claim must not decide whether a worked day belongs to the job.
test('a job whose expenses are paid still takes the shifts of its days, and asks to have them signed', () => {
  startJob();
  setClock(noonOf('2026-03-04'));
  accept('2026-03-03');
  state().saveTimesheet({
    assignmentId: 'job',
    periodStart: '2026-03-02',
    periodEnd: '2026-03-07',
    lines: [],
  });
  state().setAssignmentStatus('job', 'submitted');
  expect(accept('2026-03-09')).toBe('job');
  state().setAssignmentStatus('job', 'closed');
  expect(accept('2026-03-10')).toBe('job');
  setClock(noonOf('2026-03-16'));
  expect(accept('2026-03-13')).toBe('job');
  // The shifts lie in two weeks, March 3 in the first and March 9, 10 and 13 in the second, and
  // two nudges are due although the job is closed.
  expect(dueTimesheetNudges(state(), noonOf('2026-03-16'), [])).toHaveLength(2);

  state().saveAssignment({ ...job(), endDate: '2026-04-10' });
  expect(accept('2026-03-25')).toBe('job');
  // The shifts of March 3, 9, 10, 13 and 25 are all uninvoiced, which makes 5 × 180,000 = 900,000
  // cents.
  expect(selectOpenPay(state(), noonOf('2026-03-26'))).toBe(5 * SHIFT_CENTS);
});

test('a job that goes on keeps the shifts of its offer beside the new ones', () => {
  const dates = { startDate: '2026-03-02', endDate: '2026-03-13' };
  const id = state().acceptOffer(state().saveOffer({ ...offer, ...dates, facility: 'Mercy' }))!;
  // Deleted shifts can stay in the list with a `deletedAt`, so the plain length would count too
  // many.
  const worked = () => state().shifts.filter(({ deletedAt }) => !deletedAt).length;
  expect(worked()).toBe(3);
  // A draft only guesses its day.
  expect(accept('2026-03-12')).toBe(id);
  expect(worked()).toBe(3);
  state().saveAssignment({ ...findById(state().assignments, id)!, endDate: '2026-04-10' });
  // March 16 lies beyond the dates of the offer, so this shift takes no draft's place and the
  // count rises from 3 to 4.
  expect(accept('2026-03-16')).toBe(id);
  expect(worked()).toBe(4);
});

// The same move with two outcomes. At the same hospital the old invoice still covers the moved
// shifts; at another one, two shifts worth 360,000 cents are open again.
test.each([
  ['mercy', 0],
  ['cedar', 2 * SHIFT_CENTS],
])(
  'shifts that were invoiced and go to another assignment, at %s, have %i of pay open',
  (hospitalId, openCents) => {
    startJob();
    for (const day of ['2026-03-03', '2026-03-10', '2026-03-11']) accept(day);
    expect(invoiceAll('2026-03-13')).toBe(3 * SHIFT_CENTS);
    const stay = { hospitalId, startDate: '2026-03-09', endDate: '2026-03-13', pay: PAY };
    const stayId = state().saveAssignment({ ...stay, title: 'Stay', status: 'active' });
    // The shift of March 3 stays with the job, and those of March 10 and 11 go to the stay.
    for (const shift of state().shifts.slice(1)) {
      state().saveShift({ ...shift, assignmentId: stayId, hospitalId });
    }
    const openPay = () => selectOpenPay(state(), noonOf('2026-03-14'));
    expect(openPay()).toBe(openCents);
    // It asks for an hour more of the shift that stayed.
    const invoice = job().invoices![0]!;
    // 540,000 cents become 555,000. The extra hour must not be credited to the moved shifts, so
    // the open pay has to stay what it was.
    const longer = { ...invoice, amountCents: invoice.amountCents + PAY.rateCents };
    const work = workOfAssignment(state(), 'job')!;
    state().saveInvoice('job', withBilledWork(work, longer, tickedAtFirst(work, longer)));
    expect(openPay()).toBe(openCents);
    // Its work is billed anew.
    state().deleteInvoice('job', invoice.id);
    // Without the invoice all three shifts are open, 540,000 cents, whichever assignment they
    // belong to now.
    expect(openPay()).toBe(3 * SHIFT_CENTS);
  },
);

test('an invoice that is corrected asks no less for a shift that another assignment pays more for', () => {
  startJob();
  accept('2026-03-03');
  const cents = invoiceAll('2026-03-13')!;
  // At 16,000 cents an hour the shift is worth 192,000, which is 12,000 more than the first
  // invoice asked for.
  const pay = { ...PAY, rateCents: PAY.rateCents + 1_000 };
  state().saveAssignment({ ...job(), id: 'stay', title: 'Stay', pay, invoices: undefined });
  state().saveShift({ ...state().shifts[0]!, assignmentId: 'stay' });
  const save = (id: Id, work: AssignmentWork, invoice: Invoice) =>
    state().saveInvoice(id, withBilledWork(work, invoice, tickedAtFirst(work, invoice)));
  const stay = workOfAssignment(state(), 'stay')!;
  const restCents = proposedInvoiceCents(stay, '2026-03-14')!;
  save('stay', stay, invoiceOf('rest', { sentOn: '2026-03-14', amountCents: restCents }));
  const [invoice] = job().invoices!;
  // Read only after the stay's invoice is saved, so that the correction is worked out with both
  // invoices in the store.
  const work = workOfAssignment(state(), 'job')!;
  save('job', work, { ...invoice!, amountCents: cents + 5_000 });
  expect(selectOpenPay(state(), noonOf('2026-03-14'))).toBe(0);
});

test('an invoice lists its shifts also after they were signed for another assignment', () => {
  startJob();
  accept('2026-03-03');
  invoiceAll('2026-03-13');
  const [shift] = state().shifts;
  state().saveAssignment({ ...job(), id: 'stay', title: 'Stay', invoices: undefined });
  state().saveShift({ ...shift!, assignmentId: 'stay' });
  // Signed for 13 hours, which would come to 195,000 cents. The invoice must go on listing the
  // 180,000 it asked for.
  const line = lineOf(shift!.id, '2026-03-03 07:00', '2026-03-03 20:00');
  state().replaceTimesheet(approvedTimesheetOf('week', [line], { assignmentId: 'stay' }));
  const [invoice] = job().invoices!;
  const work = workOfAssignment(state(), 'job')!;
  expect(linesTotalCents(invoiceDocumentLines(work, invoice!))).toBe(SHIFT_CENTS);
});

test('what was asked for a shift that went to another assignment pays for none in its place', () => {
  startJob();
  accept('2026-03-03');
  invoiceAll('2026-03-13');
  const { id, ...shift } = state().shifts[0]!;
  state().saveAssignment({ ...job(), id: 'stay', title: 'Stay', invoices: undefined });
  state().saveShift({ ...shift, id, assignmentId: 'stay' });
  // Without an id this is saved as a new shift, at the same time and still with the job. Clearing
  // the calendar links keeps it from passing for the same event as the moved one.
  state().saveShift({ ...shift, title: 'Clinic', externalId: undefined, sourceLinks: undefined });
  expect(selectOpenPay(state(), noonOf('2026-03-14'))).toBe(SHIFT_CENTS);
});

test('an invoiced shift that was signed for another assignment by mistake is asked for once', () => {
  startJob();
  accept('2026-03-03');
  invoiceAll('2026-03-13');
  const [shift] = state().shifts;
  const stay = { ...job(), id: 'stay', title: 'Stay', invoices: undefined };
  state().saveAssignment(stay);
  state().saveShift({ ...shift!, assignmentId: 'stay' });
  const line = lineOf(shift!.id, '2026-03-03 07:00', '2026-03-03 19:00');
  state().replaceTimesheet(approvedTimesheetOf('week', [line], { assignmentId: 'stay' }));
  // Writes back the copy taken before the move, and so returns the shift to the job. The timesheet
  // signed for the stay remains, and must not make the pay open again.
  state().saveShift(shift!);
  expect(selectOpenPay(state(), noonOf('2026-03-14'))).toBe(0);
});

test('beside a job whose claim is sent, an active one takes the shifts of its own hospital', () => {
  startJob();
  state().setAssignmentStatus('job', 'submitted');
  const add = (id: Id, hospitalId: Id) =>
    useStore.setState({
      assignments: [
        ...state().assignments,
        assignmentOf(id, { hospitalId, startDate: '2026-03-03', endDate: '2026-03-20' }),
      ],
    });
  add('other', 'cedar');
  expect(accept('2026-03-09')).toBe('job');
  expect(accept('2026-03-10', 'Cedar ED shift')).toBe('other');
  add('next', 'mercy');
  // Both the job and this assignment fit by hospital and date. The job's claim is already
  // submitted, so the active one goes first.
  expect(accept('2026-03-11')).toBe('next');
});

// The extension is made on the 16th, so the two cases put the payment before and after it. Both
// edits have to survive either way.
test.each([15, 17])(
  'one phone extends a job, and the other marks its claim paid on March %i',
  (paidOn) => {
    inBothOrders((syncAt, a, b) => {
      // March 2 counts as day zero: the 13th gives 24 × 11 + 12 = 276 hours, which is noon of that
      // day.
      const hourOf = (day: number) => 24 * (day - 2) + 12;
      a.at(at(hourOf(13)), (store) => {
        startJob();
        store.setAssignmentStatus('job', 'submitted');
      });
      // The other phone must have the job before it can close it.
      syncAt(hourOf(14));
      b.at(at(hourOf(paidOn)), (store) => store.setAssignmentStatus('job', 'closed'));
      a.at(at(hourOf(16)), (store) => store.saveAssignment({ ...job(), endDate: '2026-04-10' }));
      syncAt(hourOf(18));
      for (const phone of [a, b]) {
        const [assignment] = phone.state.assignments;
        expect(assignment).toMatchObject({ status: 'closed', endDate: '2026-04-10' });
        // Closed or not, the job takes a shift within its new dates on both phones.
        expect(phone.at(at(hourOf(19)), () => accept('2026-03-24'))).toBe('job');
      }
    });
  },
);
