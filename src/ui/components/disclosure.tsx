import { useState, type ReactNode } from 'react';
import { Pressable, View } from 'react-native';
import { Text } from '@/platform/text';
import { colors } from '../theme/colors';
import { pressed as whilePressed } from '../theme/surfaces';
import { type } from '../theme/text-styles';
import { themedStyles } from '../theme/themed-styles';
import { hit, space } from '../theme/tokens';
import { Icon } from './icon';

type Props = {
  label: string;
  /** In place of the label while open. */
  openLabel?: string;
  /** Beside the label while closed: what there is to find. */
  detail?: string;
  hint?: string;
  startsOpen?: boolean;
  /** Can't be closed for now, and is open at once: something in it waits for the user. */
  forced?: boolean;
  children?: ReactNode;
};

/** Hides what few need behind a label. */
export function Disclosure(props: Props) {
  const { label, openLabel = label, detail, hint, startsOpen = false, forced, children } = props;
  const [open, setOpen] = useState(startsOpen);
  return (
    <View>
      {forced && !open ? null : (
        <Pressable
          accessibilityRole="button"
          accessibilityHint={hint}
          aria-expanded={open}
          disabled={forced}
          onPress={() => setOpen(!open)}
          style={({ pressed }) => [
            styles.toggle,
            !open && styles.closed,
            pressed && whilePressed.content,
          ]}
        >
          <Text style={styles.label}>{open ? openLabel : label}</Text>
          {detail && !open ? <Text style={styles.detail}>{detail}</Text> : null}
          <Icon name={open ? 'chevron-up' : 'chevron-down'} size={16} color={colors.muted} />
        </Pressable>
      )}
      {open || forced ? <View style={styles.body}>{children}</View> : null}
    </View>
  );
}

const styles = themedStyles(() => ({
  toggle: {
    alignSelf: 'flex-start',
    maxWidth: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    minHeight: hit.min,
    // Taller than its label, which is to stand as far from its neighbours as they from each other.
    marginTop: -space.sm,
  },
  closed: { marginBottom: -space.sm },
  label: { flexShrink: 1, fontSize: 14, fontWeight: '600', color: colors.muted },
  detail: { ...type.small, flexShrink: 1 },
  body: { gap: space.sm, paddingBottom: space.xs },
}));
