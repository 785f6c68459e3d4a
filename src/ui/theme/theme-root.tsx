import { DarkTheme, DefaultTheme, ThemeProvider, useNavigationContainerRef } from 'expo-router';
import { StatusBar } from 'expo-status-bar';
import { Fragment, useEffect, useState, type ReactNode } from 'react';
import { colors } from './colors';
import { themed } from './themed';
import type { AppTheme } from './use-app-theme';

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

type Navigation = ReturnType<typeof useNavigationContainerRef>;
type Stack = ReturnType<Navigation['getRootState']>;

type Drawn = {
  readonly key: string;
  /** Where the user was when the theme changed. */
  readonly stack?: Stack;
};

/** None before the first screen: to restore it would lose the link that the app was opened with. */
function openStack(navigation: Navigation): Stack | undefined {
  if (!navigation.isReady()) return undefined;
  const stack = navigation.getRootState();
  return stack.routes.some((route) => route.state) ? stack : undefined;
}

type Props = {
  theme: AppTheme;
  /** Drawn above the screens; keeps its state when the theme changes, as the screens do not. */
  persistent?: ReactNode;
  children?: ReactNode;
};

/**
 * Draws the screens in the theme. A change of theme builds them anew, since styles are read while
 * drawing; the navigator then gets its stack back, so that the user stays where they are.
 */
export function ThemeRoot({ theme, persistent, children }: Props) {
  const navigation = useNavigationContainerRef();
  const [drawn, setDrawn] = useState<Drawn>({ key: theme.key });

  if (drawn.key !== theme.key) {
    setDrawn({ key: theme.key, stack: openStack(navigation) });
  }

  useEffect(() => {
    if (!drawn.stack || !navigation.isReady()) return;
    try {
      navigation.resetRoot(drawn.stack);
    } catch {
      // The user then stands on the first screen, which is no reason to fail.
    }
  }, [drawn, navigation]);

  const dark = theme.scheme === 'dark';
  return (
    <ThemeProvider value={dark ? darkNavigation.theme : DefaultTheme}>
      <StatusBar style={dark ? 'light' : 'dark'} />
      <Fragment key={theme.key}>{children}</Fragment>
      {persistent}
    </ThemeProvider>
  );
}
