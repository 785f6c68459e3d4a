/*
 * Gathers a period's receipts, income, tax summary, state work days, mileage and assignment
 * reports into one record, and words the titles, notes and summary lines that go with it. The
 * build settles first which receipts count, then hands the same filtered list to the income, tax,
 * state and assignment builders, so that their figures rest on the same receipts. The functions
 * for titles, notes, emptiness and summary lines only read a finished record and can run in any
 * order.
 */
import {
  buildIncomeSummary,
  isIncomeSummaryEmpty,
  type IncomeRecords,
  type IncomeSummary,
} from '../billing/income-summary';
import { isWithin } from '../dates/calendar-days';
import { formatDateKey } from '../dates/format-dates';
import { timestampToDateKey } from '../dates/local-dates';
import type { Period } from '../dates/periods';
import { currencyNotes, type CurrencyConversion } from '../money/currency-conversion';
import { dollars, formatCents } from '../money/format-cents';
import { TAX_DISCLAIMER } from '../printing/disclaimers';
import type { Allocation } from '../records/allocation';
import type { Assignment } from '../records/assignment';
import type { Receipt } from '../records/receipt';
import type { RetirementInputs } from '../records/retirement-inputs';
import { DEFAULT_TAX_OPTIONS, type TaxHome, type TaxSummaryOptions } from '../records/tax-settings';
import type { Trip } from '../records/trip';
import { taxHomeLabel } from '../tax/away-from-tax-home';
import { mileageTotals, type MileageTotals } from '../tax/mileage';
import { conversionOf, costsInDollars, totalOf } from '../tax/own-costs';
import { buildStateSummary, type StateSummary } from '../tax/state-summary';
import { showsAwayDays } from '../tax/state-summary-report';
import type { TaxHomeReport } from '../tax/tax-home-report';
import { buildTaxSummary, isTaxSummaryEmpty, type TaxSummary } from '../tax/tax-summary';
import { compareText } from '../text/compare-text';
import { distinctNames, fileSlug } from '../text/file-names';
import { plural } from '../text/phrases';
import type { Cents } from '../values/cents';
import type { Id } from '../values/id';
import { rememberedByText } from '../values/remembered';
import type { Timestamp } from '../values/timestamp';
import { buildReport, toMileageRow, type ExpenseReport, type MileageRow } from './expense-report';

/** All that an accountant needs of a period, in which each figure can be traced to its receipts. */
export type AccountantPackage = CurrencyConversion & {
  period: Period;
  /**
   * Kept with the result, because the notes must tell the reader which choice the figures rest on.
   */
  includePersonal: boolean;
  /**
   * By date; personal ones are among them only when includePersonal is set.
   */
  receipts: Receipt[];
  /** What CSV, page and image files call each receipt. */
  references: ReadonlyMap<Id, string>;
  /** In US dollars. */
  receiptTotals: { allCents: Cents; reimbursableCents: Cents };
  tax: TaxSummary;
  income: IncomeSummary;
  states: StateSummary;
  mileage: MileageRow[];
  mileageTotals: MileageTotals;
  /** Of each assignment that reaches into the period, with what lies outside of it. */
  assignments: ExpenseReport[];
  /**
   * The key is missing altogether when the options bring no report, rather than present and
   * undefined.
   */
  taxHome?: TaxHomeReport;
  generatedAt: Timestamp;
};

export type AccountantPackageRecords = IncomeRecords & {
  receipts: readonly Receipt[];
  allocations: readonly Allocation[];
  /**
   * Absent counts as no trips.
   */
  trips?: readonly Trip[];
  taxHome?: TaxHome;
};

export type AccountantPackageOptions = {
  includePersonal?: boolean;
  tax?: TaxSummaryOptions;
  /** Only one that has something to show. */
  taxHome?: TaxHomeReport;
  retirementInputs?: RetirementInputs;
};

/**
 * The stored receipts are needed in two forms. The builders get the list without those left out,
 * while receiptsOfPeriod gets the whole list, since the file names are numbered over all of them.
 * An assignment's report is dropped when it has neither rows nor mileage, even if it has an
 * allowance.
 */
