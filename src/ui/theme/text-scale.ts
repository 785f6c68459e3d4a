import { clamp } from '@/domain/values/clamp';

/*
 * The phone multiplies every font size by the user's font scale. Where a place is too tight for
 * that, the text carries one of the limits below as its `maxFontSizeMultiplier`; where a style
 * can't carry one, its size is divided by the scale again (`limitedSize`).
 */

/** Day numbers, date tiles, place codes, small counts, the text inside rings. */
export const GLYPH_MAX_SCALE = 1.5;
/** Text inside the narrow lanes of the calendar. */
export const LANE_TEXT_MAX_SCALE = 1.15;
/** The title and the text buttons of the navigation header. */
export const HEADER_TITLE_MAX_SCALE = 1.3;
export const TAB_BAR_MAX_SCALE = 1.3;

const LARGE_TEXT = 1.3;
const HUGE_TEXT = 1.75;
const STACKED_HEADER = 1.5;
const LAYOUT_MAX_SCALE = 2;
const ICON_MAX_SCALE = 1.5;
const LINE_HEIGHT = 1.3;

const HEADER_TITLE_SIZE = 20;
const TAB_LABEL_SIZE = 10;
const TAB_BADGE = { fontSize: 14, lineHeight: 17.75, height: 18.75, padding: 4 };

/**
 * The size to ask for so that, once the system has enlarged it `enlarged` times, it shows at most
 * `most` times.
 */
function limitedSize(size: number, scale: number, most: number, enlarged: number): number {
  return (size * Math.min(scale, most)) / enlarged;
}

/** From here on layouts stack or wrap instead of standing side by side. */
export function isLargeText(scale: number): boolean {
  return scale >= LARGE_TEXT;
}

/** From here on a row needs the room of an icon that only decorates it, or words break. */
export function isHugeText(scale: number): boolean {
  return scale >= HUGE_TEXT;
}

export function isStackedHeader(scale: number): boolean {
  return scale >= STACKED_HEADER;
}

/** The growth of fixed boxes that hold text. */
export function layoutScale(scale: number): number {
  return clamp(scale, 1, LAYOUT_MAX_SCALE);
}

export function iconSize(base: number, scale: number): number {
  return Math.round(base * clamp(scale, 1, ICON_MAX_SCALE));
}

/** Undefined keeps the header's own size. */
export function headerTitleFontSize(scale: number, enlarged: number): number | undefined {
  if (scale <= 1) return undefined;
  return Math.round(limitedSize(HEADER_TITLE_SIZE, scale, HEADER_TITLE_MAX_SCALE, enlarged));
}

/** Undefined keeps the tab bar's own styles. */
export function tabBarTextStyles(scale: number, enlarged: number) {
  if (scale <= 1) return undefined;
  const limited = (size: number) => limitedSize(size, scale, TAB_BAR_MAX_SCALE, enlarged);
  // The badge's box is no text, so the phone doesn't enlarge it.
  const height = TAB_BADGE.height * Math.min(scale, TAB_BAR_MAX_SCALE);
  return {
    label: { fontSize: limited(TAB_LABEL_SIZE) },
    badge: {
      fontSize: limited(TAB_BADGE.fontSize),
      lineHeight: limited(TAB_BADGE.lineHeight),
      height,
      borderRadius: height / 2,
    },
  };
}

/** The room that a count of so many digits takes; each has the width of `digit` font sizes. */
export function tabBadgeWidth(scale: number, digits: number, digit: number): number {
  const grown = clamp(scale, 1, TAB_BAR_MAX_SCALE);
  const text = digits * digit * TAB_BADGE.fontSize * grown + 2 * TAB_BADGE.padding;
  return Math.max(TAB_BADGE.height * grown, text);
}

/**
 * Keeps a control readable when its label wraps: the icon beside it stays level with the label's
 * first line. Undefined at ordinary text sizes, where everything is simply centred.
 */
export function firstLineLayout(
  scale: number,
  fontSize: number,
  height: number,
  leastPadding: number,
) {
  if (!isLargeText(scale)) return undefined;
  const lineHeight = Math.round(LINE_HEIGHT * fontSize);
  const line = lineHeight * scale;
  return {
    row: {
      alignItems: 'flex-start',
      paddingVertical: Math.max(leastPadding, (height - line) / 2),
    },
    label: { lineHeight },
    slot: { height: line, justifyContent: 'center' },
  } as const;
}
