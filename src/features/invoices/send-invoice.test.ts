/*
 * Sends an invoice by mail and by share sheet against the app's store, and checks what goes out
 * and what is recorded. The mail app and the PDF printer are mocked; the printer writes a short
 * text to the file it is given, so the page is read from its calls and the attachment from the
 * file. Before each test there is one assignment with one invoice, no payer profile and no
 * contact. The order of sends within a test matters, as a logged one changes what the next
 * produces.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { invoiceOf } from '@/domain/billing/test-records';
import { assignmentOf, shiftOf } from '@/domain/shifts/test-records';
import { accessibility } from '@/platform/accessibility';
import { files } from '@/platform/files';
import { mailApp } from '@/platform/mail-app';
import { pdfPrinter } from '@/platform/pdf-printer';
import { shareSheet } from '@/platform/share-sheet';
import { useStore } from '@/store/store';
import { useToastSlot } from '@/ui/feedback/toast';
import { openInvoiceEmail, shareInvoicePdf, type InvoiceSendTarget } from './send-invoice';

// Vitest moves these mocks above the imports, so the code under test gets the same objects as the
// tests.
vi.mock('@/platform/mail-app', () => ({ mailApp: { takesFiles: true, open: vi.fn() } }));
vi.mock('@/platform/pdf-printer', () => ({ pdfPrinter: { writesFiles: true, print: vi.fn() } }));

const open = vi.mocked(mailApp.open);
const send: InvoiceSendTarget = {
  assignmentId: 'block',
  invoiceId: 'i',
  kind: 'invoice',
  email: { to: 'ap@harbor.example', subject: 'Invoice {number}', body: '{amount}' },
};
/**
 * A function and not a constant, so that each check reads the store as it is after the send and
 * not as it was before.
 */
const stored = () => useStore.getState();
const numbers = () => stored().assignments[0]?.invoices?.map(({ reference }) => reference);

beforeEach(() => {
  vi.spyOn(accessibility, 'announce').mockReturnValue();
  vi.spyOn(shareSheet, 'shareFile').mockResolvedValue();
  vi.mocked(pdfPrinter.print).mockImplementation((_, uri) => files.writeText(uri, 'PDF'));
  useStore.setState({
    assignments: [assignmentOf('block', { invoices: [invoiceOf('i')] })],
    payerProfiles: [],
    invoiceContacts: [],
  });
});

test('the mail app gets the e-mail with the number just claimed, and the PDF with an invoice', async () => {
  open.mockResolvedValue(true);
  expect(await openInvoiceEmail(send)).toBe(true);
  const [mail] = open.mock.lastCall ?? [];
  expect(mail).toMatchObject({ to: 'ap@harbor.example', subject: 'Invoice INV-0001' });
  expect(await files.readText(mail?.attachment ?? '')).toBe('PDF');
  expect(stored().invoiceContacts).toMatchObject([
    { invoiceId: 'i', kind: 'invoice', subject: 'Invoice INV-0001', to: 'ap@harbor.example' },
  ]);

  await openInvoiceEmail({ ...send, kind: 'reminder' });
  expect(open.mock.lastCall?.[0].attachment).toBeUndefined();
});

test('an invoice that first goes out late is overdue only for who has had it before', async () => {
  open.mockResolvedValue(true);
  const email = { ...send.email, body: '{overdue}' };
  const printed = () => vi.mocked(pdfPrinter.print).mock.lastCall?.[0];
  // Nothing is logged yet, so this page must not speak of days overdue. The send leaves an entry,
  // and with it the next page does.
  await openInvoiceEmail(send);
  expect(printed()).not.toMatch(/\d+ days overdue/);
  await openInvoiceEmail(send);
  expect(printed()).toMatch(/\d+ days overdue/);

  // Without an entry, it may have been sent by other means.
  useStore.setState({ invoiceContacts: [] });
  await openInvoiceEmail({ ...send, kind: 'reminder', email });
  expect(open.mock.lastCall?.[0].body).toMatch(/^[1-9]\d* days$/);
});

