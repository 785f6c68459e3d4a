import { workOfAssignment } from '@/domain/billing/assignment-work';
import { unansweredWork } from '@/domain/billing/invoice-doubts';
import {
  hasEndedLately,
  isEnded,
  isPayAwaited,
  isRateMissing,
  openPayOf,
} from '@/domain/billing/open-pay';
import { isUnsent } from '@/domain/billing/overdue-step';
import { timestampToDateKey } from '@/domain/dates/local-dates';
import type { Assignment } from '@/domain/records/assignment';
import { compareText } from '@/domain/text/compare-text';
import type { Cents } from '@/domain/values/cents';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import type { Timestamp } from '@/domain/values/timestamp';
import { countUnaccepted } from './placed-candidates';
import { selector } from './selector';

/** What the payer of an assignment was not asked for yet, of the work that is over. */
export type PayLeftOpen = {
  /** It is on no invoice. */
  openCents: Cents;
  /** They bring no pay before the user has confirmed them … */
  unconfirmedShifts: number;
  /** … or accepted them in the review. */
  unacceptedShifts: number;
  /** None of it is counted, as nobody has said what it pays. */
  lacksRate: boolean;
};

const NOTHING: PayLeftOpen = {
  openCents: 0,
  unconfirmedShifts: 0,
  unacceptedShifts: 0,
  lacksRate: false,
};
const RECORDS = ['assignments', 'hospitals', 'shifts', 'timesheets', 'candidates'] as const;

export const selectPayLeftOpen = selector(
  RECORDS,
  (records, assignmentId: Id, now: Timestamp): PayLeftOpen => {
    const assignment = findById(records.assignments, assignmentId);
    const today = timestampToDateKey(now);
    if (!assignment || !isPayAwaited(records, assignment, today)) return NOTHING;
    const work = workOfAssignment(records, assignmentId)!;
    return {
      openCents: openPayOf(records, assignment, now),
      unconfirmedShifts: unansweredWork(work, { sentOn: today }).unconfirmed,
      unacceptedShifts: countUnaccepted(assignment, records, now),
      lacksRate: isRateMissing(records, assignment, now),
    };
  },
);

/**
 * The assignments that are over and whose payers are still to be asked for pay, the one that ended last
 * first. Nothing else keeps closed ones in sight.
 */
export const selectOverWithOpenPay = selector(
  [...RECORDS, 'deposits', 'invoiceContacts'],
  (records, now: Timestamp) => {
    const today = timestampToDateKey(now);
    // An invoice that is overdue has a row of its own.
    const hasToSend = ({ invoices = [] }: Assignment) =>
      invoices.some((invoice) => invoice.dueOn >= today && isUnsent(invoice, records));
    const isLeftOpen = ({ id }: Assignment) =>
      Object.values(selectPayLeftOpen(records, id, now)).some(Boolean);
    return records.assignments
      .filter((assignment) => isEnded(assignment, today) || hasEndedLately(assignment, today))
      .filter((assignment) => hasToSend(assignment) || isLeftOpen(assignment))
      .sort((a, b) => compareText(b.endDate, a.endDate));
  },
);
