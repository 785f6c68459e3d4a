import type { AppActivity, AppActivityState } from './app-activity.types';

function state(): AppActivityState {
  // Outside a page, as in tests, the app is always in front.
  if (typeof document === 'undefined') return 'active';
  return document.visibilityState === 'visible' ? 'active' : 'background';
}

export const appActivity: AppActivity = {
  current: state,

  subscribe(listener) {
    if (typeof document === 'undefined') return () => undefined;
    const report = () => listener(state());
    document.addEventListener('visibilitychange', report);
    return () => document.removeEventListener('visibilitychange', report);
  },
};
