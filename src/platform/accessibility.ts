/*
 * Answers the app's accessibility questions through React Native's `AccessibilityInfo`. `setting`
 * pairs a way to read a switch with the event that tells of its changes; announcements and focus
 * go straight to the system.
 */
import { AccessibilityInfo } from 'react-native';
import type { Accessibility, AccessibilitySetting } from './accessibility.types';

function setting(
  read: () => Promise<boolean>,
  event: 'highTextContrastChanged' | 'reduceMotionChanged' | 'screenReaderChanged',
): AccessibilitySetting {
  return {
    current: read,
    subscribe(listener) {
      const subscription = AccessibilityInfo.addEventListener(event, listener);
      // React Native gives an object to remove, while the interface promises a plain function.
      return () => subscription.remove();
    },
  };
}

export const accessibility: Accessibility = {
  highContrast: setting(
    () => AccessibilityInfo.isHighTextContrastEnabled(),
    'highTextContrastChanged',
  ),
  reduceMotion: setting(() => AccessibilityInfo.isReduceMotionEnabled(), 'reduceMotionChanged'),
  screenReader: setting(() => AccessibilityInfo.isScreenReaderEnabled(), 'screenReaderChanged'),
  announce: (text) => AccessibilityInfo.announceForAccessibility(text),
  focus: (part) => AccessibilityInfo.sendAccessibilityEvent(part, 'focus'),
  // Only a page has to say where its keys lead.
  isByKeyboard: () => false,
  // Does nothing here, but callers still get a function to end it with.
  leadToToast: () => () => undefined,
};
