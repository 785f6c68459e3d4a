import { assignmentsAwaitingPayment, closeoutCandidates } from '@/domain/assignments/close-out';
import { hospitalOfShift } from '@/domain/assignments/shift-hospital';
import { depositedByInvoice } from '@/domain/billing/deposits';
import { overdueInvoices } from '@/domain/billing/invoices';
import { sourceConnectionsOf } from '@/domain/calendar/connection/source-connections';
import { classifyCategory } from '@/domain/receipts/classification';
import { receiptStatus } from '@/domain/receipts/matching/allocations';
import type { MatchContext } from '@/domain/receipts/matching/match-suggestions';
import { sharesByShift, sharesTotal } from '@/domain/receipts/matching/shift-shares';
import { paidBackCategories } from '@/domain/receipts/matching/shiftless-costs';
import { receiptViews, unmatchedViews, type ReceiptView } from '@/domain/receipts/receipt-views';
import {
  assignmentsByClaim,
  owedBalances,
  owedCurrencyNotes,
  submittedCents,
} from '@/domain/receipts/reimbursement/owed-balances';
import type { Receipt, ReceiptStatus } from '@/domain/records/receipt';
import type { ExpenseClass, ReceiptCategory } from '@/domain/records/receipt-category';
import type { Shift } from '@/domain/records/shift';
import type { ReportContext } from '@/domain/reports/report-scope';
import { deriveCalendarEntries, inOrderOfTime } from '@/domain/shifts/calendar-entries';
import { runLabel, runPositions } from '@/domain/shifts/schedule-runs';
import type { Cents } from '@/domain/values/cents';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { selector } from './selector';
import { classificationRuleSource, classified } from './slices/receipts/receipt-rules';
import type { StoreState } from './state';

// What several screens work out from the state.

const MATCH_RECORDS = ['shifts', 'assignments', 'hospitals', 'receipts', 'allocations'] as const;
const OWED_RECORDS = [...MATCH_RECORDS, 'taxOptions'] as const;
const REPORT_RECORDS = [...OWED_RECORDS, 'trips', 'globalRules'] as const;

/** The records in which a receipt looks for its shift. */
export const selectMatchContext = selector(MATCH_RECORDS, (records): MatchContext => records);

/** The categories that wait for a shift only because somebody pays them back. */
export const selectPaidBack = selector(
  ['assignments', 'hospitals', 'globalRules'],
  paidBackCategories,
);

/** All receipts with their status, the newest first. */
export function selectReceiptViews(state: StoreState): readonly ReceiptView[] {
  return receiptViews(state.receipts, state.allocations, selectPaidBack(state));
}

/** The receipts that the user has yet to match, the newest first. */
export function selectUnmatchedReceipts(state: StoreState): readonly ReceiptView[] {
  return unmatchedViews(state.receipts, state.allocations, selectPaidBack(state));
}

export function selectReceiptStatus(state: StoreState, receipt: Receipt): ReceiptStatus {
  return receiptStatus(receipt, state.allocations, selectPaidBack(state));
}

/** What expense reports are made from. */
export const selectReportContext = selector(
  REPORT_RECORDS,
  ({ taxOptions, ...records }): ReportContext => ({ ...records, rates: taxOptions }),
);

/** The reimbursable amounts that each payer owes, in US dollars, the largest first. */
export const selectOwedBalances = selector(OWED_RECORDS, (state) =>
  owedBalances(selectMatchContext(state), state.taxOptions),
);

/** The assignments by what their claims came to, for all deposits of that amount. */
export const selectAssignmentsByClaim = selector(OWED_RECORDS, (state) =>
  assignmentsByClaim(selectMatchContext(state), state.taxOptions),
);

/** Which receipts the balances leave out for want of an exchange rate. */
export const selectOwedCurrencyNotes = selector(OWED_RECORDS, (state) =>
  owedCurrencyNotes(selectMatchContext(state), state.taxOptions),
);

/** What was handed in and is not paid back yet. */
export const selectSubmittedCents = selector(OWED_RECORDS, (state) =>
  submittedCents(selectOwedBalances(state), state, state.taxOptions),
);

