import type { Inert } from './inert.types';

export const inert: Inert = {
  set(view, isInert) {
    const element: unknown = view;
    // Null, for a view that is gone, fails this test and is passed over.
    if (element instanceof HTMLElement) element.inert = isInert;
  },
};
