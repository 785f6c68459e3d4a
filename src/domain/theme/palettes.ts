/*
 * Holds the colours of both schemes under one shared list of names. The names type the palettes,
 * so a palette that lacks one or adds another fails to compile. A caller passes a settled scheme
 * and gets its palette, with a few quiet text colours replaced when more contrast is asked for.
 */
import type { ColorScheme } from './color-scheme';

/**
 * "as const" keeps the names as literals; without it ColorToken would widen to string and the
 * palettes would no longer be checked for completeness.
 */
export const COLOR_TOKENS = [
  'bg',
  'surface',
  'raised',
  'ink',
  'muted',
  'textTertiary',
  'faint',
  'border',
  'primary',
  'primaryPressed',
  'onPrimary',
  'primarySoft',
  'warn',
  'warnSoft',
  'danger',
  'dangerSoft',
  'dangerSoftPressed',
  'success',
  'successSoft',
  'info',
  'infoSoft',
  'scrim',
  'rippleOnPrimary',
  'disabledBg',
  'disabledFg',
  'shadow',
] as const;

/** The name of a colour by its use; a palette gives each one a value. */
export type ColorToken = (typeof COLOR_TOKENS)[number];
export type Palette = Readonly<Record<ColorToken, string>>;

/**
 * The contrast functions read only #RRGGBB, so a token listed in a contrast pair needs that form.
 * The rgba values here belong to tokens outside those pairs.
 */
export const LIGHT_PALETTE: Palette = {
  bg: '#F6F7F9',
  surface: '#FFFFFF',
  raised: '#FFFFFF',
  ink: '#101828',
  muted: '#475467',
  textTertiary: '#667085',
  faint: '#98A2B3',
  border: '#E4E7EC',
  primary: '#0B6E64',
  primaryPressed: '#08574F',
  onPrimary: '#FFFFFF',
  primarySoft: '#E3F2EF',
  warn: '#B54708',
  warnSoft: '#FEF0C7',
  danger: '#B42318',
  dangerSoft: '#FEE4E2',
  dangerSoftPressed: '#FECDCA',
  success: '#067647',
  successSoft: '#DCFAE6',
  info: '#175CD3',
  infoSoft: '#D1E9FF',
  scrim: 'rgba(16,24,40,0.4)',
  rippleOnPrimary: 'rgba(255,255,255,0.24)',
  disabledBg: '#E4E7EC',
  disabledFg: '#5A6478',
  shadow: '#101828',
};

/**
 * The primary colour is light here, so the text on it is dark, the reverse of the light palette.
 */
export const DARK_PALETTE: Palette = {
  bg: '#0B1312',
  surface: '#151F1E',
  raised: '#475856',
  ink: '#E9F0EF',
  muted: '#AEBCBA',
  textTertiary: '#8C9C9A',
  faint: '#566664',
  border: '#2A3735',
  primary: '#5CCFBE',
  primaryPressed: '#48B5A5',
  onPrimary: '#04211D',
  primarySoft: '#123430',
  warn: '#F7B26A',
  warnSoft: '#3B2812',
  danger: '#FF8F85',
  dangerSoft: '#401A17',
  dangerSoftPressed: '#57231F',
  success: '#62D69F',
  successSoft: '#0F3122',
  info: '#86B8FF',
  infoSoft: '#142A4D',
  scrim: 'rgba(0,0,0,0.6)',
  rippleOnPrimary: 'rgba(4,33,29,0.2)',
  disabledBg: '#243130',
  disabledFg: '#8C9C9A',
  shadow: '#000000',
};

const PALETTES: Readonly<Record<ColorScheme, Palette>> = {
  light: LIGHT_PALETTE,
  dark: DARK_PALETTE,
};

/** What the phone's high-text-contrast setting changes: the quieter texts grow stronger. */
const INCREASED_CONTRAST: Readonly<Record<ColorScheme, Partial<Palette>>> = {
  light: { muted: '#344054', textTertiary: '#475467', faint: '#667085', disabledFg: '#475467' },
  dark: { muted: '#CBD6D4', textTertiary: '#AEBCBA', faint: '#8C9C9A', disabledFg: '#AEBCBA' },
};

/**
 * Without increased contrast this returns the shared palette object itself; with it, each call
 * builds a new one, so comparing by identity fails there. The overrides are spread last to win: in
 * both schemes textTertiary takes the base value of muted, and faint that of textTertiary.
 */
export function paletteFor(scheme: ColorScheme, increasedContrast = false): Palette {
  const base = PALETTES[scheme];
  return increasedContrast ? { ...base, ...INCREASED_CONTRAST[scheme] } : base;
}
