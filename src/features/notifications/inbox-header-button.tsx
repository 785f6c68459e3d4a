/*
 * Draws the bell for a screen's header and follows the unread count from the store. With nothing
 * unread it is an outline without a badge; otherwise it is filled, carries the count and speaks
 * it.
 */
import { View } from 'react-native';
import { pathTo } from '@/domain/paths';
import { Text } from '@/platform/text';
import { HeaderIconButton } from '@/ui/components/header-icon-button';
import { colors } from '@/ui/theme/colors';
import { GLYPH_MAX_SCALE } from '@/ui/theme/text-scale';
import { themedStyles } from '@/ui/theme/themed-styles';
import { radius } from '@/ui/theme/tokens';
import { useLayoutScale } from '@/ui/theme/use-text-scale';
import { useUnreadNotifications } from './use-inbox';

/** Opens the notifications, and tells how many are new. */
export function InboxHeaderButton() {
  const unread = useUnreadNotifications();
  return (
    <HeaderIconButton
      icon={unread > 0 ? 'notifications' : 'notifications-outline'}
      label={unread > 0 ? `Notifications, ${unread} unread` : 'Notifications'}
      hint="Opens your notifications"
      href={pathTo('notifications')}
      badge={unread > 0 ? <UnreadBadge count={unread} /> : null}
    />
  );
}

/**
 * The badge's height and least width before text scaling.
 */
const SIZE = 16;

/**
 * Hidden from screen readers, because the button's label already speaks the number. That label
 * gives the exact count, while the badge stops at two digits: 99 is drawn as 99, and 100 as 99+.
 */
function UnreadBadge({ count }: { count: number }) {
  // The box has the same upper limit as the text inside it, so the two stop growing together. As
  // the width is only a minimum, one digit sits in a circle and 99+ widens it to a pill.
  const size = SIZE * Math.min(useLayoutScale(), GLYPH_MAX_SCALE);
  return (
    <View aria-hidden style={[styles.badge, { minWidth: size, height: size }]}>
      <Text maxFontSizeMultiplier={GLYPH_MAX_SCALE} style={styles.count}>
        {count > 99 ? '99+' : count}
      </Text>
    </View>
  );
}

const styles = themedStyles(() => ({
  badge: {
    position: 'absolute',
    // On the bell's shoulder, from where a larger one grows away from it.
    bottom: 25,
    right: 0,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 3,
    borderRadius: radius.pill,
    backgroundColor: colors.danger,
  },
  count: { fontSize: 10, lineHeight: 13, fontWeight: '700', color: colors.onPrimary },
}));
