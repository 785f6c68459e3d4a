import Ionicons from '@expo/vector-icons/Ionicons';
import { router, type Href } from 'expo-router';
import type { ReactNode } from 'react';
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
  /** Lies over the icon's corner. The label has to say what it says. */
  badge?: ReactNode;
};

/** A command in the navigation header, whose height is fixed, and so is the glyph's. */
export function HeaderIconButton({ icon, href, label, hint, badge }: Props) {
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
      {badge}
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
