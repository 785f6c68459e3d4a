import { hospitalOfShift } from '../assignments/shift-hospital';
import { countedDay } from '../billing/counted-shifts';
import {
  currencyConversion,
  currencyNotes,
  payerCurrencyNotes,
} from '../money/currency-conversion';
import { toUsd } from '../money/exchange-rates';
import { sumCents } from '../money/sums';
import { allocationReimbursement, shareClass } from '../receipts/matching/allocations';
import { sharesByShift, type ShiftReceipt } from '../receipts/matching/shift-shares';
import { capWarnings, type CapWarning } from '../receipts/reimbursement/spending-caps';
import {
  filterNotYetSubmitted,
  isShareNotYetSubmitted,
} from '../receipts/reimbursement/submission';
import type { Assignment } from '../records/assignment';
import type { Receipt, ReimbursementState } from '../records/receipt';
import type { ReceiptCategory } from '../records/receipt-category';
import type { ReportScope } from '../records/report';
import type { Shift } from '../records/shift';
import type { Trip } from '../records/trip';
import {
  irsRateCentsPerMile,
  mileageTotals,
  tripDeductionCents,
  tripMiles,
  type MileageTotals,
} from '../tax/mileage';
import { perDiemSummary, type PerDiemSummary } from '../tax/per-diem';
import { compareText } from '../text/compare-text';
import type { Cents } from '../values/cents';
import type { DateKey } from '../values/date-key';
import { findById } from '../values/find-by-id';
import type { Id } from '../values/id';
import type { Timestamp } from '../values/timestamp';
import {
  scopeRange,
  scopeTitle,
  shiftsInScope,
  tripsInScope,
  unmatchedInScope,
  type ReportContext,
} from './report-scope';

/**
 * A report may leave out what its payer has seen already, or what the payer has yet to see: a taxi
 * that turns up after the report was sent is not part of what was claimed.
 */
export type ReportPart = 'all' | 'submitted' | 'notYetSubmitted';

/** One share of a receipt that belongs to a shift of the report. */
export type ReportRow = {
  allocationId: Id;
  receiptId: Id;
  date: DateKey;
  merchant: string;
  category: ReceiptCategory;
  classification: Receipt['classification'];
  reimbursement: ReimbursementState;
  shiftTitle: string;
  shiftDate: DateKey;
  hospital: string;
  amountCents: Cents;
  receiptTotalCents: Cents;
  /** The receipt's own, in which the amounts stand while it has no rate; no sum holds them. */
  currency?: string;
  notes: string;
  imageUri?: string;
};

export type MileageRow = {
  tripId: Id;
  date: DateKey;
  from: string;
  to: string;
  purpose: string;
  shiftTitle: string;
  miles: number;
  rateCentsPerMile: number;
  deductionCents: Cents;
};

/** What a payer owes for the receipts of some shifts. */
export type ExpenseReport = {
  title: string;
  scope: ReportScope;
  rows: ReportRow[];
  /** Receipts of the same days that no shift holds. */
  unmatched: Receipt[];
  mileage: MileageRow[];
  perDiem: (PerDiemSummary & { actualMealsCents: Cents }) | null;
  capWarnings: CapWarning[];
  /** Of all its receipts, also of those left out for want of a rate. */
  currencies: string[];
  /** How foreign amounts were converted, and which were left out. */
  currencyNotes: string[];
  /** The same for its payer. */
  payerCurrencyNotes: string[];
  totals: {
    allCents: Cents;
    reimbursableCents: Cents;
    paidBackCents: Cents;
    /** What of the reimbursable amounts is not paid back yet. */
    dueCents: Cents;
    byCategory: Partial<Record<ReceiptCategory, Cents>>;
    mileage: MileageTotals;
  };
  generatedAt: Timestamp;
};

