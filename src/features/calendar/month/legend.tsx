/*
 * Shows a small sample bar and a name for each state a shift can have in the grid. The samples use
 * the same `SpanBar` and `barColors` as the day cells, so a change to the bars changes the key
 * with them.
 */
import { View } from 'react-native';
import type { Verification } from '@/domain/shifts/calendar-entries';
import { Text } from '@/platform/text';
import { Icon } from '@/ui/components/icon';
import { colors } from '@/ui/theme/colors';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { VERIFICATION_META } from '../entry-looks';
import { barColors, SpanBar } from './span-bar';

/**
 * Also the order in which the key lists them. A state that isn't in this list doesn't show, even
 * if `only` has it.
 */
const STATES: readonly Verification[] = ['verified', 'detected', 'changed', 'ignored'];

type Props = {
  showIgnored: boolean;
  /** Leaves out every other state. */
  only?: ReadonlySet<Verification>;
};

/** The key to the looks of the bars in the month grid. */
export function Legend({ showIgnored, only }: Props) {
  // Both conditions must hold: with `only` of changed and ignored but no `showIgnored`, changed
  // alone is left. An empty `only` leaves nothing, while an absent one sets no limit.
  const shown = STATES.filter(
    (state) => (showIgnored || state !== 'ignored') && (!only || only.has(state)),
  );
  return (
    <View style={styles.key}>
      {shown.map((state) => (
        <View key={state} style={styles.item}>
          <View style={styles.swatch}>
            <SpanBar look={barColors(state, colors.primary)} height={14}>
              {state === 'changed' ? (
                <Icon name="alert" size={11} color={colors.onPrimary} />
              ) : null}
            </SpanBar>
          </View>
          <Text style={type.small}>{VERIFICATION_META[state].label}</Text>
        </View>
      ))}
    </View>
  );
}

const styles = themedStyles(() => ({
  key: { flexDirection: 'row', flexWrap: 'wrap', columnGap: space.lg, rowGap: space.xs },
  item: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
  swatch: { width: 28 },
}));
