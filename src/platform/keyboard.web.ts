import type { Keyboard, KeyboardFrame } from './keyboard.types';

/** What covers less of the window is one of the browser's own bars. */
const LEAST_HEIGHT = 100;

/** A page is not told of the keyboard, but the part of it that shows gets lower. */
function coveredBelow({ offsetTop, height, scale }: VisualViewport): KeyboardFrame | null {
  const top = offsetTop + height;
  const covered = window.innerHeight - top;
  // A page that the user has zoomed into shows less of itself too.
  return scale === 1 && covered >= LEAST_HEIGHT ? { top, height: covered } : null;
}

export const keyboard: Keyboard = {
  withMinus: /iPhone/.test(navigator.userAgent) ? 'numbers-and-punctuation' : 'numeric',
  subscribe({ onShow, onHide }) {
    const viewport = window.visualViewport;
    if (!viewport) return () => undefined;
    let shown = coveredBelow(viewport);

    const follow = () => {
      const before = shown;
      shown = coveredBelow(viewport);
      if (shown && shown.height !== before?.height) onShow(shown);
      if (!shown && before) onHide({ top: window.innerHeight, height: 0 });
    };
    viewport.addEventListener('resize', follow);
    return () => viewport.removeEventListener('resize', follow);
  },
  focusedField() {
    const field = document.activeElement;
    if (!(field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement)) return null;
    return {
      measureInWindow(answer) {
        const { x, y, width, height } = field.getBoundingClientRect();
        answer(x, y, width, height);
      },
    };
  },
};
