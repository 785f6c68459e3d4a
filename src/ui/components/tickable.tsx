/*
 * Draws a checkbox row that keeps no state of its own: a press only calls onPress, and the tick
 * changes once the parent passes a new ticked value. The whole row is the target, with the icon as
 * a mere sign of the state.
 */
import type { ReactNode } from 'react';
import { Pressable, View, type StyleProp, type ViewStyle } from 'react-native';
import { haptic } from '../feedback/haptic';
import { colors } from '../theme/colors';
import type { IconName } from '../theme/icon-name';
import { pressed as whilePressed } from '../theme/surfaces';
import { themedStyles } from '../theme/themed-styles';
import { hit, radius, space } from '../theme/tokens';
import { Icon } from './icon';

export const TICK_SIZE = 24;

type Props = {
  ticked: boolean;
  /** Ticked and not. */
  icons?: readonly [IconName, IconName];
  /** Read out instead of the texts. */
  label?: string;
  /**
   * Applied after the row's own style and before the pressed look, so it can override the first
   * but not the second.
   */
  style?: StyleProp<ViewStyle>;
  onPress: () => void;
  /** The texts beside the tick. */
  children: ReactNode;
};

/** A row to tick. */
export function Tickable({
  ticked,
  icons = ['checkbox', 'square-outline'],
  label,
  style,
  onPress,
  children,
}: Props) {
  return (
    <Pressable
      accessibilityRole="checkbox"
      accessibilityLabel={label}
      aria-checked={ticked}
      onPress={() => {
        // Felt on every press, whether or not the parent then changes the tick.
        haptic('selection');
        onPress();
      }}
      style={({ pressed }) => [styles.row, style, pressed && whilePressed.content]}
    >
      <Icon
        name={icons[ticked ? 0 : 1]}
        size={TICK_SIZE}
        color={ticked ? colors.primary : colors.textTertiary}
      />
      <View style={styles.texts}>{children}</View>
    </Pressable>
  );
}

/**
 * The texts take the width that the icon leaves, so long ones wrap inside the row.
 */
const styles = themedStyles(() => ({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    minHeight: hit.min,
    paddingHorizontal: space.sm,
    paddingVertical: space.sm,
    borderRadius: radius.md,
  },
  texts: { flex: 1, gap: 2 },
}));
