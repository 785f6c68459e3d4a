/*
 * Lays out a finished profit and loss record as one HTML page for printing. The figures come ready
 * from the record; here they are only formatted, and sections without rows are dropped. The net
 * and the notes on what is missing from gross stand above the tables, the notes on currencies and
 * the disclaimer below them.
 */
import { unansweredNotes } from '../billing/counted-shifts';
import { allDayNotes, unpricedNotes } from '../billing/priced-shifts';
import { formatDateTime } from '../dates/format-dates';
import { formatCents } from '../money/format-cents';
import {
  escapeHtml,
  htmlPage,
  lineHtml,
  tableHtml,
  totaledTableHtml,
  type PaperOwner,
} from '../printing/html-page';
import { plural } from '../text/phrases';
import {
  EARNINGS_DISCLAIMER,
  type EarningsSummary,
  type FacilityEarnings,
} from './earnings-summary';
import { profitAndLossCurrencyNotes, type ProfitAndLoss } from './profit-and-loss';

export function profitAndLossTitle({ period }: Pick<ProfitAndLoss, 'period'>): string {
  return `${period.label} profit and loss`;
}

/** The statement as a printed page: a year fits on one sheet. */
export function profitAndLossToHtml(record: ProfitAndLoss, owner?: PaperOwner): string {
  // Two sets of expenses meet on this page. `expensesCents` holds what the user bears in the
  // period, while the hospital rows hold only what is matched to their shifts, so the nets of the
  // rows need not add up to the net of the statement.
  const { grossCents, expenses, expensesCents, earnings } = record;
  const { rows, months, totals } = earnings;
  const generated = `Generated ${formatDateTime(record.generatedAt)}`;
  const net = formatCents(record.netCents);
  // Expenses are negated here so that the column adds up to the net: 168,000 cents print as
  // -$1,680.00. The table by category keeps them positive.
  const statement = [
    ['Gross income (shifts worked)', formatCents(grossCents)],
    ['Expenses you bear', formatCents(-expensesCents)],
    ['Net', net],
  ];
  const categories = expenses.map(({ label, cents }) => [label, formatCents(cents)]);
  return htmlPage(
    [
      '<div class="dense">',
      `<h1>${escapeHtml(profitAndLossTitle(record))}</h1>`,
      lineHtml(
        'muted',
        `${generated} · ${plural(totals.shifts, 'worked shift')} · ${totals.hours} h`,
      ),
      ...allDayNotes(earnings.allDayShifts).map((note) => lineHtml('muted', note)),
      lineHtml('due', `Net: ${net}`),
      ...unpricedNotes(totals, 'worked shift').map((note) => lineHtml('warn', `${note} in gross.`)),
      ...unansweredNotes(earnings.unanswered).map((note) => lineHtml('warn', `${note}.`)),
      totaledTableHtml(statement, 1),
      ...(categories.length > 0 ? ['<h2>Expenses by category</h2>', tableHtml(categories, 1)] : []),
      ...(rows.length > 0 ? ['<h2>By hospital</h2>', hospitalsHtml(rows)] : []),
      ...(months.length > 0 ? ['<h2>By month</h2>', monthsHtml(earnings)] : []),
      ...profitAndLossCurrencyNotes(record).map((note) => lineHtml('warn', note)),
      lineHtml('warn', EARNINGS_DISCLAIMER),
      '</div>',
    ].join('\n'),
    profitAndLossTitle(record),
    owner,
  );
}

// prettier-ignore
const HOSPITAL_HEAD = [
  'Hospital', 'Shifts', 'Hours', 'Gross', 'Matched expenses', 'Net', 'Net/h', 'Days to pay',
] as const;

function hospitalsHtml(rows: readonly FacilityEarnings[]): string {
  // Null means that a figure isn't known and prints as a dash, so that it can't be taken for 0.
  // The cells must keep the order of `HOSPITAL_HEAD`.
  const cells = rows.map((row) => [
    row.detail ? { text: row.label, detail: row.detail } : row.label,
    String(row.shifts),
    String(row.hours),
    formatCents(row.grossCents),
    formatCents(row.expensesCents),
    formatCents(row.netCents),
    row.effectiveHourlyCents === null ? '—' : `${formatCents(row.effectiveHourlyCents)}/h`,
    row.averageDaysToPay === null ? '—' : plural(row.averageDaysToPay, 'day'),
  ]);
  // All columns but the first hold figures, 7 of 8; taken from the head, the count follows when a
  // column is added.
  return tableHtml(cells, HOSPITAL_HEAD.length - 1, HOSPITAL_HEAD);
}

function monthsHtml({ months }: EarningsSummary): string {
  const cells = months.map(({ label, shifts, hours, grossCents }) => [
    label,
    String(shifts),
    String(hours),
    formatCents(grossCents),
  ]);
  // The 3 counts the columns of figures after the month and has to change along with the cells and
  // the head.
  return tableHtml(cells, 3, ['Month', 'Shifts', 'Hours', 'Gross']);
}
