import { colors } from './colors';
import { themedStyles } from './themed-styles';

/** The text styles of the app. */
export const type = themedStyles(() => ({
  display: {
    fontSize: 26,
    fontWeight: '700',
    letterSpacing: -0.3,
    fontVariant: ['tabular-nums'],
    color: colors.ink,
  },
  title: { fontSize: 28, fontWeight: '700', letterSpacing: -0.5, color: colors.ink },
  h2: { fontSize: 18, fontWeight: '700', color: colors.ink },
  body: { fontSize: 16, color: colors.ink },
  section: { fontSize: 15, fontWeight: '600', color: colors.muted },
  label: { fontSize: 13, fontWeight: '600', color: colors.muted },
  small: { fontSize: 13, lineHeight: 18, color: colors.muted },
  amount: { fontSize: 16, fontWeight: '700', fontVariant: ['tabular-nums'], color: colors.ink },
}));
