/*
 * Asks the user whether a way of filing receipts should become a rule for the merchant. Saving a
 * receipt leads to learnMerchantChoice, which returns a proposal or nothing; a proposal is put
 * into words and shown in a dialog. Either answer goes back to the store with that same proposal.
 */
import { merchantRuleLabel } from '@/domain/receipts/merchant-rules';
import type { MerchantRuleCandidate } from '@/domain/records/merchant-rule';
import { EXPENSE_CATEGORY_LABELS } from '@/domain/records/receipt-category';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { useStore } from '@/store/store';
import { showDialogLater } from '@/ui/feedback/dialog';
import { CLASS_META } from '@/ui/format/badges';

/**
 * The narrowest place wins: the assignment if it is found, else the hospital, else no text. The
 * leading space belongs to the result, so the question reads well when there is no place to name.
 */
function scopeText({ assignmentId, hospitalId }: MerchantRuleCandidate): string {
  const { assignments, hospitals } = useStore.getState();
  const assignment = findById(assignments, assignmentId);
  if (assignment) return ` for ${assignment.title}`;
  const hospital = findById(hospitals, hospitalId);
  return hospital ? ` at ${hospital.name}` : '';
}

/** Offers to remember how the user files receipts of a merchant; nothing without a proposal. */
export function promptMerchantRule(proposal: MerchantRuleCandidate | undefined): void {
  if (!proposal) return;
  const { category, classification } = proposal;
  // The category stands alone when the proposal has no classification; otherwise both labels are
  // joined by a slash.
  const choice = [
    EXPENSE_CATEGORY_LABELS[category],
    ...(classification ? [CLASS_META[classification].label] : []),
  ].join(' / ');
  const { acceptMerchantRule, declineMerchantRule } = useStore.getState();
  showDialogLater(
    `Always treat ${merchantRuleLabel(proposal)} as ${choice}${scopeText(proposal)}?`,
    'New receipts from this merchant start with this choice. You can change it in Settings > Merchant rules.',
    [
      { text: 'Not now', style: 'cancel', onPress: () => declineMerchantRule(proposal) },
      { text: 'Always', onPress: () => acceptMerchantRule(proposal) },
    ],
  );
}

/** Counts how a saved receipt is filed, and offers a rule once that has become a habit. */
export function proposeMerchantRule(receiptId: Id): void {
  // The count and the question depend on the receipt being in the store already, as only its id is
  // passed.
  promptMerchantRule(useStore.getState().learnMerchantChoice(receiptId));
}
