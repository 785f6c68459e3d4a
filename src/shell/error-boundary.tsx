/*
 * Hands the error and the name of the screen to the error reporter, then offers a button that
 * calls the router's own retry.
 */
import type { ErrorBoundaryProps } from 'expo-router';
import { useEffect } from 'react';
import { reportBoundaryError } from '@/services/error-reports/reporter';
import { EmptyState } from '@/ui/components/empty-state';
import { Screen } from '@/ui/components/screen';
import { useThemeKey } from '@/ui/theme/follows-theme';
import { useScreenName } from './screen-name';

/** Stands in for a screen that failed while drawing; the rest of the app goes on. */
export function ErrorBoundary({ error, retry }: ErrorBoundaryProps) {
  useThemeKey();
  const screen = useScreenName();
  // As an effect, a redraw with the same error and screen reports nothing more, while a retry that
  // throws a new error object is reported again.
  useEffect(() => reportBoundaryError(error, screen), [error, screen]);

  return (
    <Screen centered>
      <EmptyState
        icon="construct-outline"
        title="Something went wrong"
        message="This screen could not be shown. Your data is safe on this device."
        action={{ label: 'Try again', icon: 'refresh', onPress: () => void retry() }}
      />
    </Screen>
  );
}
