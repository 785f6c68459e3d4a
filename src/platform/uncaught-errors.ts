/*
 * Puts the app's handlers into React Native's global `ErrorUtils` and into the promise tracker of
 * Hermes. On an engine without that tracker, `watchRejections` returns without ever calling its
 * listener.
 */
import type { UncaughtErrors } from './uncaught-errors.types';

export const uncaughtErrors: UncaughtErrors = {
  replaceHandler(next) {
    ErrorUtils.setGlobalHandler(next(ErrorUtils.getGlobalHandler()));
  },

  watchRejections(listener) {
    // The script engine's own tracker, which its types don't name.
    if (!HermesInternal || !('enablePromiseRejectionTracker' in HermesInternal)) return;
    const enable = HermesInternal.enablePromiseRejectionTracker;
    if (typeof enable !== 'function') return;
    const options = {
      allRejections: true,
      onUnhandled: (_id: number, reason: unknown) => listener(reason),
      onHandled: () => undefined,
    };
    // Called with `HermesInternal` as `this`, since `enable` was taken off its object above.
    Reflect.apply(enable, HermesInternal, [options]);
  },
};
