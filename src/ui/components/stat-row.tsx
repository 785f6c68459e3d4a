import type { ComponentProps } from 'react';
import { View } from 'react-native';
import { themedStyles } from '../theme/themed-styles';
import { space } from '../theme/tokens';
import { useLargeText } from '../theme/use-text-scale';
import { Stat } from './stat';

type Props = { stats: readonly Omit<ComponentProps<typeof Stat>, 'style'>[] };

/** Figures side by side, or one below the other where large text needs the room. */
export function StatRow({ stats }: Props) {
  const large = useLargeText();
  return (
    <View style={[styles.row, large && styles.stacked]}>
      {stats.map((stat) => (
        <Stat key={stat.label} {...stat} style={!large && styles.stat} />
      ))}
    </View>
  );
}

const styles = themedStyles(() => ({
  row: { flexDirection: 'row', gap: space.md },
  stacked: { flexDirection: 'column' },
  stat: { flex: 1 },
}));
