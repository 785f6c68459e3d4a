import { classifyCategory, effectiveRules } from '@/domain/receipts/classification';
import { recordEdits } from '@/domain/receipts/history';
import { isPaidBackWhole } from '@/domain/receipts/matching/allocations';
import type { RuleContext } from '@/domain/receipts/merchant-rules';
import type { Allocation } from '@/domain/records/allocation';
import type { Assignment } from '@/domain/records/assignment';
import type { Hospital } from '@/domain/records/hospital';
import type { EditActor, Receipt } from '@/domain/records/receipt';
import type { ReimbursementRules } from '@/domain/records/receipt-category';
import { appendTo } from '@/domain/values/append-to';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import type { Timestamp } from '@/domain/values/timestamp';
import { withReplaced } from '../../edits/records';
import type { StoreState } from '../../state';

/** The rules that classify a receipt, and whose they are. */
export type RuleSource = { rules: ReimbursementRules; label: string };

type RuleRecords = Pick<
  StoreState,
  'shifts' | 'assignments' | 'hospitals' | 'globalRules' | 'allocations'
>;

/** Where a receipt belongs: its first allocation decides, also when it is split. */
function placeOf(
  { shifts, assignments, hospitals }: RuleRecords,
  receiptId: Id,
  allocations: readonly Allocation[],
): { assignment?: Assignment; hospital?: Hospital } {
  const allocation = allocations.find((share) => share.receiptId === receiptId);
  const shift = findById(shifts, allocation?.shiftId);
  if (!shift) return {};
  const assignment = findById(assignments, shift.assignmentId);
  return { assignment, hospital: findById(hospitals, shift.hospitalId ?? assignment?.hospitalId) };
}

/** The scope in which a choice for the receipt's merchant is counted. */
export function ruleContext(
  state: StoreState,
  receiptId: Id,
  allocations: readonly Allocation[] = state.allocations,
): RuleContext {
  const { assignment, hospital } = placeOf(state, receiptId, allocations);
  return {
    ...(assignment && { assignmentId: assignment.id }),
    ...(hospital && { hospitalId: hospital.id }),
  };
}

export function classificationRuleSource(
  state: RuleRecords,
  receiptId: Id,
  allocations: readonly Allocation[] = state.allocations,
): RuleSource {
  const { assignment, hospital } = placeOf(state, receiptId, allocations);
  const rules = effectiveRules(assignment, hospital, state.globalRules);
  if (assignment?.rules) return { rules, label: assignment.title };
  if (hospital?.rules) return { rules, label: hospital.name };
  return { rules, label: 'your default rules' };
}

/**
 * The receipt with the class that the rules give it, unless the user chose one. What was paid back
 * stays so when its payer stops paying for such things: to deduct it, too, would count it twice.
 */
export function classified(
  state: StoreState,
  receipt: Receipt,
  allocations: readonly Allocation[] = state.allocations,
): Receipt {
  if (receipt.classificationSetByUser) return receipt;
  const { rules } = classificationRuleSource(state, receipt.id, allocations);
  const classification = classifyCategory(receipt.category, rules);
  return classification !== 'reimbursable' && isPaidBackWhole(receipt, allocations)
    ? receipt
    : { ...receipt, classification };
}

/**
 * The receipt to store after an edit: what changed goes into its history, and so does the class
 * that the rules give it now. `allocations` are those that are about to be stored.
 */
export function commitEdit(
  state: StoreState,
  previous: Receipt,
  next: Receipt,
  at: Timestamp,
  options: { by?: EditActor; allocations?: readonly Allocation[] } = {},
): Receipt {
  const edited = recordEdits(next, previous, options.by ?? 'user', at);
  return recordEdits(classified(state, edited, options.allocations), edited, 'rule', at);
}

/** The receipts, with those of these shifts in the class that the rules now in force give them. */
export function reclassified(
  state: StoreState,
  shiftIds: readonly Id[],
  now: Timestamp,
): Pick<StoreState, 'receipts'> {
  const ids = new Set(shiftIds);
  const affected = new Set(
    state.allocations.filter(({ shiftId }) => ids.has(shiftId)).map((share) => share.receiptId),
  );
  const sharesOf = new Map<Id, Allocation[]>();
  for (const share of state.allocations) {
    if (affected.has(share.receiptId)) appendTo(sharesOf, share.receiptId, share);
  }
  const changed = state.receipts.flatMap((receipt) => {
    const own = sharesOf.get(receipt.id);
    if (!own) return [];
    const next = classified(state, receipt, own);
    return next.classification === receipt.classification
      ? []
      : [commitEdit(state, receipt, next, now, { by: 'rule', allocations: own })];
  });
  return { receipts: withReplaced(state.receipts, changed) };
}