export function buildReport(
  scope: ReportScope,
  context: ReportContext,
  generatedAt: Timestamp,
  part: ReportPart = 'all',
): ExpenseReport {
  const { assignments, hospitals, shifts } = context;
  const assignment =
    scope.kind === 'assignment' ? findById(assignments, scope.assignmentId) : undefined;
  const period = scopeRange(scope, assignment);
  const inScope = shiftsInScope(scope, context);

  const all = sharesOf(inScope, context);
  const shares = all.filter((share) => isInPart(share, part));
  const rows = shares.map((share) => reportRow(share, context));
  const counted = rows.filter(inDollars);
  const earlier = part === 'notYetSubmitted' ? all.filter((share) => !isInPart(share, part)) : [];
  // Drives and the allowance are told of once, in the first report of an assignment.
  const isFirst = part !== 'notYetSubmitted' || (assignment?.status ?? 'active') === 'active';
  const trips = isFirst ? tripsInScope(inScope, period, context) : [];
  const totals = totalsOf(counted, trips);
  const unmatched = unmatchedInScope(scope, period, context);
  const hospital = findById(hospitals, assignment?.hospitalId);
  const perDiem = isFirst && assignment && perDiemSummary(assignment, hospital);
  const conversion = currencyConversion(
    [...new Set(shares.map(({ receipt }) => receipt))],
    context.rates,
  );
  return {
    title: scopeTitle(scope, context),
    scope,
    rows,
    unmatched: part === 'notYetSubmitted' ? filterNotYetSubmitted(unmatched) : unmatched,
    mileage: trips.map((trip) => toMileageRow(trip, shifts)),
    perDiem: perDiem ? { ...perDiem, actualMealsCents: totals.byCategory.meals ?? 0 } : null,
    capWarnings: assignment?.spendingCaps
      ? claimWarnings(counted, earlier, assignment, context)
      : [],
    currencies: conversion.currencies,
    currencyNotes: currencyNotes(conversion),
    payerCurrencyNotes: payerCurrencyNotes(conversion),
    totals,
    generatedAt,
  };
}

function totalsOf(rows: readonly ReportRow[], trips: readonly Trip[]): ExpenseReport['totals'] {
  const centsOf = (some: readonly ReportRow[]) =>
    sumCents(some.map(({ amountCents }) => amountCents));
  const byCategory: ExpenseReport['totals']['byCategory'] = {};
  for (const { category, amountCents } of rows) {
    byCategory[category] = (byCategory[category] ?? 0) + amountCents;
  }
  const reimbursable = rows.filter(isReimbursable);
  const reimbursableCents = centsOf(reimbursable);
  const paidBackCents = centsOf(rows.filter(isPaidBack));
  return {
    allCents: centsOf(rows),
    reimbursableCents,
    paidBackCents,
    dueCents: reimbursableCents - paidBackCents,
    byCategory,
    mileage: mileageTotals(trips),
  };
}

/**
 * The days over a cap of which the claim has a row. The payer cuts a day at the cap whichever claim
 * its receipts come with, so what was sent earlier counts too.
 */
function claimWarnings(
  rows: readonly ReportRow[],
  earlier: readonly Share[],
  assignment: Assignment,
  context: ReportContext,
): CapWarning[] {
  const claimed = new Set(rows.map(({ receiptId }) => receiptId));
  const sent = earlier.map((share) => reportRow(share, context)).filter(inDollars);
  return capWarnings([...sent, ...rows], assignment.spendingCaps, assignment).filter(
    ({ receiptIds }) => receiptIds.some((id) => claimed.has(id)),
  );
}

/** Without an exchange rate, an amount is in no sum. */
function inDollars({ currency }: ReportRow): boolean {
  return currency === undefined;
}

function isReimbursable({ classification }: ReportRow): boolean {
  return classification === 'reimbursable';
}

/** Not what the user deducts although its money came: that is what an invoice brought. */
export function isPaidBack(row: ReportRow): boolean {
  return isReimbursable(row) && row.reimbursement === 'reimbursed';
}

/** Whether the payer has been asked for it. */
export function isSubmitted({ reimbursement }: ReportRow): boolean {
  return reimbursement !== 'none';
}

/** The lines that a payer still owes, those without an exchange rate too. */
export function dueRows({ rows }: Pick<ExpenseReport, 'rows'>): ReportRow[] {
  return rows.filter((row) => isReimbursable(row) && !isPaidBack(row));
}

