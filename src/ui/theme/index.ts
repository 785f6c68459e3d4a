export {
  useIncreasedContrast,
  useReducedMotion,
  useScreenReaderEnabled,
} from './accessibility-settings';
export { applyPalette, colors } from './colors';
export type { IconName } from './icon-name';
export { listMotion } from './list-motion';
export { pressed, shadow, surface, switchTrack } from './surfaces';
export {
  GLYPH_MAX_SCALE,
  HEADER_TITLE_MAX_SCALE,
  LANE_TEXT_MAX_SCALE,
  TAB_BAR_MAX_SCALE,
} from './text-scale';
export { type } from './text-styles';
export { ThemeRoot } from './theme-root';
export { themed } from './themed';
export { themedStyles } from './themed-styles';
export { column, hit, hitSlopFor, motion, radius, space } from './tokens';
export { tones, type Tone, type ToneColors } from './tones';
export { useAppTheme, type AppTheme } from './use-app-theme';
export {
  useFirstLineLayout,
  useHeaderTitleFontSize,
  useIconSize,
  useLargeText,
  useLayoutScale,
  useSecondaryLines,
  useStackedHeader,
  useTabBarTextStyles,
  useTitleLines,
} from './use-text-scale';
