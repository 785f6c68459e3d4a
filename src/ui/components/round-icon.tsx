/*
 * Draws a glyph in the middle of a softly tinted circle. The glyph is sized by `Icon`, which
 * follows the text scale, while the circle stays 72 wide, so a larger glyph takes from the space
 * around it.
 */
import { View } from 'react-native';
import { colors } from '../theme/colors';
import type { IconName } from '../theme/icon-name';
import { themedStyles } from '../theme/themed-styles';
import { radius, space } from '../theme/tokens';
import { Icon } from './icon';

/** The picture above the title of a page that welcomes or asks. */
export function RoundIcon({ name }: { name: IconName }) {
  return (
    <View style={styles.circle}>
      <Icon name={name} size={32} color={colors.primary} />
    </View>
  );
}

const styles = themedStyles(() => ({
  circle: {
    width: 72,
    height: 72,
    alignItems: 'center',
    justifyContent: 'center',
    marginBottom: space.sm,
    borderRadius: radius.pill,
    backgroundColor: colors.primarySoft,
  },
}));
