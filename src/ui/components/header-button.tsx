import { router, type Href } from 'expo-router';
import { Pressable } from 'react-native';
import { Text } from '@/platform/text';
import { useTap } from '../navigation/use-tap';
import { colors } from '../theme/colors';
import { pressed as whilePressed } from '../theme/surfaces';
import { HEADER_TITLE_MAX_SCALE } from '../theme/text-scale';
import { themedStyles } from '../theme/themed-styles';
import { hit, space } from '../theme/tokens';

type Props = {
  label: string;
  /** Read out instead of the label. */
  accessibilityLabel?: string;
  hint?: string;
  onPress?: () => void;
  /** The screen to open, for a button without an action of its own. */
  href?: Href;
};

/** A command in words in the navigation header. */
export function HeaderButton({ label, accessibilityLabel, hint, onPress, href }: Props) {
  const press = useTap(() => {
    if (onPress) onPress();
    else if (href) router.push(href);
  });

  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={accessibilityLabel}
      accessibilityHint={hint}
      onPress={press}
      style={({ pressed }) => [styles.box, pressed && whilePressed.content]}
    >
      <Text style={styles.label} maxFontSizeMultiplier={HEADER_TITLE_MAX_SCALE}>
        {label}
      </Text>
    </Pressable>
  );
}

const styles = themedStyles(() => ({
  box: {
    minHeight: hit.min,
    minWidth: hit.min,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: space.sm,
    // The label ends where the content below it does.
    marginRight: space.sm,
  },
  label: { fontSize: 16, fontWeight: '600', color: colors.primary },
}));
