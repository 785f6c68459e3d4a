/*
 * Wraps a gallery page in the gesture, safe area and theme providers and mounts one host each for
 * dialogs and toasts. The hosts sit inside the theme root, so they share the page's theme, and
 * after the page, so they are drawn over it.
 */
import type { PropsWithChildren } from 'react';
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { DialogHost } from '@/ui/feedback/dialog-host';
import { ToastHost } from '@/ui/feedback/toast-host';
import { colors } from '@/ui/theme/colors';
import { ThemeRoot } from '@/ui/theme/theme-root';
import { useAppTheme } from '@/ui/theme/use-app-theme';

/** What stands around the pages, as the app's root stands around its screens. */
export function GalleryFrame({ children }: PropsWithChildren) {
  const theme = useAppTheme();
  return (
    <GestureHandlerRootView style={{ flex: 1, backgroundColor: colors.bg }}>
      <SafeAreaProvider>
        <ThemeRoot theme={theme}>
          {children}
          <DialogHost />
          <ToastHost />
        </ThemeRoot>
      </SafeAreaProvider>
    </GestureHandlerRootView>
  );
}
