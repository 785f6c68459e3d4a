/*
 * Tells whether the app is in front, from React Native's `AppState`.
 */
import { AppState, type AppStateStatus } from 'react-native';
import type { AppActivity, AppActivityState } from './app-activity.types';

function fromSystem(state: AppStateStatus): AppActivityState {
  // Whatever isn't 'background' counts as active, and so does the 'inactive' that iOS reports in
  // passing, as in the app switcher.
  return state === 'background' ? 'background' : 'active';
}

export const appActivity: AppActivity = {
  current: () => fromSystem(AppState.currentState),

  subscribe(listener) {
    const subscription = AppState.addEventListener('change', (state) =>
      listener(fromSystem(state)),
    );
    return () => subscription.remove();
  },
};