export function buildAccountantPackage(
  period: Period,
  stored: AccountantPackageRecords,
  generatedAt: Timestamp,
  options: AccountantPackageOptions = {},
): AccountantPackage {
  // The tax options travel as rates, both within the records and as an argument of their own, so
  // that one set of settings reaches every conversion made here.
  const { includePersonal = false, tax: rates = DEFAULT_TAX_OPTIONS, retirementInputs } = options;
  // Only the personal classification is ever held back; any other passes whatever the option says.
  const isIncluded = ({ classification }: Receipt) =>
    includePersonal || classification !== 'personal';
  // Rules remember what they found in a list, so all of them get the same ones.
  const records = {
    ...stored,
    receipts: stored.receipts.filter(isIncluded),
    trips: stored.trips ?? [],
    rates,
  };

  // Cut and sorted once, so that the mileage rows and their totals cover the same trips.
  const trips = inPeriod(period, records.trips);
  const income = buildIncomeSummary(period, records, generatedAt);
  // Income must be built before this line, because the tax summary takes the finished income as
  // one of its inputs.
  const taxRecords = { ...records, income, retirementInputs };
  return {
    period,
    includePersonal,
    ...receiptsOfPeriod(period, stored.receipts, isIncluded, rates),
    tax: buildTaxSummary(period, taxRecords, generatedAt, rates),
    income,
    states: buildStateSummary(period, records, generatedAt),
    mileage: trips.map((trip) => toMileageRow(trip, records.shifts)),
    mileageTotals: mileageTotals(trips),
    assignments: assignmentsOfPeriod(period, records.assignments)
      .map(({ id }) => buildReport({ kind: 'assignment', assignmentId: id }, records, generatedAt))
      .filter(({ rows, mileage }) => rows.length > 0 || mileage.length > 0),
    ...(options.taxHome && { taxHome: options.taxHome }),
    generatedAt,
  };
}

/**
 * The filter yields a new array, so the sort, which works in place, leaves the caller's records in
 * their order. Records of the same date keep the order in which they were stored.
 */
function inPeriod<Dated extends { date: string }>(
  { from, to }: Period,
  records: readonly Dated[],
): Dated[] {
  return records
    .filter(({ date }) => isWithin(date, from, to))
    .sort((a, b) => compareText(a.date, b.date));
}

function assignmentsOfPeriod(
  { from, to }: Period,
  assignments: readonly Assignment[],
): Assignment[] {
  // Two spans overlap when each begins no later than the other ends. Date keys compare correctly
  // as text. For March 2026, an assignment from 2026-02-20 to 2026-03-01 is taken, as its end
  // equals the first day; one that ends on 2026-02-28 is not.
  return assignments
    .filter(({ startDate, endDate }) => startDate <= to && endDate >= from)
    .sort((a, b) => compareText(a.startDate, b.startDate));
}

function receiptsOfPeriod(
  period: Period,
  stored: readonly Receipt[],
  isIncluded: (receipt: Receipt) => boolean,
  rates: TaxSummaryOptions,
) {
  const all = inPeriod(period, stored);
  const receipts = all.filter(isIncluded);
  // The reimbursable costs are picked from those already converted, not converted again. So both
  // totals and the conversion details below come from a single pass over the receipts.
  const amounts = costsInDollars(receipts, ({ amountCents }) => amountCents, rates);
  const reimbursable = amounts.costs.filter(
    ({ receipt }) => receipt.classification === 'reimbursable',
  );
  return {
    receipts,
    // Those left out are counted, too: else a receipt's name would change with the choice.
    references: receiptReferences(all),
    receiptTotals: {
      allCents: totalOf(amounts.costs),
      reimbursableCents: totalOf(reimbursable),
    },
    ...conversionOf([amounts], rates),
  };
}

/**
 * Shared by all calls for as long as the module lives, so a slug may depend on nothing but the
 * merchant's text.
 */
const merchantSlug = rememberedByText((merchant) => fileSlug(merchant, 'receipt'));

/**
 * What the accountant knows each receipt by: "2024-03-05_blue-door-cafe_12.34". Equal ones are
 * numbered by when they were added, so that a new one takes no other's name.
 */
