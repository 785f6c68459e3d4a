/*
 * Times the sums and suggestions about income, on ten years of records and on a year of unpaid
 * weekly invoices. Two states serve for this: one whose invoices each have a deposit, and a busier
 * one with 300 unmatched deposits on top. The screen-like functions replace a list before they
 * compute, so that each run meets a change. The other entries time single parts of the same work.
 */
import type { Deposit } from '@/domain/records/deposit';
import type { Timesheet } from '@/domain/records/timesheet';
import { likelyMatches } from '../src/domain/billing/deposit-matches';
import { buildIncomeSummary, incomeYears } from '../src/domain/billing/income-summary';
import { payableInvoices } from '../src/domain/billing/open-invoices';
import { openPayCents } from '../src/domain/billing/open-pay';
import { addDays } from '../src/domain/dates/calendar-days';
import { yearPeriod } from '../src/domain/dates/periods';
import {
  selectOverdueStep,
  selectPayableInvoices,
  selectPossibleIncome,
} from '../src/store/income-selectors';
import { selectOverdueInvoices } from '../src/store/selectors';
import type { StoreState } from '../src/store/state';
import { printRatios } from './ratios';
import { tenYearStore } from './ten-year-store';

const NOW = '2025-12-30T12:00:00.000Z';

const { assignments, hospitals, shifts, receipts } = tenYearStore();

/**
 * One approved timesheet for each assignment, with a line for each of its shifts. This searches
 * all shifts every time, but before anything is timed.
 */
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

/**
 * Each invoice is paid in full by a deposit of its own; an assignment without invoices adds none.
 */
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

/**
 * Replaced by each changeShift. The entries that time a part alone read it when they run, and so
 * get the latest one.
 */
let state = { assignments, hospitals, shifts, timesheets, deposits };

/** As the income screen does after a shift was changed. */
function changeShift(): void {
  // Only the list, one shift and the state become new objects; all else stays the same, as after a
  // real edit. The store must have more than 2,400 shifts.
  const changed = [...state.shifts];
  changed[2_400] = { ...changed[2_400]!, notes: 'Changed' };
  state = { ...state, shifts: changed };
  incomeYears(state, 2025);
  buildIncomeSummary(yearPeriod(2025), state, NOW);
  openPayCents(state, NOW);
}

/** Weekly invoices of a year, none of them paid, and what came in for them. */
const weekly = assignments.slice(-4).map((assignment, i) => ({
  ...assignment,
  invoices: Array.from({ length: 13 }, (_, week) => ({
    id: `weekly${i}-${week}`,
    reference: `INV-${1_000 + 13 * i + week}`,
    amountCents: 540_000 + 1_000 * week,
    sentOn: addDays('2025-01-06', 7 * (13 * i + week)),
    dueOn: addDays('2025-02-05', 7 * (13 * i + week)),
  })),
}));
/**
 * Amounts repeat after 26 steps, those of the weekly invoices after 13. So a deposit with i % 26
 * below 13 equals one invoice of each of the four assignments, and the others, from 553,000 cents
 * up, equal none.
 */
const imported = Array.from({ length: 300 }, (_, i) => ({
  id: `imported${i}`,
  date: addDays('2025-02-05', i),
  description: `ACH CREDIT NORTHSTAR STAFFING ${i % 5} PPD ${i}`,
  amountCents: 540_000 + 1_000 * (i % 26),
  importedAt: NOW,
}));
/**
 * The first is 4 × 558,000 = 2,232,000 cents, while no weekly invoice is above 552,000: a single
 * one can't explain it.
 */
const monthly = imported
  .slice(200, 210)
  .map((deposit) => ({ ...deposit, amountCents: 4 * deposit.amountCents }));
/**
 * Worked out once, so that suggestFor times the matching alone.
 */
const payable = payableInvoices({ assignments: weekly, hospitals }, []);

function suggestFor(deposits: typeof imported): void {
  for (const deposit of deposits) likelyMatches(deposit, payable, 1);
}

/** As the income screen does when a deposit was matched on the screen above it. */
const busiest = {
  ...state,
  assignments: [...assignments.slice(0, -4), ...weekly],
  deposits: [...deposits, ...imported],
  invoiceContacts: [],
} as unknown as StoreState;

function matchDeposit(): void {
  // The state stays the same object and only its list of deposits is new, with the same content.
  // The cast above hides that busiest has just a few fields: a selector that reads another one
  // gets undefined.
  busiest.deposits = [...busiest.deposits];
  incomeYears(busiest, 2025);
  buildIncomeSummary(yearPeriod(2025), busiest, NOW);
  selectOverdueInvoices(busiest, '2025-12-30');
  const busiestPayable = selectPayableInvoices(busiest);
  // At most five deposits get suggestions, against payable invoices that are selected once for all
  // of them.
  for (const deposit of selectPossibleIncome(busiest).slice(0, 5)) {
    likelyMatches(deposit, busiestPayable, 1);
  }
}

/** As the Today tab does after a deposit was matched. */
function nextSteps(): void {
  // Again a new list, so that the overdue invoices are not looked up for one already seen.
  busiest.deposits = [...busiest.deposits];
  for (const { invoice } of selectOverdueInvoices(busiest, '2025-12-30').slice(0, 3)) {
    selectOverdueStep(busiest, invoice);
  }
}

const thousand = JSON.stringify(receipts.slice(0, 1_000));

printRatios(
  'Income, against JSON.parse of 1,000 receipts (1.6 × is the 16 ms of one frame)',
  () => JSON.parse(thousand),
  {
    'the years and the summary of one, after a changed shift': changeShift,
    'all of the screen, after a matched deposit': matchDeposit,
    'the next steps of 3 overdue invoices': nextSteps,
    'the years alone': () => incomeYears(state, 2025),
    'the summary alone': () => buildIncomeSummary(yearPeriod(2025), state, NOW),
    'what is not invoiced yet alone': () =>
      openPayCents({ ...state, timesheets: [...timesheets] }, NOW),
    'the likeliest invoices of the 10 deposits that show': () =>
      suggestFor(imported.slice(200, 210)),
    'the same where each pays four weeks': () => suggestFor(monthly),
    'the likeliest of all 300, which no screen asks for': () => suggestFor(imported),
  },
);
