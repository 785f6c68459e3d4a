import { useEffect } from 'react';
import { recentApps } from '@/platform/recent-apps';
import { reportHandledAs } from '@/services/error-reports/reporter';

let holders = 0;

function tellSystem(): void {
  recentApps
    .setPictureHidden(holders > 0)
    .catch(reportHandledAs('appLock', { detail: { operation: 'setPictureHidden' } }));
}

/**
 * Keeps what the app shows out of the list of recent apps, until all who asked for that have
 * released it.
 */
export function hidePicture(): () => void {
  holders += 1;
  if (holders === 1) tellSystem();
  return () => {
    holders -= 1;
    if (holders === 0) tellSystem();
  };
}

/** For screens with a secret on them, as long as they are open. */
export function useHiddenPicture(): void {
  useEffect(hidePicture, []);
}
