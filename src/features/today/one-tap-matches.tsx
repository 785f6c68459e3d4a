/*
 * Draws a card on which a receipt is linked to its shift with one press. The first unmatched
 * receipts go through `oneTapMatch` together with the match context, and those that get a shift id
 * back become rows. The Link button hands the receipt, the id and the shift's label to
 * `linkWithUndo`. No state is kept here: the rows follow from what the hooks return.
 */
import { useMemo } from 'react';
import { formatCents as money } from '@/domain/money/format-cents';
import { oneTapMatch } from '@/domain/receipts/matching/match-suggestions';
import { Button } from '@/ui/components/button';
import { Card } from '@/ui/components/card';
import { ListRow } from '@/ui/components/list-row';
import { CATEGORY_META } from '@/ui/format/receipt-categories';
import { linkWithUndo } from '../receipts/matching/link-receipt';
import { useMatchContext, useUnmatchedReceipts } from '../receipts/use-receipts';
import { useShiftLabel, useShiftTargetLabel } from '../shifts/use-shifts';

/** Only the newest receipts are tried: the others are a tap away, in their own list. */
const TRIED = 3;

/** The receipts whose shift is as good as certain. */
export function OneTapMatches() {
  const unmatched = useUnmatchedReceipts();
  const context = useMatchContext();
  const shiftLabel = useShiftLabel();
  const targetLabel = useShiftTargetLabel();
  const offers = useMemo(
    () =>
      unmatched.slice(0, TRIED).flatMap((receipt) => {
        // A receipt without a match gives an empty array, which `flatMap` drops: of three tried
        // with one matched, a single offer is left. The cut to three comes first, so a fourth
        // receipt doesn't move up for one that fails.
        const shiftId = oneTapMatch(receipt, context);
        return shiftId ? [{ receipt, shiftId }] : [];
      }),
    [context, unmatched],
  );
  // Has to stay below the hooks, which React needs in the same order on every render.
  if (offers.length === 0) return null;
  return (
    <Card title="One-tap matches" mode="list">
      {offers.map(({ receipt, shiftId }) => {
        const { id, merchant, category, amountCents, currency } = receipt;
        const amount = money(amountCents, currency);
        const label = shiftLabel(shiftId);
        return (
          <ListRow
            key={id}
            icon={CATEGORY_META[category].icon}
            title={merchant}
            subtitle={targetLabel(shiftId)}
            value={amount}
            action={
              <Button
                label="Link"
                accessibilityLabel={`Link ${merchant}, ${amount}, to ${label}`}
                variant="secondary"
                size="sm"
                haptic={null}
                onPress={() => linkWithUndo(receipt, shiftId, label)}
              />
            }
          />
        );
      })}
    </Card>
  );
}
