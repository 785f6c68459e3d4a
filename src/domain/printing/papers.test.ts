/*
 * Renders each kind of page that the app gives out from one shared year of test records, and
 * checks how the owner's name and practice appear on it. A table maps the name of a paper to a
 * function from an owner, or null, to the finished HTML, so the same two tests run on all of them.
 * The tests read that HTML as text: the body for what is printed once, and the page rules of the
 * style sheet for what is repeated in the margins. A last test covers the payment line, which
 * depends on the amount due.
 */
import { describe, expect, test } from 'vitest';
import { workOfAssignment } from '../billing/assignment-work';
import { incomeSummaryToHtml } from '../billing/income-report';
import { buildIncomeSummary } from '../billing/income-summary';
import { buildInvoiceDocument } from '../billing/invoice-document';
import { invoiceToHtml } from '../billing/invoice-page';
import { credentialPacketToHtml } from '../credentials/credential-packet';
import { buildProfitAndLoss } from '../earnings/profit-and-loss';
import { profitAndLossToHtml } from '../earnings/profit-and-loss-page';
import { formatCents } from '../money/format-cents';
import type { BillingIdentity } from '../records/billing-identity';
import { buildAccountantPackage } from '../reports/accountant-package';
import { accountantPackageToHtml } from '../reports/accountant-package-page';
import { buildReport } from '../reports/expense-report';
import { reportToHtml } from '../reports/expense-report-page';
import { AFTER_THE_YEAR, YEAR, YEAR_OPTIONS, YEAR_RECORDS } from '../reports/test-year';
import { buildStateSummary } from '../tax/state-summary';
import { stateSummaryToHtml } from '../tax/state-summary-report';
import { buildTaxSummary } from '../tax/tax-summary';
import { taxSummaryToHtml } from '../tax/tax-summary-report';
import { draftTimesheetOf } from '../timesheets/test-records';
import { timesheetToHtml } from '../timesheets/timesheet-page';

const records = { ...YEAR_RECORDS, rates: YEAR_OPTIONS };
/**
 * Built once and shared by the paper below and the last test, so a test that needs other totals
 * copies it and leaves this one as it is.
 */
const report = buildReport({ kind: 'assignment', assignmentId: 'week' }, records, AFTER_THE_YEAR);

/** What leaves the app as a page, by whose it is. */
const PAPERS: Readonly<Record<string, (owner: BillingIdentity | null) => string>> = {
  'the income': (owner) =>
    incomeSummaryToHtml(buildIncomeSummary(YEAR, records, AFTER_THE_YEAR), owner),
  'profit and loss': (owner) =>
    profitAndLossToHtml(buildProfitAndLoss(YEAR, records, AFTER_THE_YEAR), owner),
  'the tax summary': (owner) =>
    taxSummaryToHtml(buildTaxSummary(YEAR, records, AFTER_THE_YEAR), owner),
  'work by state': (owner) =>
    stateSummaryToHtml(buildStateSummary(YEAR, records, AFTER_THE_YEAR), owner),
  'the accountant’s package': (owner) =>
    accountantPackageToHtml(
      buildAccountantPackage(YEAR, records, AFTER_THE_YEAR),
      undefined,
      owner,
    ),
  'an expense report': (owner) => reportToHtml(report, undefined, undefined, owner),
  // Even a packet with nothing in it has to name its owner.
  credentials: (owner) => credentialPacketToHtml([], '2027-01-05', owner),
  'an invoice': (owner) =>
    invoiceToHtml(
      buildInvoiceDocument({
        ...workOfAssignment({ ...records, timesheets: [] }, 'week')!,
        invoice: YEAR_RECORDS.assignments[0]!.invoices![0]!,
        identity: owner ?? undefined,
        number: 'INV-2701',
        receivedCents: 0,
        today: '2026-03-10',
      }),
    ),
  'a timesheet': (owner) =>
    timesheetToHtml(draftTimesheetOf('week', []), {
      assignmentTitle: 'A week at Mercy',
      physicianName: owner?.name,
    }),
};

/**
 * The page rules before the body are cut off, so that text in them doesn't count as printed.
 * Without a plain body tag only the last character would be left, and a count of 1 would fail.
 */
const bodyOf = (page: string) => page.slice(page.indexOf('<body>'));
/**
 * The text cuts the body into one piece more than it occurs: two finds leave three pieces.
 */
const count = (page: string, text: string) => bodyOf(page).split(text).length - 1;

const IDENTITY: BillingIdentity = {
  name: 'Ada Lindholm, MD',
  business: 'Lindholm Emergency Medicine PLLC',
  npi: '1234567893',
  paymentInstructions: 'ACH to 021000021',
};

describe.each(Object.entries(PAPERS))('%s', (name, pageOf) => {
  test('says whose it is, once, and tells its sheets apart', () => {
    const page = pageOf(IDENTITY);
    expect(count(page, 'Ada Lindholm, MD')).toBe(1);
    // These two set out the name in their own way; the others must have the line right above their
    // heading.
    if (name !== 'a timesheet' && name !== 'an invoice') {
      expect(bodyOf(page)).toMatch(
        /<p class="from">Ada Lindholm, MD · Lindholm Emergency Medicine PLLC · NPI 1234567893<\/p>\n(<div class="dense">\n)?<h1>/,
      );
    }
    // The label at the foot needs at least ten characters, all of them letters, digits, spaces or
    // backslashes: a raw quotation mark would end the CSS string early.
    expect(page).toMatch(/@bottom-left \{ content: "[a-z0-9 \\]{10,}"; vertical-align: top/i);
    expect(page).toContain('"Page " counter(page) " of " counter(pages)');

    // An owner with no more than a name is still named once, and without an owner the line is left
    // out whole.
    expect(count(pageOf({ name: 'Ada Lindholm, MD' }), 'Ada Lindholm, MD')).toBe(1);
    expect(bodyOf(pageOf(null))).not.toContain('class="from"');
  });

  test('is changed by no name, whatever signs it has', () => {
    // Lists the tags of the whole page in order, so one that came in through the business name
    // would show up as an extra entry.
    const elementsOf = (business: string) =>
      pageOf({ name: 'Ada', business }).match(/<[a-z/][^>]*>/g);
    expect(elementsOf('"A\\B" </style><b>')).toEqual(elementsOf('AB'));
    // Quotation marks and angle brackets must reach the CSS string as escapes, and the rule for
    // the right corner must still follow directly.
    expect(pageOf({ name: '"A\\B" </style>' })).toMatch(
      /@bottom-left \{ content: "[a-z0-9 \\]*"; [^{}]*\}\n@bottom-right/i,
    );
  });
});

test('an expense report with an amount due says how to pay it, once', () => {
  const page = reportToHtml(report, undefined, undefined, IDENTITY);
  // Taken from the report itself, so the expected text follows the test records; they must leave
  // an amount due for this test to hold.
  const due = formatCents(report.totals.dueCents);
  expect(count(page, `<b>How to pay ${due}</b><br>ACH to 021000021`)).toBe(1);
  expect(PAPERS['the accountant’s package']!(IDENTITY)).not.toContain('How to pay');
  // With nothing due the line goes away, though the identity still has payment instructions.
  const paid = { ...report, totals: { ...report.totals, dueCents: 0 } };
  expect(reportToHtml(paid, undefined, undefined, IDENTITY)).not.toContain('How to pay');
});
