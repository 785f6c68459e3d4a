/*
 * Draws an information glyph beside a passage of small text. The text takes the width that the
 * glyph leaves, so a long passage wraps within its own column instead of running under the glyph.
 */
import { View } from 'react-native';
import { Text } from '@/platform/text';
import { colors } from '../theme/colors';
import { type } from '../theme/text-styles';
import { themedStyles } from '../theme/themed-styles';
import { space } from '../theme/tokens';
import { Icon } from './icon';

/** What the figures of a screen are, and are not. */
export function InfoNote({ text }: { text: string }) {
  return (
    <View style={styles.note}>
      <Icon name="information-circle-outline" size={18} color={colors.muted} />
      <Text style={styles.text}>{text}</Text>
    </View>
  );
}

const styles = themedStyles(() => ({
  note: { flexDirection: 'row', gap: space.sm },
  text: { ...type.small, flex: 1 },
}));
