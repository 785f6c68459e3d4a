import type { Allocation } from '../records/allocation';
import type { Receipt, ReceiptStatus } from '../records/receipt';
import { compareText } from '../text/compare-text';
import { appendTo } from '../values/append-to';
import type { Cents } from '../values/cents';
import { changedEntries } from '../values/changed-entries';
import type { DateKey } from '../values/date-key';
import { firstIndex } from '../values/first-index';
import type { Id } from '../values/id';
import { remembered } from '../values/remembered';
import { allocatedCents, receiptStatus } from './matching/allocations';
import type { PaidBack } from './matching/shiftless-costs';
import { unmatchedReceipts } from './matching/unmatched-receipts';

/** A receipt as lists show it. */
export type ReceiptView = Receipt & {
  status: ReceiptStatus;
  /** What its shifts hold of it. */
  allocatedCents: Cents;
};

type Version = {
  receipts: readonly Receipt[];
  allocations: readonly Allocation[];
  paidBack?: PaidBack;
  views: readonly ReceiptView[];
};

/** With more changes than this, starting anew is about as fast. */
const MOST_CHANGES = 200;

let latest: Version = { receipts: [], allocations: [], views: [] };

/**
 * All receipts, the newest first. After ten years they are 20,000, and several screens show them,
 * so the last list is kept and taken further: only what was changed is made anew.
 */
export function receiptViews(
  receipts: readonly Receipt[],
  allocations: readonly Allocation[],
  paidBack: PaidBack,
): readonly ReceiptView[] {
  const hasSameRules = latest.paidBack === paidBack;
  if (!hasSameRules || latest.receipts !== receipts || latest.allocations !== allocations) {
    const changed = changedReceiptIds(latest, receipts, allocations);
    const toView = (receipt: Receipt) => viewOf(receipt, allocations, paidBack);
    const views =
      !hasSameRules || changed.length > MOST_CHANGES
        ? allViews(receipts, toView)
        : withChanges(latest.views, new Set(changed), receipts, toView);
    latest = { receipts, allocations, paidBack, views };
  }
  return latest.views;
}

/** The receipts that the user has yet to match, the newest first. */
export function unmatchedViews(
  receipts: readonly Receipt[],
  allocations: readonly Allocation[],
  paidBack: PaidBack,
): readonly ReceiptView[] {
  return viewsOfUnmatched(unmatchedReceipts(receipts, allocations, paidBack));
}

const viewsOfUnmatched = remembered((unmatched: readonly Receipt[]) =>
  unmatched
    .filter(({ reimbursement }) => reimbursement === 'none')
    .map((receipt): ReceiptView => ({ ...receipt, status: 'unmatched', allocatedCents: 0 }))
    .sort(newestFirst),
);

function changedReceiptIds(
  before: Version,
  receipts: readonly Receipt[],
  allocations: readonly Allocation[],
): Id[] {
  const changes = changedEntries(before.receipts, receipts);
  const shares = changedEntries(before.allocations, allocations);
  return [
    ...changes.removed.map(({ id }) => id),
    ...changes.added.map(({ id }) => id),
    ...shares.removed.map(({ receiptId }) => receiptId),
    ...shares.added.map(({ receiptId }) => receiptId),
  ];
}

function allViews(
  receipts: readonly Receipt[],
  toView: (receipt: Receipt) => ReceiptView,
): ReceiptView[] {
  const days = new Map<DateKey, ReceiptView[]>();
  for (const receipt of receipts) appendTo(days, receipt.date, toView(receipt));
  // Ten years have far fewer days than receipts, so there is less to compare than in one list.
  const newestDays = [...days.keys()].sort().reverse();
  return newestDays.flatMap((day) => (days.get(day) ?? []).sort(newestFirst));
}

function withChanges(
  before: readonly ReceiptView[],
  changed: ReadonlySet<Id>,
  receipts: readonly Receipt[],
  toView: (receipt: Receipt) => ReceiptView,
): ReceiptView[] {
  const views = before.filter(({ id }) => !changed.has(id));
  for (const receipt of receipts) {
    if (!changed.has(receipt.id)) continue;
    const view = toView(receipt);
    const place = firstIndex(views, (other) => newestFirst(other, view) >= 0);
    views.splice(place, 0, view);
  }
  return views;
}

function viewOf(
  receipt: Receipt,
  allocations: readonly Allocation[],
  paidBack: PaidBack,
): ReceiptView {
  return {
    ...receipt,
    status: receiptStatus(receipt, allocations, paidBack),
    allocatedCents: allocatedCents(receipt.id, allocations),
  };
}

function newestFirst(a: Receipt, b: Receipt): number {
  return (
    compareText(b.date, a.date) || compareText(b.createdAt, a.createdAt) || compareText(a.id, b.id)
  );
}
