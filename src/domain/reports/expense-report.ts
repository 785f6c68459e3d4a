import { hospitalIdForShift } from '../assignments/shift-hospital';
import { shiftOwningDay } from '../shifts/shift-days';
import { addDays, isWithin } from '../dates/calendar-days';
import { formatDateRange } from '../dates/format-dates';
import type { DateRange } from '../dates/local-dates';
import { currencyConversion, currencyNotes } from '../money/currency-conversion';
import { toUsd } from '../money/exchange-rates';
import type { RateBook } from '../money/rate-book';
import { sumCents } from '../money/sums';
import { isWithinTravelWindow, type MatchContext } from '../receipts/matching/match-suggestions';
import { sharesByShift, type ShiftShare } from '../receipts/matching/shift-shares';
import { unmatchedReceipts } from '../receipts/matching/unmatched-receipts';
import { capWarnings, type CapWarning } from '../receipts/reimbursement/spending-caps';
import type { Assignment } from '../records/assignment';
import type { Receipt } from '../records/receipt';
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

/** What a report is made from. */
export type ReportContext = MatchContext & {
  trips?: readonly Trip[];
  /** The user's own exchange rates. */
  rates?: RateBook;
};

/** One share of a receipt that belongs to a shift of the report. */
export type ReportRow = {
  receiptId: Id;
  date: DateKey;
  merchant: string;
  category: ReceiptCategory;
  classification: Receipt['classification'];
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
  /** How foreign amounts were converted, and which were left out. */
  currencyNotes: string[];
  totals: {
    allCents: Cents;
    reimbursableCents: Cents;
    byCategory: Partial<Record<ReceiptCategory, Cents>>;
    mileage: MileageTotals;
  };
  generatedAt: Timestamp;
};

/** The dates offered for a new report: those of the assignment under way, or of the last one. */
export function defaultReportRange(assignments: readonly Assignment[], today: DateKey): DateRange {
  const begun = assignments
    .filter(({ status, startDate }) => status === 'active' && startDate <= today)
    .sort((a, b) => compareText(b.startDate, a.startDate));
  const chosen = begun.find(({ endDate }) => endDate >= today) ?? begun[0];
  return chosen
    ? { from: chosen.startDate, to: chosen.endDate }
    : { from: addDays(today, -30), to: addDays(today, 30) };
}

export function scopeTitle(
  scope: ReportScope,
  { assignments, hospitals }: Pick<ReportContext, 'assignments' | 'hospitals'>,
): string {
  switch (scope.kind) {
    case 'assignment':
      return findById(assignments, scope.assignmentId)?.title ?? 'Assignment';
    case 'hospital':
      return findById(hospitals, scope.hospitalId)?.name ?? 'Hospital';
    case 'range':
      return formatDateRange(scope.from, scope.to);
  }
}

export function buildReport(
  scope: ReportScope,
  context: ReportContext,
  generatedAt: Timestamp,
): ExpenseReport {
  const { assignments, hospitals, shifts } = context;
  const assignment =
    scope.kind === 'assignment' ? findById(assignments, scope.assignmentId) : undefined;
  const period = scopePeriod(scope, assignment);
  const inScope = shifts.filter((shift) => isInScope(shift, scope, assignments));

  const shares = sharesOf(inScope, context);
  const rows = shares.map((share) => reportRow(share, context.rates));
  const counted = rows.filter(({ currency }) => currency === undefined);
  const byCategory: ExpenseReport['totals']['byCategory'] = {};
  for (const { category, amountCents } of counted) {
    byCategory[category] = (byCategory[category] ?? 0) + amountCents;
  }
  const trips = tripsInScope(new Set(inScope), period, context);
  const hospital = findById(hospitals, assignment?.hospitalId);
  const perDiem = assignment && perDiemSummary(assignment, hospital);
  const receipts = [...new Set(shares.map(({ receipt }) => receipt))];
  return {
    title: scopeTitle(scope, context),
    scope,
    rows,
    unmatched: period ? unmatchedIn(period, scope, context) : [],
    mileage: trips.map((trip) => toMileageRow(trip, shifts)),
    perDiem: perDiem ? { ...perDiem, actualMealsCents: byCategory.meals ?? 0 } : null,
    capWarnings: capWarnings(counted, assignment?.spendingCaps),
    currencyNotes: currencyNotes(currencyConversion(receipts, context.rates)),
    totals: {
      allCents: sumCents(counted.map(({ amountCents }) => amountCents)),
      reimbursableCents: sumCents(
        counted
          .filter(({ classification }) => classification === 'reimbursable')
          .map(({ amountCents }) => amountCents),
      ),
      byCategory,
      mileage: mileageTotals(trips),
    },
    generatedAt,
  };
}

