/*
 * Times how long expense reports take to build again after one receipt has changed, for an
 * assignment, for a year, and for what is left to send together with the figures of the Today tab.
 * Each step first replaces the module's `state`, then runs the selectors on the new one. The steps
 * thus build on each other's state, but differ only in the identity of its objects.
 */
import { closeoutStanding } from '../src/domain/assignments/close-out';
import type { ReportScope } from '../src/domain/records/report';
import { buildReport, type ReportPart } from '../src/domain/reports/expense-report';
import * as select from '../src/store/selectors';
import { printRatios } from './ratios';
import { tenYearStore } from './ten-year-store';

const TODAY = '2025-12-30';
const NOW = `${TODAY}T12:00:00.000Z`;

let state = tenYearStore();
const { id: assignmentId } = state.assignments.at(-1)!;
const ASSIGNMENT: ReportScope = { kind: 'assignment', assignmentId };
const YEAR: ReportScope = { kind: 'range', from: '2025-01-01', to: '2025-12-31' };

/** What the Reports tab shows after a receipt was changed. */
function report(scope: ReportScope, part?: ReportPart): void {
  const receipts = [...state.receipts];
  // The list and the receipt are new objects in each round even though the text stays the same, so
  // nothing remembered for the old list fits. There have to be more than 19,000 receipts.
  receipts[19_000] = { ...receipts[19_000]!, notes: 'Changed' };
  state = { ...state, receipts };
  buildReport(scope, select.selectReportContext(state), NOW, part);
}

/** The Today tab lies beneath, and follows too. */
function reportWithToday(): void {
  // Has to come first, as it replaces the `state` that the selectors below read.
  report(ASSIGNMENT, 'notYetSubmitted');
  select.selectOwedBalances(state);
  select.selectSubmittedCents(state);
  for (const assignment of select.selectCloseoutCandidates(state, TODAY).slice(0, 5)) {
    closeoutStanding(assignment, select.selectReportContext(state));
  }
}

const thousand = JSON.stringify(state.receipts.slice(0, 1_000));

printRatios(
  'Expense reports after a changed receipt, against JSON.parse of 1,000 receipts (1.6 × is one frame)',
  () => JSON.parse(thousand),
  {
    'an assignment': () => report(ASSIGNMENT),
    'a year': () => report(YEAR),
    'what is left to send of an assignment, with the Today tab': reportWithToday,
  },
);
