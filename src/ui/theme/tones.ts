import { colors } from './colors';
import { themed } from './themed';

/** What a badge, callout or chip says by its colour. Tables name tones, never colours. */
export type Tone = 'neutral' | 'primary' | 'info' | 'success' | 'warn' | 'danger';

export type ToneColors = { readonly fg: string; readonly bg: string };

export const tones: Readonly<Record<Tone, ToneColors>> = themed(() => ({
  neutral: { fg: colors.muted, bg: colors.border },
  primary: { fg: colors.primary, bg: colors.primarySoft },
  info: { fg: colors.info, bg: colors.infoSoft },
  success: { fg: colors.success, bg: colors.successSoft },
  warn: { fg: colors.warn, bg: colors.warnSoft },
  danger: { fg: colors.danger, bg: colors.dangerSoft },
}));
