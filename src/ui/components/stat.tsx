import type { StyleProp, ViewStyle } from 'react-native';
import { Text } from '@/platform/text';
import { formatNumberFrame, type NumberFormat } from '../format/number-frame';
import { colors } from '../theme/colors';
import { surface } from '../theme/surfaces';
import { type } from '../theme/text-styles';
import { themedStyles } from '../theme/themed-styles';
import { space } from '../theme/tokens';
import { AnimatedNumber } from './animated-number';
import { HeardAsOne } from './heard-as-one';

type Props = {
  label: string;
  /** A text is shown as it is. */
  value: number | string;
  format?: NumberFormat;
  emphasis?: 'primary' | 'secondary';
  /** The size of the figure, where others stand beside it. */
  fontSize?: number;
  style?: StyleProp<ViewStyle>;
};

/** The figure as it shows once it has run to its value. */
export function statText({ value, format = 'count' }: Pick<Props, 'value' | 'format'>): string {
  return typeof value === 'number' ? formatNumberFrame(format, value) : value;
}

/** A card with one labelled figure. */
export function Stat({
  label,
  value,
  format = 'count',
  emphasis = 'primary',
  fontSize,
  style,
}: Props) {
  const text = statText({ value, format });
  const look = [styles[emphasis], fontSize !== undefined && { fontSize }];
  const figure = { style: look, numberOfLines: 1, adjustsFontSizeToFit: true };
  return (
    <HeardAsOne label={`${label}, ${text}`} style={[styles.card, style]}>
      <Text style={type.label}>{label}</Text>
      {typeof value === 'number' ? (
        <AnimatedNumber value={value} format={format} {...figure} />
      ) : (
        <Text {...figure}>{value}</Text>
      )}
    </HeardAsOne>
  );
}

const styles = themedStyles(() => ({
  // Beside a label of two lines, the figures still stand on one.
  card: { ...surface, justifyContent: 'space-between', gap: space.xs, padding: space.lg },
  primary: type.display,
  secondary: { ...type.h2, fontVariant: ['tabular-nums'], color: colors.muted },
}));
