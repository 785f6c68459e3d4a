import { timeOf } from '@/domain/merging/edit-times';
import { allocationsFor } from '@/domain/receipts/matching/allocations';
import { withStateOfShares } from '@/domain/receipts/reimbursement/submission';
import type { Receipt } from '@/domain/records/receipt';
import { changedEntries } from '@/domain/values/changed-entries';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { isSame } from '@/domain/values/is-same';
import { timestampAfter } from '@/domain/values/timestamp';
import { withReplaced } from '../edits/records';
import { classified } from '../slices/receipts/receipt-rules';
import type { StoreState } from '../state';

/**
 * The receipts after a merge. Their shares and the rules of their assignments change without an edit
 * of theirs, so what they say of both is found anew.
 */
export function receiptsAfterMerge(before: StoreState, after: StoreState): Receipt[] {
  const { allocations, receipts } = after;
  const shiftIds = shiftsUnderNewRules(before, after);
  const sharesThere = allocations.filter(({ shiftId }) => shiftIds.has(shiftId));
  const filedAnew = new Set(sharesThere.map(({ receiptId }) => receiptId));
  const changed = new Set([
    ...filedAnew,
    ...changedEntries(before.receipts, receipts).added.map(({ id }) => id),
    ...changedEntries(before.allocations, allocations).added.map(({ receiptId }) => receiptId),
  ]);

  const filed = (receipt: Receipt) => {
    const { category, classification, id, userEditedAt } = receipt;
    const known = findById(before.receipts, id);
    const shares = allocationsFor(id, allocations);
    const [shift, knownShift] = [shares, allocationsFor(id, before.allocations)].map(
      ([first]) => first?.shiftId,
    );
    // What it is may come from one phone, and where it belongs from the other. But where they only
    // filed the same edit under different rules, both keep to the class that the merge has chosen.
    const isSettled =
      !known ||
      ((known.classification === classification || known.userEditedAt === userEditedAt) &&
        known.category === category &&
        shift === knownShift);
    if (isSettled && !filedAnew.has(id)) return receipt;
    const next = classified(after, receipt, shares);
    if (next.classification === receipt.classification) return receipt;
    // Only a newer version makes a phone take over the class that was found here.
    return { ...next, updatedAt: timestampAfter(timeOf(receipt.updatedAt), receipt.updatedAt) };
  };
  const settled = receipts.flatMap((receipt) => {
    if (!changed.has(receipt.id)) return [];
    const next = withStateOfShares(filed(receipt), allocations);
    return next === receipt ? [] : [next];
  });
  return settled.length === 0 ? receipts : withReplaced(receipts, settled);
}

/**
 * The shifts that were here and have another place since, or an assignment with other rules. Who
 * deletes an assignment leaves its receipts as they are, on this phone as on that one.
 */
function shiftsUnderNewRules(before: StoreState, after: StoreState): ReadonlySet<Id> {
  const ruled = new Set<Id | undefined>(
    changedEntries(before.assignments, after.assignments)
      .added.filter(({ id, rules }) => {
        const known = findById(before.assignments, id);
        return known && !isSame(known.rules, rules);
      })
      .map(({ id }) => id),
  );
  const moved = changedEntries(before.shifts, after.shifts).added.filter((shift) => {
    const known = findById(before.shifts, shift.id);
    if (!known) return false;
    const isLeft = !shift.assignmentId && !findById(after.assignments, known.assignmentId);
    return (
      (known.assignmentId !== shift.assignmentId && !isLeft) ||
      known.hospitalId !== shift.hospitalId
    );
  });
  const own = ruled.size === 0 ? [] : after.shifts.filter((shift) => ruled.has(shift.assignmentId));
  return new Set([...moved, ...own].map(({ id }) => id));
}
