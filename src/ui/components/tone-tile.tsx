import { View } from 'react-native';
import type { IconName } from '../theme/icon-name';
import { themedStyles } from '../theme/themed-styles';
import { radius } from '../theme/tokens';
import { tones, type Tone } from '../theme/tones';
import { useHugeText } from '../theme/use-text-scale';
import { Icon } from './icon';
import { LEADING_SIZE } from './row-size';

/** Leads a list row whose icon says how things stand. */
export function ToneTile({ icon, tone }: { icon: IconName; tone: Tone }) {
  const { fg, bg } = tones[tone];
  // The row's texts say it too, and need the room.
  if (useHugeText()) return null;
  return (
    <View style={[styles.tile, { backgroundColor: bg }]}>
      <Icon name={icon} size={20} color={fg} />
    </View>
  );
}

const styles = themedStyles(() => ({
  tile: {
    width: LEADING_SIZE,
    height: LEADING_SIZE,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.md,
  },
}));
