import { appActivity } from './app-activity';
import { clock } from './clock';

/**
 * Runs a step once nothing has asked for it for a while. When the app is put away, a step that
 * waits runs at once: timers may rest from then on.
 */
export function whenQuiet(quietMs: number, step: () => void) {
  let cancel: (() => void) | undefined;
  const callOff = () => {
    cancel?.();
    cancel = undefined;
  };
  const run = () => {
    callOff();
    step();
  };
  const stopWatching = appActivity.subscribe((activity) => {
    if (activity === 'background' && cancel) run();
  });
  return {
    ask() {
      callOff();
      cancel = clock.after(quietMs, run);
    },
    /** Ends it, and calls off a step that waits. */
    stop() {
      callOff();
      stopWatching();
    },
  };
}