export function toMileageRow(trip: Trip, shifts: readonly Shift[]): MileageRow {
  const { date, from, to, purpose } = trip;
  return {
    tripId: trip.id,
    date,
    from,
    to,
    purpose,
    shiftTitle: findById(shifts, trip.shiftId)?.title ?? '',
    miles: tripMiles(trip),
    rateCentsPerMile: irsRateCentsPerMile(date),
    deductionCents: tripDeductionCents(trip),
  };
}

function isInScope(
  shift: Shift,
  scope: ReportScope,
  assignments: readonly Assignment[],
): boolean {
  switch (scope.kind) {
    case 'assignment':
      return shift.assignmentId === scope.assignmentId;
    case 'hospital':
      return hospitalIdForShift(shift, assignments) === scope.hospitalId;
    case 'range':
      return isWithin(shiftOwningDay(shift), scope.from, scope.to);
  }
}

/** The days of a report; the shifts of a hospital have none in common. */
function scopePeriod(scope: ReportScope, assignment?: Assignment): DateRange | undefined {
  if (scope.kind === 'range') return { from: scope.from, to: scope.to };
  return assignment && { from: assignment.startDate, to: assignment.endDate };
}

type Share = ShiftShare & { shift: Pick<ReportRow, 'shiftTitle' | 'shiftDate' | 'hospital'> };

/** The shares of some shifts by the dates of their receipts, then as they are stored. */
function sharesOf(shifts: readonly Shift[], context: ReportContext): Share[] {
  const shares = sharesByShift(context);
  return shifts
    .flatMap((shift) => {
      const own = shares.get(shift.id) ?? [];
      const named = shiftFields(shift, context);
      return own.map((share) => ({ ...share, shift: named }));
    })
    .sort((a, b) => compareText(a.receipt.date, b.receipt.date) || a.place - b.place);
}

function shiftFields(
  shift: Shift,
  { assignments, hospitals }: ReportContext,
): Share['shift'] {
  const hospitalId = hospitalIdForShift(shift, assignments) ?? undefined;
  return {
    shiftTitle: shift.title,
    shiftDate: shiftOwningDay(shift),
    hospital: findById(hospitals, hospitalId)?.name ?? '',
  };
}

function reportRow({ allocation, receipt, shift }: Share, rates?: RateBook): ReportRow {
  const { date, merchant, category, classification, notes = '', imageUri } = receipt;
  const share = toUsd(receipt, allocation.amountCents, rates);
  const total = toUsd(receipt, receipt.amountCents, rates);
  return {
    receiptId: receipt.id,
    date,
    merchant,
    category,
    classification,
    ...shift,
    amountCents: share.ok ? share.cents : allocation.amountCents,
    receiptTotalCents: total.ok ? total.cents : receipt.amountCents,
    ...(!share.ok && { currency: share.currency }),
    notes,
    ...(imageUri && { imageUri }),
  };
}

function unmatchedIn(
  { from, to }: DateRange,
  scope: ReportScope,
  { receipts, allocations }: ReportContext,
): Receipt[] {
  return unmatchedReceipts(receipts, allocations).filter((receipt) =>
    scope.kind === 'assignment'
      ? isWithinTravelWindow(receipt, from, to)
      : isWithin(receipt.date, from, to),
  );
}

/** A trip goes with its shift, whatever its date; by its date only when it has no living one. */
function tripsInScope(
  inScope: ReadonlySet<Shift>,
  period: DateRange | undefined,
  { trips = [], shifts }: ReportContext,
): Trip[] {
  return trips
    .filter(({ shiftId, date, deletedAt }) => {
      if (deletedAt) return false;
      const shift = findById(shifts, shiftId);
      if (shift && !shift.deletedAt) return inScope.has(shift);
      return period !== undefined && isWithin(date, period.from, period.to);
    })
    .sort((a, b) => compareText(a.date, b.date));
}
