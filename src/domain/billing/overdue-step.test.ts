/*
 * Checks which step an overdue invoice calls for: to send it, to remind its payer, or to match a
 * deposit that seems to pay it. The table varies one deposit and whether the invoice went out, and
 * holds the step against the text of the alert, as both have to tell the same story. The last test
 * lets equal invoices compete for too few deposits.
 */
import { expect, test } from 'vitest';
import { overdueInvoiceEvents } from '../notifications/events/money-events';
import type { Deposit } from '../records/deposit';
import { assignmentOf } from '../shifts/test-records';
import { overdueStep } from './overdue-step';
import { depositOf, invoiceOf } from './test-records';

const TODAY = '2026-05-01';

/**
 * The texts below rest on the defaults of this invoice: 100,000 cents, due on 1 April.
 */
const late = invoiceOf('late');
/**
 * The larger invoice gives a deposit of 300,000 something else to pay, and the second assignment
 * makes its hospital a payer that a deposit can come from.
 */
const assignments = [
  assignmentOf('a', {
    title: 'Spring',
    pay: { rateCents: 0, unit: 'hour', payer: 'Harbor Staffing' },
    invoices: [late, invoiceOf('larger', { amountCents: 300_000 })],
  }),
  assignmentOf('b', { pay: { rateCents: 0, unit: 'hour', payer: 'Mercy Hospital' } }),
];

const NOT_SENT = '$1,000.00 for Spring was due 30 days ago. Not sent from Velno.';
const SENT = '$1,000.00 for Spring was due 30 days ago.';

// A deposit 500 cents short still passes as the payment, one of 60,000 doesn't. Until that one is
// matched, the alert asks for the full $1,000.00; afterwards for the $400.00 left, with a reminder
// even though no contact shows that the invoice was sent.
test.each<[string, Partial<Deposit> | undefined, boolean, string, string | undefined]>([
  ['nobody sent it', undefined, false, 'send', NOT_SENT],
  ['it went out', undefined, true, 'remind', SENT],
  ['its payment came', {}, true, 'match', undefined],
  ['its payment came, less fees', { amountCents: 99_500 }, false, 'match', undefined],
  ['a part of it came', { amountCents: 60_000 }, true, 'remind', SENT],
  [
    'a part of it was matched',
    {
      amountCents: 60_000,
      matchedAt: '2026-04-02T12:00:00.000Z',
      applications: [{ assignmentId: 'a', invoiceId: 'late', amountCents: 60_000 }],
    },
    false,
    'remind',
    '$400.00 for Spring was due 30 days ago.',
  ],
  ['another hospital paid as much', { description: 'MERCY HOSP PAYROLL' }, true, 'remind', SENT],
  ['another invoice was paid', { amountCents: 300_000 }, true, 'remind', SENT],
  ['the deposit is no income', { dismissedAt: '2026-04-02T12:00:00.000Z' }, true, 'remind', SENT],
  ['the deposit is from years ago', { date: '2024-04-01' }, true, 'remind', SENT],
])('an overdue invoice, when %s', (_when, deposit, isSent, kind, told) => {
  const records = {
    assignments,
    hospitals: [],
    deposits: deposit ? [depositOf('d', deposit)] : [],
    invoiceContacts: isSent ? [{ invoiceId: 'late' }] : [],
  };
  expect(overdueStep(late, records).kind).toBe(kind);
  // The larger invoice may have an alert as well, so the right one is found by its key. Where a
  // deposit waits to be matched, there must be no text.
  const alerts = overdueInvoiceEvents(records, [], TODAY);
  expect(alerts.find((alert) => alert.key.includes('late'))?.body).toBe(told);
});

test('of several weeks of the same pay, each needs a deposit of its own', () => {
  const weeks = ['2026-03-13', '2026-03-20', '2026-03-27'].map((dueOn, at) =>
    invoiceOf(`week ${at}`, { sentOn: '2026-03-06', dueOn }),
  );
  // All three were sent, so the week left without a deposit gets a reminder.
  const records = {
    assignments: [assignmentOf('a', { invoices: weeks })],
    hospitals: [],
    deposits: ['2026-03-18', '2026-03-25'].map((date) => depositOf(date, { date })),
    invoiceContacts: weeks.map(({ id }) => ({ invoiceId: id })),
  };
  const steps = (order: typeof weeks) => order.map((week) => overdueStep(week, records));
  const expected = [
    { kind: 'match', depositId: '2026-03-18' },
    { kind: 'match', depositId: '2026-03-25' },
    { kind: 'remind' },
  ];
  expect(steps(weeks)).toEqual(expected);
  // Each call answers for a single invoice, yet no deposit may serve two. The earliest due gets
  // the earliest deposit, in whatever order the weeks are asked about.
  expect(steps(weeks.toReversed())).toEqual(expected.toReversed());
});
