import type { ReactNode } from 'react';
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import { SafeAreaProvider } from 'react-native-safe-area-context';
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
    <GestureHandlerRootView style={{ flex: 1, backgroundColor: colors.bg }}>
      <SafeAreaProvider style={column}>
        <ThemeRoot theme={theme}>{children}</ThemeRoot>
      </SafeAreaProvider>
    </GestureHandlerRootView>
  );
}
