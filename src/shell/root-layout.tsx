import { Stack } from 'expo-router';
import { useEffect } from 'react';
import { TimeOffHeaderButton } from '@/features/time-off/time-off-header-button';
import { ScrollMemory } from '@/platform/scroll-memory';
import { splash } from '@/platform/splash';
import { securePhotosAtRest } from '@/services/photos/seal-plain-photos';
import { installErrorReporting } from '@/services/error-reports/install';
import { reportHandledAs } from '@/services/error-reports/reporter';
import { afterPaint } from '@/ui/after-paint';
import { DialogHost } from '@/ui/feedback/dialog-host';
import { ToastHost } from '@/ui/feedback/toast-host';
import { colors } from '@/ui/theme/colors';
import { useAppTheme } from '@/ui/theme/use-app-theme';
import { useHeaderTitleFontSize } from '@/ui/theme/use-text-scale';
import { useAppLifecycle } from './app-cycle';
import { followTimeZone } from './follow-time-zone';
import { StalledLaunch } from './launch/stalled-launch';
import { useLaunchPhase } from './launch/use-launch-phase';
import { useOpenGroup } from './open-group';
import { Providers } from './providers';
import { saveBeforeCrash } from './save-before-crash';
import { useErrorReportingScreen } from './screen-name';
import { UnsavedNotice } from './unsaved-notice';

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
    return afterPaint(() => void securePhotosAtRest().catch(failed));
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
      {/* Each is drawn above those before it, so whatever locks the app has to come last. */}
      <DialogHost />
      <ToastHost />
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

/**
 * Nothing navigates between the groups of screens: a change of the store closes one and opens the
 * next. Whatever shows the user's records belongs into the main one, out of reach of links while
 * signed out.
 */
function Screens() {
  const group = useOpenGroup();
  useAppLifecycle(group === 'main');
  const titleSize = useHeaderTitleFontSize();

  return (
    <Stack
      screenLayout={({ children }) => <ScrollMemory>{children}</ScrollMemory>}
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
        ...BROWSER_HEADER,
        contentStyle: { backgroundColor: colors.bg },
      }}
    >
      <Stack.Protected guard={group === 'sign-in'}>
        <Stack.Screen name="sign-in" options={{ headerShown: false }} />
      </Stack.Protected>
      <Stack.Protected guard={group === 'onboarding'}>
        <Stack.Screen name="onboarding" options={{ headerShown: false }} />
      </Stack.Protected>
      <Stack.Protected guard={group === 'main'}>
        <Stack.Screen name="(tabs)" options={{ headerShown: false, title: 'Velno' }} />
        <Stack.Screen
          name="calendar"
          options={{ title: 'Calendar', headerRight: () => <TimeOffHeaderButton /> }}
        />
        <Stack.Screen name="time-off" options={{ title: 'Time off' }} />
        <Stack.Screen name="shift/new" options={{ title: 'New shift' }} />
        <Stack.Screen name="shift/[id]/index" options={{ title: 'Shift' }} />
        <Stack.Screen name="shift/[id]/edit" options={{ title: 'Edit shift' }} />
        <Stack.Screen name="assignment/[id]" options={{ title: 'Assignment' }} />
        <Stack.Screen name="calendar-feed" options={{ title: 'Schedule feed' }} />
        <Stack.Screen name="closeout/[id]" options={{ title: 'Close out' }} />
        <Stack.Screen name="feedback" options={{ title: 'Send feedback' }} />
        <Stack.Screen name="drafts" options={{ title: 'Receipts to confirm' }} />
        <Stack.Screen
          name="receipt/capture"
          options={{ title: 'Scan receipt', presentation: 'modal' }}
        />
        <Stack.Screen name="receipt/confirm" options={{ title: 'Confirm receipt' }} />
        <Stack.Screen
          name="receipt/new"
          options={{ title: 'Add receipt', presentation: 'modal' }}
        />
        <Stack.Screen name="receipt/[id]" options={{ title: 'Receipt' }} />
        <Stack.Screen name="match/[id]" options={{ title: 'Match to shifts' }} />
        <Stack.Screen name="merchant-rules" options={{ title: 'Merchant rules' }} />
        <Stack.Screen name="recurring-costs" options={{ title: 'Recurring costs' }} />
        <Stack.Screen name="transactions" options={{ title: 'Import statement' }} />
        <Stack.Screen name="calendar-debug" options={{ title: 'Calendar debug' }} />
        <Stack.Screen
          name="review"
          options={{ title: 'Review shifts', presentation: 'modal' }}
        />
      </Stack.Protected>
    </Stack>
  );
}
