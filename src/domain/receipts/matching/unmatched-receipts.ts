import type { Allocation } from '../../records/allocation';
import type { Receipt } from '../../records/receipt';
import { changedEntries } from '../../values/changed-entries';
import { isUnmatchedIn } from './allocations';
import type { PaidBack } from './shiftless-costs';

type Version = {
  receipts: readonly Receipt[];
  allocations: readonly Allocation[];
  paidBack?: PaidBack;
  unmatched: readonly Receipt[];
};

let latest: Version = { receipts: [], allocations: [], unmatched: [] };

/**
 * The receipts that wait for their shift, as they are stored. They are few among thousands, so the list
 * stays the same one while nothing but other receipts is changed.
 */
export function unmatchedReceipts(
  receipts: readonly Receipt[],
  allocations: readonly Allocation[],
  paidBack: PaidBack,
): readonly Receipt[] {
  const isLoose = isUnmatchedIn(allocations, paidBack);
  const isSame =
    latest.allocations === allocations &&
    latest.paidBack === paidBack &&
    !hasChanged(latest.receipts, receipts, isLoose);
  const unmatched = isSame ? latest.unmatched : receipts.filter(isLoose);
  latest = { receipts, allocations, paidBack, unmatched };
  return unmatched;
}

/** Whether any of the receipts in question came, went or was edited. */
function hasChanged(
  before: readonly Receipt[],
  after: readonly Receipt[],
  isMeant: (receipt: Receipt) => boolean,
): boolean {
  const { removed, added } = changedEntries(before, after);
  return removed.some(isMeant) || added.some(isMeant);
}
