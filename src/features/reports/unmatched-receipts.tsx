/*
 * Lists receipts that belong to no shift yet and lets the user settle each one in place. The
 * one-tap match decides what a row offers: with a match, the subtitle names it, and a button and a
 * leading swipe both link it; without one, an arrow points onward. A tap on the row itself opens
 * the match screen in both cases.
 */
import { useRouter } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { formatCents as money } from '@/domain/money/format-cents';
import { pathTo } from '@/domain/paths';
import type { Receipt } from '@/domain/records/receipt';
import { Button } from '@/ui/components/button';
import { useCapped } from '@/ui/components/capped-list';
import { Icon } from '@/ui/components/icon';
import { ListRow } from '@/ui/components/list-row';
import { SwipeableRow } from '@/ui/components/swipeable-row';
import { shortDate } from '@/ui/format/dates';
import { CATEGORY_META } from '@/ui/format/receipt-categories';
import { colors } from '@/ui/theme/colors';
import { dismissBySwipe, linkBySwipe, linkWithUndo } from '../receipts/matching/link-receipt';
import { useOneTapMatch } from '../receipts/use-receipts';

/**
 * The receipts that a report lacks. Those that clearly belong to a shift are linked with one tap.
 */
export function UnmatchedReceipts({ receipts }: { receipts: readonly Receipt[] }) {
  // Only the shown receipts become rows, and the match is worked out inside each row, so receipts
  // held back by the cap cost nothing until they are shown.
  const { shown, toggle } = useCapped(receipts);
  return (
    <>
      {shown.map((receipt) => (
        <UnmatchedReceipt key={receipt.id} receipt={receipt} />
      ))}
      {toggle}
    </>
  );
}

function UnmatchedReceipt({ receipt }: { receipt: Receipt }) {
  // The currency goes along with the amount, so a foreign receipt shows its own figure here and
  // not a converted one.
  const { id, merchant, date, category, amountCents, currency } = receipt;
  const router = useRouter();
  const match = useOneTapMatch(receipt);
  // Shared by the swipe and the button, so both link to the shift that the subtitle names. Without
  // a match neither is offered, and the guard makes a call do nothing.
  const link = () => match && linkWithUndo(receipt, match.shiftId, match.label);
  return (
    <SwipeableRow
      id={id}
      leading={match && linkBySwipe(match.label, link)}
      // One that was sent already would not be found among the dismissed.
      trailing={receipt.reimbursement === 'none' ? dismissBySwipe(receipt) : undefined}
    >
      {(accessibility) => (
        <ListRow
          {...accessibility}
          icon={CATEGORY_META[category].icon}
          title={merchant}
          subtitle={`${shortDate(date)} ${match ? `→ ${match.label}` : '· Choose a shift'}`}
          value={money(amountCents, currency)}
          onPress={() => router.push(pathTo('match', id))}
          right={
            match ? undefined : (
              <View style={[styles.end, styles.onward]}>
                <Icon name="chevron-forward" size={18} color={colors.textTertiary} />
              </View>
            )
          }
          action={
            match && (
              <View style={styles.end}>
                <Button
                  label="Link"
                  accessibilityLabel={`Link ${merchant} to ${match.label}`}
                  variant="secondary"
                  size="sm"
                  haptic={null}
                  onPress={link}
                />
              </View>
            )
          }
        />
      )}
    </SwipeableRow>
  );
}

const styles = StyleSheet.create({
  // As wide for an arrow as for "Link", or the amounts beside them would not line up.
  end: { minWidth: 56 },
  onward: { alignItems: 'flex-end' },
});
