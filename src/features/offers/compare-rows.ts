/*
 * Turns offers, with their evaluations and conflicts, into the rows of a comparison. The rows are
 * data: each has a label and a function that makes its cell from one column, so the stacked and
 * the side-by-side layout walk the same list and show the same figures. Amounts stay in cents
 * until a cell formats them. The spoken label is built from the row's own cell function, so it
 * follows any change to a row without further work.
 */
import { formatDateRangeBeside } from '@/domain/dates/format-dates';
import { formatCents as money } from '@/domain/money/format-cents';
import {
  OFFER_COST_SOURCE_LABELS,
  OFFER_EXPENSE_KINDS,
  OFFER_EXPENSE_LABELS,
  type OfferEvaluation,
  type OfferExpenseKind,
} from '@/domain/offers/offer-evaluation';
import type { Offer } from '@/domain/records/offer';
import type { BookingConflict } from '@/domain/shifts/booking-conflicts';
import { plural } from '@/domain/text/phrases';
import type { DateKey } from '@/domain/values/date-key';
import { roundToTenth } from '@/domain/values/rounding';

/** An open offer as it is compared with the others. */
export type CompareColumn = {
  readonly offer: Offer;
  readonly evaluation: OfferEvaluation;
  readonly conflicts: readonly BookingConflict[];
};

export type CompareCell = { readonly value: string; readonly note?: string };

export type CompareRow = {
  readonly label: string;
  /** What offers are chosen by, or a part of what the user pays. */
  readonly kind?: 'key' | 'sub';
  /** Has room for a second line of its value or its note. */
  readonly isTall?: true;
  readonly cell: (column: CompareColumn) => CompareCell;
};

/**
 * Names the row and is what isConflictWarning compares with, so a new wording here can't part the
 * two.
 */
const CONFLICTS = 'Conflicts';

/**
 * Both layouts use the label as the React key, so no two rows may share one. The order here is the
 * order on the screen, with the parts of the expenses straight below their total.
 */
export const COMPARE_ROWS: readonly CompareRow[] = [
  {
    label: 'Net per hour',
    kind: 'key',
    isTall: true,
    cell: ({ evaluation }) => ({
      value: money(evaluation.netPerHourCents),
      note: `${money(evaluation.grossPerHourCents)} gross`,
    }),
  },
  { label: 'Net total', cell: ({ evaluation }) => ({ value: money(evaluation.netCents) }) },
  {
    label: 'Gross',
    isTall: true,
    // Stipend cents of 50_000 and call cents of 30_000 give a note on 80_000. A sum of zero gives
    // no note, and cellLabel then leaves out its comma too.
    cell: ({ evaluation: { grossCents, stipendCents, callCents } }) => {
      const extra = stipendCents + callCents;
      return {
        value: money(grossCents),
        note: extra === 0 ? undefined : `incl. ${money(extra)} stipend and call`,
      };
    },
  },
  {
    label: 'Out of pocket',
    cell: ({ evaluation }) => ({ value: money(evaluation.expensesCents) }),
  },
  ...OFFER_EXPENSE_KINDS.map(expenseRow),
  {
    label: 'Hours worked',
    // Call hours that are absent or 0 add nothing to the note.
    cell: ({ offer: { shiftCount, callHours }, evaluation }) => ({
      value: `${roundToTenth(evaluation.workedHours)} h`,
      note: plural(shiftCount, 'shift') + (callHours ? ' + call' : ''),
    }),
  },
  {
    label: 'Net per away day',
    cell: ({ evaluation }) => ({
      value: money(evaluation.netPerAwayDayCents),
      note: plural(evaluation.awayDays, 'day'),
    }),
  },
  { label: 'State tax', isTall: true, cell: ({ evaluation }) => stateTaxCell(evaluation) },
  {
    label: CONFLICTS,
    cell: ({ conflicts }) => ({
      value: conflicts.length > 0 ? plural(conflicts.length, 'conflict') : 'None',
    }),
  },
];

function expenseRow(kind: OfferExpenseKind): CompareRow {
  return {
    label: OFFER_EXPENSE_LABELS[kind],
    kind: 'sub',
    // An offer without this expense still gets a cell, or its column would have a gap in this row.
    // A covered expense shows its source in place of an amount.
    cell: ({ evaluation }) => {
      const expense = evaluation.expenses.find((each) => each.kind === kind);
      if (!expense) return { value: '—', note: 'Not needed' };
      const source = OFFER_COST_SOURCE_LABELS[expense.source];
      return expense.source === 'covered'
        ? { value: source }
        : { value: money(expense.cents), note: source };
    },
  };
}

function stateTaxCell({ stateTax }: OfferEvaluation): CompareCell {
  // Tax that isn't known is kept apart from a state that has no wage tax.
  if (!stateTax) return { value: 'Unknown', note: 'Add the state' };
  const { state, taxesWages } = stateTax;
  return taxesWages
    ? { value: `${state} taxes wages`, note: 'Not deducted here' }
    : { value: `No ${state} wage tax` };
}

export function offerDates({ startDate, endDate }: Offer, today: DateKey): string {
  return formatDateRangeBeside(startDate, endDate, today);
}

/** What a screen reader says of a cell, which it reads without its row and its column. */
export function cellLabel(row: CompareRow, column: CompareColumn): string {
  const { value, note } = row.cell(column);
  return `${row.label}, ${column.offer.facility}: ${value}${note ? `, ${note}` : ''}`;
}

export function isConflictWarning(row: CompareRow, { conflicts }: CompareColumn): boolean {
  return row.label === CONFLICTS && conflicts.length > 0;
}
