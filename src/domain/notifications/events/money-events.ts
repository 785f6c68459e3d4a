/*
 * Builds the notification events about money and paperwork: unmatched receipts, assignments to
 * close out, overdue invoices, timesheets and recurring costs. The functions only read the records
 * they are given and store nothing. What was told before comes in as an argument, so the caller
 * has to note it after telling, or the same events come out again. Closeouts and invoices share
 * one form of mark, an id with its date, while receipts go by the time of the last notice.
 */
import { isReadyToClose } from '../../assignments/close-out';
import type { WorkRecords } from '../../billing/assignment-work';
import { overdueInvoices } from '../../billing/invoices';
import { overdueStep, type OverdueRecords } from '../../billing/overdue-step';
import { DAY_MS } from '../../dates/durations';
import { formatDateKey, formatDateRange } from '../../dates/format-dates';
import { timestampToDateKey } from '../../dates/local-dates';
import { formatCents } from '../../money/format-cents';
import { pathTo } from '../../paths';
import { isUnmatchedIn } from '../../receipts/matching/allocations';
import {
  mayBePaidBack,
  paidBackCategories,
  type RuleOwners,
} from '../../receipts/matching/shiftless-costs';
import type { Allocation } from '../../records/allocation';
import type { Assignment } from '../../records/assignment';
import type { StoredDraft } from '../../records/draft';
import type { Receipt } from '../../records/receipt';
import type { RecurringSeries } from '../../records/recurring-series';
import { isAutoAddOn } from '../../recurring/recurring-series';
import { plural } from '../../text/phrases';
import { dueTimesheetNudges, timesheetNudgeUrl } from '../../timesheets/reminders';
import type { DateKey } from '../../values/date-key';
import type { Id } from '../../values/id';
import { toTimestamp, type Timestamp } from '../../values/timestamp';
import type { NotificationEvent } from '../notification-event';
import { remindOn } from './reminder-time';

/** Receipts that have long belonged to no shift: one event for all of them, at most once a day. */
export function agingReceiptEvents(
  {
    receipts,
    allocations,
    lastAgingNoticeAt,
    ...owners
  }: RuleOwners & {
    readonly receipts: readonly Receipt[];
    readonly allocations: readonly Allocation[];
    /**
     * Null means that no such notice has been given, and then nothing holds the next one back.
     */
    readonly lastAgingNoticeAt: Timestamp | null;
  },
  now: Timestamp,
  agingDays: number,
): NotificationEvent[] {
  // The pause is counted in hours, not by calendar day: a notice 23 hours old blocks the next, one
  // of exactly 24 hours does not.
  const nowMs = Date.parse(now);
  // Either way: the phone's date may have lain in the future then.
  if (lastAgingNoticeAt && Math.abs(nowMs - Date.parse(lastAgingNoticeAt)) < DAY_MS) return [];

  // A receipt must be older than this. With 7 days, noon on March 5 gives noon on February 26.
  // Timestamps are compared as text below, so both sides need the same format.
  const newest = toTimestamp(new Date(nowMs - agingDays * DAY_MS));
  // What is left of the first argument, the owners of the rules, decides which categories can be
  // paid back. Both the test for unmatched receipts and the filter use this one result, so they
  // agree.
  const paidBack = paidBackCategories(owners);
  const isUnmatched = isUnmatchedIn(allocations, paidBack);
  const count = receipts.filter(
    (receipt) =>
      receipt.reimbursement === 'none' &&
      receipt.createdAt < newest &&
      mayBePaidBack(receipt, paidBack) &&
      isUnmatched(receipt),
  ).length;
  // Without this, an empty count would still give a notice about 0 receipts.
  if (count === 0) return [];
  return [
    {
      category: 'receipt_unmatched',
      key: `receipt_unmatched:${timestampToDateKey(now)}`,
      title: `${plural(count, 'receipt')} still unmatched`,
      body: 'Match them to shifts so they get reimbursed.',
      url: pathTo('receipts'),
      priority: 'low',
      count,
    },
  ];
}

/** Names what fell due until its date moves: it then falls due another time. */
export function datedNotice(id: Id, date: DateKey): string {
  // Both the event keys and the check against earlier notices use this form, such as
  // "a:2026-06-30". If it changes, marks that are already stored no longer match and old matters
  // are told again.
  return `${id}:${date}`;
}

/** Earlier versions noted the id alone. */
function isNoticed(noticed: readonly string[], id: Id, date: DateKey): boolean {
  // A mark without a date silences the id for good, even after its date moves.
  return noticed.includes(datedNotice(id, date)) || noticed.includes(id);
}

