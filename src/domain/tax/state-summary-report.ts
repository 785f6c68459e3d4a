/*
 * Lays out a finished state summary as lines for a spreadsheet and as a printed page. Both take
 * their figures from one list of columns and differ in how an amount of money is written, and both
 * close with the same notes and the disclaimer. Apart from counting the states, nothing is
 * reckoned here: the figures are shown as the summary holds them, and its totals become one more
 * row.
 */
import { unansweredNotes } from '../billing/counted-shifts';
import { allDayNotes } from '../billing/priced-shifts';
import { formatDateTime } from '../dates/format-dates';
import { currencyNotes } from '../money/currency-conversion';
import { dollars, formatCents } from '../money/format-cents';
import { csvTable, toCsv, type CsvCell, type CsvColumn } from '../printing/csv';
import { NOT_TAX_ADVICE } from '../printing/disclaimers';
import {
  escapeHtml,
  htmlPage,
  lineHtml,
  totaledTableHtml,
  type PaperOwner,
} from '../printing/html-page';
import { plural } from '../text/phrases';
import type { Cents } from '../values/cents';
import { taxHomeLabel } from './away-from-tax-home';
import type { StateFigures, StateRow, StateSummary } from './state-summary';

// The work by state of a period as a spreadsheet and as a printed page.

export const STATE_DISCLAIMER = `${NOT_TAX_ADVICE} A night counts as a work day on the day it starts, a longer shift on each of its days. Shifts count in the state of their hospital, also those worked from home. Income is counted by the start of the shift, at each assignment's pay rate, and expenses follow the shift they are matched to. A receipt split across shifts in several states counts in each state's receipt count, so state counts can add up to more than the total. Away days compare each shift's state with your tax home state unless the assignment is marked manually; distance is not checked. Confirm state filing requirements with a tax professional.`;

export function stateSummaryTitle({ period }: Pick<StateSummary, 'period'>): string {
  return `${period.label} work by state`;
}

/** Without a tax home there is nothing to be away from, unless the user said so by hand. */
export function showsAwayDays({ taxHome, totals }: StateSummary): boolean {
  // A tax home without a state is as good as none, but a day marked as away still brings the
  // column back.
  return taxHome?.state !== undefined || totals.awayDays > 0;
}

/** What the figures hold and leave out, and how foreign amounts were converted. */
export function stateSummaryNotes(summary: StateSummary): string[] {
  const { bookedShifts, unpricedShifts, allDayShifts, unanswered, billedWithoutShifts } = summary;
  // A count of zero adds no line, so a note moves up when those before it are missing. The
  // unanswered notes come without a full stop and get it here.
  return [
    ...(bookedShifts ? [`Includes ${plural(bookedShifts, 'shift')} still ahead.`] : []),
    ...(unpricedShifts
      ? [`Income leaves out ${plural(unpricedShifts, 'shift')} whose pay isn’t known.`]
      : []),
    ...(billedWithoutShifts
      ? [`Leaves out ${plural(billedWithoutShifts, 'assignment')} with invoices and no shifts.`]
      : []),
    ...unansweredNotes(unanswered).map((note) => `${note}.`),
    ...allDayNotes(allDayShifts),
    ...currencyNotes(summary),
  ];
}

export function stateSummaryToCsv(summary: StateSummary): string {
  return toCsv(stateSummaryCsvLines(summary));
}

export function stateSummaryCsvLines(summary: StateSummary): CsvCell[][] {
  const taxHome = taxHomeLabel(summary.taxHome);
  // The code is a column of the spreadsheet alone. It stays empty where a row has no state: for an
  // unknown location and for the total.
  const columns: CsvColumn<StateRow>[] = [
    ['State', ({ label }) => label],
    ['Code', ({ state = '' }) => state],
    ...figureColumns(summary, dollars),
  ];
  // These lines differ in length. The empty one sets the notes apart from the table.
  return [
    [stateSummaryTitle(summary)],
    ...(taxHome ? [['Tax home', taxHome]] : []),
    ...csvTable(columns, withTotal(summary)),
    [],
    ...stateSummaryNotes(summary).map((note) => [note]),
    [STATE_DISCLAIMER],
  ];
}

export function stateSummaryToHtml(summary: StateSummary, owner?: PaperOwner): string {
  return htmlPage(stateSummaryBodyHtml(summary), stateSummaryTitle(summary), owner);
}

export function stateSummaryBodyHtml(summary: StateSummary): string {
  const { rows, generatedAt } = summary;
  const taxHome = taxHomeLabel(summary.taxHome);
  // The row for an unknown location isn't a state, so a summary with only that row says 0 states.
  const known = [
    `Generated ${formatDateTime(generatedAt)}`,
    plural(rows.filter(({ state }) => state).length, 'state'),
    ...(taxHome ? [`Tax home: ${taxHome}`] : []),
  ];
  const figures = figureColumns(summary, formatCents);
  // The label leads each line as "State" leads the titles, and both then follow the same columns,
  // so they stay aligned when the away days drop out.
  const lines = withTotal(summary).map((row) => [
    row.label,
    ...figures.map(([, figure]) => String(figure(row))),
  ]);
  return [
    `<h1>${escapeHtml(stateSummaryTitle(summary))}</h1>`,
    lineHtml('muted', known.join(' · ')),
    totaledTableHtml(lines, figures.length, ['State', ...figures.map(([title]) => title)]),
    ...stateSummaryNotes(summary).map((note) => lineHtml('muted', note)),
    lineHtml('warn', STATE_DISCLAIMER),
  ].join('\n');
}

function withTotal({ rows, totals }: StateSummary): StateRow[] {
  // The total has to stay last: the tables are told in no other way which row it is.
  return [...rows, { ...totals, label: 'Total' }];
}

/**
 * The columns read only figures, which the rows and the totals both have. The caller says how
 * money is written: 547,500 cents become 5475.00 in the spreadsheet.
 */
function figureColumns(
  summary: StateSummary,
  money: (cents: Cents) => string,
): CsvColumn<StateFigures>[] {
  const awayDays: CsvColumn<StateFigures> = ['Away days', (figures) => figures.awayDays];
  return [
    ['Work days', ({ days }) => days],
    ...(showsAwayDays(summary) ? [awayDays] : []),
    ['Shifts', ({ shifts }) => shifts],
    ['Hours', ({ hours }) => hours],
    ['Income', ({ incomeCents }) => money(incomeCents)],
    ['Receipts', ({ receipts }) => receipts],
    ['Expenses', ({ expensesCents }) => money(expensesCents)],
  ];
}
