import type { Haptics, ImpactStrength, NotificationFeel } from './haptics.types';

const IMPACTS: Record<ImpactStrength, VibratePattern> = { light: 10, medium: 20, heavy: 35 };

const NOTIFICATIONS: Record<NotificationFeel, VibratePattern> = {
  success: [15, 60, 25],
  warning: [25, 60, 15],
  error: [30, 40, 30, 40, 30],
};

function vibrate(pattern: VibratePattern): void {
  // Before the first touch a browser refuses to vibrate, and says so in the console.
  if (navigator.userActivation?.hasBeenActive) navigator.vibrate?.(pattern);
}

export const haptics: Haptics = {
  selection: () => vibrate(5),
  impact: (strength) => vibrate(IMPACTS[strength]),
  notification: (feel) => vibrate(NOTIFICATIONS[feel]),
};
