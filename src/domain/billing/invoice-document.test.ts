/*
 * Runs small sets of records through the ledger, the document builder and the HTML page, and
 * checks which work each invoice lists and for how much. Most tests build one assignment with
 * workOf and vary a single thing: a signature, a rate, a time zone or a stored invoice. The ledger
 * spreads work over all invoices of the assignment, so those under test have to be part of its
 * records; a lone invoice with nothing stored takes all that is over. The amounts are chosen to
 * add up from hours and rate, so a shift on the wrong invoice or with the wrong hours shows in the
 * expected lines.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { Invoice } from '../records/assignment';
import type { PayTerms } from '../records/pay-terms';
import type { Shift } from '../records/shift';
import type { Timesheet } from '../records/timesheet';
import { allDayShiftOf, assignmentOf, hospitalOf, shiftOf } from '../shifts/test-records';
import { approvedTimesheetOf, lineOf, signedAt } from '../timesheets/test-records';
import { workOfAssignment } from './assignment-work';
import { tickedAtFirst, withBilledWork } from './invoice-amount';
import {
  buildInvoiceDocument,
  invoiceDocumentLines,
  invoiceDocumentTitle,
  invoiceTemplateValues,
  workNote,
} from './invoice-document';
import { invoiceToHtml } from './invoice-page';
import { invoiceOf } from './test-records';

// One test sets TZ to that of another phone. Left in place, it would change how later tests read
// local times.
afterEach(() => vi.unstubAllEnvs());

/**
 * In cents: a shift of 12 h comes to 180,000, and 11.5 signed hours come to 172,500.
 */
const HOURLY: PayTerms = { rateCents: 15_000, unit: 'hour' };

/**
 * The assignment's id stands before the spread, so a shift that names another assignment keeps it
 * and can show that it isn't billed here.
 */
const workOf = (
  shifts: Shift[],
  timesheets: Timesheet[] = [],
  pay = HOURLY,
  invoices: Invoice[] = [],
) => ({
  assignment: assignmentOf('block', { pay, invoices }),
  hospital: hospitalOf('alder', { timeZone: 'America/Chicago' }),
  shifts: shifts.map((shift) => ({ assignmentId: 'block', ...shift })),
  timesheets,
});

/**
 * 12 h long. The date is both id and title, so the same text serves to tick a shift and to find it
 * in the printed lines; later fields override either.
 */
const day = (date: string, fields: Partial<Shift> = {}) =>
  shiftOf(date, `2026-03-${date} 07:00`, `2026-03-${date} 19:00`, { title: date, ...fields });
/**
 * Ends half an hour before the shift of the same id, so the printed hours tell the source: 11.5 h
 * come from the signature, 12 h from the shift itself.
 */
const signedDay = (date: string, fields = {}) =>
  lineOf(date, `2026-03-${date} 07:00`, `2026-03-${date} 18:30`, fields);

/** An invoice of that day for all that is over. */
const MARCH_9 = { sentOn: '2026-03-09', amountCents: 1_000_000 };

/** What each invoice of an assignment lists, in the order of the assignment. */
function billed(work: ReturnType<typeof workOf>): string[] {
  // Cuts the basis before the rate, so "12 h × $150.00/hr" becomes "12 h". An invoice that lists
  // nothing gives an empty string, which keeps its place in the result.
  return (work.assignment.invoices ?? []).map((invoice) =>
    invoiceDocumentLines(work, invoice)
      .map(({ description, basis }) => `${description}: ${basis.split(' ×', 1)[0]}`)
      .join(', '),
  );
}

