/*
 * Draws a small pill with a label and an optional icon, both in the foreground colour of the
 * chosen tone. Screen readers meet it as a single text that reads the label.
 */
import { StyleSheet, View, type StyleProp, type ViewStyle } from 'react-native';
import { Text } from '@/platform/text';
import type { IconName } from '../theme/icon-name';
import { radius, space } from '../theme/tokens';
import { tones, type Tone } from '../theme/tones';
import { Icon } from './icon';

type Props = { label: string; tone?: Tone; icon?: IconName; style?: StyleProp<ViewStyle> };

/** Says a status. */
export function Badge({ label, tone = 'neutral', icon, style }: Props) {
  // One tone gives both colours, so they stay a pair. The caller's `style` comes last and can
  // still override the background.
  const { fg, bg } = tones[tone];
  return (
    <View
      accessible
      accessibilityRole="text"
      accessibilityLabel={label}
      style={[styles.badge, { backgroundColor: bg }, style]}
    >
      {icon ? <Icon name={icon} size={14} color={fg} /> : null}
      <Text style={[styles.label, { color: fg }]}>{label}</Text>
    </View>
  );
}

/**
 * `flex-start` keeps the pill as wide as its content; `maxWidth` and `flexShrink` make a long
 * label give way.
 */
const styles = StyleSheet.create({
  badge: {
    alignSelf: 'flex-start',
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    maxWidth: '100%',
    paddingHorizontal: space.sm,
    paddingVertical: 3,
    borderRadius: radius.pill,
  },
  label: { flexShrink: 1, fontSize: 13, fontWeight: '600' },
});
