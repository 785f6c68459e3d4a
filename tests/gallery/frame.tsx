import type { PropsWithChildren } from 'react';
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { DialogHost, ToastHost } from '@/ui/feedback';
import { colors, ThemeRoot, useAppTheme } from '@/ui/theme';

/** What stands around the pages, as the app's root stands around its screens. */
export function GalleryFrame({ children }: PropsWithChildren) {
  const theme = useAppTheme();
  return (
    <GestureHandlerRootView style={{ flex: 1, backgroundColor: colors.bg }}>
      <SafeAreaProvider>
        <ThemeRoot
          theme={theme}
          persistent={
            <>
              <DialogHost />
              <ToastHost />
            </>
          }
        >
          {children}
        </ThemeRoot>
      </SafeAreaProvider>
    </GestureHandlerRootView>
  );
}
