import type { Deposit } from '@/domain/records/deposit';
import type { Timesheet } from '@/domain/records/timesheet';
import { buildIncomeSummary, incomeYears } from '../src/domain/billing/income-summary';
import { yearPeriod } from '../src/domain/dates/periods';
import { printRatios } from './ratios';
import { tenYearStore } from './ten-year-store';

const NOW = '2025-12-30T12:00:00.000Z';

const { assignments, hospitals, shifts, receipts } = tenYearStore();

const timesheets = assignments.map((assignment): Timesheet => {
  const { id, createdAt, updatedAt, startDate, endDate } = assignment;
  return {
    id: `ts_${id}`,
    createdAt,
    updatedAt,
    assignmentId: id,
    periodStart: startDate,
    periodEnd: endDate,
    status: 'approved',
    signOff: { method: 'typed', name: 'A', signedAt: updatedAt, statement: 'S' },
    lines: shifts
      .filter(({ assignmentId }) => assignmentId === id)
      .map(({ id: shiftId, start, end }) => ({
        id: `line_${shiftId}`,
        shiftId,
        start,
        end,
        breakMinutes: 30,
        callHours: 2,
      })),
  };
});

const deposits = assignments.flatMap(({ id, endDate, invoices = [] }): Deposit[] =>
  invoices.map((invoice) => ({
    id: `dep_${id}`,
    date: endDate,
    description: 'ACH CREDIT NORTHSTAR STAFFING',
    amountCents: invoice.amountCents,
    importedAt: NOW,
    matchedAt: NOW,
    applications: [{ assignmentId: id, invoiceId: invoice.id, amountCents: invoice.amountCents }],
  })),
);

let state = { assignments, hospitals, shifts, timesheets, deposits };

/** As the income screen does after a shift was changed. */
function changeShift(): void {
  const changed = [...state.shifts];
  changed[2_400] = { ...changed[2_400]!, notes: 'Changed' };
  state = { ...state, shifts: changed };
  incomeYears(state, 2025);
  buildIncomeSummary(yearPeriod(2025), state, NOW);
}

const thousand = JSON.stringify(receipts.slice(0, 1_000));

printRatios(
  'Income, against JSON.parse of 1,000 receipts (1.6 × is the 16 ms of one frame)',
  () => JSON.parse(thousand),
  {
    'the years and the summary of one, after a changed shift': changeShift,
    'the years alone': () => incomeYears(state, 2025),
    'the summary alone': () => buildIncomeSummary(yearPeriod(2025), state, NOW),
  },
);
