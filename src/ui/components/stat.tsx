import { View, type StyleProp, type ViewStyle } from 'react-native';
import { Text } from '@/platform/text';
import { formatNumberFrame, type NumberFormat } from '../format/number-frame';
import { colors } from '../theme/colors';
import { surface } from '../theme/surfaces';
import { type } from '../theme/text-styles';
import { themedStyles } from '../theme/themed-styles';
import { space } from '../theme/tokens';
import { AnimatedNumber } from './animated-number';

type Props = {
  label: string;
  /** A text is shown as it is. */
  value: number | string;
  format?: NumberFormat;
  emphasis?: 'primary' | 'secondary';
  style?: StyleProp<ViewStyle>;
};

/** A card with one labelled figure. */
export function Stat({ label, value, format = 'count', emphasis = 'primary', style }: Props) {
  const text = typeof value === 'number' ? formatNumberFrame(format, value) : value;
  const figure = { style: styles[emphasis], numberOfLines: 1, adjustsFontSizeToFit: true };
  return (
    <View accessible accessibilityLabel={`${label}, ${text}`} style={[styles.card, style]}>
      <Text style={type.label}>{label}</Text>
      {typeof value === 'number' ? (
        <AnimatedNumber value={value} format={format} {...figure} />
      ) : (
        <Text {...figure}>{value}</Text>
      )}
    </View>
  );
}

const styles = themedStyles(() => ({
  card: { ...surface, gap: space.xs, padding: space.lg },
  primary: type.display,
  secondary: { ...type.h2, fontVariant: ['tabular-nums'], color: colors.muted },
}));
