/*
 * Shows how many receipts are selected and offers what can be done with them. Auto-match has its
 * own button and callback; the other actions come from one table, which fills the sheet behind
 * "More" and also defines the type that the parent receives. The bar holds no receipts itself: it
 * reports the chosen action and leaves the work to its parent.
 */
import { StyleSheet, View } from 'react-native';
import { Text } from '@/platform/text';
import { Button } from '@/ui/components/button';
import { ListRow } from '@/ui/components/list-row';
import { Sheet } from '@/ui/components/sheet';
import { useSheetChoice } from '@/ui/components/use-sheet-choice';
import { ToastFloor } from '@/ui/feedback/toast-floor';
import { colors } from '@/ui/theme/colors';
import type { IconName } from '@/ui/theme/icon-name';
import { shadow } from '@/ui/theme/surfaces';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { useLargeText } from '@/ui/theme/use-text-scale';

/**
 * The table's order is the order in the sheet. "as const" keeps each action as a literal, and
 * "satisfies" checks the entries without widening them to string.
 */
const ACTIONS = [
  { action: 'submitted', label: 'Mark submitted', icon: 'paper-plane-outline' },
  { action: 'paid', label: 'Mark paid', icon: 'checkmark-done-outline' },
  { action: 'dismiss', label: 'Dismiss', icon: 'eye-off-outline' },
  { action: 'delete', label: 'Delete', icon: 'trash-outline', destructive: true },
] as const satisfies readonly {
  action: string;
  label: string;
  icon: IconName;
  /**
   * Either true or left out. Together with the icon it is spread onto the row, so an entry without
   * it passes no such prop at all.
   */
  destructive?: true;
}[];

/**
 * Follows from the table: an entry added there widens this union, and code that handles each
 * action must then know the new one too.
 */
export type BulkAction = (typeof ACTIONS)[number]['action'];

type Props = {
  /** How many receipts are selected, */
  count: number;
  /** and how many of them a filter hides: what is done is done to them too. */
  hidden: number;
  onAutoMatch: () => void;
  onAction: (action: BulkAction) => void;
};

/** What can be done with the selected receipts, below their list. */
export function ReceiptBulkBar({ count, hidden, onAutoMatch, onAction }: Props) {
  const large = useLargeText();
  // Rows call choose and not onAction directly, so that the hook that runs the sheet also learns
  // of the choice.
  const { open, choose, sheet } = useSheetChoice(onAction);
  // With nothing selected both buttons are disabled and the count gives way to a hint on how to
  // select.
  const isEmpty = count === 0;
  // The hidden ones are part of the count, not added to it: 5 selected of which 2 are filtered out
  // reads "5 selected, 2 hidden". The sheet repeats this as its title, so the number is in view
  // when an action is chosen.
  const selected = hidden === 0 ? `${count} selected` : `${count} selected, ${hidden} hidden`;
  return (
    <View style={[styles.bar, !large && styles.row]}>
      <ToastFloor />
      <Text
        accessibilityLiveRegion="polite"
        style={[isEmpty ? type.small : styles.count, !large && styles.beside]}
      >
        {isEmpty ? 'Tap receipts to select them' : selected}
      </Text>
      <View style={[styles.buttons, large && styles.stacked]}>
        <Button
          label="Auto-match"
          icon="flash-outline"
          size="bar"
          disabled={isEmpty}
          onPress={onAutoMatch}
        />
        <Button
          label="More"
          accessibilityLabel="More actions"
          variant="secondary"
          size="bar"
          disabled={isEmpty}
          onPress={open}
        />
      </View>
      <Sheet {...sheet} title={selected}>
        {ACTIONS.map(({ action, label, ...look }) => (
          <ListRow
            key={action}
            {...look}
            title={label}
            right={false}
            onPress={() => choose(action)}
          />
        ))}
      </Sheet>
    </View>
  );
}

/**
 * "beside" is used only together with "row": there flex: 1 gives the text the width that the
 * buttons leave, while in a column it would act on the height.
 */
const styles = themedStyles(() => ({
  bar: {
    gap: space.md,
    paddingHorizontal: space.lg,
    paddingVertical: space.md,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: colors.border,
    backgroundColor: colors.surface,
    ...shadow.bar,
  },
  row: { flexDirection: 'row', alignItems: 'center' },
  count: { ...type.body, fontWeight: '600' },
  beside: { flex: 1 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'flex-end', gap: space.sm },
  stacked: { justifyContent: 'flex-start' },
}));
