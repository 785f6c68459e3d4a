/*
 * Holds the theme preference, which starts at the domain's default; the setter replaces it with
 * whatever value it is given, unchecked.
 */
import { DEFAULT_THEME_PREFERENCE, type ThemePreference } from '@/domain/theme/color-scheme';
import type { CreateSlice } from '../slice';

export type AppearanceSlice = {
  themePreference: ThemePreference;
  setThemePreference(preference: ThemePreference): void;
};

export const createAppearanceSlice: CreateSlice<AppearanceSlice> = (set) => ({
  themePreference: DEFAULT_THEME_PREFERENCE,
  setThemePreference: (themePreference) => set({ themePreference }),
});
