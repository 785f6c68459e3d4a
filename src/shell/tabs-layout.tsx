/*
 * Lays out the five tabs with their icons, header buttons and counts of what waits. TabsLayout
 * reads the counts, text sizes and insets through hooks, and spreads what useBadge makes of a
 * count into the options of a tab. Screens and headers are both wrapped in InertWhileHidden,
 * because the navigator draws them apart from each other. Presses on the bar go through TabButton,
 * which drops a second tap.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Tabs, type BottomTabBarButtonProps } from 'expo-router/js-tabs';
import {
  getHeaderTitle,
  Header,
  PlatformPressable,
  useIsFocused,
} from 'expo-router/react-navigation';
import { useLayoutEffect, useRef, type ReactNode } from 'react';
import {
  StyleSheet,
  View,
  type ColorValue,
  type GestureResponderEvent,
  type StyleProp,
  type ViewStyle,
} from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { CalendarHeaderButton } from '@/features/calendar/calendar-header-button';
import { InboxHeaderButton } from '@/features/notifications/inbox-header-button';
import { OffersHeaderButton } from '@/features/offers/offers-header-button';
import { useUnmatchedReceipts } from '@/features/receipts/use-receipts';
import { useReviewCounts } from '@/features/review/use-review-queue';
import { SearchHeaderButton } from '@/features/search/search-header-button';
import { inert } from '@/platform/inert';
import { ScreenMemory } from '@/platform/screen-memory';
import { taps } from '@/platform/taps';
import { colors } from '@/ui/theme/colors';
import type { IconName } from '@/ui/theme/icon-name';
import {
  useHeaderTitleFontSize,
  useTabBadgeWidth,
  useTabBarTextStyles,
} from '@/ui/theme/use-text-scale';

/** Has room for the largest label; the navigator's own height cuts off the feet of the smallest. */
const BAR_HEIGHT = 56;

/** In the size that the bar has room for, whatever the user's text size. */
function tabIcon(name: IconName) {
  // Gives a function, since the navigator picks the color by whether the tab is active, and the
  // size too. The icon is hidden from screen readers: the label of the tab says it all.
  return ({ color, size }: { color: ColorValue; size: number }) => (
    <Ionicons aria-hidden name={name} color={color} size={size} />
  );
}

/** How many wait there, which is also heard: "Shifts, 5 to review". */
function useBadge() {
  // Undefined when the hook has no styles to give; spread below, it then adds nothing.
  const textStyle = useTabBarTextStyles()?.badge;
  const widthOf = useTabBadgeWidth();
  // For the options of a tab, to be spread into them. With 3 receipts, badge('Receipts', 3,
  // 'unmatched') draws a 3 and is heard as "Receipts, 3 unmatched".
  return (title: string, count: number, what: string) => {
    // Without tabBarBadge no bubble is drawn at all, where a count of 0 would show as "0".
    if (count === 0) return { tabBarAccessibilityLabel: title };
    return {
      tabBarBadge: count,
      tabBarBadgeStyle: {
        ...textStyle,
        ...styles.badge,
        // A phone may else give it no more than the width of the icon.
        minWidth: widthOf(count),
        backgroundColor: colors.danger,
        color: colors.onPrimary,
      },
      tabBarAccessibilityLabel: `${title}, ${count} ${what}`,
    };
  };
}

/** The bar lies beneath the buttons of other screens: the second tap on one that closes hits it. */
function TabButton({ onPress, ...props }: BottomTabBarButtonProps) {
  return (
    <PlatformPressable
      {...props}
      onPress={(press) => {
        // Taken out of the other props above, so that the press reaches the navigator only through
        // this check. There may be no handler, hence the optional call.
        if (!taps.isSecond(press as GestureResponderEvent)) onPress?.(press);
      }}
    />
  );
}

type InertProps = { children: ReactNode; style?: StyleProp<ViewStyle> };

/** The navigator hides the other tabs from screen readers and fingers, but not from the Tab key. */
function InertWhileHidden({ children, style }: InertProps) {
  // Answers for the screen around it, so this component has to be drawn inside one of the
  // navigator's screens or headers.
  const isShown = useIsFocused();
  const part = useRef<View>(null);
  // A layout effect runs once the view exists but before the change is painted, so a tab is never
  // seen while it is still inert. It also runs on the first drawing, which covers a tab that is
  // mounted hidden.
  useLayoutEffect(() => inert.set(part.current, !isShown), [isShown]);
  return (
    <View ref={part} style={style}>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  /** Grows away from the icon, as far as that of the next tab. */
  badge: { start: 16, end: 'auto', maxWidth: 56 },
});

export function TabsLayout() {
  const review = useReviewCounts();
  const unmatchedReceipts = useUnmatchedReceipts().length;
  const labelStyle = useTabBarTextStyles()?.label;
  // The hook is called once here. What it returns is a plain function, so it may be called within
  // the options below, once for each tab that counts something.
  const badge = useBadge();
  // 20 stands in when the text scale gives no size, as the header below is always passed a number.
  const titleSize = useHeaderTitleFontSize() ?? 20;
  const { bottom } = useSafeAreaInsets();
  // The inset is added to the height, not taken from it: with 34 at the bottom the bar is 90 high,
  // and icon and label keep their 56.
  const height = BAR_HEIGHT + bottom;
  return (
    <Tabs
      screenLayout={({ children }) => (
        <ScreenMemory>
          <InertWhileHidden style={styles.screen}>{children}</InertWhileHidden>
        </ScreenMemory>
      )}
      screenOptions={{
        // Draws the header by hand so that its buttons can be made inert too: the wrapper in
        // screenLayout holds only the screen. The title comes from the options, or from the
        // route's name if they have none.
        header: ({ layout, options, route }) => (
          <InertWhileHidden>
            <Header {...options} layout={layout} title={getHeaderTitle(options, route.name)} />
          </InertWhileHidden>
        ),
        tabBarActiveTintColor: colors.primary,
        tabBarInactiveTintColor: colors.textTertiary,
        headerStyle: { backgroundColor: colors.bg },
        headerShadowVisible: false,
        headerTitleStyle: { color: colors.ink, fontWeight: '700', fontSize: titleSize },
        sceneStyle: { backgroundColor: colors.bg },
        tabBarButton: TabButton,
        tabBarStyle: { height, backgroundColor: colors.surface, borderTopColor: colors.border },
        tabBarLabelStyle: labelStyle,
      }}
    >
      <Tabs.Screen
        name="index"
        options={{
          title: 'Today',
          tabBarIcon: tabIcon('home-outline'),
          headerRight: () => (
            <>
              <SearchHeaderButton />
              <InboxHeaderButton />
            </>
          ),
        }}
      />
      <Tabs.Screen
        name="shifts"
        options={{
          title: 'Shifts',
          tabBarIcon: tabIcon('calendar-outline'),
          ...badge('Shifts', review.badge, 'to review'),
          headerRight: () => (
            <>
              <OffersHeaderButton />
              <CalendarHeaderButton />
            </>
          ),
        }}
      />
      <Tabs.Screen
        name="receipts"
        options={{
          title: 'Receipts',
          tabBarIcon: tabIcon('receipt-outline'),
          ...badge('Receipts', unmatchedReceipts, 'unmatched'),
          headerRight: () => <SearchHeaderButton />,
        }}
      />
      <Tabs.Screen
        name="reports"
        options={{ title: 'Reports', tabBarIcon: tabIcon('document-text-outline') }}
      />
      <Tabs.Screen
        name="settings"
        options={{ title: 'Settings', tabBarIcon: tabIcon('settings-outline') }}
      />
    </Tabs>
  );
}
