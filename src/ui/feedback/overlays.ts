import { create } from 'zustand';
import { appActivity } from '@/platform/app-activity';
import { clock } from '@/platform/clock';

/*
 * Dialogs, toasts and sheets are drawn above every screen, and so above the app lock too, where
 * they would show what it hides. While the lock is up they are not drawn and take no touches;
 * what they hold stays, and comes back with the screens.
 */
const useOverlays = create(() => ({ hidden: false }));

export function setOverlaysHidden(hidden: boolean): void {
  useOverlays.setState({ hidden });
}

export function overlaysHidden(): boolean {
  return useOverlays.getState().hidden;
}

export function useOverlaysHidden(): boolean {
  return useOverlays((state) => state.hidden);
}

/** Runs the listener once, the next time overlays show again. The returned function cancels it. */
export function onceOverlaysShow(listener: () => void): () => void {
  const unsubscribe = useOverlays.subscribe(({ hidden }) => {
    if (hidden) return;
    unsubscribe();
    listener();
  });
  return unsubscribe;
}

/**
 * Runs the step once overlays have shown for so long at a stretch: nobody has seen what the app lock
 * or a phone call covered. The returned function cancels it.
 */
export function afterShownFor(milliseconds: number, step: () => void): () => void {
  let stopTimer = () => {};
  const cancel = () => {
    stops.forEach((stop) => stop());
    stopTimer();
  };
  const begin = () => {
    stopTimer();
    if (overlaysHidden() || appActivity.current() === 'background') return;
    stopTimer = clock.after(milliseconds, () => {
      cancel();
      step();
    });
  };
  const stops = [useOverlays.subscribe(begin), appActivity.subscribe(begin)];
  begin();
  return cancel;
}