test('each shift is on one invoice, that after which it ended', () => {
  const shifts = [
    day('02'),
    shiftOf('n', '2026-03-05 19:00', '2026-03-06 07:00', { title: 'night' }),
    shiftOf('m', '2026-03-05 12:00', '2026-03-06 00:00', { title: 'until midnight' }),
    day('09'),
    day('03', { deletedAt: '2026-03-04T12:00:00.000Z' }),
    day('04', { origin: 'calendar_auto' }),
    day('05', { assignmentId: 'other' }),
  ];
  // Each amount pays for exactly two shifts of 12 h: 2 × 180,000.
  const invoices = [
    // Two of one day: the ids say nothing about which came first.
    invoiceOf('z', { sentOn: '2026-03-05', amountCents: 360_000 }),
    invoiceOf('a', { sentOn: '2026-03-05', amountCents: 360_000 }),
    invoiceOf('m', { sentOn: '2026-03-09', amountCents: 360_000 }),
  ];
  // The end decides: a shift that stops at midnight still belongs to the 5th, while the night that
  // runs into the 6th waits for the next invoice. The second invoice of the 5th finds nothing
  // left. Deleted shifts, unconfirmed ones from the calendar and those of another assignment
  // appear nowhere.
  expect(billed(workOf(shifts, [], HOURLY, invoices))).toEqual([
    '02: 12 h, until midnight: 12 h',
    '',
    'night: 12 h, 09: 12 h',
  ]);
});

test('what the approver signed is billed as signed, and what came later by its own times', () => {
  const shifts = [
    day('02'),
    day('03'),
    // Over before the approver signed, and not on the timesheet: it wasn't worked.
    day('04'),
    // An extra shift after the timesheet was signed.
    day('07'),
  ];
  // The moment of signing divides the shifts that aren't on the timesheet: the 4th was over by
  // then and is dropped, the 7th came later and is billed.
  const friday = signedAt('2026-03-06 17:00');
  const signed = approvedTimesheetOf('t', [signedDay('02'), signedDay('03')], { signOff: friday });
  const invoices = [invoiceOf('i', { sentOn: '2026-03-09', amountCents: 705_000 })];
  expect(billed(workOf(shifts, [signed], HOURLY, invoices))).toEqual([
    '02: 11.5 h, 03: 11.5 h, 07: 12 h',
  ]);

  // On Sunday the user confirms one of Thursday, and enters anew what was signed as another shift.
  const sunday = '2026-03-08T15:00:00.000Z';
  // The confirmation, not the date of the shift, makes the 5th count as later than the signature.
  // The one entered anew has the times of a signed line, so billing both would ask for the same
  // day twice.
  const late = [
    day('05', { origin: 'calendar_auto', confirmedAt: sunday }),
    day('03', { id: 'anew', createdAt: sunday }),
  ];
  // Without its shift the signed line of the 3rd has no title of its own, and prints that of the
  // assignment, "Block block".
  const remaining = shifts.filter(({ id }) => id !== '03');
  expect(billed(workOf([...remaining, ...late], [signed], HOURLY, invoices))).toEqual([
    '02: 11.5 h, Block block: 11.5 h, 05: 12 h, 07: 12 h',
  ]);

  // Another phone had the week signed with more of its shifts.
  const again = approvedTimesheetOf('u', [signedDay('03', { breakMinutes: 30 }), signedDay('04')]);
  // The 3rd is on both timesheets but is billed once, with the break: 11.5 h less 30 minutes is 11
  // h. The 4th is now signed too, so it returns with its signed hours.
  expect(billed(workOf(shifts, [again, signed], HOURLY, invoices))).toEqual([
    '02: 11.5 h, 03: 11 h, 04: 11.5 h',
  ]);

  // A draft decides nothing: all four shifts count by their own times again, also the 4th, which
  // the signature had ruled out.
  const { signOff: _signed, ...reopened } = { ...signed, status: 'draft' as const };
  expect(billed(workOf(shifts, [reopened], HOURLY, invoices))).toEqual([
    '02: 12 h, 03: 12 h, 04: 12 h, 07: 12 h',
  ]);
});

test('an invoice that was sent without a rate is sent again with the one entered since', () => {
  const unpriced = workOf([day('02')], [], { ...HOURLY, rateCents: 0 });
  const invoice = invoiceOf('i', { amountCents: 180_000 });
  const source = { invoice, receivedCents: 0, today: invoice.sentOn };
  const { lines } = buildInvoiceDocument({ ...unpriced, ...source });
  // Passes the lines as they were sent, without prices, so that only the rate differs from the
  // first document.
  const sentAgainAt = (rateCents: number) =>
    buildInvoiceDocument({
      ...workOf([day('02')], [], { ...HOURLY, rateCents }),
      ...source,
      invoice: { ...invoice, lines },
    });
  // 12 h at this rate are exactly the 180,000 of the invoice, so the line can take its price and
  // leave no adjustment.
  expect(sentAgainAt(15_000)).toMatchObject({
    lines: [{ basis: '12 h × $150.00/hr' }],
    adjustmentCents: 0,
  });
  // Here 12 h would come to 204,000, which isn't what was asked for, so the lines stay as sent.
  expect(sentAgainAt(17_000).lines).toEqual(lines);
});

