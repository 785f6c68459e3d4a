/*
 * Draws the bar at the foot of a screen, with an optional note above its children. One animated
 * value, 0 when flat and 1 when raised, drives the background, border, shadow and elevation
 * together, so they can't drift apart. The space at the bottom depends on whether the keyboard is
 * open.
 */
import { useEffect, useState, type ReactNode } from 'react';
import { Animated, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Text } from '@/platform/text';
import { ToastFloor } from '../feedback/toast-floor';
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
  /** How much the keyboard covers of the screen below it. */
  keyboard: number;
  children?: ReactNode;
};

export function ScreenFooter({ raised, note, noteTone, keyboard, children }: Props) {
  const { bottom } = useSafeAreaInsets();
  const still = useReducedMotion();
  // Starts at the end that `raised` asks for, so the footer doesn't fade in or out when it first
  // appears.
  const [lift] = useState(() => new Animated.Value(raised ? 1 : 0));

  // With reduced motion the change takes no time, but goes the same way. A change halfway stops
  // the run, and the next one goes on from the value reached.
  useEffect(() => {
    const duration = still ? 0 : motion.fast;
    const run = Animated.timing(lift, {
      toValue: raised ? 1 : 0,
      duration,
      useNativeDriver: false,
    });
    run.start();
    return run.stop;
  }, [lift, raised, still]);

  const { bg, surface, border } = colors;
  const between = (outputRange: [number, number] | [string, string]) =>
    lift.interpolate({ inputRange: [0, 1], outputRange });
  // Flattened to a plain object, so that its opacity and elevation can be read as the raised ends
  // of their ranges.
  const barShadow = StyleSheet.flatten(shadow.bar);
  // The animated values come after the spread, or the fixed shadow would win. `00` adds zero alpha
  // to the border colour, which therefore has to be six-digit hex; the line then fades in its own
  // hue.
  const lifted = {
    ...barShadow,
    backgroundColor: between([bg, surface]),
    borderTopColor: between([`${border}00`, border]),
    shadowOpacity: between([0, barShadow.shadowOpacity]),
    elevation: between([0, barShadow.elevation]),
  };

  // The keyboard covers the safe area.
  const paddingBottom = space.lg + (keyboard === 0 ? bottom : 0);
  // `paddingBottom` overrides the general padding of the footer. With a safe area of 34 it is
  // `space.lg` + 34 while the keyboard is closed, and `space.lg` alone once it covers anything.
  return (
    <Animated.View style={[styles.footer, { paddingBottom }, lifted]}>
      <ToastFloor above={keyboard} />
      {note ? <FooterNote note={note} tone={noteTone} /> : null}
      {children}
    </Animated.View>
  );
}

function FooterNote({ note, tone }: { note: string; tone: FooterNoteTone }) {
  // An error interrupts what the screen reader is saying; another note waits for its turn.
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
