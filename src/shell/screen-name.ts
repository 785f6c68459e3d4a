import { useSegments } from 'expo-router';
import { useEffect } from 'react';
import { setErrorReportingScreen } from '@/services/error-reports/reporter';

/** The current screen as reports name it: by its route, which has no ids in it. */
export function useScreenName(): string {
  const segments: readonly string[] = useSegments();
  return segments.join('/') || 'index';
}

export function useErrorReportingScreen(): void {
  const screen = useScreenName();
  useEffect(() => setErrorReportingScreen(screen), [screen]);
}
