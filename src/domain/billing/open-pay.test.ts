/*
 * Checks how much pay is still on no invoice, and when a missing rate is pointed out, by altering
 * one closed job of three equal shifts. Older jobs beside it show whether a payer pays without
 * invoices. A helper builds the records for many of the cases, and expected amounts are counted in
 * whole shifts, so that they tell which work is still open. The last tests turn to missing rates
 * and to the income summary of a year, which follows a rule of its own.
 */
import { expect, test } from 'vitest';
import { rangePeriod } from '../dates/periods';
import type { Assignment } from '../records/assignment';
import { assignmentOf, hospitalOf, local, shiftOf } from '../shifts/test-records';
import { buildIncomeSummary } from './income-summary';
import { isRateMissing, openPayCents } from './open-pay';
import { invoiceOf } from './test-records';

const PAY = { rateCents: 15_000, unit: 'hour', payer: 'Northstar' } as const;
/**
 * Each shift goes from 07:00 to 19:00: 12 hours at 15,000 cents are 180,000.
 */
const SHIFT_CENTS = 12 * PAY.rateCents;

/** A job of three shifts, closed three days after its last one. */
const job = assignmentOf('job', {
  startDate: '2026-03-02',
  endDate: '2026-03-13',
  pay: PAY,
  status: 'closed',
  statusSetAt: local('2026-03-16 10:00'),
});
const shifts = ['02', '03', '13'].map((day) =>
  shiftOf(day, `2026-03-${day} 07:00`, `2026-03-${day} 19:00`, { assignmentId: 'job' }),
);

/**
 * Without hospitals in the records, pay comes from the assignments alone. An undefined moment
 * means 20 March too, a week after the last shift and four days after the job was closed.
 */
function openPay(assignments: Assignment[], now = '2026-03-20 10:00', worked = shifts): number {
  const records = { assignments, hospitals: [], shifts: worked, timesheets: [] };
  return openPayCents(records, local(now));
}

test('work counts as soon as it is over, whatever became of the expenses', () => {
  for (const status of ['active', 'submitted', 'closed'] as const) {
    // Closed on 4 March, before its last shift. The 90 days of a closed job run from the later of
    // its end and its closing, so closing it early takes no pay out of sight.
    const early = { ...job, status, statusSetAt: local('2026-03-04 10:00') };
    // The last shift counts from the very minute of its end: 360,000 at 18:59, 540,000 at 19:00.
    expect(openPay([early], '2026-03-13 18:59')).toBe(2 * SHIFT_CENTS);
    expect(openPay([early], '2026-03-13 19:00')).toBe(3 * SHIFT_CENTS);
  }
});

test('work that is over counts also where the clocks of its hospital show the next day', () => {
  const evening = shiftOf('evening', '2026-03-09 11:30', '2026-03-09 23:30', {
    assignmentId: 'job',
  });
  const records = {
    assignments: [job],
    hospitals: [hospitalOf(job.hospitalId, { timeZone: 'America/New_York' })],
    shifts: [evening],
    timesheets: [],
  };
  // The end of a shift and the present are compared as moments, not as dates of some time zone, so
  // ten minutes after its end the shift counts.
  expect(openPayCents(records, local('2026-03-09 23:40'))).toBe(SHIFT_CENTS);
});

/**
 * It ended on 14 November, 126 days before 20 March. That is past the 90 days, so without an
 * invoice it is proof that its payer pays without.
 */
const old = assignmentOf('old', {
  startDate: '2025-11-03',
  endDate: '2025-11-14',
  pay: PAY,
  status: 'closed',
});
const elsewhere = { ...old, id: 'elsewhere', pay: { ...PAY, payer: 'Cedar' } };

/** With an invoice for the first two shifts of the job, or for something else. */
const invoiced = (assignment: Assignment, amountCents = 100_000): Assignment => {
  // Older jobs have no shifts here. Their invoice matters only by being there: it shows that the
  // payer gets invoices.
  const billedShifts = assignment.id === 'job' ? shifts.slice(0, 2) : [];
  const invoice = { sentOn: '2026-03-16', amountCents, billedShifts };
  return { ...assignment, invoices: [invoiceOf(assignment.id, invoice)] };
};

// The number is that of the shifts still open. Closed on 16 March, the job is told of until 14
// June, 90 days later, and no more on 15 June. Once there is an invoice anywhere, only jobs of the
// same payer can show that it pays without; as long as there is none, a job for another payer
// shows it too.
test.each<[string, number, Assignment[], now?: string]>([
  ['of a first job', 3, [job]],
  ['of which a part was invoiced', 1, [invoiced(job, 2 * SHIFT_CENTS)]],
  ['for 90 days', 3, [job], '2026-06-14 10:00'],
  ['for no longer', 0, [job], '2026-06-15 10:00'],
  ['where the payer gets invoices', 3, [job, invoiced(old)]],
  ['where only another payer pays without', 3, [job, elsewhere, invoiced(old)]],
  ['not where the payer pays without', 0, [job, old, invoiced(elsewhere)]],
  ['not where the user never writes any', 0, [job, elsewhere]],
  ['where only expenses are known of older jobs', 3, [job, { ...old, pay: undefined }]],
  ['where nothing older was closed', 3, [job, { ...old, status: 'submitted' }]],
])(
  'pay that is on no invoice is told of once a job is closed: %s',
  (_, count, assignments, now) => {
    expect(openPay(assignments, now)).toBe(count * SHIFT_CENTS);
  },
);