test('the user reads where the amount and its work disagree before the payer does', () => {
  const work = workOf([day('02'), day('03')]);
  const unsaved = invoiceOf('i', { sentOn: '2026-03-09', amountCents: 360_000 });
  const stored = withBilledWork(work, unsaved, ['02', '03']);
  const oneDeleted = workOf([day('02')], [], HOURLY, [stored]);
  const noteFor = (invoice: Invoice, changes: Partial<Invoice> = {}) => {
    // Repeats what the editor does: the invoice is stored first, its ticks are derived from that,
    // and only then do the changes apply. Ticks taken after a change of amount could differ.
    const { assignment, ...others } = oneDeleted;
    const after = { ...others, assignment: { ...assignment, invoices: [invoice] } };
    const ticked = tickedAtFirst(after, invoice);
    return workNote(after, withBilledWork(after, { ...invoice, ...changes }, ticked));
  };
  // The invoice still asks for 360,000, but only the 180,000 of the 2nd is left to list.
  const note = '$1,800.00 of work is listed; $1,800.00 is printed as “Adjustment”';
  expect(noteFor(stored)).toBe(note);
  expect(noteFor(stored, { amountCents: 180_000 })).toBeUndefined();
  const sent = { ...stored, lines: invoiceDocumentLines(work, stored) };
  expect(noteFor(sent)).toBe('It was sent with $3,600.00 of work, which now comes to $1,800.00');
  expect(workNote(workOf([day('02'), day('03')], [], HOURLY, [sent]), sent)).toBeUndefined();
  // Nor is there a word of what the next invoice asks for.
  const longer = shiftOf('03', '2026-03-03 07:00', '2026-03-03 21:00');
  // The shift now lasts 14 h, so 2 h, or 30,000, are open beyond what this invoice asked for it.
  // That is left to the next one.
  expect(workNote(workOf([day('02'), longer], [], HOURLY, [sent]), sent)).toBeUndefined();
  for (const invoice of [stored, sent]) {
    expect(workNote(workOf([], [], HOURLY, [invoice]), invoice)).toBe('None of its shifts is left');
  }
  // These lines were made after the deletion, so what was sent and what is left are both 180,000.
  expect(noteFor({ ...stored, lines: invoiceDocumentLines(oneDeleted, stored) })).toBeUndefined();
  // A new amount discards the sent lines, so the note is again about the adjustment: 200,000 less
  // 180,000.
  expect(noteFor(sent, { amountCents: 200_000 })).toContain('$200.00 is printed');
});

test('after a flight home an invoice lists the same days', () => {
  const denver = hospitalOf('alder', { timeZone: 'America/Denver' });
  // From 11 PM on Saturday, and from 3 PM to 11 PM on the day on which the first invoice goes out.
  const night = { start: '2026-03-08T06:00:00.000Z', end: '2026-03-08T13:00:00.000Z' };
  const evening = { start: '2026-03-10T21:00:00.000Z', end: '2026-03-11T05:00:00.000Z' };
  const shifts = [
    { ...day('07'), ...night },
    { ...day('10'), ...evening },
  ];
  const signed = approvedTimesheetOf('t', [{ ...signedDay('07'), ...night }]);
  // The clocks go forward during the night shift, so it lasts 7 h; with the 8 h of the evening
  // that makes 15 h, or 225,000.
  const invoices = ['2026-03-10', '2026-03-20'].map((sentOn) =>
    invoiceOf(sentOn, { sentOn, amountCents: 225_000 }),
  );
  const work = { ...workOf(shifts, [signed], HOURLY, invoices), hospital: denver };
  const datesFrom = (phone: string) => {
    vi.stubEnv('TZ', phone);
    return invoices.map((invoice) => invoiceDocumentLines(work, invoice).map(({ date }) => date));
  };
  const dates = [['2026-03-07', '2026-03-10'], []];
  expect(datesFrom('America/Denver')).toEqual(dates);
  // By New York's clock the night would begin on the 8th and the evening would end on the 11th,
  // after the first invoice. The dates hold because they follow the hospital's zone.
  expect(datesFrom('America/New_York')).toEqual(dates);
});

