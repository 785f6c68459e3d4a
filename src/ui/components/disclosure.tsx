import { useState, type ReactNode } from 'react';
import { Pressable, View } from 'react-native';
import { Text } from '@/platform/text';
import { colors } from '../theme/colors';
import { pressed as whilePressed } from '../theme/surfaces';
import { themedStyles } from '../theme/themed-styles';
import { hit, space } from '../theme/tokens';
import { Icon } from './icon';

type Props = { label: string; hint?: string; children?: ReactNode };

/** Hides what few need behind a label. */
export function Disclosure({ label, hint, children }: Props) {
  const [open, setOpen] = useState(false);
  return (
    <View>
      <Pressable
        accessibilityRole="button"
        accessibilityHint={hint}
        aria-expanded={open}
        onPress={() => setOpen(!open)}
        style={({ pressed }) => [styles.toggle, pressed && whilePressed.content]}
      >
        <Text style={styles.label}>{label}</Text>
        <Icon name={open ? 'chevron-up' : 'chevron-down'} size={16} color={colors.muted} />
      </Pressable>
      {open ? <View style={styles.body}>{children}</View> : null}
    </View>
  );
}

const styles = themedStyles(() => ({
  toggle: {
    alignSelf: 'flex-start',
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    minHeight: hit.min,
  },
  label: { flexShrink: 1, fontSize: 14, fontWeight: '600', color: colors.muted },
  body: { gap: space.sm, paddingBottom: space.xs },
}));
