import { useEffect, useRef, useState } from 'react';
import { withTiming, type SharedValue, type WithTimingConfig } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { useLatestCallback } from './use-latest-callback';

type Options = {
  visible: boolean;
  /** From 0, off the screen, to 1. */
  progress: SharedValue<number>;
  enterTiming: WithTimingConfig;
  exitTiming: WithTimingConfig;
  /** Puts the panel into its first position. */
  onEnter: () => void;
  onDismiss?: () => void;
};

/**
 * Puts the window of a sheet up, moves the sheet in and out within it, and takes it down. A window
 * that has shown or an exit that has finished may report after the owner has changed their mind:
 * such a report counts for nothing.
 */
export function useSheetWindow({ visible, progress, ...options }: Options) {
  /** From the entry until the exit has finished. */
  const [entered, setEntered] = useState(false);
  /** Rises with every entry and exit, so that an exit knows whether it is still the last word. */
  const turn = useRef(0);

  const enter = useLatestCallback(() => {
    turn.current += 1;
    options.onEnter();
    progress.set(withTiming(1, options.enterTiming));
  });

  const finishExit = useLatestCallback((exit: number) => {
    if (exit !== turn.current) return;
    setEntered(false);
    options.onDismiss?.();
  });

  const leave = useLatestCallback(() => {
    turn.current += 1;
    const exit = turn.current;
    progress.set(
      withTiming(0, options.exitTiming, (finished) => {
        if (finished) scheduleOnRN(finishExit, exit);
      }),
    );
  });

  useEffect(() => {
    if (!entered) return;
    if (visible) enter();
    else leave();
  }, [enter, entered, leave, visible]);

  return {
    isUp: visible || entered,
    /** Also comes when the app lock gives the window back, with the sheet as it was. */
    onShow() {
      if (visible) setEntered(true);
    },
  };
}
