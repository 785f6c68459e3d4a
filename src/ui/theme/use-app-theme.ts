import { useEffect } from 'react';
import { useColorScheme } from 'react-native';
import {
  resolveColorScheme,
  type ColorScheme,
  type ThemePreference,
} from '@/domain/theme/color-scheme';
import { appearance } from '@/platform/appearance';
import { useStore } from '@/store/store';
import { useIncreasedContrast } from './accessibility-settings';
import { applyPalette } from './colors';

export type AppTheme = {
  readonly scheme: ColorScheme;
  /** Another text for every palette. */
  readonly key: string;
};

/** Has the system's own parts (pickers, keyboard) follow the user's choice too. */
function applyNativeColorScheme(preference: ThemePreference): void {
  appearance.override(preference === 'system' ? 'unspecified' : preference);
}

/** Settles the theme and puts its colours in place. For the root layout, on every draw. */
export function useAppTheme(): AppTheme {
  const preference = useStore((state) => state.themePreference);
  const systemScheme = useColorScheme();
  const increasedContrast = useIncreasedContrast();

  useEffect(() => {
    applyNativeColorScheme(preference);
  }, [preference]);

  const scheme = resolveColorScheme(preference, systemScheme);
  // During the draw and not after it: all that is drawn below must already see the new colours.
  applyPalette(scheme, increasedContrast);
  return { scheme, key: increasedContrast ? `${scheme}-contrast` : scheme };
}
