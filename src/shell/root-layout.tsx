import { Stack } from 'expo-router';
import { HeaderBackButton, StackActions } from 'expo-router/react-navigation';
import { useEffect, type ComponentProps } from 'react';
import { AppLockGate } from '@/features/app-lock/app-lock-gate';
import { ScreenMemory } from '@/platform/screen-memory';
import { splash } from '@/platform/splash';
import { installErrorReporting } from '@/services/error-reports/install';
import { reportHandledAs } from '@/services/error-reports/reporter';
import { afterPaint } from '@/ui/after-paint';
import { DialogHost } from '@/ui/feedback/dialog-host';
import { ToastHost } from '@/ui/feedback/toast-host';
import { colors } from '@/ui/theme/colors';
import { useAppTheme } from '@/ui/theme/use-app-theme';
import { useHeaderTitleFontSize } from '@/ui/theme/use-text-scale';
import { followTimeZone } from './follow-time-zone';
import { StalledLaunch } from './launch/stalled-launch';
import { useLaunchPhase } from './launch/use-launch-phase';
import { MAIN_SCREENS } from './main-screens';
import { useOpenGroup } from './open-group';
import { usePageName } from './page-name';
import { Providers } from './providers';
import { saveBeforeCrash } from './save-before-crash';
import { useErrorReportingScreen } from './screen-name';
import { UnsavedNotice } from './unsaved-notice';
import { useAppLifecycle } from './use-app-lifecycle';

splash.keep();
installErrorReporting();
saveBeforeCrash();
followTimeZone();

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
    return afterPaint(() => {
      import('@/services/photos/seal-plain-photos')
        .then(({ securePhotosAtRest }) => securePhotosAtRest())
        .catch(failed);
    });
  }, []);

  useEffect(() => {
    if (phase !== 'splash') splash.hide();
  }, [phase]);

  if (phase === 'splash') return <Providers theme={theme} />;
  if (phase === 'stalled') {
    return (
      <Providers theme={theme}>
        <StalledLaunch />
        <DialogHost />
      </Providers>
    );
  }
  return (
    <Providers theme={theme}>
      <UnsavedNotice>
        <Screens />
      </UnsavedNotice>
      {/* Each is drawn above those before it, so what locks the app has to come last. */}
      <DialogHost />
      <ToastHost />
      <AppLockGate />
    </Providers>
  );
}

/**
 * Phones cut a long title before the button beside it. A browser expects no button wider than an
 * icon there, and would draw the title through it.
 */
const BROWSER_HEADER = {
  headerTitleContainerStyle: { flexShrink: 1 },
  headerRightContainerStyle: { flexBasis: 'auto' },
};

type Screen = Parameters<
  Extract<ComponentProps<typeof Stack>['screenOptions'], (...props: never) => unknown>
>[0];

/** Leads on from a screen that a link or a reload has opened, with none beneath it to go back to. */
function wayToToday({ navigation, route }: Screen) {
  if (navigation.getState().routes[0]?.key !== route.key) return undefined;
  // Names its screen, as every arrow in a header does: a form asks before it closes.
  const leave = () => navigation.dispatch({ ...StackActions.replace('(tabs)'), source: route.key });
  return ({ tintColor }: Pick<ComponentProps<typeof HeaderBackButton>, 'tintColor'>) => (
    <HeaderBackButton
      tintColor={tintColor}
      accessibilityLabel="Today, back"
      displayMode="minimal"
      onPress={leave}
    />
  );
}

/**
 * Nothing navigates between the groups of screens: a change of the store closes one and opens the
 * next.
 */
function Screens() {
  const group = useOpenGroup();
  useAppLifecycle(group === 'main');
  usePageName();
  const titleSize = useHeaderTitleFontSize();

  return (
    <Stack
      screenLayout={({ children }) => <ScreenMemory>{children}</ScreenMemory>}
      screenOptions={(screen) => ({
        headerLeft: wayToToday(screen),
        headerStyle: { backgroundColor: colors.bg },
        headerShadowVisible: false,
        headerTintColor: colors.primary,
        headerTitleStyle: {
          color: colors.ink,
          fontWeight: '700',
          ...(titleSize !== undefined && { fontSize: titleSize }),
        },
        headerBackButtonDisplayMode: 'minimal',
        ...BROWSER_HEADER,
        contentStyle: { backgroundColor: colors.bg },
      })}
    >
      <Stack.Protected guard={group === 'sign-in'}>
        <Stack.Screen name="sign-in" options={{ headerShown: false }} />
      </Stack.Protected>
      <Stack.Protected guard={group === 'onboarding'}>
        <Stack.Screen name="onboarding" options={{ headerShown: false }} />
      </Stack.Protected>
      {MAIN_SCREENS.map(([name, options, isOpen = true]) => (
        <Stack.Protected key={name} guard={group === 'main' && isOpen}>
          <Stack.Screen name={name} options={options} />
        </Stack.Protected>
      ))}
    </Stack>
  );
}
