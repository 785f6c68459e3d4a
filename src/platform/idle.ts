import type { Idle } from './idle.types';

export const idle: Idle = {
  // Not a timer: Android stops those while the app is in the background, and saves must end there.
  next: () =>
    new Promise((resolve) => {
      requestIdleCallback(() => resolve(), { timeout: 50 });
    }),
};