test('a signed shift is on the invoice of the day on which it was to end', () => {
  const shifts = [
    shiftOf('early', '2026-03-05 17:00', '2026-03-06 01:00', { title: 'left early' }),
    shiftOf('late', '2026-03-06 15:00', '2026-03-06 23:00', { title: 'stayed on' }),
  ];
  const signed = approvedTimesheetOf('t', [
    lineOf('early', '2026-03-05 17:00', '2026-03-05 23:30'),
    lineOf('late', '2026-03-06 15:00', '2026-03-07 01:00'),
  ]);
  // 240,000 pays for the planned 16 h. The signed 16.5 h come to more, and both shifts are listed
  // in full all the same.
  const invoices = ['2026-03-05', '2026-03-06', '2026-03-09'].map((sentOn) =>
    invoiceOf(sentOn, { sentOn, amountCents: 240_000 }),
  );
  expect(billed(workOf(shifts, [], HOURLY, invoices))).toEqual([
    '',
    'left early: 8 h, stayed on: 8 h',
    '',
  ]);
  expect(billed(workOf(shifts, [signed], HOURLY, invoices))).toEqual([
    '',
    'left early: 6.5 h, stayed on: 10 h',
    '',
  ]);
});

test('shifts that were signed for a deleted assignment are billed by the one they went to', () => {
  const { assignment, hospital, shifts } = workOf([day('02')]);
  const timesheets = [approvedTimesheetOf('t', [signedDay('02')], { assignmentId: 'gone' })];
  const records = { assignments: [assignment], hospitals: [hospital], shifts, timesheets };
  // 180,000 is 12 h, the shift's own times; the 11.5 h signed for the other assignment would give
  // 172,500.
  const lines = invoiceDocumentLines(workOfAssignment(records, 'block')!, MARCH_9);
  expect(lines).toMatchObject([{ amountCents: 180_000 }]);
});

test('hours on call have a line and a rate of their own', () => {
  const lines = [
    signedDay('02', { breakMinutes: 15, callHours: 2.5 }),
    // On call for a day, and never called in.
    lineOf('03', '2026-03-03 07:00', '2026-03-04 07:00', { breakMinutes: 1440, callHours: 24 }),
  ];
  const printed = (pay: Partial<PayTerms>) =>
    invoiceDocumentLines(
      workOf([day('02')], [approvedTimesheetOf('t', lines)], { ...HOURLY, ...pay }),
      MARCH_9,
    ).map((line) => `${line.description}: ${line.basis} = ${line.amountCents ?? '—'}`);
  // The first line is 11.5 h less 15 minutes. The break of 1440 minutes takes up the whole second
  // shift, so that one has no line for worked hours.
  expect(printed({ callRateCents: 5_000 })).toEqual([
    '02: 11.25 h × $150.00/hr = 168750',
    'On call: 2.5 h on call × $50.00/hr = 12500',
    'On call: 24 h on call × $50.00/hr = 120000',
  ]);
  // Without a rate for calls their hours are still printed, but with no amount.
  expect(printed({ unit: 'shift' })).toEqual([
    '02: 1 shift × $150.00/shift = 15000',
    'On call: 2.5 h on call = —',
    'On call: 24 h on call = —',
  ]);
  expect(printed({ rateCents: 0, callRateCents: 5_000 })[0]).toBe('02: 11.25 h worked = —');
});

