import type { Accessibility } from '@/platform/accessibility.types';

/** Stands in for the browser's settings, which Node.js lacks: nobody listens to the screen. */
export const accessibility: Pick<Accessibility, 'announce' | 'isByKeyboard' | 'screenReader'> = {
  announce: () => {},
  isByKeyboard: () => false,
  screenReader: { current: async () => false, subscribe: () => () => {} },
};
