import { Stack } from 'expo-router';
import { useEffect } from 'react';
import { splash } from '@/platform/splash';
import { securePhotosAtRest } from '@/services/photos';
import { installErrorReporting, reportHandledAs } from '@/services/reporting';
import { useSession } from '@/services/session';
import { useStore } from '@/store';
import { DialogHost, ToastHost } from '@/ui/feedback';
import { colors, useAppTheme, useHeaderTitleFontSize } from '@/ui/theme';
import { StalledLaunch } from './launch/stalled-launch';
import { useLaunchPhase } from './launch/use-launch-phase';
import { Providers } from './providers';
import { useErrorReportingScreen } from './screen-name';

splash.keep();
installErrorReporting();

/** The one component above every screen. */
export function RootLayout() {
  const theme = useAppTheme();
  const phase = useLaunchPhase();
  useErrorReportingScreen();

  useEffect(() => {
    const failed = reportHandledAs('photos', {
      level: 'warning',
      detail: { operation: 'secureAtRest' },
    });
    securePhotosAtRest().catch(failed);
  }, []);

  useEffect(() => {
    if (phase !== 'splash') splash.hide();
  }, [phase]);

  if (phase === 'splash') return <Providers theme={theme} />;
  if (phase === 'stalled') {
    return (
      <Providers theme={theme} persistent={<DialogHost />}>
        <StalledLaunch />
      </Providers>
    );
  }
  return (
    <Providers
      theme={theme}
      // Each is drawn above those before it, so whatever locks the app has to come last.
      persistent={
        <>
          <DialogHost />
          <ToastHost />
        </>
      }
    >
      <Screens />
    </Providers>
  );
}

/**
 * The screens in three groups, of which one is open at a time. Nothing navigates between them:
 * a change of the store closes one group and opens the next.
 */
function Screens() {
  const signedIn = useSession() !== null;
  const onboarded = useStore((state) => state.onboarded);
  const titleSize = useHeaderTitleFontSize();

  return (
    <Stack
      screenOptions={{
        headerStyle: { backgroundColor: colors.bg },
        headerShadowVisible: false,
        headerTintColor: colors.primary,
        headerTitleStyle: {
          color: colors.ink,
          fontWeight: '700',
          ...(titleSize !== undefined && { fontSize: titleSize }),
        },
        headerBackButtonDisplayMode: 'minimal',
        contentStyle: { backgroundColor: colors.bg },
      }}
    >
      <Stack.Protected guard={!signedIn}>
        <Stack.Screen name="sign-in" options={{ headerShown: false }} />
      </Stack.Protected>
      <Stack.Protected guard={signedIn && !onboarded}>
        <Stack.Screen name="onboarding" options={{ headerShown: false }} />
      </Stack.Protected>
      <Stack.Protected guard={signedIn && onboarded}>
        <Stack.Screen name="(tabs)" options={{ headerShown: false }} />
      </Stack.Protected>
    </Stack>
  );
}
