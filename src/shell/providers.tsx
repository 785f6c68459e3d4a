import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { colors, ThemeRoot, type AppTheme } from '@/ui/theme';

type Props = {
  theme: AppTheme;
  /** Drawn above the screens; keeps its state when the theme changes. */
  persistent?: ReactNode;
  children?: ReactNode;
};

/** What stands around everything the app draws. */
export function Providers({ theme, persistent, children }: Props) {
  return (
    <GestureHandlerRootView style={{ flex: 1, backgroundColor: colors.bg }}>
      <SafeAreaProvider style={styles.column}>
        <ThemeRoot theme={theme} persistent={persistent}>
          {children}
        </ThemeRoot>
      </SafeAreaProvider>
    </GestureHandlerRootView>
  );
}

const styles = StyleSheet.create({
  // On a tablet or in a browser, lines of text as wide as the window would be hard to read.
  column: { width: '100%', maxWidth: 640, alignSelf: 'center' },
});
