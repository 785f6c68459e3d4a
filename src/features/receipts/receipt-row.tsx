/*
 * Draws a receipt as a list row, with its status in the footer. The row itself works out the
 * texts, the badge and whether an exchange rate is lacking, then leaves layout and presses to the
 * general list row. The footer decides whether details and status share a line. While receipts are
 * being picked, a tick replaces the category icon.
 */
import { View } from 'react-native';
import { formatDateBeside } from '@/domain/dates/format-dates';
import { needsUsdRate } from '@/domain/money/exchange-rates';
import { formatCents as money } from '@/domain/money/format-cents';
import type { ReceiptView } from '@/domain/receipts/receipt-views';
import { keepDots } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { Icon } from '@/ui/components/icon';
import { ListRow, type RowAccessibility } from '@/ui/components/list-row';
import { registerListRow } from '@/ui/components/list-row-types';
import { receiptBadge, type BadgeMeta } from '@/ui/format/badges';
import { CATEGORY_META } from '@/ui/format/receipt-categories';
import { useToday } from '@/ui/now';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { tones } from '@/ui/theme/tones';
import { useLargeText, useSecondaryLines } from '@/ui/theme/use-text-scale';

type Props = RowAccessibility & {
  receipt: ReceiptView;
  onPress?: () => void;
  onLongPress?: () => void;
  selected?: boolean;
  /** While the user picks receipts, each row shows whether it is picked. */
  selecting?: boolean;
};

/** A receipt in a list: where it was paid, when, what for, and how far it is on its way. */
export const ReceiptRow = registerListRow(function ReceiptRow(props: Props) {
  // What is left in "row", such as the press handlers and accessibility props, goes to the list
  // row unchanged. It is spread first, so the props set here win.
  const { receipt, selecting = false, selected = false, ...row } = props;
  const { merchant, date, category, amountCents, currency } = receipt;
  const badge = receiptBadge(receipt);
  // The selector returns just the answer, not the tax options, so the row depends on nothing more
  // than yes or no.
  const needsRate = useStore(({ taxOptions }) => needsUsdRate(receipt, taxOptions));
  const today = useToday();
  const { icon, label } = CATEGORY_META[category];
  const tick = selected ? 'checkmark-circle' : 'ellipse-outline';
  const amount = money(amountCents, currency);
  // One text for eye and ear: it fills the footer and is also part of the spoken label, so "Rate
  // needed" can't be missing from either.
  const details = [
    formatDateBeside(date, today),
    label,
    ...(needsRate ? ['Rate needed'] : []),
  ].join(' · ');
  // Outside of picking, "ticked" is undefined and not false, so a row that can't be ticked differs
  // from one that is not ticked.
  return (
    <ListRow
      {...row}
      icon={selecting ? tick : icon}
      ticked={selecting ? selected : undefined}
      title={merchant}
      value={amount}
      footer={<Details text={details} badge={badge} isLong={needsRate} />}
      accessibilityLabel={[merchant, details, badge.label, amount].join(', ')}
    />
  );
});

/**
 * isLong is set when "Rate needed" is added, which makes the details too long to share a line with
 * the status.
 */
type DetailsProps = { text: string; badge: BadgeMeta; isLong: boolean };

/** The status always shows whole; what stands before it gives way. */
function Details({ text, badge, isLong }: DetailsProps) {
  const large = useLargeText();
  const lines = useSecondaryLines(1);
  const { label, icon, tone } = badge;
  const color = tones[tone].fg;
  // On a shared line the details get a closing dot that leads over to the status. On lines of
  // their own that dot would point at nothing, so it is left out.
  const hasOwnLine = large || isLong;
  return (
    <View style={hasOwnLine ? styles.belowEachOther : styles.details}>
      <Text numberOfLines={lines} style={styles.text}>
        {keepDots(hasOwnLine ? text : `${text} ·`)}
      </Text>
      <View style={styles.status}>
        {icon ? <Icon name={icon} size={14} color={color} /> : null}
        <Text style={[styles.label, { color }]}>{label}</Text>
      </View>
    </View>
  );
}

/**
 * On a shared line flexShrink decides who yields: the details may shrink and be cut off, the
 * status with 0 may not.
 */
const styles = themedStyles(() => ({
  details: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
  belowEachOther: { alignItems: 'flex-start', gap: 2 },
  text: { ...type.small, flexShrink: 1 },
  status: { flexDirection: 'row', alignItems: 'center', gap: space.xs, flexShrink: 0 },
  label: { ...type.small, fontWeight: '600' },
}));
