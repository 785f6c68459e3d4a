import type { AppActivity, AppActivityState } from './app-activity.types';

function state(): AppActivityState {
  return document.visibilityState === 'visible' ? 'active' : 'background';
}

export const appActivity: AppActivity = {
  current: state,

  subscribe(listener) {
    // Outside a page, as in tests, nothing ever changes.
    if (typeof document === 'undefined') return () => undefined;
    const report = () => listener(state());
    document.addEventListener('visibilitychange', report);
    return () => document.removeEventListener('visibilitychange', report);
  },
};
