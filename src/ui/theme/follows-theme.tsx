import { createContext, use, type ComponentType } from 'react';

const ThemeKey = createContext('light');

/** Set once, around all that the app draws. */
export const ThemeKeyProvider = ThemeKey.Provider;

/** Another text for every palette. Whoever reads it is drawn again when the theme changes. */
export function useThemeKey(): string {
  return use(ThemeKey);
}

/**
 * Styles are read while drawing, so a new theme shows wherever something is drawn again. The
 * navigator draws a screen again only when its route changes: every route's screen goes through
 * here, and keeps what was typed, how far it was scrolled and which sheets are open.
 */
export function followsTheme<Props extends object>(Screen: ComponentType<Props>) {
  return function ThemedScreen(props: Props) {
    useThemeKey();
    return <Screen {...props} />;
  };
}
