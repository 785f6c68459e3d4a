import { use } from 'react';
import { ActivityIndicator, Pressable, StyleSheet } from 'react-native';
import { Text } from '@/platform/text';
import { haptic as play, type HapticKind } from '../feedback/haptic';
import { useTap } from '../navigation/use-tap';
import { colors } from '../theme/colors';
import type { IconName } from '../theme/icon-name';
import { themed } from '../theme/themed';
import { hit, hitSlopFor, radius, space } from '../theme/tokens';
import { useFirstLineLayout, useTitleLines } from '../theme/use-text-scale';
import { ButtonRowLayoutContext } from './button-row';
import { FirstLineSlot } from './first-line-slot';
import { Icon } from './icon';

export type ButtonVariant = 'primary' | 'secondary' | 'ghost' | 'link' | 'danger' | 'dangerGhost';
export type ButtonSize = 'sm' | 'bar' | 'md' | 'lg';

type ButtonColors = {
  readonly background: string;
  readonly pressed: string;
  readonly foreground: string;
  readonly border: string;
};

const CLEAR = 'transparent';
const BORDER = 1;

const variants: Readonly<Record<ButtonVariant, ButtonColors>> = themed(() => {
  const { primary, primaryPressed, primarySoft, danger, dangerSoft } = colors;
  const ghost = { background: CLEAR, pressed: primarySoft, foreground: primary, border: CLEAR };
  return {
    primary: {
      background: primary,
      pressed: primaryPressed,
      foreground: colors.onPrimary,
      border: primary,
    },
    secondary: {
      background: colors.surface,
      pressed: colors.bg,
      foreground: colors.ink,
      border: colors.border,
    },
    ghost,
    link: ghost,
    danger: {
      background: dangerSoft,
      pressed: colors.dangerSoftPressed,
      foreground: danger,
      border: dangerSoft,
    },
    dangerGhost: { background: CLEAR, pressed: dangerSoft, foreground: danger, border: CLEAR },
  };
});

const SIZES = {
  sm: { height: 36, padding: space.md, corner: radius.sm, text: 14, glyph: 16 },
  bar: { height: hit.min, padding: space.md, corner: radius.sm, text: 14, glyph: 16 },
  md: { height: 44, padding: space.lg, corner: radius.md, text: 15, glyph: 18 },
  lg: { height: 50, padding: space.lg, corner: radius.md, text: 16, glyph: 20 },
} as const;

function disabledColors(variant: ButtonColors): ButtonColors {
  const { disabledBg, disabledFg } = colors;
  if (variant.background === CLEAR) return { ...variant, pressed: CLEAR, foreground: disabledFg };
  return {
    background: disabledBg,
    pressed: disabledBg,
    foreground: disabledFg,
    border: disabledBg,
  };
}

/** The box while a finger is on it, or not. An outline of its own colour stays as it is. */
function boxColors({ background, pressed, border }: ButtonColors, isPressed: boolean) {
  if (!isPressed) return { backgroundColor: background, borderColor: border };
  return { backgroundColor: pressed, borderColor: border === background ? pressed : border };
}

type Props = {
  label: string;
  onPress: () => void;
  variant?: ButtonVariant;
  size?: ButtonSize;
  /** Takes its share of the row it stands in. */
  width?: 'fill';
  /** Where a label stands that is narrower than what can be pressed; usually in the middle. */
  labelAt?: 'end';
  icon?: IconName;
  disabled?: boolean;
  /** Shows a spinner and takes no presses; the label stays. */
  loading?: boolean;
  /** For a button that opens a block below it. */
  expanded?: boolean;
  /** Null plays nothing. A primary button taps by itself, the others are silent. */
  haptic?: HapticKind | null;
  /** Read out instead of the label. */
  accessibilityLabel?: string;
};

export function Button({
  label,
  onPress,
  variant = 'primary',
  size = 'lg',
  width,
  labelAt,
  icon,
  disabled = false,
  loading = false,
  expanded,
  haptic = variant === 'primary' ? 'tap' : null,
  accessibilityLabel,
}: Props) {
  const { height, padding, corner, text, glyph } = SIZES[size];
  const layout = use(ButtonRowLayoutContext);
  const firstLine = useFirstLineLayout(text, height - 2 * BORDER, space.xs);
  // A label that is cut can be read nowhere else.
  const lines = useTitleLines(2);
  const shown = disabled && !loading ? disabledColors(variants[variant]) : variants[variant];

  const press = useTap(() => {
    if (haptic) play(haptic);
    onPress();
  });

  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={accessibilityLabel}
      aria-busy={loading}
      aria-expanded={expanded}
      disabled={disabled || loading}
      hitSlop={hitSlopFor(height)}
      onPress={press}
      style={({ pressed }) => [
        styles.button,
        { minHeight: height, borderRadius: corner },
        variant === 'link' ? styles.withoutSides : { paddingHorizontal: padding },
        // The label stands in the middle, and sooner needs the room than a margin.
        width === 'fill' && [styles.filling, fill[layout]],
        labelAt === 'end' && styles.atEnd,
        firstLine?.row,
        boxColors(shown, pressed),
      ]}
    >
      <FirstLineSlot style={firstLine?.slot}>
        {loading ? (
          <ActivityIndicator color={shown.foreground} size="small" />
        ) : icon ? (
          <Icon name={icon} size={glyph} color={shown.foreground} />
        ) : null}
      </FirstLineSlot>
      <Text
        numberOfLines={lines}
        style={[styles.label, { fontSize: text, color: shown.foreground }, firstLine?.label]}
      >
        {label}
      </Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.sm,
    minWidth: hit.min,
    paddingVertical: space.xs,
    borderWidth: BORDER,
  },
  // Its label lines up with what stands above and below it.
  withoutSides: { borderLeftWidth: 0, borderRightWidth: 0 },
  filling: { paddingHorizontal: space.sm },
  atEnd: { justifyContent: 'flex-end' },
  label: { flexShrink: 1, fontWeight: '600', textAlign: 'center' },
});

const fill = StyleSheet.create({
  row: { flex: 1 },
  stack: { alignSelf: 'stretch' },
  wrap: { flexGrow: 1 },
});