export function receiptReferences(receipts: readonly Receipt[]): Map<Id, string> {
  // The copy protects the caller's list from the sort. The id decides between receipts added at
  // the same moment, so that their numbers do not depend on the order of the input.
  const oldestFirst = [...receipts].sort(
    (a, b) => compareText(a.createdAt, b.createdAt) || compareText(a.id, b.id),
  );
  const names = distinctNames(
    oldestFirst.map(({ date, merchant, amountCents }) =>
      [date, merchantSlug(merchant), dollars(amountCents)].join('_'),
    ),
  );
  // Ids and names are matched by position, which needs distinctNames to return one name per entry
  // in the order given.
  return new Map(oldestFirst.map(({ id }, i) => [id, names[i]!]));
}

export function accountantPackageTitle({ period }: Pick<AccountantPackage, 'period'>): string {
  return `${period.label} accountant package`;
}

/** Names its files: one that is made again, with something put right, takes no other's place. */
export function accountantPackageFileTitle(
  record: Pick<AccountantPackage, 'period' | 'generatedAt'>,
): string {
  const made = formatDateKey(timestampToDateKey(record.generatedAt));
  return `${accountantPackageTitle(record)}, made ${made}`;
}

export function isAccountantPackageEmpty(record: AccountantPackage): boolean {
  const { receipts, mileage, states, income, tax } = record;
  // The assignment reports are not asked, because they may hold only what lies outside the period.
  const parts = [receipts, mileage, states.rows];
  return parts.every(({ length }) => length === 0) && !hasIncome(income) && isTaxSummaryEmpty(tax);
}

/** Money may come in a period without work or invoices. */
export function hasIncome(income: IncomeSummary): boolean {
  // Compared with zero rather than tested for a positive sum, so that a negative balance counts as
  // something to show.
  return income.receivedCents !== 0 || !isIncomeSummaryEmpty(income);
}

export function personalReceiptsText({ includePersonal }: AccountantPackage): string {
  return includePersonal ? 'Personal receipts included' : 'Personal receipts excluded';
}

export function accountantPackageNotes(record: AccountantPackage): string[] {
  return [personalReceiptsText(record), ...currencyNotes(record), TAX_DISCLAIMER];
}

export function accountantPackageSummaryLines(
  record: AccountantPackage,
): { label: string; value: string }[] {
  const { receipts, receiptTotals, tax, income, mileageTotals: mileage, states, taxHome } = record;
  // The list already follows the personal choice, so the counts match the receipts that the
  // package holds.
  const reimbursable = receipts.filter(({ classification }) => classification === 'reimbursable');
  const receiptsText = (counted: readonly Receipt[], cents: Cents) =>
    `${plural(counted.length, 'receipt')} · ${formatCents(cents)}`;
  // A row without a state adds no state to the count, so "across 2 states" speaks of known ones
  // only.
  const known = states.rows.filter(({ state }) => state).length;
  const home = taxHomeLabel(states.taxHome);
  // A value of false marks a line that does not apply to this package.
  const lines: [label: string, value: string | false][] = [
    ['Receipts', receiptsText(receipts, receiptTotals.allCents)],
    ['Shift income received', formatCents(income.receivedCents)],
    ['Deductible business expenses (Schedule C)', formatCents(tax.totalCents)],
    ['Reimbursable expenses', receiptsText(reimbursable, receiptTotals.reimbursableCents)],
    ['Business mileage', `${mileage.miles} mi · ${formatCents(mileage.deductionCents)}`],
    ['Work days', `${states.totals.days} across ${plural(known, 'state')}`],
    ['Tax home', home],
    ['Work days away from tax home', showsAwayDays(states) && String(states.totals.awayDays)],
    ['Assignments', String(record.assignments.length)],
    ['Tax-home status', taxHome !== undefined && taxHome.assessment.label],
  ];
  // Drops false and empty values. Zero amounts survive because they were turned into text before:
  // "$0.00" and "0" are both truthy strings.
  return lines.flatMap(([label, value]) => (value ? [{ label, value }] : []));
}
