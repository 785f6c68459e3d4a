export { haptic, type HapticKind } from './haptic';