test('a day rate pays the days on the hospital’s wall, less the break', () => {
  // In Denver the clocks go back that night, in Phoenix they never do.
  const night = ['2026-10-31 07:00', '2026-11-01 07:00'] as const;
  const shift = shiftOf('shift', ...night);
  const signed = approvedTimesheetOf('t', [
    lineOf('shift', ...night),
    lineOf('m', '2026-10-20 07:00', '2026-10-21 07:30', { breakMinutes: 30 }),
  ]);
  // Three results for each zone: the two signed lines by date, the 20th first, and then the same
  // night billed from the shift alone.
  const basisIn = (timeZone: string) =>
    [[signed], []].flatMap((timesheets) => {
      const work = workOf([shift], timesheets, { rateCents: 120_000, unit: 'day' });
      const lines = invoiceDocumentLines(
        { ...work, hospital: hospitalOf('alder', { timeZone }) },
        { ...MARCH_9, sentOn: '2026-11-09' },
      );
      return lines.map(({ basis }) => basis.split(' ×', 1)[0]);
    });
  expect(basisIn('America/Denver')).toEqual(['1 day', '1 day', '1 day']);
  // The night lasts 25 h. Denver's clock shows 24 of them, one day; Phoenix's shows all 25, and a
  // day that has begun counts in full. The line of the 20th has 24.5 h less its break, so it stays
  // at one day in both.
  expect(basisIn('America/Phoenix')).toEqual(['1 day', '2 days', '2 days']);
});

test('a document says what was billed, received and is still open', () => {
  const invoice = invoiceOf('i', { sentOn: '2026-03-03', amountCents: 300_000 });
  const source = {
    ...workOf([day('02'), allDayShiftOf('03', ['2026-03-03', '2026-03-04'], '-07:00')]),
    invoice,
    identity: { name: 'Ada <Quist>', business: '', address: '12 Lake Road\nDuluth' },
    profile: { payer: 'H', invoicePrefix: '', nextInvoiceNumber: 1, billingEmail: '' },
    number: 'INV-0042',
    receivedCents: 40_000,
    today: '2026-04-06',
  };
  const document = buildInvoiceDocument(source);
  // Only the 12 h of the 2nd have a price, so 300,000 less 180,000 is the adjustment. The 40,000
  // received lower the balance, not the total. 29 days from March 3 end on April 1, five days
  // before today.
  expect(document).toMatchObject({
    payer: 'Hospital alder',
    netDays: 29,
    adjustmentCents: 120_000,
    totalCents: 300_000,
    balanceCents: 260_000,
    daysOverdue: 5,
  });
  expect(document).not.toHaveProperty('billingEmail');
  // Of an all-day shift paid by the hour nobody knows the hours.
  expect(document.lines[1]).not.toHaveProperty('amountCents');
  expect(invoiceDocumentTitle(document)).toBe('Invoice INV-0042 – Hospital alder');
  expect(invoiceTemplateValues(document)).toMatchObject({
    balance: '$2,600.00',
    overdue: '5 days',
    doctor: 'Ada <Quist>',
  });

  const page = invoiceToHtml(document);
  // Text of the user is escaped before line breaks become tags, so a name with angle brackets
  // prints as typed.
  expect(page).toContain('<h1>Ada &lt;Quist&gt;</h1>\n<p class="muted">12 Lake Road<br>Duluth</p>');
  expect(page).toContain('<td>Adjustment</td><td></td><td class="n">$1,200.00</td>');
  expect(page).toContain('<td>Received</td><td class="n">-$400.00</td>');
  expect(page).not.toContain('How to pay');

  const covered = buildInvoiceDocument({ ...source, receivedCents: 300_000 });
  expect(covered).toMatchObject({ balanceCents: 0, daysOverdue: 0 });
  // With nothing left to pay, the template names the total instead of a balance of zero.
  expect(invoiceTemplateValues(covered).balance).toBe('$3,000.00');

  // Who paid without a deposit is asked for nothing, nor is who need not pay at all.
  const paid = { ...invoice, paidOn: '2026-03-30' };
  // The day of payment settles the invoice by itself, whether the paid amount is absent or 0.
  for (const paidInvoice of [paid, { ...paid, paidCents: 0 }]) {
    const asked = buildInvoiceDocument({ ...source, invoice: paidInvoice, receivedCents: 0 });
    expect(invoiceToHtml(asked)).toContain('<td>Balance due</td><td class="n">$0.00</td>');
  }

  // With no shifts to list, a single line for the services stands in for the work, and nothing is
  // left over to adjust.
  const bare = buildInvoiceDocument({ ...source, shifts: [], number: undefined });
  expect(bare.adjustmentCents).toBe(0);
  expect(invoiceDocumentTitle(bare)).toBe('Invoice – Hospital alder');
  expect(invoiceToHtml(bare)).toContain('<td>Locum services – Block block</td><td></td>');
});
