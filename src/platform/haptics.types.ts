export type ImpactStrength = 'light' | 'medium' | 'heavy';
export type NotificationFeel = 'success' | 'warning' | 'error';

/** Short vibrations. A device that can't vibrate ignores them. */
export interface Haptics {
  selection(): void;
  impact(strength: ImpactStrength): void;
  notification(feel: NotificationFeel): void;
}