test('a job that is never closed is told of for good, unless its payer pays without invoices', () => {
  const open = { ...job, status: 'active' } as const;
  expect(openPay([open], '2027-06-11 10:00')).toBe(3 * SHIFT_CENTS);
  // A job still active has only its end, 13 March, to count from: 11 June is day 90 and 12 June
  // day 91. From then on the older job decides. Without an invoice it ends the reminder, with one
  // all 540,000 stay.
  expect(openPay([open, old], '2026-06-11 10:00')).toBe(3 * SHIFT_CENTS);
  expect(openPay([open, old], '2026-06-12 10:00')).toBe(0);
  expect(openPay([open, invoiced(old)], '2026-06-12 10:00')).toBe(3 * SHIFT_CENTS);
});

test('what is left of a shift that was billed for less brings no closed job back', () => {
  // 350,000 for two shifts worth 360,000 leaves 10,000. An active job still tells of that. A
  // closed one needs a shift with its full pay open, and then the rest is added to it.
  const forLess = invoiced(job, 2 * SHIFT_CENTS - 10_000);
  const billed = shifts.slice(0, 2);
  expect(openPay([{ ...forLess, status: 'active' }], undefined, billed)).toBe(10_000);
  expect(openPay([forLess], undefined, billed)).toBe(0);
  // The next invoice proposes both.
  expect(openPay([forLess])).toBe(SHIFT_CENTS + 10_000);
});

test.each<[string, boolean, Partial<Assignment>, others?: Assignment[]]>([
  ['of work that is over', true, {}],
  ['where only its payer is named', true, { pay: { ...PAY, rateCents: 0 } }],
  ['not where it is known', false, { pay: PAY }],
  ['not where it was cleared, as for wages', false, { pay: { rateCents: 0, unit: 'hour' } }],
  ['not where an invoice asks for it', false, { invoices: [invoiceOf('typed')] }],
  ['not once the job was closed without', false, { status: 'closed' }],
  ['not before any work is over', false, { id: 'next' }],
  ['not where an earlier job there was closed without', false, {}, [{ ...old, pay: undefined }]],
  ['whatever another job there has paid', true, {}, [old]],
])('a rate is missed %s', (_, isMissing, fields, others = []) => {
  // The fields of a row come last, so they can bring back a rate or a status. The job is among the
  // records itself: closed without a rate, it is its own sign that none is missed. Under another
  // id it has no shifts, as these belong to the job.
  const unpaid = { ...job, status: 'active' as const, pay: undefined, ...fields };
  const records = { assignments: [unpaid, ...others], hospitals: [], shifts, timesheets: [] };
  expect(isRateMissing(records, unpaid, local('2026-03-20 10:00'))).toBe(isMissing);
});

test('the taxes of a year ask for all pay that is on no invoice, also of payers who want none', () => {
  const missing = (assignments: Assignment[], from: string, now = '2027-01-05 10:00') => {
    const records = { assignments, hospitals: [], shifts, timesheets: [] };
    const period = rangePeriod(from, '2026-12-31');
    return buildIncomeSummary(period, records, local(now)).undecided.neverInvoicedCents;
  };
  // By January 2027 the reminder would be silent, as the job was closed long ago and the older one
  // shows a payer without invoices. The taxes count all three shifts nevertheless.
  expect(missing([job, old], '2026-01-01')).toBe(3 * SHIFT_CENTS);
  // Each shift counts by its own day, so a period from 3 March leaves out the first one.
  expect(missing([job, old], '2026-03-03')).toBe(2 * SHIFT_CENTS);
  // A calendar has moved them past the days of the job.
  expect(missing([{ ...job, endDate: '2026-03-02' }], '2026-03-03')).toBe(2 * SHIFT_CENTS);
  // On 4 March the third shift is still to come.
  expect(missing([job], '2026-01-01', '2026-03-04 10:00')).toBe(2 * SHIFT_CENTS);
  expect(missing([invoiced(job, 2 * SHIFT_CENTS)], '2026-01-01')).toBe(SHIFT_CENTS);
  // What was billed for less is settled.
  expect(missing([invoiced(job, 2 * SHIFT_CENTS - 10_000)], '2026-01-01')).toBe(SHIFT_CENTS);
});
