import { useEffect } from 'react';
import { keyboard } from '@/platform/keyboard';
import type { KeyboardListener } from '@/platform/keyboard.types';
import { useLatestCallback } from './use-latest-callback';

/** Follows the on-screen keyboard, always with the handlers of the latest draw. */
export function useKeyboardEvents(handlers: KeyboardListener, enabled = true): void {
  const onShow = useLatestCallback(handlers.onShow);
  const onHide = useLatestCallback(handlers.onHide);

  useEffect(() => {
    if (!enabled) return;
    return keyboard.subscribe({ onShow, onHide });
  }, [enabled, onHide, onShow]);
}
