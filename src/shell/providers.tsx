/*
 * Wraps its children in the gesture root, the safe area and the theme, in that order from the
 * outside in. The children can be left out, as the root layout does while the splash still shows.
 */
import type { ReactNode } from 'react';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { GestureRoot } from '@/platform/gesture-root';
import { colors } from '@/ui/theme/colors';
import { ThemeRoot } from '@/ui/theme/theme-root';
import { column } from '@/ui/theme/tokens';
import type { AppTheme } from '@/ui/theme/use-app-theme';

type Props = {
  theme: AppTheme;
  children?: ReactNode;
};

/** What stands around everything the app draws. */
export function Providers({ theme, children }: Props) {
  return (
    <GestureRoot style={{ flex: 1, backgroundColor: colors.bg }}>
      <SafeAreaProvider style={column}>
        <ThemeRoot theme={theme}>{children}</ThemeRoot>
      </SafeAreaProvider>
    </GestureRoot>
  );
}
