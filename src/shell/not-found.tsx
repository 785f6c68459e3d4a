/*
 * Reports a path that matches no screen and offers a way back into the app.
 */
import { Stack, usePathname, useRouter } from 'expo-router';
import { useEffect } from 'react';
import { apiRouteTemplate } from '@/domain/error-reports/api-route-template';
import { reportHandled } from '@/services/error-reports/reporter';
import { EmptyState } from '@/ui/components/empty-state';
import { Screen } from '@/ui/components/screen';
import { useStartPath } from './open-group';

/** What a path shows that belongs to no screen. */
export function NotFound() {
  const router = useRouter();
  // Follows the group that is open now: someone signed out is led to the sign-in, not to the tabs.
  const start = useStartPath();
  const route = apiRouteTemplate(usePathname());
  // Tied to the template and not to the path, so moving between two unknown paths with the same
  // template reports once while this stays mounted.
  useEffect(() => {
    reportHandled(new Error('Unknown route'), {
      area: 'navigation',
      level: 'warning',
      detail: { event: 'unknownRoute', route },
    });
  }, [route]);

  return (
    <Screen centered>
      <Stack.Screen options={{ title: 'Not found' }} />
      <EmptyState
        icon="compass-outline"
        title="Nothing here"
        message="This link leads to no screen of Velno."
        action={{ label: 'Open Velno', onPress: () => router.dismissTo(start) }}
      />
    </Screen>
  );
}
