import type { ColorToken } from './palettes';
import { PLACE_TOKENS } from './place-tokens';

/** The least contrast ratios of WCAG 2 at level AA. */
export const WCAG_AA = { text: 4.5, large: 3 } as const;

export type ContrastPair = {
  readonly foreground: ColorToken;
  readonly background: ColorToken;
  readonly minimum: number;
};

function pairs(
  foregrounds: readonly ColorToken[],
  backgrounds: readonly ColorToken[],
  minimum: number,
): ContrastPair[] {
  return foregrounds.flatMap((foreground) =>
    backgrounds.map((background) => ({ foreground, background, minimum })),
  );
}

/** What every palette must keep, so that no text is ever hard to read. */
export const CONTRAST_PAIRS: readonly ContrastPair[] = [
  ...pairs(
    ['ink', 'muted', 'textTertiary', 'primary', 'warn', 'danger', 'success', 'info'],
    ['bg', 'surface'],
    WCAG_AA.text,
  ),
  ...pairs(['ink', 'muted'], ['border'], WCAG_AA.text),
  ...pairs(['ink'], ['raised'], WCAG_AA.text),
  ...pairs(['ink', 'primary'], ['primarySoft'], WCAG_AA.text),
  ...pairs(['warn'], ['warnSoft'], WCAG_AA.text),
  ...pairs(['danger'], ['dangerSoft', 'dangerSoftPressed'], WCAG_AA.text),
  ...pairs(['success'], ['successSoft'], WCAG_AA.text),
  ...pairs(['info'], ['infoSoft'], WCAG_AA.text),
  ...pairs(['onPrimary'], ['primary', 'primaryPressed', 'ink', 'danger', 'warn'], WCAG_AA.text),
  ...pairs(['primarySoft'], ['ink'], WCAG_AA.text),
  ...pairs(['onPrimary'], ['info', 'muted', 'textTertiary'], WCAG_AA.large),
  ...pairs(['disabledFg'], ['disabledBg'], WCAG_AA.text),
  ...pairs(['onPrimary'], PLACE_TOKENS, WCAG_AA.text),
  ...pairs(PLACE_TOKENS, ['surface'], WCAG_AA.text),
];

/** A raised thumb must stand out from its track; how much depends on the scheme. */
export const ELEVATION_PAIRS = [
  { foreground: 'raised', background: 'border', minimum: { light: 1.2, dark: 1.5 } },
] as const;

/** The WCAG relative luminance of a #RRGGBB colour; undefined for any other form. */
export function relativeLuminance(color: string): number | undefined {
  if (!/^#[0-9a-f]{6}$/i.test(color)) return undefined;
  const linear = (from: number) => {
    const channel = parseInt(color.slice(from, from + 2), 16) / 255;
    return channel <= 0.03928 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4;
  };
  return 0.2126 * linear(1) + 0.7152 * linear(3) + 0.0722 * linear(5);
}

/** From 1 (the same) to 21 (black on white); undefined when a colour can't be read. */
export function contrastRatio(one: string, other: string): number | undefined {
  const a = relativeLuminance(one);
  const b = relativeLuminance(other);
  if (a === undefined || b === undefined) return undefined;
  return (Math.max(a, b) + 0.05) / (Math.min(a, b) + 0.05);
}