/** The assignments that end today or have ended, and whose expenses are still to be sent. */
export const selectCloseoutCandidates = selector(['assignments', 'shifts'], closeoutCandidates);

/** The assignments whose money is on its way, each with the status that this makes. */
export const selectAwaitingPayment = selector(OWED_RECORDS, ({ taxOptions, ...records }) =>
  assignmentsAwaitingPayment({ ...records, rates: taxOptions }),
);

/** What deposits brought in for each invoice, by its id. */
export const selectDepositedByInvoice = selector(['deposits'], ({ deposits }) =>
  depositedByInvoice(deposits),
);

export const selectOverdueInvoices = selector(
  ['assignments', 'hospitals', 'deposits'],
  overdueInvoices,
);

/** The shifts that are not deleted, in order. */
export const selectActiveShifts = selector(['shifts'], ({ shifts }) =>
  inOrderOfTime(shifts.filter(({ deletedAt }) => !deletedAt)),
);

/** What was spent for the shifts of each assignment, in US dollars. */
export const selectAssignmentSpending = selector(
  ['shifts', 'receipts', 'allocations', 'taxOptions'],
  (state): ReadonlyMap<Id, Cents> => {
    const shares = sharesByShift(state);
    const totals = new Map<Id, Cents>();
    for (const { id, assignmentId } of selectActiveShifts(state)) {
      const own = shares.get(id);
      if (!assignmentId || !own) continue;
      const { cents } = sharesTotal(own, state.taxOptions);
      totals.set(assignmentId, (totals.get(assignmentId) ?? 0) + cents);
    }
    return totals;
  },
);

const SCHEDULE_RECORDS = [
  'shifts',
  'candidates',
  'assignments',
  'hospitals',
  'changedShiftIds',
] as const;

function calendarEntriesSelector(includeIgnored: boolean) {
  return selector(SCHEDULE_RECORDS, ({ changedShiftIds, ...records }) =>
    deriveCalendarEntries({
      ...records,
      changedShiftIds: new Set(changedShiftIds),
      includeIgnored,
    }),
  );
}

/** The schedule as calendar, glance and lists show it. */
export const selectCalendarEntries = calendarEntriesSelector(false);

/** The schedule with the events that the user ignored. */
export const selectEntriesWithIgnored = calendarEntriesSelector(true);

/** The label of each shift that is one of a run: "Night 2 of 4". */
export const selectRunLabels = selector(SCHEDULE_RECORDS, (state): ReadonlyMap<Id, string> => {
  const shifts = selectCalendarEntries(state).filter(
    ({ shiftId, cancelled }) => shiftId !== undefined && !cancelled,
  );
  const positions = [...runPositions(shifts)];
  return new Map(positions.map(([{ id }, position]) => [id, runLabel(position)]));
});

/** Names a shift with the name of its hospital; a shift that is gone has none. */
export const selectShiftNamer = selector(
  ['shifts', 'assignments', 'hospitals'],
  ({ shifts, ...places }) =>
    (id: Id, nameOf: (shift: Shift, hospitalName?: string) => string) => {
      const shift = findById(shifts, id);
      return shift ? nameOf(shift, hospitalOfShift(shift, places)?.name) : 'Removed shift';
    },
);

/** The calendars that shifts come from. */
export const selectCalendarSources = selector(['calendar'], ({ calendar }) =>
  sourceConnectionsOf(calendar),
);

/** Whose rules classify a receipt, in words. */
export const selectClassificationSource = selector(
  ['shifts', 'assignments', 'hospitals', 'globalRules', 'allocations'],
  (state, receiptId: Id) => classificationRuleSource(state, receiptId).label,
);

/** How the rules file a category for a receipt. One that isn't saved yet follows the user's own. */
export function selectRuleClassification(
  state: StoreState,
  receiptId: Id | undefined,
  category: ReceiptCategory,
): ExpenseClass {
  const receipt = findById(state.receipts, receiptId);
  return receipt
    ? classified(state, { ...receipt, category, classificationSetByUser: false }).classification
    : classifyCategory(category, state.globalRules);
}
