import { StyleSheet } from 'react-native';
import { colors } from './colors';
import { themed } from './themed';
import { themedStyles } from './themed-styles';
import { radius } from './tokens';

/**
 * The style of a card. Spread it into a style of your own (`card: { ...surface, padding }`): the
 * record itself stays the same object when the palette changes, so React would not repaint it.
 */
export const surface = themed(() => ({
  backgroundColor: colors.surface,
  borderRadius: radius.lg,
  borderWidth: StyleSheet.hairlineWidth,
  borderColor: colors.border,
}));

export const switchTrack = themed(() => ({ true: colors.primary, false: colors.textTertiary }));

/** Laid over a control while a finger is on it: a card, or a text or icon without a background. */
export const pressed = themedStyles(() => ({
  surface: { backgroundColor: colors.bg },
  content: { opacity: 0.6 },
}));

export const shadow = themedStyles(() => ({
  raised: {
    shadowColor: colors.shadow,
    shadowOpacity: 0.2,
    shadowRadius: 8,
    shadowOffset: { width: 0, height: 4 },
    elevation: 4,
  },
  bar: {
    shadowColor: colors.shadow,
    shadowOpacity: 0.08,
    shadowRadius: 8,
    shadowOffset: { width: 0, height: -2 },
    elevation: 8,
  },
}));
