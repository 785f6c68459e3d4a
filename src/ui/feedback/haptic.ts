import { haptics } from '@/platform/haptics';
import { useStore } from '@/store/store';

const FEEDBACK = {
  selection: () => haptics.selection(),
  tap: () => haptics.impact('light'),
  threshold: () => haptics.impact('medium'),
  success: () => haptics.notification('success'),
  warning: () => haptics.notification('warning'),
  error: () => haptics.notification('error'),
  destructive: () => haptics.impact('heavy'),
} as const;

export type HapticKind = keyof typeof FEEDBACK;

/** Lets the phone be felt, unless the user has turned haptics off. Never fails. */
export function haptic(kind: HapticKind): void {
  if (!useStore.getState().hapticsEnabled) return;
  try {
    FEEDBACK[kind]();
  } catch {
    // A phone that can't vibrate has nothing to add.
  }
}
