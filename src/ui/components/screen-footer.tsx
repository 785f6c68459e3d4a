import { useEffect, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated, {
  interpolateColor,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Text } from '@/platform/text';
import { useReducedMotion } from '../theme/accessibility-settings';
import { colors } from '../theme/colors';
import { shadow } from '../theme/surfaces';
import { type } from '../theme/text-styles';
import { themedStyles } from '../theme/themed-styles';
import { motion, space } from '../theme/tokens';
import { Icon } from './icon';

export type FooterNoteTone = 'muted' | 'error';

type Props = {
  /** Lifts the footer off the content that goes on beneath it; else it blends into the page. */
  raised: boolean;
  note?: string;
  noteTone: FooterNoteTone;
  /** False while the keyboard covers the safe area. */
  coversSafeArea: boolean;
  children?: ReactNode;
};

export function ScreenFooter({ raised, note, noteTone, coversSafeArea, children }: Props) {
  const { bottom } = useSafeAreaInsets();
  const still = useReducedMotion();
  const lift = useSharedValue(raised ? 1 : 0);

  useEffect(() => {
    lift.set(withTiming(raised ? 1 : 0, { duration: still ? 0 : motion.fast }));
  }, [lift, raised, still]);

  const { bg, surface, border } = colors;
  const clearBorder = `${border}00`;
  const barShadow = StyleSheet.flatten(shadow.bar);
  const lifted = useAnimatedStyle(() => ({
    ...barShadow,
    backgroundColor: interpolateColor(lift.get(), [0, 1], [bg, surface]),
    borderTopColor: interpolateColor(lift.get(), [0, 1], [clearBorder, border]),
    shadowOpacity: lift.get() * barShadow.shadowOpacity,
    elevation: lift.get() * barShadow.elevation,
  }));

  const paddingBottom = space.lg + (coversSafeArea ? bottom : 0);
  return (
    <Animated.View style={[styles.footer, { paddingBottom }, lifted]}>
      {note ? <FooterNote note={note} tone={noteTone} /> : null}
      {children}
    </Animated.View>
  );
}

function FooterNote({ note, tone }: { note: string; tone: FooterNoteTone }) {
  const isError = tone === 'error';
  return (
    <View
      accessible
      accessibilityLabel={note}
      accessibilityLiveRegion={isError ? 'assertive' : 'polite'}
      style={styles.note}
    >
      {isError ? <Icon name="alert-circle" size={16} color={colors.danger} /> : null}
      <Text style={[styles.noteText, isError && styles.error]}>{note}</Text>
    </View>
  );
}

const styles = themedStyles(() => ({
  footer: { gap: space.sm, padding: space.lg, borderTopWidth: StyleSheet.hairlineWidth },
  note: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.xs,
  },
  noteText: { ...type.small, flexShrink: 1, textAlign: 'center' },
  error: { color: colors.danger },
}));