test('a corrected invoice says so on the page, in the e-mail and in its file’s name', async () => {
  open.mockResolvedValue(true);
  await openInvoiceEmail(send);
  const [invoice] = stored().assignments[0]!.invoices!;
  // Taking 100 cents off makes the invoice differ from the one that was sent, which turns the next
  // send into a correction.
  stored().saveInvoice('block', { ...invoice!, amountCents: invoice!.amountCents - 100 });
  const replaces = /^Corrected invoice: replaces INV-0001 of \w+ \d+, \d+ for \$[\d,.]+\.\n\n/;

  await openInvoiceEmail({ ...send, kind: 'reminder' });
  const [reminder] = open.mock.lastCall ?? [];
  // The subject of a reminder stays as it was and only its body tells of the correction. The
  // invoice sent below says so in both.
  expect(reminder).toMatchObject({
    subject: 'Invoice INV-0001',
    body: expect.stringMatching(replaces),
  });

  // The reminder brought no copy, so the first is still the one to be replaced.
  await openInvoiceEmail(send);
  const [mail] = open.mock.lastCall ?? [];
  expect(mail).toMatchObject({
    subject: 'Corrected: Invoice INV-0001',
    body: expect.stringMatching(replaces),
  });
  // The attachment is an encoded URI, so its spaces and dash can be compared only once decoded.
  expect(decodeURIComponent(mail?.attachment ?? '')).toContain('Corrected invoice INV-0001 – ');
  expect(vi.mocked(pdfPrinter.print).mock.lastCall?.[0]).toContain('Corrected invoice: replaces');
  // The entry in the middle is the reminder, which went out without a PDF and so has no number.
  expect(stored().invoiceContacts.map(({ number }) => number)).toEqual([
    'INV-0001',
    undefined,
    'INV-0001',
  ]);
});

test('without a mail app nothing counts as sent, and the next try takes no other number', async () => {
  open.mockResolvedValue(false);
  expect(await openInvoiceEmail(send)).toBe(false);
  expect(await openInvoiceEmail(send)).toBe(false);
  // The number is claimed before the mail app is asked to open, and the invoice keeps it when that
  // fails. The second try uses it again, so the next number is 2 and not 3.
  expect(numbers()).toEqual(['INV-0001']);
  expect(stored().payerProfiles).toMatchObject([{ nextInvoiceNumber: 2 }]);
  expect(stored().invoiceContacts).toEqual([]);
});

test('an invoice that is deleted while the share sheet is open has nothing logged', async () => {
  // Deletes the invoice from within the share, so that it is gone by the time the send would be
  // logged.
  vi.spyOn(shareSheet, 'shareFile').mockImplementationOnce(async () => {
    stored().deleteInvoice('block', 'i');
  });
  await shareInvoicePdf(send);
  expect(stored().invoiceContacts).toEqual([]);
});

test('sent again, an invoice lists what it listed, but for a title that was corrected', async () => {
  const worked = (id: string, title = 'Day') =>
    shiftOf(id, `2026-03-${id} 07:00`, `2026-03-${id} 19:00`, { assignmentId: 'block', title });
  // Spreads the stored assignment first, so that its invoice keeps the lines from an earlier send
  // and only the pay changes.
  const setRate = (rateCents: number) =>
    useStore.setState({
      assignments: [
        assignmentOf('block', {
          ...stored().assignments[0],
          pay: { rateCents, unit: 'hour' },
        }),
      ],
    });
  useStore.setState({ shifts: [worked('01')] });
  setRate(15_000);
  const pages = vi.mocked(pdfPrinter.print).mock;
  // Picks the shift titles and the hours with their rate out of the printed HTML, each match
  // ending at the next tag. A shift from 07:00 to 19:00 gives the 12 h.
  const listed = () => pages.lastCall?.[0].match(/Day[^<]*|\d+ h × [^<]+/g);

  await shareInvoicePdf(send);
  expect(listed()).toEqual(['Day', '12 h × $150.00/hr']);
  // Listed afresh, the invoice would now have two shifts at $170.00. It has to repeat the one at
  // $150.00 that the payer has already seen.
  useStore.setState({ shifts: [worked('01'), worked('02')] });
  setRate(17_000);
  await shareInvoicePdf({ ...send, kind: 'reminder' });
  expect(listed()).toEqual(['Day', '12 h × $150.00/hr']);

  // The payer asked for the ward.
  useStore.setState({ shifts: [worked('01', 'Day, ICU')] });
  // Puts the rate back to $150.00, so that with the one shift only the title differs from what was
  // sent.
  setRate(15_000);
  await shareInvoicePdf(send);
  expect(listed()).toEqual(['Day, ICU', '12 h × $150.00/hr']);
});

test('an invoice that wasn’t sent after all follows its shifts again', async () => {
  await shareInvoicePdf(send);
  expect(stored().assignments[0]?.invoices?.[0]).toHaveProperty('lines');
  // Presses the action of the toast that sharing leaves behind, which takes back both the kept
  // lines and the log entry. Were there no toast, nothing would be pressed and the next check
  // would fail.
  useToastSlot.getState().toast?.action?.onPress();
  expect(stored().assignments[0]?.invoices?.[0]).not.toHaveProperty('lines');
  expect(stored().invoiceContacts).toEqual([]);
});
