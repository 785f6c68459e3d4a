import { useState, type ComponentProps } from 'react';
import { View } from 'react-native';
import { useFontScale } from '@/platform/text';
import { type } from '../theme/text-styles';
import { themedStyles } from '../theme/themed-styles';
import { space } from '../theme/tokens';
import { useLargeText } from '../theme/use-text-scale';
import { widthInEms } from './animated-number';
import { Stat, statText } from './stat';

type Props = { stats: readonly Omit<ComponentProps<typeof Stat>, 'style' | 'fontSize'>[] };

/**
 * Figures side by side, or one below the other where large text needs the room. All have the size at
 * which the longest fits, or the larger sum might be the smaller print.
 */
export function StatRow({ stats }: Props) {
  const large = useLargeText();
  const scale = useFontScale();
  const [width, setWidth] = useState(0);
  const columns = large ? 1 : stats.length;
  const room = (width - (columns - 1) * space.md) / columns - 2 * space.lg;
  const longest = Math.max(...stats.map((stat) => widthInEms(statText(stat))));
  const fontSize = Math.min(type.display.fontSize, room / (longest * scale));
  return (
    <View
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
      style={[styles.row, large && styles.stacked]}
    >
      {stats.map((stat) => (
        <Stat
          key={stat.label}
          {...stat}
          fontSize={width === 0 ? undefined : fontSize}
          style={!large && styles.stat}
        />
      ))}
    </View>
  );
}

const styles = themedStyles(() => ({
  row: { flexDirection: 'row', gap: space.md },
  stacked: { flexDirection: 'column' },
  stat: { flex: 1 },
}));
