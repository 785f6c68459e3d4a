import Ionicons from '@expo/vector-icons/Ionicons';
import { router, type Href } from 'expo-router';
import { Pressable, StyleSheet } from 'react-native';
import { useTap } from '../navigation/use-tap';
import { colors } from '../theme/colors';
import type { IconName } from '../theme/icon-name';
import { pressed as whilePressed } from '../theme/surfaces';
import { hit, space } from '../theme/tokens';

type Props = {
  icon: IconName;
  /** The screen to open. */
  href: Href;
  label: string;
  hint?: string;
};

/** A command in the navigation header, whose height is fixed, and so is the glyph's. */
export function HeaderIconButton({ icon, href, label, hint }: Props) {
  const press = useTap(() => router.push(href));
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      accessibilityHint={hint}
      onPress={press}
      style={({ pressed }) => [styles.box, pressed && whilePressed.content]}
    >
      <Ionicons aria-hidden name={icon} size={24} color={colors.primary} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  box: {
    width: hit.min,
    height: hit.min,
    alignItems: 'center',
    justifyContent: 'center',
    marginRight: space.xs,
  },
});
