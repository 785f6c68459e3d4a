/*
 * Shows how a receipt is classified and stores what the user picks. Until the user has set it, the
 * picker also gets a note on where the suggestion came from and a way to confirm it. Picking and
 * confirming run through the same `choose`.
 */
import type { Receipt } from '@/domain/records/receipt';
import type { ExpenseClass } from '@/domain/records/receipt-category';
import { Card } from '@/ui/components/card';
import { CATEGORY_META } from '@/ui/format/receipt-categories';
import { ClassificationPicker } from '@/ui/forms/classification-picker';
import { changeReceipt } from '../change-receipt';
import { proposeMerchantRule } from '../merchant-rules/merchant-rule-prompt';
import { useClassificationSource } from '../use-receipts';

/** How a receipt counts. What the rules say stands until the user chooses, or agrees. */
export function ReceiptTypeCard({ receipt }: { receipt: Receipt }) {
  const { id, category, classification, classificationSetByUser } = receipt;
  const source = useClassificationSource(id);
  const choose = (chosen: ExpenseClass) => {
    // Stored first: the rule prompt gets just the id, so the receipt should hold the new
    // classification by then.
    changeReceipt(id, { classification: chosen });
    proposeMerchantRule(id);
  };
  const suggested = {
    review: {
      needsReview: true,
      confirmed: false,
      // Nothing speaks against the user's own rules.
      quiet: true,
      // Agreeing sends the value already shown, as if the user had picked it.
      onConfirm: () => choose(classification),
    },
    note: `Suggested by ${source} for ${CATEGORY_META[category].label}.`,
  };
  return (
    <Card mode="content">
      <ClassificationPicker
        value={classification}
        onChange={choose}
        {...(classificationSetByUser ? {} : suggested)}
      />
    </Card>
  );
}
