import { z } from 'zod';

/** The scheme that is drawn, once the user's choice and the phone's setting are settled. */
export const ColorSchemeSchema = z.enum(['light', 'dark']);
export type ColorScheme = z.infer<typeof ColorSchemeSchema>;

/** The user's choice of theme on this phone; "system" follows the phone. */
export const ThemePreferenceSchema = z.enum(['system', 'light', 'dark']);
export type ThemePreference = z.infer<typeof ThemePreferenceSchema>;

export const DEFAULT_THEME_PREFERENCE: ThemePreference = 'system';

/** `systemScheme` is what the phone reports, which may be nothing or a word of its own. */
export function resolveColorScheme(
  preference: ThemePreference,
  systemScheme: string | null | undefined,
): ColorScheme {
  if (preference !== 'system') return preference;
  return systemScheme === 'dark' ? 'dark' : 'light';
}
