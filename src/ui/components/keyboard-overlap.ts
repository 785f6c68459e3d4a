import type { KeyboardFrame, Measurable } from '@/platform/keyboard.types';

/** Says how far the keyboard covers the view from below, and where its top edge is. */
export function measureKeyboardOverlap(
  view: Measurable | null,
  keyboard: KeyboardFrame,
  answer: (overlap: number, keyboardTop: number) => void,
): void {
  if (!view) {
    answer(keyboard.height, keyboard.top);
    return;
  }
  view.measureInWindow((_x, y, _width, height) => {
    answer(Math.max(0, y + height - keyboard.top), keyboard.top);
  });
}
