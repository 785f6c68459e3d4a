import { router, type Href } from 'expo-router';
import type { ReactNode } from 'react';
import { Pressable, View } from 'react-native';
import { keepDots } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { useTap } from '../navigation/use-tap';
import { colors } from '../theme/colors';
import { pressed as whilePressed } from '../theme/surfaces';
import { type } from '../theme/text-styles';
import { themedStyles } from '../theme/themed-styles';
import { hit, space } from '../theme/tokens';
import { useHugeText, useSecondaryLines, useTitleLines } from '../theme/use-text-scale';
import { Icon } from './icon';
import { SwitchRow, type Toggle } from './switch-row';

type Props = {
  label: string;
  /** Below the label. */
  detail?: string;
  /** At the right. */
  value?: string;
  /** A "heading" tells what the rows below it belong to. */
  tone?: 'default' | 'heading' | 'action' | 'destructive';
  onPress?: () => void;
  /** Takes no presses for now, and stays as it is. */
  disabled?: boolean;
  /** The screen to open, for a row without an action of its own. */
  href?: Href;
  /** For a row that opens a block below it. */
  expanded?: boolean;
  /** Makes the whole row a switch. */
  toggle?: Toggle;
  /** At the right end. */
  children?: ReactNode;
};

export function SectionRow(props: Props) {
  const { label, detail, onPress, disabled, href, expanded, toggle } = props;
  const press = useTap(() => {
    if (onPress) onPress();
    else if (href) router.navigate(href);
  });
  if (toggle) {
    return (
      <SwitchRow label={label} detail={detail} toggle={toggle} style={rowStyle}>
        <RowContent {...props} />
      </SwitchRow>
    );
  }
  if (!onPress && !href) {
    return (
      <View style={styles.row}>
        <RowContent {...props} />
      </View>
    );
  }
  return (
    <Pressable
      accessibilityRole="button"
      aria-expanded={expanded}
      disabled={disabled}
      onPress={press}
      style={rowStyle}
    >
      <RowContent {...props} />
    </Pressable>
  );
}

function rowStyle({ pressed }: { pressed: boolean }) {
  return [styles.row, pressed && whilePressed.surface];
}

function RowContent(props: Props) {
  const {
    label,
    detail,
    value,
    tone = 'default',
    onPress,
    href,
    expanded,
    toggle,
    children,
  } = props;
  const labelLines = useTitleLines(1);
  const detailLines = useSecondaryLines(2);
  const huge = useHugeText();
  // Only what opens something may be cut: the rest is nowhere else to be read. The label of a block
  // that opens below it isn't repeated there.
  const isCut = tone === 'default' && !toggle && (onPress !== undefined || href !== undefined);
  const leadsOn = isCut && expanded === undefined;
  return (
    <>
      <View style={styles.texts}>
        <Text style={styles[tone]} numberOfLines={leadsOn ? labelLines : undefined}>
          {label}
        </Text>
        {value && huge ? <Text style={styles.valueBelow}>{value}</Text> : null}
        {detail ? (
          <Text style={type.small} numberOfLines={isCut ? detailLines : undefined}>
            {keepDots(detail)}
          </Text>
        ) : null}
      </View>
      {value && !huge ? <Text style={styles.value}>{value}</Text> : null}
      {children}
      {leadsOn ? <Icon name="chevron-forward" size={18} color={colors.textTertiary} /> : null}
    </>
  );
}

const styles = themedStyles(() => ({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    minHeight: hit.min + space.xs,
    paddingHorizontal: space.lg,
    paddingVertical: space.sm,
  },
  texts: { flex: 1, gap: 2 },
  default: type.body,
  heading: { ...type.body, fontWeight: '600' },
  action: { ...type.body, color: colors.primary },
  destructive: { ...type.body, color: colors.danger },
  // A long value wraps rather than squeeze the label out.
  value: {
    maxWidth: '60%',
    flexShrink: 1,
    fontSize: 16,
    textAlign: 'right',
    color: colors.muted,
  },
  valueBelow: { fontSize: 16, color: colors.muted },
}));
