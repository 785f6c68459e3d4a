/*
 * Draws the common frame of a setup page: a top bar with an optional Skip, a centred icon, title
 * and message, the page's own content, and buttons in the footer. It also moves the accessibility
 * focus to the title whenever the page gains focus, except when the app opens directly on it.
 * `TextAction`, the plain text button of the bar, is exported for use elsewhere.
 */
import { useFocusEffect, useRouter } from 'expo-router';
import { useCallback, useRef, type ComponentRef, type ReactNode } from 'react';
import { Pressable, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { accessibility } from '@/platform/accessibility';
import { Text } from '@/platform/text';
import { RoundIcon } from '@/ui/components/round-icon';
import { Screen } from '@/ui/components/screen';
import { useTap } from '@/ui/navigation/use-tap';
import { colors } from '@/ui/theme/colors';
import type { IconName } from '@/ui/theme/icon-name';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { hit, space } from '@/ui/theme/tokens';

type Props = {
  icon: IconName;
  title: string;
  message?: string;
  children?: ReactNode;
  /** The buttons at the bottom. */
  actions?: ReactNode;
  /**
   * Without it the bar stays empty but keeps its minimum height, so the content starts at the same
   * place on pages with and without Skip.
   */
  onSkip?: () => void;
};

/** The page of one step. */
export function StepLayout({ icon, title, message, children, actions, onSkip }: Props) {
  // The bottom inset is not applied by this frame; only the other three sides get padding here.
  const { top, left, right } = useSafeAreaInsets();
  const safeArea = { paddingTop: top, paddingLeft: left, paddingRight: right };
  const heading = useStepFocus();
  return (
    <View style={[styles.page, safeArea]}>
      <View style={styles.bar}>
        {onSkip ? (
          <TextAction label="Skip" accessibilityLabel="Skip setup" onPress={onSkip} />
        ) : null}
      </View>
      <Screen centered footer={actions}>
        <View style={styles.intro}>
          <RoundIcon name={icon} />
          <Text ref={heading} accessibilityRole="header" aria-level={1} style={styles.title}>
            {title}
          </Text>
          {message ? <Text style={styles.message}>{message}</Text> : null}
        </View>
        {children}
      </Screen>
    </View>
  );
}

/** The button that led here has gone, and the focus with it: the title of the step gets it. */
function useStepFocus() {
  const heading = useRef<ComponentRef<typeof Text>>(null);
  const router = useRouter();
  // With no page to go back to, this one is taken as the first. The ref keeps the answer of the
  // first render, and the effect clears it after one use, so returning to this page later does
  // move the focus.
  const isFirstShown = useRef(!router.canGoBack());
  // The callback must stay the same between renders. A new one each time would run the effect
  // again and pull the focus back to the title while the user is elsewhere on the page.
  useFocusEffect(
    useCallback(() => {
      // The app has just opened: nobody has pressed anything yet.
      if (isFirstShown.current) isFirstShown.current = false;
      else if (heading.current) accessibility.focus(heading.current);
    }, []),
  );
  return heading;
}

type TextActionProps = { label: string; accessibilityLabel?: string; onPress: () => void };

/** A button that is only text, for bars. */
export function TextAction({ label, accessibilityLabel = label, onPress }: TextActionProps) {
  // The spoken label falls back to the visible one, so it need be given only where the short text
  // says too little, as with "Skip" and "Skip setup".
  const press = useTap(onPress);
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={accessibilityLabel}
      hitSlop={space.md}
      onPress={press}
      style={({ pressed }) => [styles.action, pressed && styles.actionPressed]}
    >
      <Text style={styles.actionLabel}>{label}</Text>
    </Pressable>
  );
}

/**
 * `hit.min` sets the least size of both the bar and the text button, so a short label still has a
 * full touch area. The label sits at the right edge of that area.
 */
const styles = themedStyles(() => ({
  page: { flex: 1, backgroundColor: colors.bg },
  bar: {
    flexDirection: 'row',
    justifyContent: 'flex-end',
    minHeight: hit.min,
    paddingHorizontal: space.lg,
  },
  intro: { alignItems: 'center', gap: space.sm },
  title: { ...type.title, textAlign: 'center' },
  message: { ...type.body, lineHeight: 23, textAlign: 'center', color: colors.muted },
  action: {
    minWidth: hit.min,
    minHeight: hit.min,
    alignItems: 'flex-end',
    justifyContent: 'center',
  },
  actionPressed: { opacity: 0.6 },
  actionLabel: { fontSize: 16, fontWeight: '600', color: colors.primary },
}));
