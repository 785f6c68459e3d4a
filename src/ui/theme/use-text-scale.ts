/*
 * Joins the text-scale calculations to the font scale in force, so that components get finished
 * sizes, line limits and layout choices. Every hook here reaches `useFontScale`, directly or
 * through another hook, so all of them must be called by React's rules for hooks. The tab bar and
 * the header title take the system's own scale as well.
 */
import { DIGIT_WIDTH, useFontScale, useSystemFontScale } from '@/platform/text';
import {
  firstLineLayout,
  headerTitleFontSize,
  iconSize,
  isHugeText,
  isLargeText,
  isStackedHeader,
  layoutScale,
  tabBadgeWidth,
  tabBarTextStyles,
} from './text-scale';

export function useTabBarTextStyles() {
  return tabBarTextStyles(useFontScale(), useSystemFontScale());
}

/**
 * Returns a function, so that one call of the hook serves several badges. A count matters by its
 * digits: 7 has one, 120 has three.
 */
export function useTabBadgeWidth(): (count: number) => number {
  const scale = useFontScale();
  return (count) => tabBadgeWidth(scale, String(count).length, DIGIT_WIDTH);
}

export function useHeaderTitleFontSize(): number | undefined {
  return headerTitleFontSize(useFontScale(), useSystemFontScale());
}

export function useLayoutScale(): number {
  return layoutScale(useFontScale());
}

export function useIconSize(base: number): number {
  return iconSize(base, useFontScale());
}

export function useLargeText(): boolean {
  return isLargeText(useFontScale());
}

export function useHugeText(): boolean {
  return isHugeText(useFontScale());
}

export function useStackedHeader(): boolean {
  return isStackedHeader(useFontScale());
}

/** The line limit of a title; undefined, no limit, under large text. */
export function useTitleLines(limit: number): number | undefined {
  return useLargeText() ? undefined : limit;
}

/** The line limit of a secondary text, twice as many under large text. */
export function useSecondaryLines(limit: number): number {
  return useLargeText() ? limit * 2 : limit;
}

export function useFirstLineLayout(fontSize: number, height: number, leastPadding = 0) {
  return firstLineLayout(useFontScale(), fontSize, height, leastPadding);
}