export function closeoutEvents(
  assignments: readonly Assignment[],
  noticed: readonly string[],
  today: DateKey,
): NotificationEvent[] {
  // The end date goes into the mark, so an extended assignment is offered for closing again once
  // its new end has come.
  return assignments
    .filter((assignment) => isReadyToClose(assignment, today))
    .filter(({ id, endDate }) => !isNoticed(noticed, id, endDate))
    .map(({ id, title, endDate }) => ({
      category: 'closeout_ready',
      key: `closeout_ready:${datedNotice(id, endDate)}`,
      title: `Ready to close out ${title}?`,
      body: 'Review what’s left, then send the final report.',
      url: pathTo('closeout', id),
      priority: 'normal',
      assignmentId: id,
      endDate,
    }));
}

/** Of an invoice whose payment seems to be there, nothing is told until that is decided. */
export function overdueInvoiceEvents(
  records: OverdueRecords,
  noticed: readonly string[],
  today: DateKey,
): NotificationEvent[] {
  // Notices already given are dropped first, so the next step is worked out only for invoices that
  // could still be told.
  return overdueInvoices(records, today)
    .filter(({ invoice: { id, dueOn } }) => !isNoticed(noticed, id, dueOn))
    .map((row) => ({ ...row, step: overdueStep(row.invoice, records).kind }))
    .filter(({ step }) => step !== 'match')
    .map(({ assignment, invoice, payer, daysOverdue, balanceCents, step }) => {
      const days = plural(daysOverdue, 'day');
      // Begins with a space because it is joined straight to the sentence before it.
      const unsent = step === 'send' ? ' Not sent from Velno.' : '';
      return {
        category: 'invoice_overdue',
        key: `invoice_overdue:${datedNotice(invoice.id, invoice.dueOn)}`,
        title: `${payer} payment is overdue`,
        body: `${formatCents(balanceCents)} for ${assignment.title} was due ${days} ago.${unsent}`,
        url: pathTo('income'),
        priority: 'high',
        invoiceId: invoice.id,
        dueOn: invoice.dueOn,
      };
    });
}

export function timesheetEvents(
  records: WorkRecords,
  now: Timestamp,
  noticedWeeks: readonly string[],
): NotificationEvent[] {
  // The weeks already told are left to the imported rule, so there is no filter for them here.
  return dueTimesheetNudges(records, now, noticedWeeks).map((nudge) => {
    const { key, assignment, period, timesheet } = nudge;
    const week = formatDateRange(period.from, period.to);
    // The link is built from a list with this one nudge. The timesheet's id is added only when
    // there is a timesheet, so otherwise the event has no such field at all.
    return {
      category: 'timesheet_due',
      key: `timesheet_due:${key}`,
      title: `Submit your ${assignment.title} timesheet`,
      body: `The week of ${week} is done. Check the times, then get it signed off.`,
      url: timesheetNudgeUrl([nudge]),
      priority: 'normal',
      assignmentId: assignment.id,
      periodFrom: period.from,
      ...(timesheet && { timesheetId: timesheet.id }),
    };
  });
}

/** Of the drafts that the app added for a cost that recurs. */
export function recurringDraftEvents(
  drafts: readonly StoredDraft[],
  series: readonly RecurringSeries[],
): NotificationEvent[] {
  return drafts.flatMap(({ id, autoAdded, deletedAt, fields }): NotificationEvent[] => {
    // A draft gives nothing if the user made it, if it is deleted, or if its series no longer adds
    // drafts by itself.
    if (!autoAdded || deletedAt || !isAutoAddOn(series, autoAdded.seriesId)) return [];
    // An empty name falls back to the general words too, not just a missing one.
    const merchant = fields.merchant.value || 'a recurring expense';
    const cents = fields.amountCents.value;
    // Only null counts as unknown; an amount of 0 is shown as "About $0.00".
    const amount = cents === null ? 'A charge' : `About ${formatCents(cents)}`;
    const due = formatDateKey(autoAdded.dueDate);
    // The id is encoded because it may hold characters that mean something in a link: "gas &
    // co:2026-03" becomes "gas%20%26%20co%3A2026-03". The times come from the due date, so a draft
    // added early waits until then.
    return [
      {
        category: 'recurring_receipt_due',
        key: `recurring_receipt_due:${id}`,
        title: `Add the receipt for ${merchant}`,
        body: `${amount} is due ${due}. A draft is waiting; check the amount and date.`,
        url: `${pathTo('receipt', 'confirm')}?draftId=${encodeURIComponent(id)}`,
        priority: 'normal',
        ...remindOn(autoAdded.dueDate),
        draftId: id,
      },
    ];
  });
}
