import type { ColorScheme } from '@/domain/theme/color-scheme';
import { LIGHT_PALETTE, paletteFor, type ColorToken, type Palette } from '@/domain/theme/palettes';

const live: Record<ColorToken, string> = { ...LIGHT_PALETTE };
let applied = { scheme: 'light' as ColorScheme, increasedContrast: false };
let version = 0;

/**
 * The colours of the moment. Read them while drawing, or in a factory of `themed`: a colour
 * copied when a module loads stays light for ever.
 */
export const colors: Palette = live;

/** Rises with every change of `colors`, so that what was built from them can tell it is stale. */
export function paletteVersion(): number {
  return version;
}

export function applyPalette(scheme: ColorScheme, increasedContrast: boolean): void {
  if (applied.scheme === scheme && applied.increasedContrast === increasedContrast) return;
  Object.assign(live, paletteFor(scheme, increasedContrast));
  applied = { scheme, increasedContrast };
  version += 1;
}
