import { useEffect, useRef } from 'react';
import { keyboard } from '@/platform/keyboard';
import type { KeyboardListener } from '@/platform/keyboard.types';

/** Follows the on-screen keyboard, always with the handlers of the latest draw. */
export function useKeyboardEvents(handlers: KeyboardListener, enabled = true): void {
  const latest = useRef(handlers);
  useEffect(() => {
    latest.current = handlers;
  });

  useEffect(() => {
    if (!enabled) return;
    return keyboard.subscribe({
      onShow: (frame) => latest.current.onShow(frame),
      onHide: (frame) => latest.current.onHide(frame),
    });
  }, [enabled]);
}
