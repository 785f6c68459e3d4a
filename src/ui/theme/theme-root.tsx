/*
 * Wraps its children in the navigator's theme, sets the status bar against it and passes the
 * theme's key down. A dark scheme takes a navigator theme built from the palette, every other one
 * the library's default.
 */
import { DarkTheme, DefaultTheme, ThemeProvider } from 'expo-router';
import { StatusBar } from 'expo-status-bar';
import type { ReactNode } from 'react';
import { colors } from './colors';
import { ThemeKeyProvider } from './follows-theme';
import { themed } from './themed';
import type { AppTheme } from './use-app-theme';

/**
 * Only `theme` is a getter, so its colours are replaced together, as one new object, after a
 * palette change.
 */
const darkNavigation = themed(() => ({
  theme: {
    ...DarkTheme,
    colors: {
      primary: colors.primary,
      background: colors.bg,
      card: colors.surface,
      text: colors.ink,
      border: colors.border,
      notification: colors.danger,
    },
  },
}));

type Props = {
  theme: AppTheme;
  children?: ReactNode;
};

/** Draws the app in the theme. What the navigator holds back follows by itself: `followsTheme`. */
export function ThemeRoot({ theme, children }: Props) {
  const dark = theme.scheme === 'dark';
  return (
    <ThemeProvider value={dark ? darkNavigation.theme : DefaultTheme}>
      <StatusBar style={dark ? 'light' : 'dark'} />
      <ThemeKeyProvider value={theme.key}>{children}</ThemeKeyProvider>
    </ThemeProvider>
  );
}
