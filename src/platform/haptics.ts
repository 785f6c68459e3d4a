/*
 * Translates the app's names for vibrations into Expo's and starts them without waiting. Callers
 * get no promise, so neither the end nor a failure reaches them.
 */
import {
  ImpactFeedbackStyle,
  NotificationFeedbackType,
  impactAsync,
  notificationAsync,
  selectionAsync,
} from 'expo-haptics';
import type { Haptics, ImpactStrength, NotificationFeel } from './haptics.types';

/**
 * The `Record` type makes a strength without an entry fail to compile.
 */
const IMPACTS: Record<ImpactStrength, ImpactFeedbackStyle> = {
  light: ImpactFeedbackStyle.Light,
  medium: ImpactFeedbackStyle.Medium,
  heavy: ImpactFeedbackStyle.Heavy,
};

const NOTIFICATIONS: Record<NotificationFeel, NotificationFeedbackType> = {
  success: NotificationFeedbackType.Success,
  warning: NotificationFeedbackType.Warning,
  error: NotificationFeedbackType.Error,
};

/** A phone without a vibrator rejects; nothing is lost then. */
function ignoreFailure(vibration: Promise<void>): void {
  // Without a handler, the failure would surface as an unhandled rejection.
  vibration.catch(() => undefined);
}

export const haptics: Haptics = {
  selection: () => ignoreFailure(selectionAsync()),
  impact: (strength) => ignoreFailure(impactAsync(IMPACTS[strength])),
  notification: (feel) => ignoreFailure(notificationAsync(NOTIFICATIONS[feel])),
};
