import type { UncaughtErrors } from './uncaught-errors.types';

export const uncaughtErrors: UncaughtErrors = {
  replaceHandler(next) {
    // A page has no one handler to replace, and outlives its errors.
    const handler = next(undefined);
    window.addEventListener('error', (event) => handler(event.error ?? event.message, false));
  },

  watchRejections(listener) {
    window.addEventListener('unhandledrejection', (event) => listener(event.reason));
  },
};