/** What a payer would be asked for again; nothing where the report holds no such line. */
export function submittedBeforeText(report: Pick<ExpenseReport, 'rows'>): string | undefined {
  const due = dueRows(report);
  const sent = due.filter(isSubmitted).length;
  if (sent === 0) return undefined;
  if (sent === due.length) {
    return 'All of it was submitted before. Sending it would ask for it again.';
  }
  const [were, it] = sent === 1 ? ['was', 'it'] : ['were', 'them'];
  const lines = `${sent} of ${due.length} lines ${were} submitted before.`;
  return `${lines} Sending ${it} would ask for ${it} again.`;
}

/** Whether the payer owes nothing: all was paid back, or refunded by who sold it. */
export function isNothingDue(report: Pick<ExpenseReport, 'rows' | 'totals'>): boolean {
  return report.totals.dueCents === 0 && dueRows(report).every(inDollars);
}

/** What the payer owes. What was refunded after it was paid back is the payer's again. */
export function amountDue({ dueCents }: ExpenseReport['totals']): { label: string; cents: Cents } {
  return dueCents < 0
    ? { label: 'Credit to payer', cents: -dueCents }
    : { label: 'Amount due', cents: dueCents };
}

export function toMileageRow(trip: Trip, shifts: readonly Shift[]): MileageRow {
  const { date, from, to, purpose, roundTrip } = trip;
  return {
    tripId: trip.id,
    date,
    from,
    // Or twice the way would seem to be claimed.
    to: roundTrip ? `${to} and back` : to,
    purpose,
    shiftTitle: findById(shifts, trip.shiftId)?.title ?? '',
    miles: tripMiles(trip),
    rateCentsPerMile: irsRateCentsPerMile(date),
    deductionCents: tripDeductionCents(trip),
  };
}

type Share = ShiftReceipt & {
  shift: Pick<ReportRow, 'shiftTitle' | 'shiftDate' | 'hospital'>;
  assignment: Assignment | undefined;
};

function isInPart({ allocation, receipt, assignment }: Share, part: ReportPart): boolean {
  if (part === 'all') return true;
  const isUnsent = isShareNotYetSubmitted(allocation, receipt, assignment);
  return isUnsent === (part === 'notYetSubmitted');
}

/** The shares of some shifts by the dates of their receipts, then as they are stored. */
function sharesOf(shifts: readonly Shift[], context: ReportContext): Share[] {
  const shares = sharesByShift(context);
  return shifts
    .flatMap((shift) => {
      const own = shares.get(shift.id);
      if (!own) return [];
      const named = shiftFields(shift, context);
      const assignment = findById(context.assignments, shift.assignmentId);
      return own.map((share) => ({ ...share, shift: named, assignment }));
    })
    .sort((a, b) => compareText(a.receipt.date, b.receipt.date) || a.place - b.place);
}

function shiftFields(shift: Shift, context: ReportContext): Share['shift'] {
  return {
    shiftTitle: shift.title,
    shiftDate: countedDay(shift, context),
    hospital: hospitalOfShift(shift, context)?.name ?? '',
  };
}

function reportRow(
  { allocation, receipt, shift }: Share,
  { allocations, rates }: Pick<ReportContext, 'allocations' | 'rates'>,
): ReportRow {
  const { date, merchant, category, notes = '', imageUri } = receipt;
  const reimbursement = allocationReimbursement(allocation, receipt);
  const share = toUsd(receipt, allocation.amountCents, rates);
  const total = toUsd(receipt, receipt.amountCents, rates);
  return {
    allocationId: allocation.id,
    receiptId: receipt.id,
    date,
    merchant,
    category,
    classification: shareClass(receipt, reimbursement, allocations),
    reimbursement,
    ...shift,
    amountCents: share.ok ? share.cents : allocation.amountCents,
    receiptTotalCents: total.ok ? total.cents : receipt.amountCents,
    ...(!share.ok && { currency: share.currency }),
    notes,
    ...(imageUri && { imageUri }),
  };
}
